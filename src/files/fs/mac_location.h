#pragma once

#include <optional>
#include <string>

#include "abi/mac_layer/locations.h"

namespace oldpack {

class VFile;
class VFolder;

/// Nothing for a folder that does not exist.
[[nodiscard]] std::optional<mac::FileLocation> GetMacLocation(const VFolder& folder);
/// The file need not exist, but its folder has to. Nothing for a name that a location cannot hold whole.
[[nodiscard]] std::optional<mac::FileLocation> GetMacLocation(const VFile& file);
/// Empty when the location names no folder.
[[nodiscard]] std::wstring GetPathOfMacLocation(const mac::FileLocation& location);

}  // namespace oldpack
