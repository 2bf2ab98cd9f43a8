/*
 * Edits a working list of the sheet's single-cell links and carries the differences to the sheet
 * in ApplyDialog. The constructor copies the present links; later events change `links_` and
 * `lists_` in step, so that row n shows `links_[n - 1]`, and cells whose links are deleted are
 * gathered in `unbound_`. Positions stay as they were at opening, so they must go through `moves_`
 * before they are used on the sheet. `given_` remembers the entry that the dialog showed last,
 * which lets TakeEntry recognise what a person has typed since.
 */
#include "dialogs/links/link_cells_dialog.h"

#include <algorithm>

#include "dialogs/links/listed_tables.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "model/allowed_names.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/links/sources/cell_variable.h"
#include "sheet/links/sources/element_reference.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"

namespace {

constexpr wchar_t kLocalPrefix = L'$';

bool IsInGrid(const tsTessera& sheet, tsCellPosition cell) {
    return cell.IsCell() && cell.column <= sheet.GetColumnCount() && cell.row <= sheet.GetRowCount();
}

}  // namespace

tsLinkCellsDialog::tsLinkCellsDialog(tsTessera& sheet)
    : VDialOrbis(nullptr, "TSLinkedCells"), sheet_(sheet), current_cell_(sheet.GetCurrentCell()) {
    for (const tsBoundCell* bound : sheet.Links().GetBoundCells()) {
        const HostField field =
            bound->IsField() ? static_cast<const tsCellField*>(bound)->GetField() : HostField();
        links_.push_back(
            {bound->GetPosition(), MakeCellName(bound->GetPosition()), bound->GetLinkName().ToWide(), field});
    }
    // The order is that of text, not of the grid: "A10" comes before "A2". InsertLink's binary
    // search depends on it.
    std::ranges::sort(links_, {}, &Link::cell_name);
}

bool tsLinkCellsDialog::PrepareDialog() {
    ShowFieldList("listFields", {.kinds = kFieldKindsOfCells, .c = true, .host_numbering = true});
    std::vector<tsPairedLists::Row> rows;
    for (const Link& link : links_) rows.push_back({link.source_name, link.cell_name});
    lists_.Fill(std::move(rows));
    // When the current cell has no link, its row is 0 and nothing is selected.
    lists_.Select(RowOfCell(current_cell_));
    return true;
}

bool tsLinkCellsDialog::InitDialog() {
    ShowSelectedLink();
    SetObjectEnabled("r1", current_cell_.IsCell());
    return true;
}

// A click on a field, or on the other kind of source or cell, may be no more than a look.
bool tsLinkCellsDialog::TakeEntry() {
    // Text counts only if its button is chosen and it differs from `given_`. With nothing new the
    // answer is true; otherwise AddLink decides, and its false means that the entry was not taken.
    const Entry entry = ReadEntry();
    const bool has_variable = !BindsField() && entry.variable != given_.variable;
    const bool has_cell = GetObjectValue("r2") == 1 && entry.cell != given_.cell;
    return (!has_variable && !has_cell) || AddLink();
}

void tsLinkCellsDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "arLink@") {
        ShowSelectedLink();
    } else if (name == "r1" || name == "r2") {
        ShowTypedCell(name == "r2");
        UpdateAddButton();
    } else if (name == "t1" || name == "t2") {
        ShowSourceKind(name == "t1");
        UpdateAddButton();
    } else if (name == "listFields") {
        UpdateAddButton();
    } else if (name == "bDelete") {
        DeleteSelectedLink();
    } else if (name == "bClear") {
        DeleteAllLinks();
    } else if (name == "bAdd") {
        AddLink();
    } else if (name == "bOK") {
        // After a refusal the dialog stays, with what has been composed.
        if (MayEdit(sheet_, WhyNotApply())) AcceptDialog();
    }
}

void tsLinkCellsDialog::DoGainFocus(const VObjectName& name, int16_t /*page*/) {
    if (name == "listFields") ListService244("listFields");
}

void tsLinkCellsDialog::DoAfterKeystroke(const VObjectName& name, int16_t /*page*/, const VKeySwitch&) {
    if (name == "vVarName") SetObjectEnabled("bAdd", GetEditedText().has_value());
}

void tsLinkCellsDialog::DoDoubleClick(const VObjectName& name, int16_t /*page*/, VPoint /*where*/) {
    if (name == "listFields") AddLink();
}

