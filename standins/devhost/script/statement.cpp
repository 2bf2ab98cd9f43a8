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

constexpr bool IsBlank(char character) {
    return character == ' ' || character == '\t' || character == '\r';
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

constexpr auto kEndsWord = [] {
    std::array<bool, 256> ends = {};
    for (const char character : std::string_view(" \t\r\n=\"[]")) ends[character] = true;
    return ends;
}();

constexpr bool EndsWord(unsigned char character) {
    return kEndsWord[character];
}

/// Takes the characters off the front of the text for which the condition holds.
template <typename Condition>
std::string_view TakeWhile(std::string_view& text, Condition condition) {
    size_t length = 0;
    while (length < text.size() && condition(text[length])) ++length;
    const std::string_view taken(text.data(), length);
    text.remove_prefix(length);
    return taken;
}

bool IsAtEndOfLine(std::string_view text) {
    return text.empty() || text.front() == '\n';
}

inline std::string_view CheckName(std::string_view word) {
    const auto is_letter = [](char c) { return IsLetter(c) || IsDigit(c) || c == '_' || !IsAscii(c); };
    if (word.empty() || IsDigit(word.front()) || !std::ranges::all_of(word, is_letter)) {
        Fail("not a name", word);
    }
    return word;
}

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

/// Writes no more characters than there are bytes, and answers their end.
wchar_t* WriteDecoded(std::string_view utf8, wchar_t* out) {
    for (size_t index = 0; index < utf8.size(); ++index) {
        if (!IsAscii(utf8[index])) return std::ranges::copy(Decode(utf8, Encoding::kUtf8), out).out;
        out[index] = utf8[index];
    }
    return out + utf8.size();
}

const CommandInfo* FindByNumber(int32_t number) {
    const CommandInfo* found = std::ranges::lower_bound(kCommandTable, number, {}, &CommandInfo::number);
    return found != std::end(kCommandTable) && found->number == number ? found : nullptr;
}

const CommandInfo* FindByName(std::string_view name) {
    static const auto commands = [] {
        NameMap<const CommandInfo*> by_name;
        for (const CommandInfo& command : kCommandTable) by_name.Add(command.name, &command);
        return by_name;
    }();
    const auto found = commands.Find(name);
    return found ? *found : nullptr;
}

}  // namespace

const Statement& StatementParser::TakeStatement(std::string_view& lines) {
    rest_ = lines;
    statement_ = {};
    // No text is longer than it is written, so none of them has to move for a later one.
    if (characters_.size() < lines.size()) characters_.resize(lines.size());
    next_character_ = characters_.data();

    if (!AtEnd()) ParseStatement();
    lines = rest_.substr(std::min(RestOfLine().size() + 1, rest_.size()));
    return statement_;
}

void StatementParser::ParseStatement() {
    const std::string_view word = TakeWord();
    if (Take('=')) {
        statement_.kind = Statement::Kind::kAssign;
        statement_.name = CheckName(word);
        ParseValue();
    } else if (SameSpelling()(word, "print")) {
        statement_.kind = Statement::Kind::kPrint;
        ParseValue();
    } else if (SameSpelling()(word, "return")) {
        statement_.kind = Statement::Kind::kReturn;
        ParseValue();
    } else if (SameSpelling()(word, "method")) {
        ParseMethodHead();
    } else if (SameSpelling()(word, "end")) {
        statement_.kind = Statement::Kind::kEnd;
    } else {
        statement_.kind = Statement::Kind::kRun;
        ParseCommand(word);
    }
    if (!AtEnd()) Fail("too much on the line", RestOfLine());
}

// Digits alone are a command's number here, so a variable gets a whole number as "3.0".
void StatementParser::ParseValue() {
    if (AtEnd()) throw ScriptMistake("a command or a value is missing");
    const std::string_view start = rest_;
    const std::string_view word = TakeWord();
    if (!word.empty() && (IsLetter(word.front()) || std::ranges::all_of(word, IsDigit))) {
        ParseCommand(word);
    } else {
        rest_ = start;
        ParseTerm(AddTerm());
    }
}

