#pragma once

#include <memory>

#include "core/memory/memory_manager.h"

namespace oldpack {

class VPath;

/// A handle that names the file or folder; nothing when memory is short.
VOwnedHandle MakeAliasHandle(const VPath& item);

/// The VFile or VFolder that such a handle names, whether or not it exists. Null for any other handle.
std::unique_ptr<VPath> ResolveAliasHandle(VHandle handle);

}  // namespace oldpack
