/*
 * Composes a list of fields to import, preset with the first field found that is not a BLOB, and
 * lets the person search and sort the host's records meanwhile. PrepareDialog fills the form,
 * InitDialog selects the first row, and events then change `fields_` and the form's list together,
 * so that row n shows `fields_[n - 1]`. The list works in displayed numbers; GetFields converts to
 * stored numbers on the way out.
 */
#include "dialogs/links/import_dialog.h"

#include <algorithm>

#include "host/engine/engine.h"
#include "host/system/system.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/tessera.h"

namespace {

enum class Blobs : bool { kLeftOut, kIncluded };

/// Not set when the table has no listable field.
HostField FirstFieldOf(int16_t table, Blobs blobs) {
    const int32_t count = gEngine->CountFields(table, kAsDisplayed);
    for (int32_t number = 1; number <= count; ++number) {
        const HostField field = {table, static_cast<int16_t>(number)};
        if (!gEngine->IsFieldVisible(field, kAsDisplayed)) continue;
        if (blobs == Blobs::kIncluded || gEngine->GetFieldType(field, kAsDisplayed) != HostKind::kBlob)
            return field;
    }
    return {};
}

// Tries the tables in ascending displayed number. For `first_table` 0 the count becomes -1, so
// that the loop does not run and table 0 never reaches the engine.
HostField FirstFieldFrom(int16_t first_table) {
    const int32_t count = first_table > 0 ? gEngine->CountTables(kAsDisplayed) : -1;
    for (int32_t table = first_table; table <= count; ++table) {
        const HostField field = FirstFieldOf(static_cast<int16_t>(table), Blobs::kLeftOut);
        if (field.IsSet()) return field;
    }
    return {};
}

}  // namespace

std::vector<HostField> tsImportDialog::GetFields() const {
    std::vector<HostField> stored(fields_.size());
    std::ranges::transform(fields_, stored.begin(), StoredField);
    return stored;
}

bool tsImportDialog::PrepareDialog() {
    if (!tables_.HostHasTables()) return false;
    SetArrayTexts("popTables", tables_.GetNames());
    SetObjectValue("popTables", 1);
    // Row 1 gives table 0 when the host has tables but none is listable. The dialog then still
    // opens, with an empty list.
    if (const HostField first = FirstFieldFrom(tables_.TableOfRow(1)); first.IsSet())
        fields_.push_back(first);
    FillList();
    return true;
}

bool tsImportDialog::InitDialog() {
    SetObjectValue("arFields", fields_.empty() ? 0 : 1);
    UpdateButtons();
    return true;
}

void tsImportDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    // Table and row are read before the branches, since these change the list and its selection.
    const int16_t table = tables_.TableOfRow(GetObjectValue("popTables"));
    const int32_t row = SelectedRow();
    if (name == "bSearch" && table != 0) {
        SaveEntries();
        gEngine->QuerySelection(StoredTable(table));
    } else if (name == "bSort" && table != 0) {
        SaveEntries();
        gEngine->SortSelection(StoredTable(table));
    } else if (name == "bNew" && table != 0) {
        // Row 0 appends, whatever row is selected. A BLOB may be taken here, though not as the
        // preset.
        PutField(FirstFieldOf(table, Blobs::kIncluded), 0);
    } else if (name == "bCopy" && row != 0) {
        copied_ = fields_[row - 1];
    } else if (name == "bPaste") {
        // Without a selected row this appends; with one it overwrites the row's field.
        PutField(copied_, row);
    } else if (name == "bDelete" && row != 0) {
        DeleteRow(row);
    } else if (name == "bReset") {
        fields_.clear();
        FillList();
    } else if (name == "bOK") {
        AcceptIfAllExist();
    }
    UpdateButtons();
}

void tsImportDialog::DoClick(const VObjectName& name, int16_t /*page*/, const VFormClick& click) {
    const int32_t row = SelectedRow();
    if (name != "arFields" || row == 0) return;
    const VRect window = GetWindowFrame();
    const VRect list = GetObjectRect("arFields");
    // The click counts from the list's corner, so the origins of window and list are added: 100 +
    // 20 + 5 gives x = 125.
    const POINT where = {window.left + list.left + click.where.x, window.top + list.top + click.where.y};
    // The engine's answer is in stored numbers and is converted before it joins the list. An unset
    // field leaves the row as it was.
    PutField(DisplayedField(gEngine->ChooseFieldAt(where)), row);
    UpdateButtons();
}

// A value outside the list counts as no selection, so that callers may index `fields_` with row -
// 1 once they have ruled out 0.
int32_t tsImportDialog::SelectedRow() const {
    const int32_t row = GetObjectValue("arFields");
    return row >= 1 && row <= std::ssize(fields_) ? row : 0;
}

void tsImportDialog::PutField(HostField field, int32_t row) {
    if (!field.IsSet()) return;
    if (row == 0) {
        fields_.emplace_back();
        row = static_cast<int32_t>(fields_.size());
    }
    fields_[row - 1] = field;
    SetArrayElementText("arFields", row, gEngine->GetFieldReference(field, kAsDisplayed));
    SetObjectValue("arFields", row);
}

void tsImportDialog::DeleteRow(int32_t row) {
    fields_.erase(fields_.begin() + (row - 1));
    FillList();
    // The selection stays at the same row, or moves up when the last one went: deleting row 2 of 3
    // keeps 2, deleting row 3 of 3 selects 2, and deleting the only row gives 0.
    SetObjectValue("arFields", std::min(row, static_cast<int32_t>(fields_.size())));
}

void tsImportDialog::FillList() {
    std::vector<std::wstring> references;
    for (const HostField field : fields_)
        references.push_back(gEngine->GetFieldReference(field, kAsDisplayed));
    SetArrayTexts("arFields", references);
}

void tsImportDialog::UpdateButtons() {
    const int16_t table = tables_.TableOfRow(GetObjectValue("popTables"));
    // Selecting and sorting make the first record of the new selection current.
    const bool may_select = table != 0 && sheet_.Links().MayChooseRecord(StoredTable(table));
    for (const Name button : {"bSearch", "bSort"}) SetObjectEnabled(button, may_select);
    for (const Name button : {"bOK", "bReset"}) SetObjectEnabled(button, !fields_.empty());
    for (const Name button : {"bCopy", "bDelete"}) SetObjectEnabled(button, SelectedRow() != 0);
    SetObjectEnabled("bPaste", copied_.IsSet());
}

void tsImportDialog::AcceptIfAllExist() {
    const auto exists = [](HostField field) {
        return gEngine->GetFieldType(field, kAsDisplayed).has_value();
    };
    // `all_of` is true for an empty list, hence the separate test. A field without a type in the
    // host counts as missing.
    if (fields_.empty() || !std::ranges::all_of(fields_, exists)) return VSystem::Beep();
    AcceptDialog();
}
