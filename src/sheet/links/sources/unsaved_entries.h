#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "abi/database.h"
#include "core/framework.h"
#include "core/value.h"

/// What bound cells have put into a table's current record since the sheet last had it saved. The host drops
/// that when another record becomes current.
class tsUnsavedEntries {
public:
    /// For a field that holds its new value by now. `former` is what it held before, and `typed` is empty
    /// unless a person has entered the value.
    void Add(HostField field, const VValue* former, std::wstring typed);
    /// Whether an open form showed the record then. It saves that itself.
    [[nodiscard]] bool AreForms() const { return are_forms_; }

    /// False when a program has gone to another record, and they went with theirs. The host has no number for
    /// a record that outlasts its selection, and any one sign may change alone: other records come before it,
    /// a method tidies the value, or a query leads to another first record.
    [[nodiscard]] bool MayBeInCurrentRecord() const;
    /// Whether the record is in its place and holds all of them.
    [[nodiscard]] bool AreInPlace() const;
    /// For those that were in place before somebody went to other records. If theirs is current again, and
    /// just what it was without them, it gets them back. Otherwise false.
    bool PutBack() const;
    /// What persons have typed. Nothing when it has been taken before.
    [[nodiscard]] std::optional<std::vector<std::wstring>> TakeTyped();

private:
    struct Entry {
        std::set<size_t> former;  ///< Hashes of what the record may have been saved with.
        std::shared_ptr<const VValue> value;
        std::wstring typed;
    };

    [[nodiscard]] bool IsHeld(int16_t field, const Entry& entry) const;
    [[nodiscard]] bool IsRecordInPlace() const;
    /// How many of the record's other fields are as they were.
    [[nodiscard]] size_t CountKept() const;

    int16_t table_ = 0;
    int32_t position_ = 0;              ///< In the selection.
    std::map<int16_t, Entry> entries_;  ///< By field.
    std::map<int16_t, size_t> others_;  ///< A hash of what each other field held at the last entry.
    bool are_forms_ = false;
    bool are_taken_ = false;
};
