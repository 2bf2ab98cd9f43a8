#pragma once

#include <string>
#include <string_view>

/// Operations on the text of a path. Only the last two consult the system.
namespace oldpack {

inline constexpr wchar_t kPathSeparator = L'\\';

struct VNameOptions {
    bool drop_extension = false;
    bool strip_trailing_separator = false;
};

/// The last component. A path without a separator is answered whole, whatever the options.
std::wstring_view GetNameFromPath(std::wstring_view path, VNameOptions options = {});

/// The text before the last separator; empty when there is none.
std::wstring_view GetFolderPathFromPath(std::wstring_view path);

/// The text before the last component, without a separator at its end; the whole path if it has no parent.
std::wstring_view GetParentPathText(std::wstring_view path, wchar_t separator = kPathSeparator);

/// The last dot of the last component and what follows it; empty when there is none.
std::wstring_view GetExtensionFromPath(std::wstring_view path);

std::wstring WithTrailingSeparator(std::wstring_view path);
/// A root keeps its separator.
std::wstring_view WithoutTrailingSeparator(std::wstring_view path);

/// Whether a folder's path is "\" or a drive's, such as "C:\".
bool IsRootPath(std::wstring_view folder);

/// Whether the name stays inside the folder that it is appended to.
bool IsPlainFileName(std::wstring_view name);

/// Compares as the file system does, without regard to case.
bool IsSameFileName(std::wstring_view a, std::wstring_view b);

/// The path resolved against the current folder, without "." and "..". Empty when it cannot name an item.
std::wstring MakeAbsolutePath(std::wstring_view path);

/// The form for a Win32 call: absolute, and prefixed with "\\?\" if it is too long to do without.
std::wstring MakeWin32Path(std::wstring_view path);

}  // namespace oldpack
