/*
 * Parses a script one line at a time into a Statement. TakeStatement sets a cursor on the caller's
 * text, ParseStatement chooses the kind of statement by the first word, and the methods below it
 * read values, commands and terms, all moving that same cursor. The statement, its terms and its
 * texts lie in storage that the parser uses again, so they hold only until the next call. A line
 * that does not fit the grammar ends in a ScriptMistake.
 */
#include "devhost/script/statement.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>

#include "devhost/encoding.h"
#include "devhost/script/host_commands.h"
#include "devhost/script/name_map.h"
#include "devhost/script/reals.h"

namespace devhost {
namespace {

[[noreturn]] void Fail(std::string_view message, std::string_view subject) {
    throw ScriptMistake(std::string(message) + ": " + std::string(subject));
}

constexpr bool IsDigit(char character) {
    return character >= '0' && character <= '9';
}

constexpr bool IsLetter(char character) {
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
}

constexpr bool IsAscii(unsigned char character) {
    return character <= 127;
}

/// Sorts of characters, as bits.
enum : uint8_t { kBlank = 1, kEndsWord = 2, kInName = 4, kPlainInText = 8 };

// One table lookup per byte answers for several sorts at once. The line break ends a word but is
// no blank, so skipping blanks never runs into the next line. The carriage return is a blank,
// which lets lines end in "\r\n".
constexpr auto kSortsOfCharacters = [] {
    constexpr auto is_one_of = [](char character, std::string_view some) {
        return some.find(character) != some.npos;
    };
    std::array<uint8_t, 256> sorts = {};
    for (int code = 0; code < 256; ++code) {
        const char character = static_cast<char>(code);
        if (is_one_of(character, " \t\r")) sorts[code] |= kBlank;
        if (is_one_of(character, " \t\r\n=\"[]")) sorts[code] |= kEndsWord;
        // Every byte of a longer UTF-8 sequence is above 127, so letters beyond ASCII pass in
        // names without being decoded.
        if (IsLetter(character) || IsDigit(character) || character == '_' || !IsAscii(character))
            sorts[code] |= kInName;
        if (IsAscii(character) && !is_one_of(character, "\"\\\n")) sorts[code] |= kPlainInText;
    }
    return sorts;
}();

// The parameter is unsigned because a plain char above 127 may be negative and would index before
// the table.
constexpr bool Is(uint8_t sorts, unsigned char character) {
    return (kSortsOfCharacters[character] & sorts) != 0;
}

inline std::string_view CheckName(std::string_view word) {
    const auto is_in_name = [](char character) { return Is(kInName, character); };
    if (word.empty() || IsDigit(word.front()) || !std::ranges::all_of(word, is_in_name)) {
        Fail("not a name", word);
    }
    return word;
}

// The number must fill the whole word and fit its type: "12x" gives nothing, and neither does
// 40000 as an int16_t.
template <typename Number>
std::optional<Number> ReadNumber(std::string_view word) {
    Number number;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size()) return std::nullopt;
    return number;
}

std::optional<DateRecord> ReadDate(std::string_view word) {
    constexpr std::string_view kForm = "2026-12-31";
    if (word.size() != kForm.size() || word[4] != '-' || word[7] != '-') return std::nullopt;
    const auto year = ReadNumber<int16_t>(word.substr(0, 4));
    const auto month = ReadNumber<int16_t>(word.substr(5, 2));
    const auto day = ReadNumber<int16_t>(word.substr(8, 2));
    // Zero is allowed for month and day, so the empty date 0000-00-00 can be written. The lower
    // bounds are needed because "-1" also fills two characters and reads as a number.
    if (!year || !month || !day || *month < 0 || *month > 12 || *day < 0 || *day > 31) return std::nullopt;
    return DateRecord{.day = *day, .month = *month, .year = *year};
}

wchar_t Unescape(char letter) {
    switch (letter) {
        case '"':
        case '\\': return letter;
        case 't': return L'\t';
        case 'r': return L'\r';
        case 'n': return L'\n';
        default: Fail("unknown escape", std::string{'\\', letter});
    }
}

// The binary search relies on kCommandTable being sorted by number.
const CommandInfo* FindByNumber(int32_t number) {
    const CommandInfo* found = std::ranges::lower_bound(kCommandTable, number, {}, &CommandInfo::number);
    return found != std::end(kCommandTable) && found->number == number ? found : nullptr;
}

/// Whether the digits are the number of a command that takes no arguments.
bool RunsAlone(std::string_view digits) {
    const auto number = ReadNumber<int32_t>(digits);
    const CommandInfo* command = number ? FindByNumber(*number) : nullptr;
    return command && command->arguments.empty();
}

const CommandInfo* FindByName(std::string_view name) {
    // Built at the first call and kept; the entries point into kCommandTable.
    static const auto commands = [] {
        NameMap<const CommandInfo*> by_name;
        for (const CommandInfo& command : kCommandTable) by_name.Add(command.name, &command);
        return by_name;
    }();
    const auto found = commands.Find(name);
    return found ? *found : nullptr;
}

}  // namespace