// Tests just the cells that ApplyDialog would change: the unbound ones and those of new links, at
// their present positions. Cells that no longer exist are passed over. It is asked on OK and again
// in ApplyDialog, where the answer must hold for the moment of the change.
tsObstacle tsLinkCellsDialog::WhyNotApply() const {
    VCellRangeList cells;
    const auto add = [&](tsCellPosition cell) {
        if (const auto present = moves_.Follow(cell)) cells.push_back(tsRange::OfCell(*present));
    };
    std::ranges::for_each(unbound_, add);
    for (const Link& link : links_) {
        if (link.is_new) add(link.cell);
    }
    return tsEditGate(sheet_).WhyNotChange(cells);
}

void tsLinkCellsDialog::ApplyDialog() {
    StEdit edit(sheet_);
    if (!edit.Begin(WhyNotApply())) return;
    // Both lists are brought to present positions before the sheet is changed. Cells that are gone
    // become kNoCell and are dropped, so that the loops below meet real positions.
    for (tsCellPosition& cell : unbound_) cell = moves_.Follow(cell).value_or(kNoCell);
    for (Link& link : links_) link.cell = moves_.Follow(link.cell).value_or(kNoCell);
    std::erase(unbound_, kNoCell);
    std::erase_if(links_, [](const Link& link) { return link.cell == kNoCell; });
    // Unbinding comes first because a cell can be in both lists: when B2's link is deleted and B2
    // is then linked anew, the opposite order would clear the new link.
    for (const tsCellPosition cell : unbound_) {
        const tsCellData* content = sheet_.GetCellData(cell);
        // `unbound_` also receives cells whose link was added and deleted within this dialog. Such
        // a cell may hold ordinary content, which must not be cleared.
        if (!content || !content->ShowsHostData()) continue;
        sheet_.ReplaceContent(cell, nullptr, tsReport::kNo);
        sheet_.NoteChangedCell(cell);
    }
    for (const Link& link : links_) {
        // Links that were there at opening are still bound in the sheet and need no work.
        if (!link.is_new || !IsInGrid(sheet_, link.cell)) continue;
        const bool is_bound = link.field.IsSet() ? sheet_.SetFieldCell(link.cell, link.field)
                                                 : sheet_.SetVariableCell(link.cell, link.source_name);
        if (is_bound) sheet_.NoteChangedCell(link.cell);
    }
    sheet_.MarkChanged();
}

// What the form shows

int32_t tsLinkCellsDialog::RowOfCell(tsCellPosition cell) const {
    const auto found = std::ranges::find(links_, cell, &Link::cell);
    return found == links_.end() ? 0 : static_cast<int32_t>(found - links_.begin() + 1);
}

void tsLinkCellsDialog::ShowSelectedLink() {
    const int32_t row = lists_.GetSelected();
    // Without a selected row, an empty link for the current cell stands in, which shows the
    // variable entry without a name.
    const Link link = row > 0 ? links_[row - 1] : Link{current_cell_, {}, {}, {}};
    if (link.field.IsSet()) {
        SelectFieldInList("listFields", {DisplayedField(link.field)}, true);
    } else {
        SetObjectText("vVarName", link.source_name);
    }
    ShowSourceKind(link.field.IsSet());
    // The current cell is shown by its button; another cell, or the lack of a current one, needs
    // the typed name.
    ShowTypedCell(link.cell != current_cell_ || !current_cell_.IsCell());
    SetObjectEnabled("bDelete", row > 0);
    UpdateAddButton();
    // Must come last, once the texts are set. Otherwise TakeEntry would take the dialog's own
    // texts for a person's entry.
    given_ = ReadEntry();
}

tsLinkCellsDialog::Entry tsLinkCellsDialog::ReadEntry() {
    return {GetObjectText("vVarName").ToWide(), GetObjectText("vCell").ToWide()};
}

void tsLinkCellsDialog::ShowSourceKind(bool is_field) {
    SetObjectValue("t1", is_field);
    SetObjectValue("t2", !is_field);
    SetObjectVisible("listFields", is_field);
    SetObjectVisible("vVarName", !is_field);
}

