/*
 * Composes the columns of a linked range, either fields or arrays as `links_fields_` says, and
 * replaces the sheet's range as a whole on acceptance. The constructor starts from clones or from
 * nothing; events then change `columns_` and `lists_` in step, so that row n shows `columns_[n -
 * 1]`. `columns_` must stay ordered from left to right, because NextColumn takes its last element
 * for the rightmost. Columns hold stored field numbers, while the form's field list is addressed
 * with displayed ones. First row and record table are worked out when they are needed, not kept up
 * to date during editing.
 */
#include "dialogs/links/link_cols_dialog.h"

#include <algorithm>

#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "sheet/editing/replace_columns.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"

namespace {

constexpr int16_t kFieldPage = 1;
constexpr int16_t kArrayPage = 2;

tsPairedLists::Row RowOf(const tsLinkedColumn& column) {
    return {column.GetSourceName().ToWide(), MakeColumnName(column.GetColumn())};
}

// Follows the links of the table's own fields for a single step: a table reached through a third
// one does not count. A table counts as linked to itself.
bool IsLinkedTo(int16_t table, int16_t other) {
    if (table == other) return true;
    const int32_t last = gEngine->GetMaxFieldNumber(table);
    for (int32_t number = 1; number <= last; ++number) {
        if (gEngine->GetFieldLink({table, static_cast<int16_t>(number)}).target.table == other) return true;
    }
    return false;
}

/// The table of the first field, unless only another of their tables is linked to all the rest. The fields of
/// a table without such a link would stay blank.
int16_t ChooseRecordTable(const std::vector<HostField>& fields) {
    // For fields of tables 3, 5 and 7, where 3 has no link to 7 but 5 has links to both others, 3
    // fails and 5 is chosen.
    const auto reaches_all = [&](int16_t table) {
        return std::ranges::all_of(fields, [&](HostField field) { return IsLinkedTo(table, field.table); });
    };
    // Candidates are tried in the order of the fields, so the first field's table wins whenever it
    // reaches the rest. `fields` must not be empty, as the fallback reads its front.
    const auto found = std::ranges::find_if(fields, reaches_all, &HostField::table);
    return found == fields.end() ? fields.front().table : found->table;
}

}  // namespace

tsLinkColsDialog::tsLinkColsDialog(tsTessera& sheet, tsLinkedSource source, bool keep)
    : VDialOrbis(nullptr, "TSLinkedColumns"),
      sheet_(sheet),
      links_fields_(source == tsLinkedSource::kRecords),
      keeps_(keep) {
    // With `keep` false, or without a range, `table_` stays 0 and the list starts empty.
    if (const auto range = sheet.Links().GetRange(); range && keep) {
        table_ = range->GetTable();
        // Clones, because DeleteSelectedColumn renumbers columns in place, and the sheet's own
        // must stay untouched until acceptance.
        for (const auto& column : range->GetColumns()) columns_.push_back(column->Clone());
        std::ranges::sort(columns_, {}, &tsLinkedColumn::GetColumn);
    }
    SetCurrentPage(links_fields_ ? kFieldPage : kArrayPage);
}

bool tsLinkColsDialog::PrepareDialog() {
    if (links_fields_) {
        if (!tables_.HostHasTables()) return false;
        SetArrayTexts("popTables", tables_.GetNames());
        const int16_t row = table_ != 0 ? tables_.RowOfTable(DisplayedTable(table_)) : 0;
        // A table that is not listed has row 0, and row 1 is taken instead. The value must be set
        // before FillFieldList, which reads it back.
        SetObjectValue("popTables", std::max<int16_t>(row, 1));
        FillFieldList();
    }
    FillColumnLists();
    lists_.Select(columns_.empty() ? 0 : 1);
    return true;
}

bool tsLinkColsDialog::InitDialog() {
    if (links_fields_) SelectFieldInList("listFields", {{DisplayedTable(shown_table_), 1}}, true);
    UpdateButtons();
    return true;
}

