#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "abi/command_table.h"
#include "abi/date_record.h"

namespace devhost {

/// A line of a script cannot be understood.
class ScriptMistake : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// A value as a script writes it.
struct Term {
    enum class Kind { kNumber, kText, kDate, kArray, kVariable };

    Kind kind = Kind::kNumber;
    double number = 0;
    DateRecord date;
    std::wstring text;
    std::vector<Term> items;  ///< All numbers, or all texts.
    std::string_view name;    ///< Of a variable, without the "$". It lies in the line.
};

/// One line of a script: something with a value, and what becomes of that.
struct Statement {
    enum class Kind { kNothing, kRun, kPrint, kAssign };

    Kind kind = Kind::kNothing;
    std::string_view variable;  ///< The one assigned to.
    /// Null when the value is the only term. A number that the table lacks has no name and no signature.
    const CommandInfo* command = nullptr;
    std::vector<Term> terms;
};

/// Reads statements. It keeps its memory from line to line, because scripts are long.
class StatementParser {
public:
    /// Valid until the next call, and while the line lives. Throws ScriptMistake.
    const Statement& Parse(std::string_view line);

private:
    void ParseValue();
    const CommandInfo* FindCommandOf(std::string_view word);
    void ParseTerm(Term& term);
    void ParseText(std::wstring& text);
    void ParseArray(std::vector<Term>& items);
    std::string_view TakeWord();
    bool Take(char character);
    bool AtEnd();

    std::string_view rest_;
    Statement statement_;
    CommandInfo unknown_command_ = {};
};

}  // namespace devhost