template <typename Condition>
inline std::string_view StatementParser::TakeWhile(Condition condition) {
    const char* const start = next_;
    const char* next = start;
    while (next != end_ && condition(*next)) ++next;
    next_ = next;
    return {start, next};
}

// The word may be empty, when a quote, a bracket or "=" comes next. A "#" does not end a word, so
// a comment right after one needs a blank before it.
inline std::string_view StatementParser::TakeWord() {
    return TakeWhile([](char character) { return !Is(kEndsWord, character); });
}

// Skips blanks as it looks. After a false answer next_ stands on a character that is there and is
// not blank, and callers read *next_ on the strength of that.
inline bool StatementParser::AtEnd() {
    TakeWhile([](char character) { return Is(kBlank, character); });
    return next_ == end_ || *next_ == '\n' || *next_ == '#';
}

inline bool StatementParser::Take(char character) {
    if (AtEnd() || *next_ != character) return false;
    ++next_;
    return true;
}

std::string_view StatementParser::TakeRestOfLine() {
    return TakeWhile([](char character) { return character != '\n'; });
}

const Statement& StatementParser::TakeStatement(std::string_view& lines) {
    next_ = lines.data();
    end_ = next_ + lines.size();
    // Only the view of the terms is emptied; terms_ keeps its entries for AddTerm to fill again.
    statement_ = {};
    // No text is longer than it is written, so none of them has to move for a later one.
    if (characters_.size() < lines.size()) characters_.resize(lines.size());
    next_character_ = characters_.data();

    if (!AtEnd()) ParseStatement();
    TakeRestOfLine();
    if (next_ != end_) ++next_;
    // Reached only when the line was understood: after a ScriptMistake the caller's view still
    // begins with the bad line.
    lines.remove_prefix(next_ - lines.data());
    return statement_;
}

void StatementParser::ParseStatement() {
    const std::string_view word = TakeWord();
    // Tested before the keywords, so "print = 2.0" assigns to a variable named print.
    if (Take('=')) {
        statement_.kind = Statement::Kind::kAssign;
        statement_.name = CheckName(word);
        ParseValue();
    } else if (word == "print") {
        statement_.kind = Statement::Kind::kPrint;
        ParseValue();
    } else if (word == "return") {
        statement_.kind = Statement::Kind::kReturn;
        ParseValue();
    } else if (word == "method") {
        ParseMethodHead();
    } else if (word == "end") {
        statement_.kind = Statement::Kind::kEnd;
    } else {
        statement_.kind = Statement::Kind::kRun;
        ParseCommand(word);
    }
    // Commands take terms up to the end of the line, but a value is a single term: in print "a"
    // "b" the second text ends up here.
    if (!AtEnd()) Fail("too much on the line", TakeRestOfLine());
}

// Digits alone are a command's number here, so a variable gets a whole number as "3.0".
void StatementParser::ParseValue() {
    if (AtEnd()) throw ScriptMistake("a command or a value is missing");
    const char* const start = next_;
    const std::string_view word = TakeWord();
    const bool is_number = !word.empty() && std::ranges::all_of(word, IsDigit);
    // "x = 3" is refused unless command 3 takes no arguments, while "x = 3 4.0" runs command 3
    // with one argument. "3.0" and "-3" are not digits alone and go on as terms.
    if (is_number && AtEnd() && !RunsAlone(word)) {
        throw ScriptMistake("digits alone are the number of a command: write " + std::string(word) +
                            ".0 for the value");
    }
    if (is_number || (!word.empty() && IsLetter(word.front()))) {
        ParseCommand(word);
    } else {
        // The word was only a look ahead, and ParseTerm has to read it from its first character.
        next_ = start;
        ParseTerm(AddTerm());
    }
}

void StatementParser::ParseMethodHead() {
    statement_.kind = Statement::Kind::kMethod;
    if (AtEnd()) throw ScriptMistake("the method's name is missing");
    statement_.name = CheckName(TakeWord());
    while (!AtEnd()) {
        // With this check ParseTerm can only take its variable branch, so no literal gets into a
        // method's head.
        if (*next_ != '$') Fail("not a variable", TakeRestOfLine());
        ParseTerm(AddTerm());
    }
}

