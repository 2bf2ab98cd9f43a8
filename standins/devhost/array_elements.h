#pragma once

// The elements of a host array, seen as single values.

#include "abi/host_value.h"

namespace devhost {

class Value;

/// An array of `count` zero or empty items, which the caller owns.
[[nodiscard]] HostValue NewArray(HostKind kind, int32_t count);

/// Whether the record is an array whose count and handle both reach to `index`.
[[nodiscard]] bool HasElement(const HostValue& array, int32_t index);

/// Whether the elements hold texts, handles or pictures of their own.
[[nodiscard]] bool ElementsOwnStorage(HostKind kind);

/// An existing element as a single value that shares its storage.
[[nodiscard]] HostValue BorrowElement(const HostValue& array, int32_t index);

/// Stores a converted copy of `item` into an existing element, without releasing what was there.
void FillElement(HostValue& array, int32_t index, const Value& item);

}  // namespace devhost
