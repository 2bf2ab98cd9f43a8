#pragma once

#include <cstddef>
#include <cstdint>

#include "abi/counted_text.h"
#include "abi/mac_layer/api.h"

// How the classic system told where a file is: by a volume, the number of a folder on it, and a name.
namespace mac {

#pragma pack(push, 2)

struct FileLocation {
    int16_t volume = 0;
    int64_t folder = 0;  ///< 0 for none.
    CountedText255 name = {};
};
static_assert(offsetof(FileLocation, folder) == 2 && offsetof(FileLocation, name) == 10);

#pragma pack(pop)

/// The location of the folder's items, still without a name. A folder keeps its number while the process
/// runs; what is no folder has the number 0.
MACLAYER_API FileLocation GetFolderLocation(const wchar_t* path);
/// The path of the folder alone, with a closing backslash. Null for a number that no folder has.
MACLAYER_API const wchar_t* GetLocationFolder(const FileLocation* location);

}  // namespace mac
