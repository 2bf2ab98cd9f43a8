#pragma once

#include <string_view>

#include "abi/four_cc.h"

namespace oldpack {

/// Stores a file's Mac type and creator in its named stream ":AFP_AfpInfo", where a file server finds them.
/// Does nothing where that cannot be done, as on a volume without named streams.
void WriteMacFileInfo(std::wstring_view path, OSType type, OSType creator);

}  // namespace oldpack
