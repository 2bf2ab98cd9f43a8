#pragma once

#include <string>
#include <string_view>

/// A path whose folder does not exist is taken as relative to the folder of the host's file.
[[nodiscard]] std::wstring ResolveDocumentPath(std::wstring_view path);