void StatementParser::ParseCommand(std::string_view word) {
    constexpr int32_t kAreaKind = 1;
    const bool is_name = !word.empty() && IsLetter(word.front());
    if (const auto number = is_name ? std::nullopt : ReadNumber<int32_t>(word)) {
        unknown_command_.number = *number;
        statement_.command = FindByNumber(*number);
        // The plug-in refuses an unknown number itself, but would take these for events.
        const bool is_event = *number < 0 || static_cast<uint16_t>(*number) == kAreaKind;
        if (!statement_.command && !is_event) statement_.command = &unknown_command_;
    } else {
        statement_.command = FindByName(word);
        // Asked second, so a name in the command table wins over a host command of the same name.
        if (!statement_.command) statement_.host_command = FindHostCommand(word);
    }
    if (!statement_.command && !statement_.host_command)
        Fail("not a command", word.empty() ? TakeRestOfLine() : word);
    while (!AtEnd()) ParseTerm(AddTerm());
}

// Growing terms_ may move its entries, so the view is set anew each time, and the returned
// reference holds only until the next call. A used entry still has its old contents: only the
// fields that belong to its kind may be read.
inline Term& StatementParser::AddTerm() {
    const size_t count = statement_.terms.size();
    if (count == terms_.size()) terms_.emplace_back();
    statement_.terms = {terms_.data(), count + 1};
    return terms_[count];
}

// Callers have just had a false answer from AtEnd, so *next_ can be read at once.
void StatementParser::ParseTerm(Term& term) {
    if (*next_ == '$') {
        ++next_;
        term.kind = Term::Kind::kVariable;
        term.name = CheckName(TakeWord());
        return;
    }
    const char* const number_end = ReadShortDecimal(next_, end_, term.number);
    // The short reading counts only if the word ends with it. One that stopped at the first dash
    // of 2026-12-31 is dropped, and the whole word is tried below as a real and then as a date.
    if (number_end && (number_end == end_ || Is(kEndsWord, *number_end))) {
        next_ = number_end;
        term.kind = Term::Kind::kNumber;
        return;
    }

    const std::string_view word = TakeWord();
    if (word.empty()) {
        if (Take('[')) return ParseArray(term);
        if (!Take('"')) Fail("not a value", TakeRestOfLine());
        term.kind = Term::Kind::kText;
        term.text = ParseText();
    } else if (const auto number = ReadReal(word)) {
        term.kind = Term::Kind::kNumber;
        term.number = *number;
    } else if (const auto date = ReadDate(word)) {
        term.kind = Term::Kind::kDate;
        term.date = *date;
    } else {
        Fail("not a value", word);
    }
}

// Begins after the opening quote and takes the closing one. The text goes into characters_ with a
// zero behind it that the view leaves out: "a\tb" is written in 6 bytes and fills 4 places, the
// zero included.
std::wstring_view StatementParser::ParseText() {
    const auto take_character = [this] {
        if (next_ == end_ || *next_ == '\n') throw ScriptMistake("a text is not closed");
        return *next_++;
    };

    wchar_t* const start = next_character_;
    wchar_t* end = start;
    while (true) {
        const char* next = next_;
        for (; next != end_ && Is(kPlainInText, *next); ++next) *end++ = *next;
        next_ = next;
        const char character = take_character();
        if (character == '"') break;
        if (character == '\\') {
            *end++ = Unescape(take_character());
        } else {
            // The first byte of a sequence beyond ASCII has been taken already. Stepping back lets
            // the whole run be decoded in one piece.
            --next_;
            const std::string_view utf8 = TakeWhile([](char c) { return !IsAscii(c); });
            end = std::ranges::copy(Decode(utf8, Encoding::kUtf8), end).out;
        }
    }
    *end = L'\0';
    next_character_ = end + 1;
    return {start, end};
}

void StatementParser::ParseArray(Term& array) {
    array.kind = Term::Kind::kArray;
    // The term may have held another array before, and leftover items would join this one.
    array.numbers.clear();
    array.texts.clear();
    Term item;
    while (!Take(']')) {
        // An array has to close on its own line, before any comment, and cannot hold another
        // array.
        if (AtEnd() || *next_ == '[') throw ScriptMistake("an array is not closed");
        ParseTerm(item);
        // The first item settles the sort. In [1.0 "a"] the text finds numbers already there and
        // is refused, as variables and dates are anywhere in an array. Digits alone are fine here,
        // since no command can stand inside.
        if (item.kind == Term::Kind::kNumber && array.texts.empty()) {
            array.numbers.push_back(item.number);
        } else if (item.kind == Term::Kind::kText && array.numbers.empty()) {
            array.texts.push_back(item.text);
        } else {
            throw ScriptMistake("an array holds either numbers or texts");
        }
    }
}

}  // namespace devhost
