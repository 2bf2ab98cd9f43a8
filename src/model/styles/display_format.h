// The text that a value shows under a style's formats. The host's formatters do the final shaping.
#pragma once

#include <string_view>

#include "model/styles/cell_style.h"
#include "values/strings/text.h"

class tsCustomFormatList;

/// Chooses among a style's text, zero and minus colours. Whatever is no number or date-time is positive.
enum class tsSignClass : int16_t { kNegative = -1, kZero = 0, kPositive = 1 };

/// The texts of the built-in formats for numbers, by their ids.
inline constexpr int16_t kBuiltInFormatList = 12261;

/// The date-time format ids.
enum tsDateTimeFormat : uint16_t {
    kFormatShortDate = 1,
    kFormatAbbreviatedDate,
    kFormatLongDate,
    kFormatPaddedDate,
    kFormatMonthDayYear,
    kFormatAbbreviatedMonthDayYear,
    kFormatDayName,
    kFormatDayNumber,
    kFormatMonthName,
    kFormatMonthNumber,
    kFormatYear,
    kFormatLongDateAndTime,
    kFormatAbbreviatedDateAndTime,
    kFormatShortDateAndTime,
    kFormatMonthDayYearAndTime,
    kFormatPaddedDateAndTime,
    kFormatFirstTime,  ///< This and the next four are the host's time formats 1 to 5.
    kFormatLastTime = kFormatFirstTime + 4,
};

[[nodiscard]] constexpr bool IsTimeFormat(uint16_t format) {
    return format >= kFormatFirstTime && format <= kFormatLastTime;
}

/// Shows values by one set of formats. It refers to its arguments, and is meant to be a temporary.
class tsValueFormatter {
public:
    tsValueFormatter(const tsStyleFormats& formats, const tsCustomFormatList& custom_formats)
        : formats_(formats), custom_formats_(custom_formats) {}

    // The formatters replace the text of `out`, and answer the sign of the value. Pictures, BLOBs, arrays and
    // references show nothing.
    tsSignClass FormatCellValue(const VValue& value, VString& out) const;
    tsSignClass FormatNumber(double number, VString& out) const;
    tsSignClass FormatLong(int32_t number, VString& out) const;
    tsSignClass FormatBoolean(bool flag, VString& out) const;
    tsSignClass FormatText(const VStringView& text, VString& out) const;
    tsSignClass FormatTime(int32_t seconds, VString& out) const;
    tsSignClass FormatDate(DateRecord date, VString& out) const;
    /// `seconds` count from the origin of dates.
    tsSignClass FormatTimestamp(int64_t seconds, VString& out) const;

private:
    [[nodiscard]] VText GetNumberFormat() const;
    /// The text of a numeric, string or boolean format; empty for no format.
    [[nodiscard]] VText TextOfFormat(uint16_t id, size_t longest) const;

    const tsStyleFormats& formats_;
    const tsCustomFormatList& custom_formats_;
};

/// Whether these formats show a real as its digits and nothing else.
[[nodiscard]] bool ShowsPlainNumbers(const tsStyleFormats& formats);

/// A number format that may come from another country, as the host reads it: with the user's own decimal
/// separator. With that of somebody else, it would show a hundred times the number.
[[nodiscard]] VText AsUserWrites(const VStringView& number_format);

/// Replaces the text of `out` by the number as a cell without a format shows it.
void WriteUnformatted(double number, VString& out);

/// The value as it is offered for editing, searched and copied as text.
[[nodiscard]] VText TextToEdit(const VValue& value);
