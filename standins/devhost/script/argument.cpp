/*
 * Turns the terms of a statement into addresses that a command can be called with, and takes back
 * what it leaves there. Prepare chooses the storage by kind: a union for small values, an owned
 * value for texts and literal arrays, or the variable's own record. After the call, Finish carries
 * longs, integers, times, dates and texts from that storage to the variable. ResultSlot does the
 * like for the result, with its constructor before the call and its Finish after it.
 */
#include "devhost/script/argument.h"

#include <cstddef>

#include "abi/host_array.h"
#include "abi/host_pointer.h"
#include "abi/mac_layer/memory.h"
#include "devhost/host_texts.h"
#include "devhost/script/script_values.h"

namespace devhost {
namespace {

[[noreturn]] void FailToFind(const char* wanted) {
    throw ScriptMistake(std::string("expected ") + wanted);
}

void Expect(bool condition, const char* wanted) {
    if (!condition) FailToFind(wanted);
}

/// Takes signed and unsigned numbers alike.
template <typename Integer>
Integer Narrow(double number) {
    // The range runs from the signed minimum to the unsigned maximum, so 40000 passes for int16_t
    // and is stored as -25536. NaN fails both comparisons. The check has to precede the cast to
    // int64_t, which is undefined for a real out of range.
    const bool fits = number >= std::numeric_limits<std::make_signed_t<Integer>>::min() &&
                      number <= std::numeric_limits<std::make_unsigned_t<Integer>>::max();
    Expect(fits, "a smaller number");
    const auto whole = static_cast<int64_t>(number);
    Expect(static_cast<double>(whole) == number, "a whole number");
    return static_cast<Integer>(whole);
}

/// Where a record keeps its single value.
void* DataOf(Value& value) {
    return value.Record().bytes;
}

}  // namespace

void* Argument::Prepare(ArgumentKind kind, bool is_written, const Term& term, Value* variable) {
    kind_ = kind;
    written_variable_ = is_written ? variable : nullptr;
    // An unset variable first becomes an empty value of the wanted kind, so that the checks below
    // judge that value. It keeps it after the call, even if the command writes nothing.
    if (variable && variable->Kind() == HostKind::kUndefined) *variable = EmptyValueOf(kind);
    const HostKind held = variable ? variable->Kind() : HostKind::kUndefined;

    switch (kind) {
        case ArgumentKind::kText:
            Expect(term.kind == Term::Kind::kText || IsText(held), "a text");
            // A literal that is only read needs no copy: the command gets the address of the
            // term's own characters. A literal that is written to gets a copy too, which is
            // dropped afterwards as there is no variable to receive it.
            if (variable || is_written) {
                owned_ = variable ? Value::Text(variable->AsText()) : Value::Text(term.text);
                return DataOf(owned_);
            }
            plain_.text = {.length = static_cast<int32_t>(term.text.size()), .chars = term.text.data()};
            return &plain_;
        case ArgumentKind::kDate:
            Expect(term.kind == Term::Kind::kDate || held == HostKind::kDate, "a date");
            plain_.date = variable ? variable->AsDate() : term.date;
            return &plain_;
        case ArgumentKind::kBlob:
            Expect(held == HostKind::kBlob, "a variable with a BLOB");
            plain_.handle = variable->Record().blob.handle;
            return &plain_;
        case ArgumentKind::kPicture:
            Expect(held == HostKind::kPicture, "a variable with a picture");
            plain_.picture = variable->Record().picture;
            return &plain_;
        case ArgumentKind::kPointer:
            Expect(held == HostKind::kBlob, "a variable with a BLOB");
            return PreparePointer(*variable);
        case ArgumentKind::kNumberArray:
        case ArgumentKind::kTextArray:
        case ArgumentKind::kAnyArray:
            // The command itself judges what it is given.
            if (!variable) owned_ = ValueOfLiteral(term, kind);
            // A variable's own record is passed, so the command changes the array in place and
            // WriteBack has nothing to do for it.
            return &(variable ? *variable : owned_).Record();
        default:
            Expect(term.kind == Term::Kind::kNumber || IsNumber(held), "a number");
            return PrepareNumber(variable ? variable->AsReal() : term.number);
    }
}

void* Argument::PrepareNumber(double number) {
    switch (kind_) {
        case ArgumentKind::kReal: plain_.real = number; break;
        case ArgumentKind::kInteger: plain_.integer = Narrow<int16_t>(number); break;
        case ArgumentKind::kByte: plain_.byte = Narrow<uint8_t>(number); break;
        default: plain_.long_integer = Narrow<int32_t>(number);
    }
    return &plain_;
}

// Scripts have no pointers, so the variable becomes a BLOB with the record's bytes.
void* Argument::PreparePointer(Value& variable) {
    // Whatever BLOB the variable held is replaced by a zeroed one of exactly the record's size.
    // The command gets the address of its bytes, which is the handle dereferenced once.
    variable = Value::Blob(std::array<uint8_t, sizeof(HostPointer)>());
    return *variable.Record().blob.handle;
}

void Argument::WriteBack() {
    switch (kind_) {
        case ArgumentKind::kLong: return written_variable_->SetLong(plain_.long_integer);
        case ArgumentKind::kInteger: return written_variable_->SetLong(plain_.integer);
        case ArgumentKind::kTime: *written_variable_ = Value::Time(plain_.long_integer); break;
        case ArgumentKind::kDate: *written_variable_ = Value::Date(plain_.date); break;
        case ArgumentKind::kText: *written_variable_ = std::move(owned_); break;
        default: break;  // The command has written in place.
    }
}

// For a real, a text or a date the slot holds the address of the bytes inside the value, so the
// value must stay where it is until the call is over. For other kinds the slot starts as zero and
// takes the result itself.
ResultSlot::ResultSlot(ArgumentKind kind, Value& value) : kind_(kind), value_(value) {
    switch (kind) {
        case ArgumentKind::kReal: value_.SetReal(0); break;
        case ArgumentKind::kText:
        case ArgumentKind::kDate: value_ = EmptyValueOf(kind); break;
        default: return;
    }
    slot_ = reinterpret_cast<intptr_t>(DataOf(value_));
}

void ResultSlot::Finish() {
    switch (kind_) {
        case ArgumentKind::kLong: value_.SetLong(static_cast<int32_t>(slot_)); break;
        case ArgumentKind::kPicture: value_ = Value::Picture(reinterpret_cast<HostPicture>(slot_)); break;
        case ArgumentKind::kBlob: {
            const auto handle = reinterpret_cast<HostHandle>(slot_);
            HostValue blob(HostKind::kBlob);
            // A null handle has no block to measure and becomes a BLOB of size 0.
            blob.blob = {handle ? mac::GetHandleSize(handle) : 0, handle};
            value_ = Value::Adopt(blob);
            break;
        }
        default: break;  // The result was written in place, or there is none.
    }
}

}  // namespace devhost