void StatementParser::ParseMethodHead() {
    statement_.kind = Statement::Kind::kMethod;
    if (AtEnd()) throw ScriptMistake("the method's name is missing");
    statement_.name = CheckName(TakeWord());
    while (!AtEnd()) {
        if (rest_.front() != '$') Fail("not a variable", RestOfLine());
        ParseTerm(AddTerm());
    }
}

void StatementParser::ParseCommand(std::string_view word) {
    constexpr int32_t kAreaKind = 1;
    if (const auto number = ReadNumber<int32_t>(word)) {
        unknown_command_.number = *number;
        statement_.command = FindByNumber(*number);
        // The plug-in refuses an unknown number itself, but would take these for events.
        const bool is_event = *number < 0 || static_cast<uint16_t>(*number) == kAreaKind;
        if (!statement_.command && !is_event) statement_.command = &unknown_command_;
    } else {
        statement_.command = FindByName(word);
        if (!statement_.command) statement_.host_command = FindHostCommand(word);
    }
    if (!statement_.command && !statement_.host_command)
        Fail("not a command", word.empty() ? RestOfLine() : word);
    while (!AtEnd()) ParseTerm(AddTerm());
}

inline Term& StatementParser::AddTerm() {
    const size_t count = statement_.terms.size();
    if (count == terms_.size()) terms_.emplace_back();
    statement_.terms = {terms_.data(), count + 1};
    return terms_[count];
}

void StatementParser::ParseTerm(Term& term) {
    std::string_view rest = rest_;
    if (const auto number = TakeShortDecimal(rest); number && (rest.empty() || EndsWord(rest.front()))) {
        rest_ = rest;
        term.kind = Term::Kind::kNumber;
        term.number = *number;
        return;
    }

    const std::string_view word = TakeWord();
    if (word.empty()) {
        if (Take('[')) return ParseArray(term);
        if (!Take('"')) Fail("not a value", RestOfLine());
        term.kind = Term::Kind::kText;
        term.text = ParseText();
    } else if (word.front() == '$') {
        term.kind = Term::Kind::kVariable;
        term.name = CheckName(word.substr(1));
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

std::wstring_view StatementParser::ParseText() {
    const auto take_character = [this] {
        if (IsAtEndOfLine(rest_)) throw ScriptMistake("a text is not closed");
        const char character = rest_.front();
        rest_.remove_prefix(1);
        return character;
    };
    const auto is_plain = [](char c) { return c != '"' && c != '\\' && c != '\n'; };

    wchar_t* const start = next_character_;
    wchar_t* end = WriteDecoded(TakeWhile(rest_, is_plain), start);
    while (take_character() == '\\') {
        *end++ = Unescape(take_character());
        end = WriteDecoded(TakeWhile(rest_, is_plain), end);
    }
    *end = L'\0';
    next_character_ = end + 1;
    return {start, end};
}

void StatementParser::ParseArray(Term& array) {
    array.kind = Term::Kind::kArray;
    array.numbers.clear();
    array.texts.clear();
    Term item;
    while (!Take(']')) {
        if (AtEnd() || rest_.front() == '[') throw ScriptMistake("an array is not closed");
        ParseTerm(item);
        if (item.kind == Term::Kind::kNumber && array.texts.empty()) {
            array.numbers.push_back(item.number);
        } else if (item.kind == Term::Kind::kText && array.numbers.empty()) {
            array.texts.push_back(item.text);
        } else {
            throw ScriptMistake("an array holds either numbers or texts");
        }
    }
}

inline std::string_view StatementParser::TakeWord() {
    return TakeWhile(rest_, [](char c) { return !EndsWord(c); });
}

inline bool StatementParser::Take(char character) {
    if (AtEnd() || rest_.front() != character) return false;
    rest_.remove_prefix(1);
    return true;
}

inline bool StatementParser::AtEnd() {
    TakeWhile(rest_, [](char c) { return IsBlank(c); });
    return IsAtEndOfLine(rest_) || rest_.front() == '#';
}

std::string_view StatementParser::RestOfLine() const {
    std::string_view rest = rest_;
    return TakeWhile(rest, [](char c) { return c != '\n'; });
}

}  // namespace devhost
