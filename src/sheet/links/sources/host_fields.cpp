#include "sheet/links/sources/host_fields.h"

#include <map>
#include <vector>

#include "host/engine/engine.h"
#include "model/host_refusals.h"
#include "values/streams/stream.h"

namespace {

struct Entry {
    HostField field;
    int32_t record = 0;
    std::wstring text;

    friend bool operator==(const Entry&, const Entry&) = default;
};

/// The last one in each table.
std::map<int16_t, Entry> gUnsavedEntries;

Entry ReadEntry(HostField field) {
    const std::unique_ptr<VValue> value = gEngine->GetFieldValue(field);
    return {field, gEngine->GetSelectedRecordNumber(field.table).Or(0),
            value ? TextOf(*value).ToWide() : L""};
}

}  // namespace

HostKind TypeOfField(HostField field) {
    const std::optional<HostKind> type = gEngine->GetFieldType(field);
    if (!type && field.field != 0) StUnreadData::Note();
    return type.value_or(HostKind::kUndefined);
}

VText FieldReference(HostField field, FieldNumbering numbering) {
    if (numbering == FieldNumbering::kStored) return VText(gEngine->GetFieldReference(field));
    gEngine->MapFieldToDisplayed(field);
    return VText(gEngine->GetFieldReference(field, HostVariant::kAlternate));
}

VAnswer<bool> IsFieldLocked(HostField field) {
    const VAnswer<bool> is_read_only = gEngine->IsTableReadOnly(field.table);
    if (is_read_only.IsRefused() || *is_read_only) return is_read_only;
    const VAnswer<bool> is_table_open = gEngine->GetTableState(field.table, TableState::kWritable);
    if (is_table_open.IsRefused()) return std::nullopt;
    const VAnswer<bool> is_enterable = gEngine->IsFieldEnterable(field);
    if (is_enterable.IsRefused()) return std::nullopt;
    if (!*is_table_open || !*is_enterable) return true;

    const VAnswer<bool> is_always_enterable = gEngine->IsFieldAlwaysEnterable(field);
    if (is_always_enterable.IsRefused()) return std::nullopt;
    if (*is_always_enterable) return false;
    const VAnswer<int32_t> mode = gEngine->GetTableAccessMode(field.table);
    if (mode.IsRefused()) return std::nullopt;
    return *mode != kTableOpenForEntry;
}

bool StoreInField(HostField field, const VValue& value) {
    const bool clears_text = value.GetKind() == ValueKind::kEmpty &&
                             VEngine::GetValueKindOfHostKind(TypeOfField(field)) == ValueKind::kString;
    return clears_text ? gEngine->SetFieldValue(VText(), field) : gEngine->SetFieldValue(value, field);
}

void NoteUnsavedEntry(HostField field) {
    gUnsavedEntries.insert_or_assign(field.table, ReadEntry(field));
}

void SaveEntry(int16_t table) {
    const auto entry = gUnsavedEntries.find(table);
    if (entry == gUnsavedEntries.end()) return;
    const bool is_there = entry->second == ReadEntry(entry->second.field);
    gUnsavedEntries.erase(entry);
    if (is_there && gEngine->IsTableIdle(table).Or(false)) static_cast<void>(gEngine->SaveRecord(table));
}

void SaveEntriesBeside(int16_t table) {
    std::vector<int16_t> others;
    for (const auto& [other, entry] : gUnsavedEntries) {
        if (other != table) others.push_back(other);
    }
    // Saving may run a method, which enters more.
    for (const int16_t other : others) SaveEntry(other);
}

HostField ReadField(VStream& stream) {
    return {stream.GetWord(), stream.GetWord()};
}

void WriteField(HostField field, VStream& stream) {
    stream.PutWord(field.table);
    stream.PutWord(field.field);
}
