#pragma once

#include "devhost/script/statement.h"
#include "devhost/value.h"

namespace devhost {

/// The host's storage for one argument of a command, for the length of the call.
class Argument {
public:
    /// Answers the address to pass. `variable` is the one that the term names, or null for a literal; both
    /// outlive the call. Throws ScriptMistake when the value cannot be of that kind.
    void* Prepare(ArgumentKind kind, bool is_written, const Term& term, Value* variable);
    /// Gives the variable what the command has written.
    void Finish() {
        if (written_variable_) WriteBack();
        if (owned_.Kind() != HostKind::kUndefined) owned_ = {};
    }

private:
    void WriteBack();
    void* PrepareNumber(double number);
    void* PreparePointer(Value& variable);

    ArgumentKind kind_ = ArgumentKind::kNone;
    Value* written_variable_ = nullptr;
    /// Holds what needs releasing. The command gets a copy of a variable unless that is too dear, because a
    /// cell bound to the variable may change it during the call.
    Value owned_;
    union {
        int32_t long_integer;
        int16_t integer;
        uint8_t byte;
        double real;
        DateRecord date;
        HostText text;
        HostHandle handle;
        HostPicture picture;
    } plain_ = {};
};

/// The result slot of a command, and what it points to.
class ResultSlot {
public:
    /// The result goes into `value`, which a command without one leaves alone.
    ResultSlot(ArgumentKind kind, Value& value);
    ResultSlot(const ResultSlot&) = delete;
    ResultSlot& operator=(const ResultSlot&) = delete;

    [[nodiscard]] void* Address() { return &slot_; }
    /// Once, after the call.
    void Finish();

private:
    ArgumentKind kind_;
    intptr_t slot_ = 0;
    Value& value_;
};

}  // namespace devhost
