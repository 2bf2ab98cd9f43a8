#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "abi/database.h"
#include "abi/host_value.h"
#include "core/object.h"

namespace oldpack {

/// Owns host arrays, with the texts and pictures that their elements hold. Read and write the arrays with
/// VEngine's element getters and setters.
class VHostArraySet {
public:
    VHostArraySet() = default;
    VHostArraySet(VHostArraySet&& other) noexcept : arrays_(std::exchange(other.arrays_, {})) {}
    VHostArraySet& operator=(VHostArraySet other) noexcept {
        arrays_.swap(other.arrays_);
        return *this;
    }
    ~VHostArraySet();

    /// Takes over what the array holds.
    void Append(const HostValue& array) { arrays_.push_back(array); }

    [[nodiscard]] int32_t Count() const { return static_cast<int32_t>(arrays_.size()); }
    /// Numbered from 1; null for a number that no array has.
    [[nodiscard]] HostValue* GetArray(int32_t number) { return Has(number) ? &arrays_[number - 1] : nullptr; }
    [[nodiscard]] const HostValue* GetArray(int32_t number) const {
        return Has(number) ? &arrays_[number - 1] : nullptr;
    }

private:
    [[nodiscard]] bool Has(int32_t number) const { return number >= 1 && number <= Count(); }

    std::vector<HostValue> arrays_;
};

/// Fetches a stretch of a table's current selection in one call, as one array for each field.
class VSelectionToArrayRequest : public VObject {
public:
    explicit VSelectionToArrayRequest(int16_t table = 0) : table_(table) {}

    /// Drops the fields.
    void SetTable(int16_t table);
    /// The field may belong to a related table.
    void AddField(HostField field) { fields_.push_back(field); }
    [[nodiscard]] int16_t CountFields() const { return static_cast<int16_t>(fields_.size()); }
    void Clear() { fields_.clear(); }

    /// Element 1 of each array is the record at `first_position`, counted from 1; the arrays end with the
    /// selection. Nothing without fields, and when the host fails. The host may move the current record.
    [[nodiscard]] std::optional<VHostArraySet> Execute(int32_t first_position, int32_t record_count) const;

private:
    int16_t table_;
    std::vector<HostField> fields_;
};

}  // namespace oldpack
