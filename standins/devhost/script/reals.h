// Reals as scripts write and print them.
#pragma once

#include <array>
#include <optional>
#include <string_view>

namespace devhost {

/// Takes a number of few digits off the front of the text. Nothing, with nothing taken, for any other.
[[nodiscard]] std::optional<double> TakeShortDecimal(std::string_view& text);

/// Nothing unless the whole word is a finite number.
[[nodiscard]] std::optional<double> ReadReal(std::string_view word);

/// The fewest digits that read back as a number, with an exponent only when it is very large or small.
class PrintedReal {
public:
    explicit PrintedReal(double number);

    [[nodiscard]] std::string_view View() const { return {characters_.data(), length_}; }

private:
    std::array<char, 40> characters_;
    size_t length_;
};

}  // namespace devhost
