/*
 * Cuts a stream into records and records into fields, and converts the texts, numbers and dates
 * that they carry. `RecordReader` checks the first line and hands out the others until the record
 * "E"; a `Record` then gives up its fields from the front, and a `Field` its characters. Records
 * and fields only point into the current line, so whatever must outlive the next call of `Next`
 * has to be copied, as the producer's name is.
 */
#include "documents/sylk/sylk_records.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "core/ascii.h"
#include "core/saturated.h"
#include "model/language_error.h"
#include "values/streams/stream.h"

namespace sylk {
namespace {

constexpr char kEscape = '\x1B';
constexpr std::string_view kLineBreak = "\x1B :";
constexpr std::string_view kOtherLineBreak = "\x1B =";

constexpr DateRecord kFirstDay{.day = 1, .month = 1, .year = 1900};
constexpr DateRecord kFalseLeapDay{.day = 29, .month = 2, .year = 1900};
constexpr int32_t kFalseLeapDaySerial = 60;
constexpr DateRecord kLastDay{.day = 31, .month = 12, .year = INT16_MAX};

/// Line feeds end the records only of data that has no carriage return.
char RecordEndOf(VStream& stream) {
    return stream.FindByte('\r') != 0 ? '\r' : '\n';
}

}  // namespace

char Field::TakeChar() {
    if (rest_.empty()) return 0;
    const char first = rest_.front();
    rest_.remove_prefix(1);
    return first;
}

// Stops at the first character that is no digit, a minus sign included, and leaves it for the next
// `TakeChar`. Each step is computed in 64 bits before it is held to 32, so a long row of digits
// cannot overflow.
int32_t Field::TakeNumber() {
    int32_t number = 0;
    while (!rest_.empty() && IsAsciiDigit(rest_.front()))
        number = Saturated(int64_t{number} * 10 + (TakeChar() - '0'));
    return number;
}

// Tessera has not always doubled the semicolons within quotes. A text ends with the last quote before another
// field, which begins with its letter.
std::optional<Field> Record::NextField() {
    constexpr std::string_view kTextStart = "K\"";
    if (rest_.empty()) return std::nullopt;
    const std::string_view rest = rest_;
    const bool is_text = type_ == "C" && rest.starts_with(kTextStart);
    const bool is_formula = type_ == "C" && rest.starts_with('E');
    size_t length = 0;
    bool in_quotes = false;
    do {
        const std::string_view piece = TakePiece();
        // The pieces lie one after another in the same line, so this length also takes in the
        // semicolons between them.
        length = piece.data() + piece.size() - rest.data();
        const bool is_field_next = rest_.empty() || IsAsciiUpper(rest_.front());
        // `K"a;B";X1` comes as `K"a` and `B"`, and the text ends there because `X` follows. A
        // piece that is just `K"` has only the opening quote, so the text goes on.
        if (is_text) in_quotes = !piece.ends_with('"') || length == kTextStart.size() || !is_field_next;
        // After an odd number of quotes a formula is inside a string, so `E"a;b"` stays whole.
        if (is_formula) in_quotes ^= std::ranges::count(piece, '"') % 2 == 1;
    } while (in_quotes && !rest_.empty());
    return Field(rest.substr(0, length));
}

// Steps over doubled semicolons and leaves them in the piece: `a;;b;c` gives `a;;b`, and `c`
// remains.
std::string_view Record::TakePiece() {
    size_t end = rest_.find(';');
    while (end != rest_.npos && rest_.substr(end).starts_with(";;")) end = rest_.find(';', end + 2);
    // A semicolon at the end of the line separates nothing.
    if (end == rest_.npos || end + 1 == rest_.size()) return std::exchange(rest_, {});
    return std::exchange(rest_, rest_.substr(end + 1)).substr(0, end);
}

RecordReader::RecordReader(VStream& stream) : lines_(stream, RecordEndOf(stream)) {
    std::optional<Record> first = Next();
    RequireDirectly(first && first->Type() == "ID", kErrorNotSylk);
    if (const std::optional<Field> field = first->NextField(); field && field->Letter() == 'P')
        producer_ = field->Rest();
}

std::optional<Record> RecordReader::Next() {
    std::optional<std::string_view> line = lines_.Next();
    if (!line) return std::nullopt;
    // Where lines end in a carriage return and a line feed, the line feed begins the next line and
    // would become part of the record's type.
    if (line->starts_with('\n')) line->remove_prefix(1);
    const Record record(*line);
    const bool is_end = record.Type() == "E";
    has_end_ |= is_end;
    return is_end ? std::nullopt : std::optional(record);
}

void RecordReader::Rewind() {
    lines_.Rewind();
    // Passes over the record "ID", which the constructor has already checked.
    std::ignore = lines_.Next();
}

std::string EscapeSylkText(std::string_view text) {
    std::string escaped;
    for (char previous = 0; const char byte : text) {
        if (byte != '\r' && byte != '\n') {
            escaped.append(byte == ';' ? 2 : 1, byte);
        } else if (byte == '\r' || previous != '\r') {
            escaped += kLineBreak;
        }
        // Lets a line feed see the carriage return before it, so that the pair makes one line
        // break and not two.
        previous = byte;
    }
    return escaped;
}

std::string UnescapeSylkText(std::string_view text) {
    std::string plain;
    while (!text.empty()) {
        const bool is_break =
            text.front() == kEscape && (text.starts_with(kLineBreak) || text.starts_with(kOtherLineBreak));
        plain += is_break ? '\r' : text.front();
        // Both forms of the line break are three characters long, so one size serves for both.
        text.remove_prefix(is_break ? kLineBreak.size() : text.starts_with(";;") ? 2 : 1);
    }
    return plain;
}

std::string NumberText(double number) {
    constexpr size_t kLongestNumber = 32;
    // The shortest form of 100000 has an exponent, which nobody expects of so few digits.
    constexpr double kLargestWithoutExponent = 1e14;
    // 250000 is written as `250000`, whereas 0.00001 becomes `1E-05`.
    const bool is_plain = std::abs(number) >= 1 && std::abs(number) < kLargestWithoutExponent;
    char digits[kLongestNumber];
    const std::chars_format format = is_plain ? std::chars_format::fixed : std::chars_format::general;
    std::string text(digits, std::to_chars(digits, std::end(digits), number, format).ptr);
    std::ranges::replace(text, 'e', 'E');
    return text;
}

std::optional<double> ParseNumber(std::string_view text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // `from_chars` also accepts `inf` and `nan`, and stops without an error at the first character
    // that does not fit. Hence the checks of the end and of the value.
    const bool is_number = error == std::errc() && end == text.data() + text.size() && std::isfinite(number);
    return is_number ? std::optional(number) : std::nullopt;
}

std::optional<int32_t> DateToSylkSerial(DateRecord date) {
    if (date.year < kFirstDay.year) return std::nullopt;
    // `VDate` counts real days, so the day that never was is answered before it is asked. 28
    // February 1900 is 59; 1 March is the 60th real day and moves up to 61.
    if (date == kFalseLeapDay) return kFalseLeapDaySerial;
    const int32_t day = VDate(date).GetDayNumber() - VDate(kFirstDay).GetDayNumber() + 1;
    return day < kFalseLeapDaySerial ? day : day + 1;
}

std::optional<DateRecord> SylkSerialToDate(double serial) {
    if (serial < 1 || serial > *DateToSylkSerial(kLastDay)) return std::nullopt;
    const auto day = static_cast<int32_t>(serial);
    if (day == kFalseLeapDaySerial) return kFalseLeapDay;
    VDate date(kFirstDay);
    // Serial 1 is the first day itself, so 1 is taken off, and past the false leap day another 1:
    // 61 adds 59 days and gives 1 March.
    date.SetFromDayNumber(date.GetDayNumber() + day - (day < kFalseLeapDaySerial ? 1 : 2));
    return date.GetDate();
}

}  // namespace sylk
