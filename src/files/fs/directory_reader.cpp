#include "files/fs/directory_reader.h"

#include <utility>

#include "abi/win32.h"
#include "files/fs/path_text.h"

namespace oldpack {

VDirectoryReader::VDirectoryReader(std::wstring_view folder)
    : pattern_(MakeWin32Path(WithTrailingSeparator(folder) + L'*')) {}

VDirectoryReader::~VDirectoryReader() {
    if (search_) ::FindClose(search_);
}

std::optional<VDirectoryEntry> VDirectoryReader::Next() {
    std::optional<VDirectoryEntry> entry = ReadEntry();
    while (entry && (entry->name == L"." || entry->name == L"..")) entry = ReadEntry();
    return entry;
}

std::optional<VDirectoryEntry> VDirectoryReader::ReadEntry() {
    WIN32_FIND_DATAW data;
    if (!pattern_.empty()) {
        const HANDLE search = ::FindFirstFileW(std::exchange(pattern_, {}).c_str(), &data);
        if (search == INVALID_HANDLE_VALUE) return std::nullopt;
        search_ = search;
    } else if (!search_ || !::FindNextFileW(search_, &data)) {
        return std::nullopt;
    }
    const auto has = [&](DWORD attribute) { return (data.dwFileAttributes & attribute) != 0; };
    return VDirectoryEntry{data.cFileName, has(FILE_ATTRIBUTE_DIRECTORY), has(FILE_ATTRIBUTE_HIDDEN),
                           has(FILE_ATTRIBUTE_REPARSE_POINT)};
}

}  // namespace oldpack
