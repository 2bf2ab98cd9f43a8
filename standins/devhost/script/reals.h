// Reals as scripts write and print them.
#pragma once

#include <array>
#include <optional>
#include <string_view>

namespace devhost {

/// Reads a number of few digits at the front of a text, and answers its end. Null for any other.
[[nodiscard]] const char* ReadShortDecimal(const char* text, const char* end, double& number);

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
