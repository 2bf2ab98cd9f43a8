/*
 * Remembers what was entered in a table's current record, to tell later whether that record is
 * still current and to restore entries that the host has dropped. Add records each value along
 * with the state of the record's other fields; the later checks compare both with what the host
 * holds now.
 */
#include "sheet/links/sources/unsaved_entries.h"

#include <algorithm>
#include <utility>

#include "host/engine/engine.h"
#include "sheet/links/sources/host_fields.h"

namespace {

constexpr size_t kMostFormer = 100;

size_t HashOfField(HostField field) {
    return HashOf(gEngine->GetFieldValue(field).get());
}

}  // namespace

void tsUnsavedEntries::Add(HostField field, const VValue* former, std::wstring typed) {
    table_ = field.table;
    Entry& entry = entries_[field.field];
    // A program may write there without end.
    if (entry.former.size() == kMostFormer) entry.former.clear();
    entry.former.insert(HashOf(former));
    entry.value = gEngine->GetFieldValue(field);
    entry.typed = std::move(typed);
    are_forms_ = !gEngine->TableService537(table_).Or(true);
    are_taken_ = false;
    rest_ = StateOfCurrentRecord({table_, 0});
    // The entered fields are left out, so that the record is still recognised once their values
    // are dropped.
    std::erase_if(rest_.signs, [this](const tsSign& sign) {
        return entries_.contains(HostField::FromPacked(static_cast<int32_t>(sign.field)).field);
    });
}

bool tsUnsavedEntries::AreHeld() const {
    return std::ranges::all_of(entries_, [this](const auto& entry) {
        return HashOfField({table_, entry.first}) == HashOf(entry.second.value.get());
    });
}

bool tsUnsavedEntries::MayBeInCurrentRecord() const {
    const tsHostState present = StateOfCurrentRecord({table_, 0}, rest_.fields);
    // The host has not told.
    if (rest_.IsNothing() || present.IsNothing()) return true;
    return IsSameRecord(rest_, present) && (present.place == rest_.place || AreHeld());
}

bool tsUnsavedEntries::AreInPlace() const {
    // When the host refuses the number, the place counts as unchanged and the values decide.
    return gEngine->GetSelectedRecordNumber(table_).Or(rest_.place) == rest_.place && AreHeld();
}

bool tsUnsavedEntries::PutBack() const {
    const tsHostState present = StateOfCurrentRecord({table_, 0}, rest_.fields);
    if (present.place != rest_.place || rest_.signs.empty() || Compare(rest_, present) != tsLikeness::kAll)
        return false;
    // All fields are checked before one is stored. After entries that turned A into B and B into
    // C, the field must hold A or B again for C to be put back.
    const bool are_dropped = std::ranges::all_of(entries_, [this](const auto& entry) {
        return entry.second.value && entry.second.former.contains(HashOfField({table_, entry.first}));
    });
    return are_dropped && std::ranges::all_of(entries_, [this](const auto& entry) {
               return StoreInField({table_, entry.first}, *entry.second.value);
           });
}

std::optional<std::vector<std::wstring>> tsUnsavedEntries::TakeTyped() {
    // Only the first call gets the texts, as they are moved out; Add makes them available again.
    if (std::exchange(are_taken_, true)) return std::nullopt;
    std::vector<std::wstring> typed;
    for (auto& [field, entry] : entries_) typed.push_back(std::move(entry.typed));
    return typed;
}
