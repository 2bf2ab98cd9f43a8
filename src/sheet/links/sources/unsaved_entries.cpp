#include "sheet/links/sources/unsaved_entries.h"

#include <algorithm>
#include <utility>

#include "host/engine/engine.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/links/sources/host_state.h"

namespace {

constexpr size_t kMostFormer = 100;

size_t HashOfField(HostField field) {
    return HashOf(gEngine->GetFieldValue(field).get());
}

}  // namespace

void tsUnsavedEntries::Add(HostField field, const VValue* former, std::wstring typed) {
    table_ = field.table;
    position_ = gEngine->GetSelectedRecordNumber(table_).Or(position_);
    Entry& entry = entries_[field.field];
    // A program may write there without end.
    if (entry.former.size() == kMostFormer) entry.former.clear();
    entry.former.insert(HashOf(former));
    entry.value = gEngine->GetFieldValue(field);
    entry.typed = std::move(typed);
    are_forms_ = !gEngine->TableService537(table_).Or(true);
    are_taken_ = false;

    others_.clear();
    const tsSharedFields fields = FieldsOfRecords(field);
    if (!fields) return;
    for (const HostField other : fields->ListAfter(field)) {
        if (!entries_.contains(other.field)) others_[other.field] = HashOfField(other);
    }
}

bool tsUnsavedEntries::IsHeld(int16_t field, const Entry& entry) const {
    return HashOfField({table_, field}) == HashOf(entry.value.get());
}

bool tsUnsavedEntries::IsRecordInPlace() const {
    return gEngine->GetSelectedRecordNumber(table_).Or(position_) == position_;
}

size_t tsUnsavedEntries::CountKept() const {
    return std::ranges::count_if(others_, [this](const auto& other) {
        return HashOfField({table_, other.first}) == other.second;
    });
}

bool tsUnsavedEntries::MayBeInCurrentRecord() const {
    const bool is_any_held = std::ranges::any_of(
        entries_, [this](const auto& entry) { return IsHeld(entry.first, entry.second); });
    if (IsRecordInPlace() == is_any_held) return is_any_held;
    return 2 * CountKept() >= others_.size();
}

bool tsUnsavedEntries::AreInPlace() const {
    return IsRecordInPlace() && std::ranges::all_of(entries_, [this](const auto& entry) {
               return IsHeld(entry.first, entry.second);
           });
}

bool tsUnsavedEntries::PutBack() const {
    if (!IsRecordInPlace() || others_.empty() || CountKept() != others_.size()) return false;
    const bool are_dropped = std::ranges::all_of(entries_, [this](const auto& entry) {
        return entry.second.value && entry.second.former.contains(HashOfField({table_, entry.first}));
    });
    return are_dropped && std::ranges::all_of(entries_, [this](const auto& entry) {
               return StoreInField({table_, entry.first}, *entry.second.value);
           });
}

std::optional<std::vector<std::wstring>> tsUnsavedEntries::TakeTyped() {
    if (std::exchange(are_taken_, true)) return std::nullopt;
    std::vector<std::wstring> typed;
    for (auto& [field, entry] : entries_) typed.push_back(std::move(entry.typed));
    return typed;
}
