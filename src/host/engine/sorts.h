#pragma once

// Sorts that the host carries out on its own data.

#include <cstdint>
#include <string>
#include <vector>

#include "core/object.h"
#include "host/engine/engine_types.h"
#include "values/arrays/number_arrays.h"
#include "values/strings/string_view.h"

namespace oldpack {

/// Sorts the current selection of a table by fields, its own or related ones.
class VSelectionSort : public VObject {
public:
    explicit VSelectionSort(int16_t table) : table_(table) {}

    void AddKey(HostField field, bool ascending) { keys_.push_back({field, ascending}); }
    void Clear() { keys_.clear(); }
    /// Does nothing without a key.
    void Sort() const;

private:
    struct Key {
        HostField field;
        bool ascending;
    };

    int16_t table_;
    std::vector<Key> keys_;
};

/// Sorts host arrays of one size together.
class VMultiArraySort : public VObject {
public:
    enum class Order : int8_t { kDescending = -1, kCarried = 0, kAscending = 1 };

    /// Keeps 31 characters of the name, which may end with the row of an array of arrays in braces.
    void AddArray(const VStringView& name, VariableScope scope, Order order);
    void Clear() { arrays_.clear(); }
    /// Does nothing without an array. `positions` receives the host's account of where the elements went.
    /// False when the host gives none.
    bool Sort(VArrayLong* positions = nullptr) const;

private:
    struct Array {
        std::wstring name;
        VariableScope scope;
        Order order;
    };

    std::vector<Array> arrays_;
};

}  // namespace oldpack
