#pragma once

#include <string_view>

class tsTessera;

/// The first name in a formula's text that is followed by "(" but stands for nothing that can be called.
/// Empty when there is none.
[[nodiscard]] std::wstring_view FindUnknownFunction(tsTessera& sheet, std::wstring_view formula);
