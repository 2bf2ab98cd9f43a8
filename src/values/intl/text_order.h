// What is known of the order of texts, as `VIntlMgr` compares them without regard to case, before any two are
// compared.
#pragma once

#include <string>
#include <string_view>

namespace oldpack {

/// Where the characters end that compare by their codes. The others compare as the system says.
inline constexpr wchar_t kSimpleOrderLimit = 192;

/// The orders that all characters of some texts follow. Texts that share one compare transitively, unless one
/// ends in the wildcard.
struct TextOrders {
    bool by_code = true;
    /// Other characters first and then letters, with those of the system, such as "é", among A to Z or
    /// behind.
    bool by_letter = true;

    [[nodiscard]] static TextOrders Of(std::wstring_view text);

    [[nodiscard]] bool Any() const { return by_code || by_letter; }
    friend TextOrders operator&(TextOrders a, TextOrders b) {
        return {a.by_code && b.by_code, a.by_letter && b.by_letter};
    }
};

/// The same text for exactly those that are equal, without the wildcard.
[[nodiscard]] std::wstring GetCompareKey(std::wstring_view text);

}  // namespace oldpack
