#include "devhost/script/statement.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <unordered_map>

#include "devhost/encoding.h"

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

constexpr bool EndsWord(char character) {
    return IsBlank(character) || character == '=' || character == '"' || character == '[' || character == ']';
}

std::string_view CheckName(std::string_view word) {
    const auto is_letter = [](unsigned char c) { return c > 127 || c == '_' || std::isalnum(c); };
    if (word.empty() || IsDigit(word.front()) || !std::ranges::all_of(word, is_letter)) {
        Fail("not the name of a variable", word);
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

void AppendUtf8(std::string_view bytes, std::wstring& text) {
    if (std::ranges::all_of(bytes, [](unsigned char c) { return c <= 127; })) {
        text.append(bytes.begin(), bytes.end());
    } else {
        text += Decode(bytes, Encoding::kUtf8);
    }
}

const CommandInfo* FindByName(std::string_view name) {
    static const auto commands = [] {
        std::unordered_map<std::string_view, const CommandInfo*> by_name;
        for (const CommandInfo& command : kCommandTable) by_name[command.name] = &command;
        return by_name;
    }();
    const auto found = commands.find(name);
    return found == commands.end() ? nullptr : found->second;
}

const CommandInfo* FindByNumber(int32_t number) {
    const CommandInfo* found = std::ranges::lower_bound(kCommandTable, number, {}, &CommandInfo::number);
    return found != std::end(kCommandTable) && found->number == number ? found : nullptr;
}

}  // namespace

const Statement& StatementParser::Parse(std::string_view line) {
    rest_ = line;
    statement_.kind = Statement::Kind::kNothing;
    statement_.command = nullptr;
    statement_.terms.clear();
    if (AtEnd()) return statement_;

    const std::string_view word = TakeWord();
    if (Take('=')) {
        statement_.kind = Statement::Kind::kAssign;
        statement_.variable = CheckName(word);
        ParseValue();
    } else if (word == "print") {
        statement_.kind = Statement::Kind::kPrint;
        ParseValue();
    } else {
        statement_.kind = Statement::Kind::kRun;
        statement_.command = FindCommandOf(word);
    }

    while (statement_.command && !AtEnd()) ParseTerm(statement_.terms.emplace_back());
    if (!AtEnd()) Fail("too much on the line", rest_);
    return statement_;
}

// Digits alone are a command's number here, so a variable gets a whole number as "3.0".
void StatementParser::ParseValue() {
    if (AtEnd()) throw ScriptMistake("a command or a value is missing");
    const std::string_view start = rest_;
    const std::string_view word = TakeWord();
    if (!word.empty() &&
        (std::isalpha(static_cast<unsigned char>(word.front())) || std::ranges::all_of(word, IsDigit))) {
        statement_.command = FindCommandOf(word);
    } else {
        rest_ = start;
        ParseTerm(statement_.terms.emplace_back());
    }
}

const CommandInfo* StatementParser::FindCommandOf(std::string_view word) {
    constexpr int32_t kAreaKind = 1;
    const auto number = ReadNumber<int32_t>(word);
    if (const CommandInfo* command = number ? FindByNumber(*number) : FindByName(word)) return command;
    // The plug-in refuses an unknown number itself, but would take these for events.
    if (!number || *number < 0 || static_cast<uint16_t>(*number) == kAreaKind) {
        Fail("not a command", word.empty() ? rest_ : word);
    }
    unknown_command_.number = *number;
    return &unknown_command_;
}

void StatementParser::ParseTerm(Term& term) {
    if (Take('"')) {
        term.kind = Term::Kind::kText;
        return ParseText(term.text);
    }
    if (Take('[')) {
        term.kind = Term::Kind::kArray;
        return ParseArray(term.items);
    }
    const std::string_view word = TakeWord();
    if (word.starts_with('$')) {
        term.kind = Term::Kind::kVariable;
        term.name = CheckName(word.substr(1));
    } else if (const auto number = ReadNumber<double>(word); number && std::isfinite(*number)) {
        term.number = *number;
    } else if (const auto date = ReadDate(word)) {
        term.kind = Term::Kind::kDate;
        term.date = *date;
    } else {
        Fail("not a value", word.empty() ? rest_ : word);
    }
}

void StatementParser::ParseText(std::wstring& text) {
    while (true) {
        const size_t end = rest_.find_first_of("\"\\");
        if (end == rest_.npos || rest_.substr(end) == "\\") throw ScriptMistake("a text is not closed");
        AppendUtf8(rest_.substr(0, end), text);
        if (rest_[end] == '"') return rest_.remove_prefix(end + 1);
        text += Unescape(rest_[end + 1]);
        rest_.remove_prefix(end + 2);
    }
}

void StatementParser::ParseArray(std::vector<Term>& items) {
    while (!Take(']')) {
        if (AtEnd() || rest_.front() == '[') throw ScriptMistake("an array is not closed");
        ParseTerm(items.emplace_back());
        const Term::Kind kind = items.back().kind;
        if (kind != items.front().kind || (kind != Term::Kind::kNumber && kind != Term::Kind::kText)) {
            throw ScriptMistake("an array holds either numbers or texts");
        }
    }
}

std::string_view StatementParser::TakeWord() {
    const std::string_view word(rest_.begin(), std::ranges::find_if(rest_, EndsWord));
    rest_.remove_prefix(word.size());
    return word;
}

bool StatementParser::Take(char character) {
    if (AtEnd() || rest_.front() != character) return false;
    rest_.remove_prefix(1);
    return true;
}

bool StatementParser::AtEnd() {
    while (!rest_.empty() && IsBlank(rest_.front())) rest_.remove_prefix(1);
    return rest_.empty() || rest_.front() == '#';
}

}  // namespace devhost
