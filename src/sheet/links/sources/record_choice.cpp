#include "sheet/links/sources/record_choice.h"

#include <utility>

#include "forms/area/plug_in_doc_mgr.h"
#include "host/engine/engine.h"
#include "model/host_refusals.h"
#include "model/styles/display_format.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_data.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

namespace {

using Entries = tsSharedState::UnsavedEntries;

/// False when the host refuses.
bool Save(int16_t table, Entries& entries) {
    if (gEngine->CallTableService2(table)) return true;
    // After the first refusal the host has read the record anew, without them.
    if (std::exchange(entries.are_given_back, true)) return false;
    StHostRefusals::Note();
    // A form or a program that has gone to another record has seen to this one.
    if (gEngine->GetSelectedRecordNumber(table).Or(entries.record) != entries.record) return false;
    for (const auto& [field, text] : entries.typed) NoteLostEntry(text);
    return false;
}

}  // namespace

void NoteEntryInRecord(const tsTessera& sheet, HostField field, const VValue& value) {
    tsLinkedData::ReportChangesOfLists(field.table);
    // An open form saves its record itself. To do that once more after it has closed might sort the list just
    // as somebody types there.
    if (!gEngine->TableService537(field.table).Or(true)) return;
    Entries& entries = tsSharedState::Get().UnsavedRecords()[field.table];
    const int32_t record = gEngine->GetSelectedRecordNumber(field.table).Or(entries.record);
    if (record != entries.record) entries = {.record = record, .typed = {}};
    entries.are_given_back = false;
    entries.typed.erase(field.field);
    const std::wstring text = TextToEdit(value).ToWide();
    // A language command may end what a person is typing.
    const bool is_persons = GetAsker(sheet) == tsAsker::kPerson || sheet.Editor().IsStoring();
    if (is_persons && !text.empty()) entries.typed[field.field] = text;
}

void SaveEntriesInRecord(int16_t table) {
    auto entries = tsSharedState::Get().UnsavedRecords().extract(table);
    if (entries) static_cast<void>(Save(table, entries.mapped()));
}

void SaveEntriesBeforeReading(int16_t table) {
    auto& records = tsSharedState::Get().UnsavedRecords();
    if (!records.contains(table) || !gEngine->TableService537(table).Or(false)) return;
    // A trigger of the host may read the sheet meanwhile, which must not have the record saved again.
    auto entries = records.extract(table);
    // What stays unsaved may still be so when another record becomes current.
    if (!Save(table, entries.mapped())) records.insert(std::move(entries));
}

void SaveEntriesBeforeMethod(const tsTessera& sheet) {
    if (const auto& range = sheet.Links().GetRange()) SaveEntriesBeforeReading(range->GetTable());
}

void NoteLostEntry(std::wstring_view text) {
    std::wstring& lost = tsSharedState::Get().LostEntries();
    if (!text.empty()) lost.append(lost.empty() ? L"" : L"\t").append(text);
}

std::wstring TakeLostEntries() {
    return std::exchange(tsSharedState::Get().LostEntries(), {});
}

bool MayChooseRecord(const tsTessera& sheet, int16_t table) {
    if (table == 0) return true;
    tsSheetOwner* area = sheet.GetArea();
    const bool is_on_record = area && area->GetTable() == table && area->GetDocMgr().IsBound();
    return !is_on_record && gEngine->TableService537(table).Or(false);
}
