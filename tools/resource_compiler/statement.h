#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "abi/four_cc.h"

namespace resource_compiler {

struct Location {
    std::string file;
    int line = 0;

    [[nodiscard]] std::string ToString() const { return file + ":" + std::to_string(line); }
};

/// A mistake in a source. Its text is "FILE:LINE: error: MESSAGE".
class SourceError : public std::runtime_error {
public:
    SourceError(const Location& where, const std::string& message)
        : std::runtime_error(where.ToString() + ": error: " + message) {}
};

/// A word that an encoder accepts, and the number that it stands for.
struct Symbol {
    std::string_view name;
    uint32_t value;
};

/// A number, a "text", a 'CODE' or a word. Each accessor throws SourceError unless the value suits it.
struct Value {
    enum class Kind { kNumber, kText, kCode, kWord };

    Kind kind = Kind::kNumber;
    /// The value of a number or a code.
    int64_t number = 0;
    /// A text in Mac Roman, or a word.
    std::string text;
    Location where;

    [[nodiscard]] int64_t Number(int64_t lowest, int64_t highest) const;
    /// `U8` and `U16` take signed and unsigned numbers alike; `U32` takes a code too.
    [[nodiscard]] uint8_t U8() const { return static_cast<uint8_t>(Number(INT8_MIN, UINT8_MAX)); }
    [[nodiscard]] uint16_t U16() const { return static_cast<uint16_t>(Number(INT16_MIN, UINT16_MAX)); }
    [[nodiscard]] uint32_t U32() const;
    [[nodiscard]] const std::string& Text(size_t max_length = UINT8_MAX) const;
    [[nodiscard]] const std::string& Word() const;
    /// One of the symbols.
    [[nodiscard]] uint32_t Choice(std::initializer_list<Symbol> symbols) const;
    /// Any of the symbols joined by "|", or a number.
    [[nodiscard]] uint32_t Flags(std::initializer_list<Symbol> symbols) const;

    [[noreturn]] void Fail(const std::string& message) const { throw SourceError(where, message); }
};

/// One line of a source, with the block in braces that follows it:
///
///     keyword argument argument field=value { statements }
///
/// It notes what its encoder has looked at, so that a misspelt field does not pass in silence.
class Statement {
public:
    explicit Statement(Location where) : where_(std::move(where)) {}

    /// Empty when the line does not begin with a word.
    [[nodiscard]] const std::string& Keyword() const { return keyword_; }
    [[nodiscard]] const Location& Where() const { return where_; }

    [[nodiscard]] size_t CountArguments() const { return arguments_.size(); }
    /// The argument at an index, which counts from 0.
    [[nodiscard]] const Value& Argument(size_t index) const;
    [[nodiscard]] const Value& Field(std::string_view name) const;
    /// The field, or null when it is left out.
    [[nodiscard]] const Value* FindField(std::string_view name) const;
    [[nodiscard]] Value Field(std::string_view name, int64_t otherwise) const;
    [[nodiscard]] Value TextField(std::string_view name, std::string otherwise = {}) const;

    /// The statements of the block: all of them, or those with a keyword.
    [[nodiscard]] std::vector<std::reference_wrapper<const Statement>> Block() const;
    [[nodiscard]] std::vector<std::reference_wrapper<const Statement>> Block(std::string_view keyword) const;

    [[noreturn]] void Fail(const std::string& message) const { throw SourceError(where_, message); }

    // For the parser and the compiler.

    void AddArgument(Value value);
    void AddField(std::string name, Value value);
    void SetBlock(std::vector<Statement> block) { block_ = std::move(block); }
    /// Replaces the words that name constants, here and in the block.
    void Substitute(const std::map<std::string, Value>& constants);
    /// Throws for the first argument, field or statement that nobody asked for.
    void CheckAllUsed() const;

private:
    struct Slot {
        Value value;
        mutable bool used = false;
    };

    Location where_;
    std::string keyword_;
    std::vector<Slot> arguments_;
    std::map<std::string, Slot, std::less<>> fields_;
    std::vector<Statement> block_;
    mutable bool used_ = false;
};

}  // namespace resource_compiler