// A click on a field may be no more than a look at it.
bool tsLinkColsDialog::TakeEntry() {
    if (links_fields_) return true;
    // An empty name, or the one the dialog knows already, adds nothing and lets the dialog go on.
    // Another name must first become a column.
    const std::wstring name = GetObjectText("vVarName").ToWide();
    return name.empty() || name == given_name_ || AddArrayColumn();
}

void tsLinkColsDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "arLink@") {
        ShowSelectedColumn();
    } else if (name == "bDelete") {
        DeleteSelectedColumn();
    } else if (name == "bClear") {
        columns_.clear();
        FillColumnLists();
        ShowSelectedColumn();
    } else if (name == "bAdd") {
        AddAndAdvance();
    } else if (name == "popTables") {
        FillFieldList();
    } else if (name == "bOK") {
        // After a refusal the dialog stays, with what has been composed.
        if (MayReplaceLinkedColumns(sheet_, GetFirstRow(), columns_)) AcceptDialog();
    }
    UpdateButtons();
}

void tsLinkColsDialog::DoGainFocus(const VObjectName& name, int16_t /*page*/) {
    if (name == "listFields") ListService244("listFields");
}

void tsLinkColsDialog::DoAfterKeystroke(const VObjectName& name, int16_t /*page*/, const VKeySwitch&) {
    if (name == "vVarName") SetObjectEnabled("bAdd", GetEditedText().has_value());
}

void tsLinkColsDialog::DoDoubleClick(const VObjectName& name, int16_t /*page*/, VPoint /*where*/) {
    // Unlike the button, a double click leaves the selection on the field that was added.
    if (name == "listFields" && AddFieldColumn()) UpdateButtons();
}

void tsLinkColsDialog::ApplyDialog() {
    ReplaceLinkedColumns(sheet_, GetFirstRow(), GetRecordTable(), columns_);
}

// Where the present range is by now, as the host's program may have moved it while the dialog was open.
int32_t tsLinkColsDialog::GetFirstRow() const {
    // A fresh composition starts at row 1, and so does a kept one whose range has disappeared
    // meanwhile.
    const std::shared_ptr<tsLinkedRange> present = keeps_ ? sheet_.Links().GetRange() : nullptr;
    return present ? present->GetFirstRow() : 1;
}

// Whoever only looks at the fields of another table does not choose its records.
int16_t tsLinkColsDialog::GetRecordTable() const {
    std::vector<HostField> fields;
    for (const auto& column : columns_) {
        if (const auto* linked = dynamic_cast<const tsLinkedFieldColumn*>(column.get()))
            fields.push_back(linked->GetField());
    }
    // The opening range's table is kept as long as one column still shows a field of it. Only when
    // the last such column is gone is a table chosen from the remaining fields.
    const bool has_own = std::ranges::find(fields, table_, &HostField::table) != fields.end();
    // Without field columns, a record range takes the table on show, and an array range keeps the
    // number it opened with.
    if (fields.empty()) return links_fields_ ? shown_table_ : table_;
    return has_own ? table_ : ChooseRecordTable(fields);
}

// What the form shows

void tsLinkColsDialog::FillFieldList() {
    const auto row = static_cast<int16_t>(GetObjectValue("popTables"));
    // Rows lead to displayed numbers, but GetRecordTable hands this one to the sheet, so it is
    // kept as a stored number.
    shown_table_ = StoredTable(tables_.TableOfRow(row));
    ShowFieldList(
        "listFields",
        {.table = row, .kinds = kFieldKindsOfCells, .a = true, .c = true, .d = true, .host_numbering = true});
}

void tsLinkColsDialog::FillColumnLists() {
    std::vector<tsPairedLists::Row> rows;
    for (const auto& column : columns_) rows.push_back(RowOf(*column));
    lists_.Fill(std::move(rows));
}

