#pragma once

#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "abi/command_table.h"
#include "abi/date_record.h"

namespace devhost {

struct HostCommand;

/// A line of a script cannot be understood.
class ScriptMistake : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// A value as a script writes it. Only the members of its kind have a meaning.
struct Term {
    enum class Kind { kNumber, kText, kDate, kArray, kVariable };

    Kind kind = Kind::kNumber;
    double number = 0;
    DateRecord date;
    std::wstring_view text;  ///< A zero follows it.
    std::string_view name;   ///< Of a variable, without the "$".
    // An array has items of one sort only.
    std::vector<double> numbers;
    std::vector<std::wstring_view> texts;
};

/// One line of a script: something with a value, and what becomes of that.
struct Statement {
    enum class Kind { kNothing, kRun, kPrint, kAssign, kReturn, kMethod, kEnd };

    Kind kind = Kind::kNothing;
    std::string_view name;  ///< Of the variable assigned to, or of the method, whose terms are variables.
    /// A number that the table lacks has no name and no signature. Without either command, the value is the
    /// only term.
    const CommandInfo* command = nullptr;
    const HostCommand* host_command = nullptr;
    std::span<const Term> terms;
};

/// Reads statements. It keeps its memory from line to line, because scripts are long.
class StatementParser {
public:
    /// Takes the first line off `lines`. The statement is valid until the next call, and while that line
    /// lives. Throws ScriptMistake.
    const Statement& TakeStatement(std::string_view& lines);

private:
    void ParseStatement();
    void ParseValue();
    void ParseMethodHead();
    void ParseCommand(std::string_view word);
    Term& AddTerm();
    void ParseTerm(Term& term);
    std::wstring_view ParseText();
    void ParseArray(Term& array);
    template <typename Condition>
    std::string_view TakeWhile(Condition condition);
    std::string_view TakeWord();
    bool Take(char character);
    bool AtEnd();
    std::string_view TakeRestOfLine();

    CommandInfo unknown_command_ = {};

    /// What has not been read, up to the end of the last line. These are no string_view, because a processor
    /// takes long to read both halves at once after one has changed.
    const char* next_ = nullptr;
    const char* end_ = nullptr;
    Statement statement_;
    /// The statement's terms, and then spare ones.
    std::vector<Term> terms_;
    /// The statement's texts, one after the other, and where the next one goes.
    std::vector<wchar_t> characters_;
    wchar_t* next_character_ = nullptr;
};

}  // namespace devhost
