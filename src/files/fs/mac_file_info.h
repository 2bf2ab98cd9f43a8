#pragma once

#include <string_view>

#include "abi/four_cc.h"

namespace oldpack {

/// Whether the volume of an open file has named streams. Some that lack them would take a stream's name for
/// that of another file.
bool HasNamedStreams(void* open_file);

/// Stores a new file's Mac type and creator in its named stream ":AFP_AfpInfo", where a file server finds
/// them. The file is just as good without, so a failure is not reported.
void WriteMacFileInfo(std::wstring_view path, OSType type, OSType creator);

}  // namespace oldpack