void tsLinkColsDialog::SelectField(HostField displayed) {
    SelectFieldInList("listFields", {displayed}, true);
    if (displayed.IsSet()) ListService244("listFields");
}

void tsLinkColsDialog::ShowSelectedColumn() {
    const int32_t row = lists_.GetSelected();
    if (!links_fields_) {
        // Noted together with the text, so that a name which was merely shown is not added by
        // TakeEntry.
        given_name_ = lists_.GetRow(row).left;
        return SetObjectText("vVarName", given_name_);
    }
    // An unset field clears the selection in the field list.
    if (row == 0) return SelectField({});
    if (const auto* column = dynamic_cast<const tsLinkedFieldColumn*>(columns_[row - 1].get())) {
        SelectField(DisplayedField(column->GetField()));
    }
}

void tsLinkColsDialog::UpdateButtons() {
    SetObjectEnabled("bDelete", lists_.GetSelected() > 0);
    SetObjectEnabled("bAdd", links_fields_ ? GetFieldListSelection("listFields", true).field.IsSet()
                                           : !GetObjectText("vVarName").IsEmpty());
}

// Changing the columns

bool tsLinkColsDialog::AddFieldColumn() {
    const HostField field = GetFieldListSelection("listFields", false).field;
    // The column is built only for a set field; NextColumn places it directly right of the last
    // one.
    return field.IsSet() &&
           AddColumn(std::make_shared<tsLinkedFieldColumn>(field.table, NextColumn(), field));
}

bool tsLinkColsDialog::AddArrayColumn() {
    auto column =
        std::make_shared<tsLinkedArrayColumn>(NextColumn(), GetObjectText("vVarName"), tsAsker::kPerson);
    // Permission is tested before room, so a refused name is not noted in `given_name_` and will
    // be tried again.
    if (!column->IsAllowed(sheet_)) {
        gEngine->Alert(MessageText(tsMessage::kVariableNotAllowed));
        return false;
    }
    // The name counts as added even when there is no room, so that the next OK goes without it.
    given_name_ = GetObjectText("vVarName").ToWide();
    if (!AddColumn(std::move(column))) return false;
    // Where the next name that is typed replaces this one.
    GotoObject("vVarName");
    return true;
}

bool tsLinkColsDialog::AddColumn(std::shared_ptr<tsLinkedColumn> column) {
    // The smaller of the two limits counts: in a sheet of 5 columns, column 5 is still accepted
    // and column 6 beeps, leaving both lists as they were.
    if (column->GetColumn() > std::min(sheet_.GetColumnCount(), kLastLinkableLine)) {
        VSystem::Beep();
        return false;
    }
    // The row is made from the column before the pointer is moved into `columns_` below.
    lists_.Insert(lists_.GetCount() + 1, RowOf(*column));
    lists_.Select(lists_.GetCount());
    columns_.push_back(std::move(column));
    return true;
}

void tsLinkColsDialog::AddAndAdvance() {
    if (!links_fields_) {
        AddArrayColumn();
    } else if (AddFieldColumn()) {
        // Read with `true`, since SelectField expects displayed numbers. After adding field 4 the
        // selection goes to field 5, so repeated use of the button adds fields one after another.
        HostField next = GetFieldListSelection("listFields", true).field;
        ++next.field;
        SelectField(next);
    }
}

void tsLinkColsDialog::DeleteSelectedColumn() {
    const int32_t row = lists_.GetSelected();
    if (row == 0) return;
    // Columns to the right move up by one: of columns 1, 2 and 3, deleting 2 turns 3 into 2. This
    // leaves no gap in the range.
    for (auto later = columns_.erase(columns_.begin() + (row - 1)); later != columns_.end(); ++later) {
        (*later)->SetColumn((*later)->GetColumn() - 1);
    }
    // The shift changes the column names in the later rows as well, so the lists are filled anew
    // instead of losing one row.
    FillColumnLists();
    lists_.Select(std::min(row, lists_.GetCount()));
}
