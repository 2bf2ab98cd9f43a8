#pragma once

// Conversions between UTF-16 and the byte encodings that the host meets.

#include <string>
#include <string_view>

#include "abi/counted_text.h"
#include "abi/win32.h"

namespace devhost {

enum class Encoding : UINT { kAnsi = 1252, kMacRoman = 10000, kUtf8 = CP_UTF8 };

[[nodiscard]] std::wstring Decode(std::string_view bytes, Encoding encoding);
[[nodiscard]] std::string Encode(std::wstring_view text, Encoding encoding);

template <size_t kCapacity>
[[nodiscard]] std::wstring Decode(const CountedText<kCapacity>& text) {
    return Decode(text.View(), Encoding::kMacRoman);
}

[[nodiscard]] CountedText255 ToCounted(std::wstring_view text);

/// Fills a text field of a WideServiceRecord, cutting `text` to fit.
void ToTextField(std::wstring_view text, wchar_t (&field)[256]);

/// Orders the names of variables, methods and the like, whose case does not matter.
struct NameOrder {
    using is_transparent = void;
    bool operator()(std::wstring_view first, std::wstring_view second) const;
};

[[nodiscard]] bool IsSameName(std::wstring_view first, std::wstring_view second);

}  // namespace devhost
