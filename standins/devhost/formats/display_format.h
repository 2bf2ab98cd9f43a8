#pragma once

// The host's display formats. Texts and formats are Mac Roman.

#include <string>
#include <string_view>

namespace devhost {

/// How a country writes numbers, in plain texts and in formats alike.
struct NumberMarks {
    char decimal_point = '.';
    char grouping = ',';
};

/// How the user's country writes numbers, until somebody changes it.
[[nodiscard]] NumberMarks& UserNumberMarks();

/// Shapes the plain text of a number; any other text stays as it is.
///
/// A format is "positive;negative;zero", of which the last two may be missing. Without a part for negative
/// numbers they get a minus in front. In a part, "0", "#", "^" and "*" each stand for a digit; where the
/// number has none they show a zero, nothing, a space and an asterisk. In the US, "." is the decimal point
/// and
/// "," groups digits. Every other character, "%" too, stands for itself. Decimals are rounded half away from
/// zero, and an integer part that is too long is shown in full.
[[nodiscard]] std::string FormatNumber(std::string_view number, std::string_view format,
                                       NumberMarks marks = {});

/// Shapes a text by a format. Each "#" of the format stands for the text's next character, and what is left
/// of the text follows. The words "True" and "False" choose the first and the second part of a format with a
/// ";".
[[nodiscard]] std::string FormatText(std::string_view text, std::string_view format);

}  // namespace devhost