void tsLinkCellsDialog::ShowTypedCell(bool shown) {
    SetObjectValue("r1", !shown);
    SetObjectValue("r2", shown);
    // The name is reset to that of the selected row even when hidden, so switching between the two
    // buttons drops a typed name.
    SetObjectText("vCell", lists_.GetRow(lists_.GetSelected()).right);
    SetObjectVisible("vCell", shown);
}

void tsLinkCellsDialog::UpdateAddButton() {
    SetObjectEnabled("bAdd", BindsField() ? GetFieldListSelection("listFields", true).field.IsSet()
                                          : !GetObjectText("vVarName").IsEmpty());
}

// Changing the list

std::optional<tsCellPosition> tsLinkCellsDialog::GetTargetCell() const {
    // Nothing comes back for a name that does not parse, a cell outside the grid or one for which
    // IsLinkedCell is true. A cell in `links_` is not refused here; AddLink asks about replacing
    // it.
    const std::optional<tsCellPosition> cell =
        GetObjectValue("r1") == 1 ? current_cell_ : ParseCellName(GetObjectText("vCell").View());
    return cell && IsInGrid(sheet_, *cell) && !sheet_.IsLinkedCell(*cell) ? cell : std::nullopt;
}

bool tsLinkCellsDialog::AddLink() {
    // `false` asks for stored numbers, as `links_` keeps them; the form's list is addressed with
    // `true` and displayed numbers.
    const HostField field = BindsField() ? GetFieldListSelection("listFields", false).field : HostField();
    const VText variable = BindsField() ? VText() : GetObjectText("vVarName");
    // No source means nothing to add, which is no failure: TakeEntry may go on. It also ensures
    // that `front()` below has a character to read.
    if (!field.IsSet() && variable.IsEmpty()) return true;

    const std::optional<tsCellPosition> cell = GetTargetCell();
    if (!cell) {
        gEngine->Alert(MessageText(tsMessage::kBadTargetCell));
        return false;
    }
    if (RowOfCell(*cell) > 0 && !gEngine->Confirm(MessageText(tsMessage::kReplaceCellLink))) {
        // The next OK goes without it.
        given_ = ReadEntry();
        return false;
    }

    const VText source =
        field.IsSet() ? tsCellField(field).GetLinkName() : tsCellVariable(variable).GetLinkName();
    if (!field.IsSet() && (variable.View().front() == kLocalPrefix || NamesElement(variable.View()) ||
                           !sheet_.AllowedNames().AllowsVariable(tsAsker::kPerson, source))) {
        gEngine->Alert(MessageText(tsMessage::kVariableNotAllowed));
        // Stays off until typing or another choice in the form evaluates the button again.
        SetObjectEnabled("bAdd", false);
        return false;
    }
    InsertLink({*cell, MakeCellName(*cell), source.ToWide(), field, true});
    // Returns to the current cell's row, not to the new link's. If A1 is current and unlinked and
    // B2 was just added, the row is 0, and the entry is emptied for the next link.
    lists_.Select(RowOfCell(current_cell_));
    ShowSelectedLink();
    return true;
}

// Keeps one link per cell. A replaced link does not go into `unbound_`, as the new one is bound
// over it in ApplyDialog.
void tsLinkCellsDialog::InsertLink(Link link) {
    if (const int32_t replaced = RowOfCell(link.cell)) {
        links_.erase(links_.begin() + (replaced - 1));
        lists_.Delete(replaced);
    }
    const auto place = std::ranges::lower_bound(links_, link.cell_name, {}, &Link::cell_name);
    // With A1 and A3 listed, A2 finds place 1 and so goes into row 2. The form's row is made
    // first, since the next line moves the texts out of `link`.
    lists_.Insert(static_cast<int32_t>(place - links_.begin() + 1), {link.source_name, link.cell_name});
    links_.insert(place, std::move(link));
}

void tsLinkCellsDialog::DeleteSelectedLink() {
    const int32_t row = lists_.GetSelected();
    if (row == 0) return;
    // The cell must be noted before the erasure, which takes its position away.
    unbound_.push_back(links_[row - 1].cell);
    links_.erase(links_.begin() + (row - 1));
    lists_.Delete(row);
    ShowSelectedLink();
}

void tsLinkCellsDialog::DeleteAllLinks() {
    for (const Link& link : links_) unbound_.push_back(link.cell);
    links_.clear();
    lists_.Fill({});
    ShowSelectedLink();
}
