/*
 * Edits a copy of the list in `rows_` and changes the document only in `Apply`, which `bOK` runs.
 * Rows count from 1, and 0 means none. A row carries its id in the document or `kAdded`, and the
 * ids of deleted rows gather in `deleted_ids_`, so `Apply` knows what to remove and what to add.
 * `SelectRow` keeps the selection and the two buttons in step, after a click as after a keystroke.
 */
#include "dialogs/styles/text_list_dialog.h"

#include <algorithm>

#include "host/system/system.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// The id of a row that the document does not have yet.
constexpr uint16_t kAdded = 0;

}  // namespace

tsFormatsDialog::tsFormatsDialog(tsTessera& sheet)
    : tsTextListDialog("TSFormats", sheet, sheet.Styles().custom_formats) {}

tsFiltersDialog::tsFiltersDialog(tsTessera& sheet)
    : tsTextListDialog("TSFilters", sheet, sheet.Styles().input_filters) {}

tsTextListDialog::tsTextListDialog(std::string_view form_name, tsTessera& sheet, tsTextList& list)
    : VDialOrbis(nullptr, form_name), sheet_(sheet), list_(list) {}

bool tsTextListDialog::PrepareDialog() {
    rows_.AddEntries(list_);
    SetArrayTexts("arStrings", rows_.GetTexts());
    return true;
}

bool tsTextListDialog::InitDialog() {
    SelectRow(0);
    return true;
}

// Answers true when the box is empty, unchanged since `ShowRow` filled it, or holds a text that
// has a row already; a new text becomes a row. After these tests `CanAdd` can fail only by length,
// so the beep means a text that is too long.
bool tsTextListDialog::TakeEntry() {
    const VText text = GetObjectText("vString");
    if (text.IsEmpty() || text.View() == given_.View() || RowOfText(text.View()) != 0) return true;
    if (CanAdd(text.View())) return AddRow(), true;
    VSystem::Beep();
    GotoObject("vString");
    return false;
}

void tsTextListDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "arStrings") {
        ShowRow(GetObjectValue("arStrings"));
    } else if (name == "bDelete") {
        DeleteRow(GetObjectValue("arStrings"));
    } else if (name == "bAdd") {
        AddRow();
    } else if (name == "bOK") {
        Apply();
        AcceptDialog();
    }
}

void tsTextListDialog::DoAfterKeystroke(const VObjectName& name, int16_t /*page*/, const VKeySwitch&) {
    if (name != "vString") return;
    const VText typed = GetEditedText().value_or(VText());
    SelectRow(RowOfText(typed.View()), CanAdd(typed.View()));
}

bool tsTextListDialog::CanAdd(std::wstring_view text) const {
    return !text.empty() && text.size() <= list_.GetLongestText() && RowOfText(text) == 0;
}

int32_t tsTextListDialog::RowOfText(std::wstring_view text) const {
    const std::vector<std::wstring>& texts = rows_.GetTexts();
    const auto found = std::ranges::find(texts, text);
    return found == texts.end() ? 0 : static_cast<int32_t>(found - texts.begin()) + 1;
}

void tsTextListDialog::SelectRow(int32_t row, bool can_add) {
    SetObjectValue("arStrings", row);
    SetObjectEnabled("bDelete", row >= 1);
    SetObjectEnabled("bAdd", can_add);
}

void tsTextListDialog::ShowRow(int32_t row) {
    SelectRow(row);
    SetObjectText("vString", rows_.TextAt(row));
    given_ = GetObjectText("vString");
}

void tsTextListDialog::AddRow() {
    rows_.Add(kAdded, GetObjectText("vString").ToWide());
    SetArrayElementText("arStrings", rows_.GetCount(), rows_.GetTexts().back());
}

void tsTextListDialog::DeleteRow(int32_t row) {
    const std::optional<uint16_t> id = rows_.IdAt(row);
    if (!id) return;
    // A row added in this dialog has no id yet, so dropping it leaves `Apply` nothing to remove.
    if (*id != kAdded) deleted_ids_.push_back(*id);
    rows_.Remove(row);
    SetArrayTexts("arStrings", rows_.GetTexts());
    // The next row moves up into the gap: deleting row 2 of 3 shows the new row 2, deleting row 3
    // of 3 shows row 2, and deleting the sole row gives 0.
    ShowRow(std::min(row, rows_.GetCount()));
}

void tsTextListDialog::Apply() {
    if (deleted_ids_.empty() && rows_.ItemOfId(kAdded) == 0) return;
    // Deleted texts come back with Undo. New ones cost nobody anything, and make no step.
    std::optional<StRecorded<tsUndoStyleSheet>> recorded;
    if (!deleted_ids_.empty()) recorded.emplace(sheet_.UndoMgr());
    sheet_.MarkChanged();
    // Deletions go first, so that a text deleted and then typed again is added anew. The other way
    // round, it could be found as the old entry and then be removed with it.
    for (const uint16_t id : deleted_ids_) list_.RemoveById(id);
    for (int32_t row = 1; row <= rows_.GetCount(); ++row) {
        if (rows_.IdAt(row) == kAdded) list_.GetOrAdd(rows_.TextAt(row));
    }
}
