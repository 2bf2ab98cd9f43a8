#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/framework.h"
#include "core/value.h"
#include "sheet/links/sources/host_state.h"

/// What bound cells have put into a table's current record since the sheet last had it saved. The host drops
/// that when another record becomes current.
class tsUnsavedEntries {
public:
    /// For a field that holds its new value by now. `former` is what it held before, and `typed` is empty
    /// unless a person has entered the value.
    void Add(HostField field, const VValue* former, std::wstring typed);
    /// Whether an open form showed the record then. It saves that itself.
    [[nodiscard]] bool AreForms() const { return are_forms_; }

    /// False when a program has gone to another record, and they went with theirs.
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

    [[nodiscard]] bool AreHeld() const;

    int16_t table_ = 0;
    std::map<int16_t, Entry> entries_;  ///< By field.
    tsHostState rest_;                  ///< The record's other fields at the last entry.
    bool are_forms_ = false;
    bool are_taken_ = false;
};
