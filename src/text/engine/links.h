#pragma once

#include <string_view>

namespace oldpack {

/// Whether a link in a text may be handed to the shell: only web and mail addresses may, since any other
/// could start a program.
[[nodiscard]] bool IsOpenableLink(std::wstring_view link);

/// Opens the link in the user's browser or mail program, if it is openable.
void OpenLink(std::wstring_view link);

}  // namespace oldpack
