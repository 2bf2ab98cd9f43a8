/*
 * Asks the host's engine for the type, name and lock of a field, writes values into the current
 * record, and sees that entries get saved. NoteUnsavedEntry keeps the last entry of each table in
 * gUnsavedEntries; SaveEntries later empties that map, reads the fields again and passes the
 * entries that still stand to SaveField. The text of an entry that could not be saved goes to the
 * lost entries of the shared state.
 */
#include "sheet/links/sources/host_fields.h"

#include <map>
#include <tuple>
#include <utility>

#include "graphics/pictures/image_data.h"
#include "host/engine/engine.h"
#include "host/engine/selection_request.h"
#include "model/host_refusals.h"
#include "sheet/links/sources/host_element.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/shared_state.h"
#include "values/streams/stream.h"

namespace {

struct Entry {
    HostField field;
    int32_t record = 0;
    std::wstring text;

    // Field, record number and text must all agree, so an entry no longer matches once the table
    // has gone to another record.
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
    const VAnswer<bool> is_enterable = gEngine->IsFieldEnterable(field);
    if (is_enterable.IsRefused()) return std::nullopt;
    if (!gEngine->GetTableState(field.table, TableState::kWritable) || !*is_enterable) return true;

    const VAnswer<bool> is_always_enterable = gEngine->IsFieldAlwaysEnterable(field);
    if (is_always_enterable.IsRefused()) return std::nullopt;
    if (*is_always_enterable) return false;
    // A field that can be entered, but not at all times, is open just in a table opened for entry;
    // in other modes it is locked.
    const VAnswer<int32_t> mode = gEngine->GetTableAccessMode(field.table);
    if (mode.IsRefused()) return std::nullopt;
    return *mode != kTableOpenForEntry;
}

bool StoreInField(HostField field, const VValue& value) {
    const bool clears_text = value.GetKind() == ValueKind::kEmpty &&
                             VEngine::GetValueKindOfHostKind(TypeOfField(field)) == ValueKind::kString;
    return clears_text ? gEngine->SetFieldValue(VText(), field) : gEngine->SetFieldValue(value, field);
}

bool SaveField(HostField field) {
    if (gEngine->SaveRecord(field.table)) return true;
    const std::unique_ptr<VValue> entered = gEngine->GetFieldValue(field);
    const auto* picture = dynamic_cast<const VImageData*>(entered.get());
    if (!entered || !(picture || entered->IsComparable())) return true;
    const int32_t position = gEngine->GetSelectedRecordNumber(field.table).Or(0);
    // Saving has failed, so the record is read back from the selection to see whether it holds the
    // entry all the same. Where that cannot be told, as with position 0 or no array, the answer is
    // true and no loss is reported.
    VSelectionToArrayRequest request(field.table);
    request.AddField(field);
    const std::optional<VHostArraySet> saved = position > 0 ? request.Execute(position, 1) : std::nullopt;
    // The host may move the record as it reads.
    if (gEngine->GetSelectedRecordNumber(field.table).Or(position) != position)
        std::ignore = gEngine->GotoSelectedRecord(field.table, position);
    if (!saved || !saved->GetArray(1)) return true;
    const std::optional<tsHostElement> element = tsHostElement::Of(*saved->GetArray(1), 1);
    if (!element) return true;
    const std::unique_ptr<VValue> held = element->NewShownValue();
    // A selection has no value where a record has an empty picture.
    if (held->GetKind() == ValueKind::kEmpty) return picture && picture->GetSize() == VExtent();
    // HashOf gives a whole number and its real the same hash, so an entered 3 matches a 3.0 read
    // back from the array.
    return HashOf(held.get()) == HashOf(entered.get());
}

void NoteUnsavedEntry(HostField field) {
    gUnsavedEntries.insert_or_assign(field.table, ReadEntry(field));
}

// The map is emptied before the loop, so entries made by a method during a save go into a new map
// and wait for the next call.
void SaveEntries() {
    // Saving may run a method, which enters more.
    for (const auto& [table, entry] : std::exchange(gUnsavedEntries, {})) {
        // A form that has been opened since saves its record itself.
        const bool is_left = entry == ReadEntry(entry.field) && gEngine->IsTableIdle(table).Or(true);
        if (is_left && !SaveField(entry.field)) tsSharedState::Get().LostEntries().Note(entry.text);
    }
}

HostField ReadField(VStream& stream) {
    // Braces evaluate from left to right, so the table is read before the field, in the order that
    // WriteField puts them.
    return {stream.GetWord(), stream.GetWord()};
}

void WriteField(HostField field, VStream& stream) {
    stream.PutWord(field.table);
    stream.PutWord(field.field);
}
