#pragma once

#include <array>
#include <charconv>
#include <cstdint>
#include <string_view>

namespace bench {

/// A short text joined from Latin-1 pieces and row numbers: `{"=A", row, "+1"}`. It takes nothing from the
/// heap, whose time would be counted as the plug-in's.
class FormulaText {
public:
    template <typename... Pieces>
    FormulaText(Pieces... pieces) {
        (Append(pieces), ...);
    }

    [[nodiscard]] std::wstring_view View() const { return {units_.data(), length_}; }

private:
    void Append(std::string_view piece) {
        for (const unsigned char character : piece) units_.at(length_++) = character;
    }
    void Append(int32_t row) {
        char digits[12];
        Append({digits, std::to_chars(std::begin(digits), std::end(digits), row).ptr});
    }

    std::array<wchar_t, 64> units_ = {};
    size_t length_ = 0;
};

}  // namespace bench
