/*
 * Asks for up to four keys by which to sort the rows or the columns of the first selected range.
 * Choosing the direction changes the titles and suggests a first key. The OK button parses the
 * keys and accepts the dialog only if each one entered lies within the range; the caller then
 * reads axis, range and keys.
 */
#include "dialogs/sorting/sort_dialog.h"

#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"

namespace {

constexpr int16_t kKeyCount = 4;
// The items of the list of messages at which the titles of the keys begin.
constexpr int16_t kFirstColumnKeyTitle = 3;
// There are four titles for each direction: items 3 to 6, then 7 to 10.
constexpr int16_t kFirstRowKeyTitle = 7;

std::string ObjectOfKey(std::string_view family, int16_t key) {
    return std::string(family) + std::to_string(key);
}

}  // namespace

// The selection goes with its cells, which the host's program may move while the dialog is open.
tsRange tsSortDialog::GetRange() const {
    return sheet_.GetSelectionRange(1).value_or(tsRange());
}

bool tsSortDialog::PrepareDialog() {
    if (GetRange().IsEmpty()) return false;
    ShowKeyTitles();
    return true;
}

bool tsSortDialog::InitDialog() {
    // Matches the initial axis_, which sorts rows.
    SetObjectValue("r1", 1);
    return true;
}

void tsSortDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "r1" || name == "r2") {
        axis_ = name == "r1" ? Axis::kRows : Axis::kColumns;
        ShowKeyTitles();
    } else if (name == "bOK") {
        if (ReadKeys()) AcceptDialog();
    }
}

void tsSortDialog::ShowKeyTitles() {
    const bool sorts_rows = axis_ == Axis::kRows;
    int16_t title = sorts_rows ? kFirstColumnKeyTitle : kFirstRowKeyTitle;
    for (int16_t key = 1; key <= kKeyCount; ++key) {
        SetObjectText(ObjectOfKey("vTitle", key), PlugInString(kMessageList, title++));
    }
    const tsCellPosition current = sheet_.GetCurrentCell();
    // A current cell outside the first range could suggest a key that ReadKeys refuses.
    const tsCellPosition cell = GetRange().Contains(current) ? current : GetRange().TopLeft();
    SetObjectText("vColRow1", sorts_rows ? MakeColumnName(cell.column) : std::to_wstring(cell.row));
}

bool tsSortDialog::ReadKeys() {
    // Rows are ordered by columns and columns by rows, so the keys lie on the other axis.
    const Axis key_axis = Across(axis_);
    const tsRange range = sheet_.ClipToGrid(GetRange());
    const int32_t last_used = sheet_.GetUsedExtent(range)[key_axis];
    keys_.clear();
    for (int16_t key = 1; key <= kKeyCount; ++key) {
        const std::string box = ObjectOfKey("vColRow", key);
        const VText text = GetObjectText(box);
        if (text.IsEmpty()) continue;
        const int32_t line = key_axis == Axis::kColumns ? GetColumnNumber(text.View()) : text.GetLong();
        // In a range of columns 2 to 6 that is used up to 4, key 7 is refused, key 5 is skipped
        // and key 4 is kept.
        if (line < range.First(key_axis) || line > range.Last(key_axis)) {
            gEngine->Alert(MessageText(tsMessage::kSortKeyOutside));
            GotoObject(box);
            return false;
        }
        // An empty line orders nothing, and the sort would refuse it.
        if (line <= last_used) keys_.push_back({line, GetObjectValue(ObjectOfKey("chkReverse", key)) == 0});
    }
    return true;
}
