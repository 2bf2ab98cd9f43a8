#include "abi/mac_layer/locations.h"

#include <algorithm>
#include <deque>
#include <filesystem>
#include <string>

#include "abi/win32.h"

namespace mac {
namespace {

constexpr int64_t kFirstFolder = 2;

/// By their numbers, in an order of their own so that none ever moves.
std::deque<std::wstring>& Folders() {
    static std::deque<std::wstring> folders;
    return folders;
}

/// Volumes count down from -1, the first drive.
int16_t VolumeOf(const std::wstring& path) {
    constexpr int16_t kNetwork = -27;
    return path.starts_with(L'\\') ? kNetwork : static_cast<int16_t>(L'A' - 1 - (path.front() & ~0x20));
}

bool IsSamePath(const std::wstring& first, const std::wstring& second) {
    return ::CompareStringOrdinal(first.c_str(), -1, second.c_str(), -1, TRUE) == CSTR_EQUAL;
}

}  // namespace

FileLocation GetFolderLocation(const wchar_t* path) {
    std::error_code error;
    if (!std::filesystem::is_directory(path, error)) return {};
    std::wstring folder = std::filesystem::absolute(path, error);
    if (!folder.ends_with(L'\\')) folder += L'\\';

    std::deque<std::wstring>& folders = Folders();
    const auto known =
        std::ranges::find_if(folders, [&](const std::wstring& other) { return IsSamePath(other, folder); });
    const int64_t number = kFirstFolder + (known - folders.begin());
    if (known == folders.end()) folders.push_back(folder);
    return {.volume = VolumeOf(folder), .folder = number};
}

const wchar_t* GetLocationFolder(const FileLocation* location) {
    const std::deque<std::wstring>& folders = Folders();
    const int64_t index = location->folder - kFirstFolder;
    if (index < 0 || index >= std::ssize(folders) || VolumeOf(folders[index]) != location->volume)
        return nullptr;
    return folders[index].c_str();
}

}  // namespace mac
