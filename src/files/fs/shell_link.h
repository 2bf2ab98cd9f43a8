#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace oldpack {

struct VLinkTarget {
    std::wstring path;
    bool is_folder = false;
};

/// Whether the path ends in ".LNK".
bool IsShellLinkName(std::wstring_view path);

bool CreateShellLink(std::wstring_view link_path, std::wstring_view target_path);

/// Follows a chain of links to its end, without any user interface; a cycle ends at one of its links.
/// Nothing when the path names no link that leads anywhere.
std::optional<VLinkTarget> ResolveShellLink(std::wstring_view link_path);

}  // namespace oldpack
