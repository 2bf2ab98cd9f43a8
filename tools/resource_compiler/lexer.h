#pragma once

#include "resource_compiler/statement.h"

namespace resource_compiler {

/// Takes a UTF-8 source apart. Spaces, comments and continued line ends are skipped between tokens.
class Lexer {
public:
    /// What Peek answers when the source is used up.
    static constexpr char kEnd = '\0';

    Lexer(std::string_view source, std::string file);

    /// The first character of the next token.
    char Peek();
    /// Passes over the next token if it is this punctuation, or the end of a line for '\n'.
    bool Take(char token);
    Value TakeValue();

    [[nodiscard]] const Location& Where() const { return where_; }

private:
    std::string TakeQuoted(char quote);
    std::string_view TakeBareText();
    [[noreturn]] void Fail(const std::string& message) const { throw SourceError(where_, message); }

    std::string_view rest_;
    Location where_;
};

}  // namespace resource_compiler
