#include "sheet/links/sources/record_choice.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

#include "forms/area/plug_in_doc_mgr.h"
#include "host/engine/engine.h"
#include "model/host_refusals.h"
#include "model/styles/display_format.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_data.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/links/sources/unsaved_entries.h"
#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

namespace {

/// False when the host refuses, and where it is not for the sheet to save: what a program has begun to fill
/// in another record is its own affair. Once a form has closed, to save its record again might sort the list
/// just as somebody types there.
bool Save(int16_t table, tsUnsavedEntries& entries) {
    if (entries.AreForms() || !entries.MayBeInCurrentRecord()) return false;
    if (gEngine->CallTableService2(table)) return true;
    // After the first refusal the host has read the record anew, without them.
    const std::optional<std::vector<std::wstring>> typed = entries.TakeTyped();
    if (!typed) return false;
    StHostRefusals::Note();
    for (const std::wstring& text : *typed) tsSharedState::Get().NoteLostEntry(text);
    return false;
}

}  // namespace

void NoteEntryInRecord(const tsTessera& sheet, HostField field, const VValue* former, const VValue& value) {
    tsLinkedData::ReportChangesOfLists(field.table);
    auto& records = tsSharedState::Get().UnsavedRecords();
    const auto former_entries = records.find(field.table);
    if (former_entries != records.end() && !former_entries->second.MayBeInCurrentRecord())
        records.erase(former_entries);
    // A language command may end what a person is typing.
    const bool is_persons = !sheet.IsCommandRunning() || sheet.IsStoringEntry();
    records[field.table].Add(field, former, is_persons ? TextToEdit(value).ToWide() : std::wstring());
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

void KeepEntriesDuring(const std::function<void()>& call) {
    auto& records = tsSharedState::Get().UnsavedRecords();
    std::vector<std::pair<int16_t, tsUnsavedEntries>> kept;
    std::ranges::copy_if(records, std::back_inserter(kept), [](const auto& record) {
        const auto& [table, entries] = record;
        const bool is_closed = entries.AreForms() && gEngine->TableService537(table).Or(true);
        return !is_closed && entries.AreInPlace();
    });
    call();
    for (auto& [table, entries] : kept) {
        // The call may have entered something there itself, which is newer.
        const auto present = records.find(table);
        const tsUnsavedEntries& latest = present != records.end() ? present->second : entries;
        if (!latest.AreInPlace() && entries.PutBack()) records.insert_or_assign(table, std::move(entries));
    }
}

bool MayChooseRecord(const tsTessera& sheet, int16_t table) {
    if (table == 0) return true;
    tsSheetOwner* area = sheet.GetArea();
    const bool is_on_record = area && area->GetTable() == table && area->GetDocMgr().IsBound();
    return !is_on_record && gEngine->TableService537(table).Or(false);
}
