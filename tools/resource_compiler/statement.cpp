/*
 * Holds parsed statements and gives checked access to their values. The parser fills a statement
 * through AddArgument, AddField and SetBlock, and Substitute can then replace words by constants.
 * Readers such as the encoders fetch values through Argument, the field methods and Block, which
 * mark what they hand out as used, even on a const statement. CheckAllUsed relies on those marks,
 * so it belongs after the reading. Failed checks are reported through Fail.
 */
#include "resource_compiler/statement.h"

#include <algorithm>

namespace resource_compiler {
namespace {

// The names passed over are collected on the way, so the message can list the full choice when
// none fits.
uint32_t LookUp(const Value& value, std::string_view name, std::initializer_list<Symbol> symbols) {
    std::string choices;
    for (const Symbol& symbol : symbols) {
        if (symbol.name == name) return symbol.value;
        choices.append(choices.empty() ? "" : ", ").append(symbol.name);
    }
    value.Fail(std::string(name) + " is not one of " + choices);
}

}  // namespace

int64_t Value::Number(int64_t lowest, int64_t highest) const {
    // A word that is still here was not replaced by Substitute, so it gets a clearer message than
    // a wrong range.
    if (kind == Kind::kWord) Fail("no constant is named " + text);
    if (kind != Kind::kNumber || number < lowest || number > highest) {
        Fail("expected a number from " + std::to_string(lowest) + " to " + std::to_string(highest));
    }
    return number;
}

uint32_t Value::U32() const {
    // A code is taken as it is. Numbers may be signed or unsigned, and -1 becomes 0xFFFFFFFF.
    return static_cast<uint32_t>(kind == Kind::kCode ? number : Number(INT32_MIN, UINT32_MAX));
}

const std::string& Value::Text(size_t max_length) const {
    if (kind != Kind::kText) Fail("expected a text in double quotes");
    if (text.size() > max_length)
        Fail("the text has more than " + std::to_string(max_length) + " characters");
    return text;
}

const std::string& Value::Word() const {
    if (kind != Kind::kWord) Fail("expected a word");
    return text;
}

uint32_t Value::Choice(std::initializer_list<Symbol> symbols) const {
    return LookUp(*this, Word(), symbols);
}

uint32_t Value::Flags(std::initializer_list<Symbol> symbols) const {
    // A number is taken as the finished bits and is not checked against the symbols.
    if (kind == Kind::kNumber) return U32();
    const std::string_view words = Word();
    uint32_t flags = 0;
    // Splits at the bars: "keep_links|multiple_selection" with the values 0x10 and 0x80 gives
    // 0x90. The comparison includes the end so that a trailing bar yields an empty name, which
    // LookUp then refuses.
    for (size_t start = 0; start <= words.size();) {
        const size_t end = std::min(words.find('|', start), words.size());
        flags |= LookUp(*this, words.substr(start, end - start), symbols);
        start = end + 1;
    }
    return flags;
}

const Value& Statement::Argument(size_t index) const {
    // The index counts from 0, while the message counts from 1.
    if (index >= arguments_.size()) Fail("argument " + std::to_string(index + 1) + " is missing");
    arguments_[index].used = true;
    return arguments_[index].value;
}

// Answers null for an absent field. Otherwise the pointer leads into this statement and lasts no
// longer than the field does.
const Value* Statement::FindField(std::string_view name) const {
    const auto field = fields_.find(name);
    if (field == fields_.end()) return nullptr;
    field->second.used = true;
    return &field->second.value;
}

const Value& Statement::Field(std::string_view name) const {
    if (const Value* value = FindField(name)) return *value;
    Fail("the field " + std::string(name) + " is missing");
}

Value Statement::Field(std::string_view name, int64_t otherwise) const {
    const Value* value = FindField(name);
    // The fallback carries the location of the statement, so a failed check on it still points to
    // a place in the source.
    return value ? *value : Value{Value::Kind::kNumber, otherwise, {}, where_};
}

Value Statement::TextField(std::string_view name, std::string otherwise) const {
    const Value* value = FindField(name);
    return value ? *value : Value{Value::Kind::kText, 0, std::move(otherwise), where_};
}

std::vector<std::reference_wrapper<const Statement>> Statement::Block() const {
    // Marks just the direct children. Their own arguments and blocks still have to be read, or
    // CheckAllUsed reports them.
    for (const Statement& statement : block_) statement.used_ = true;
    return {block_.begin(), block_.end()};
}

// Picks the children with this keyword in source order. An empty keyword picks those that do not
// begin with a word, such as rows of numbers or bare texts. The references point into this
// statement.
std::vector<std::reference_wrapper<const Statement>> Statement::Block(std::string_view keyword) const {
    std::vector<std::reference_wrapper<const Statement>> matches;
    for (const Statement& statement : block_) {
        if (statement.keyword_ != keyword) continue;
        statement.used_ = true;
        matches.emplace_back(statement);
    }
    return matches;
}

void Statement::AddArgument(Value value) {
    // A word becomes the keyword if no keyword or argument precedes it. A word after a number is
    // therefore an ordinary argument.
    if (value.kind == Value::Kind::kWord && keyword_.empty() && arguments_.empty()) {
        keyword_ = std::move(value.text);
    } else {
        arguments_.push_back({std::move(value)});
    }
}

void Statement::AddField(std::string name, Value value) {
    if (fields_.contains(name)) value.Fail("the field " + name + " is given twice");
    fields_.emplace(std::move(name), Slot{std::move(value)});
}

void Statement::Substitute(const std::map<std::string, Value>& constants) {
    const auto substitute = [&](Value& value) {
        // The whole word must match, so a constant's name inside joined flags such as "a|b" is not
        // replaced. Keywords and field names are left alone.
        const auto constant = value.kind == Value::Kind::kWord ? constants.find(value.text) : constants.end();
        if (constant == constants.end()) return;
        // The place of use is kept, so a later error points there and not to the constant's
        // definition.
        value = {constant->second.kind, constant->second.number, constant->second.text, value.where};
    };
    for (Slot& argument : arguments_) substitute(argument.value);
    for (auto& [name, field] : fields_) substitute(field.value);
    for (Statement& statement : block_) statement.Substitute(constants);
}

void Statement::CheckAllUsed() const {
    for (const Slot& argument : arguments_) {
        if (!argument.used) argument.value.Fail("too many arguments");
    }
    for (const auto& [name, field] : fields_) {
        if (!field.used) field.value.Fail("unknown field " + name);
    }
    for (const Statement& statement : block_) {
        // An unread statement is reported as a whole, before its contents are looked at. For one
        // that was read, the check goes on inside.
        if (!statement.used_) statement.Fail("unexpected statement " + statement.keyword_);
        statement.CheckAllUsed();
    }
}

}  // namespace resource_compiler
