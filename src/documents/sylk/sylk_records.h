// SYLK's records, which are lines of fields between semicolons, and the forms of what they carry.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/framework.h"
#include "documents/line_reader.h"
#include "values/date.h"

namespace sylk {

/// A letter and its content, which is taken from the front.
class Field {
public:
    explicit Field(std::string_view text) : rest_(text), letter_(TakeChar()) {}

    [[nodiscard]] char Letter() const { return letter_; }
    /// What is left of the content, still escaped.
    [[nodiscard]] std::string_view Rest() const { return rest_; }

    /// The next character; 0 when nothing is left.
    char TakeChar();
    /// The number that follows, held to 32 bits; 0 without one.
    int32_t TakeNumber();

private:
    std::string_view rest_;
    char letter_;
};

/// One record, which refers to the line that it is made of.
class Record {
public:
    explicit Record(std::string_view line) : rest_(line), type_(TakePiece()) {}

    [[nodiscard]] std::string_view Type() const { return type_; }
    [[nodiscard]] std::optional<Field> NextField();

private:
    std::string_view TakePiece();

    std::string_view rest_;
    std::string_view type_;
};

/// The records of an open stream from its position on. Throws `tsLanguageError`.
class RecordReader {
public:
    /// Reads the first record, and throws `kErrorNotSylk` unless that is "ID".
    explicit RecordReader(VStream& stream);

    /// The name of the program that wrote the data; may be empty.
    [[nodiscard]] const std::string& Producer() const { return producer_; }
    /// The next record, valid until the next call. Nothing at the record "E" and at the end of the stream.
    [[nodiscard]] std::optional<Record> Next();
    /// Whether the record "E" has been met, before or after a `Rewind`.
    [[nodiscard]] bool HasEnd() const { return has_end_; }
    /// Goes back to the second record.
    void Rewind();

private:
    tsLineReader lines_;
    std::string producer_;
    bool has_end_ = false;
};

/// The text with doubled semicolons and disguised line breaks, as records carry it.
[[nodiscard]] std::string EscapeSylkText(std::string_view text);
/// The text that a record carries. Every line break becomes a carriage return.
[[nodiscard]] std::string UnescapeSylkText(std::string_view text);

/// The number as a text: with a "." whatever the user's separator is, and with the fewest digits that read
/// back as the same number.
[[nodiscard]] std::string NumberText(double number);
/// The number that the text is in SYLK; nothing unless all of it is one.
[[nodiscard]] std::optional<double> ParseNumber(std::string_view text);

// Days count from 1 January 1900, which is 1, and as if that year had a 29 February. There is nothing for a
// day before that one.
[[nodiscard]] std::optional<int32_t> DateToSylkSerial(DateRecord date);
[[nodiscard]] std::optional<DateRecord> SylkSerialToDate(double serial);

}  // namespace sylk
