#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace oldpack {

/// One character as HTML: its named entity, itself when it is plain ASCII, a line break for a carriage
/// return, or else a decimal reference.
[[nodiscard]] std::string CharToHtml(char32_t character);

/// `CharToHtml` of every character; a surrogate pair is one character.
[[nodiscard]] std::string TextToHtml(std::wstring_view text);

enum class HtmlQuoting : uint8_t { kBare, kQuoted };

/// The name of a colour given as 0x00BBGGRR, or else "#RRGGBB". Names are never quoted.
[[nodiscard]] std::string ColorToHtml(uint32_t color, HtmlQuoting quoting = HtmlQuoting::kBare);

}  // namespace oldpack
