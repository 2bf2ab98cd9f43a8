#pragma once

#include <cstddef>
#include <cstdint>

#include "abi/counted_text.h"

#pragma pack(push, 2)

/// A pointer of the host's language to one of its variables.
struct HostVariablePointer {
    uint8_t is_variable;  ///< Not 0.
    uint8_t scope;
    CountedText<31> name;
    int32_t element;  ///< Of an array, or -1 for the whole variable.
    uint8_t reserved[4];
};

/// A pointer to a table (field 0) or to one of its fields. All zero is the nil pointer.
struct HostFieldPointer {
    static constexpr size_t kMaxSubfields = 17;

    uint8_t is_variable;  ///< 0.
    uint8_t reserved;
    uint16_t field;
    uint16_t table;
    uint16_t subfield_count;
    uint16_t subfields[kMaxSubfields];
};

/// What a handle of kind HostKind::kPointer holds.
union HostPointer {
    HostFieldPointer field = {};
    HostVariablePointer variable;

    [[nodiscard]] bool IsVariable() const { return field.is_variable != 0; }
};
static_assert(sizeof(HostPointer) == 42 && sizeof(HostVariablePointer) == 42 &&
              sizeof(HostFieldPointer) == 42);
static_assert(offsetof(HostVariablePointer, name) == 2 && offsetof(HostVariablePointer, element) == 34);
static_assert(offsetof(HostFieldPointer, field) == 2 && offsetof(HostFieldPointer, subfields) == 8);

#pragma pack(pop)

// Service::kGetPointerByName takes in `name` the variable's name, after kInterprocessMark for an interprocess
// variable and before "{index}" for an element. It answers in `handle` a new handle with a HostPointer, or
// null.
//
// Service::kIsSamePointer takes the addresses of two HostVariablePointer records in `param1` and `param2`,
// and answers in `param3` whether their scopes and names stand for one variable.

// The scopes of a HostVariablePointer.
inline constexpr uint8_t kProcessPointerScope = 1;
inline constexpr uint8_t kInterprocessPointerScope = 2;

/// The Mac Roman lozenge.
inline constexpr uint8_t kInterprocessMark = 215;
