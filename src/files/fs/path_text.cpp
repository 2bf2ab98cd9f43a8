#include "files/fs/path_text.h"

#include "abi/win32.h"

namespace oldpack {
namespace {

constexpr size_t kNotFound = std::wstring_view::npos;
constexpr std::wstring_view kLongPathPrefix = LR"(\\?\)";
constexpr std::wstring_view kLongNetworkPathPrefix = LR"(\\?\UNC\)";
constexpr std::wstring_view kNetworkPathPrefix = LR"(\\)";
/// A folder's path has to leave room for a short file name.
constexpr size_t kLongestPlainPath = MAX_PATH - 13;

}  // namespace

std::wstring_view GetNameFromPath(std::wstring_view path, VNameOptions options) {
    if (path.find(kPathSeparator) == kNotFound) return path;
    if (options.strip_trailing_separator && path.ends_with(kPathSeparator)) path.remove_suffix(1);
    const size_t separator = path.rfind(kPathSeparator);
    if (separator == kNotFound) return path;
    if (options.drop_extension && separator > 0) path.remove_suffix(GetExtensionFromPath(path).size());
    return path.substr(separator + 1);
}

std::wstring_view GetFolderPathFromPath(std::wstring_view path) {
    const size_t separator = path.rfind(kPathSeparator);
    return path.substr(0, separator == kNotFound ? 0 : separator);
}

std::wstring_view GetParentPathText(std::wstring_view path, wchar_t separator) {
    const size_t found = path.size() < 2 ? kNotFound : path.rfind(separator, path.size() - 2);
    return found == 0 ? path : path.substr(0, found);
}

std::wstring_view GetExtensionFromPath(std::wstring_view path) {
    const size_t found = path.find_last_of(L".\\/");
    return found != kNotFound && path[found] == L'.' ? path.substr(found) : std::wstring_view();
}

std::wstring WithTrailingSeparator(std::wstring_view path) {
    return std::wstring(path).append(path.ends_with(kPathSeparator) ? 0 : 1, kPathSeparator);
}

std::wstring_view WithoutTrailingSeparator(std::wstring_view path) {
    if (path.ends_with(kPathSeparator) && !IsRootPath(path)) path.remove_suffix(1);
    return path;
}

bool IsRootPath(std::wstring_view folder) {
    return folder == L"\\" || folder.ends_with(L":\\");
}

bool IsPlainFileName(std::wstring_view name) {
    return name.find_first_of(L"\\/") == kNotFound;
}

bool IsSameFileName(std::wstring_view a, std::wstring_view b) {
    if (a.empty() || b.empty()) return a == b;
    return ::CompareStringOrdinal(a.data(), a.size(), b.data(), b.size(), TRUE) == CSTR_EQUAL;
}

std::wstring MakeAbsolutePath(std::wstring_view path) {
    // The system would stop at a zero, and so reach another item.
    if (path.empty() || path.find(L'\0') != kNotFound) return {};
    const std::wstring relative(path);
    std::wstring absolute(::GetFullPathNameW(relative.c_str(), 0, nullptr, nullptr), L'\0');
    const DWORD length = ::GetFullPathNameW(relative.c_str(), absolute.size(), absolute.data(), nullptr);
    absolute.resize(length < absolute.size() ? length : 0);
    return absolute;
}

std::wstring MakeWin32Path(std::wstring_view path) {
    std::wstring absolute = MakeAbsolutePath(path);
    if (absolute.size() <= kLongestPlainPath || absolute.starts_with(kLongPathPrefix)) return absolute;
    if (!absolute.starts_with(kNetworkPathPrefix)) return absolute.insert(0, kLongPathPrefix);
    return absolute.replace(0, kNetworkPathPrefix.size(), kLongNetworkPathPrefix);
}

}  // namespace oldpack
