/*
 * Stores what goes into a cell. A value enters at `SetCellValue`, which sends it to the host where
 * the position shows host data, and elsewhere has `MakeCellFromValue` turn it into a cell for
 * `ReplaceContent`. Bindings to host fields and variables end in `ReplaceContent` too, but ask the
 * edit gate first. `SetCell` works one level lower: it exchanges the cell in the grid and keeps
 * style, memos and an open editor in step, but records no undo itself.
 */
#include <utility>

#include "core/is_one_of.h"
#include "core/may_run_host.h"
#include "model/cells/cell_names.h"
#include "model/cells/cell_value.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "model/formula/own_changes.h"
#include "model/sheet_value.h"
#include "sheet/content/entered_text.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/editing/undo_cell_name.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/links/sources/cell_variable.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/links/store_in_host.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "views/grid/cell_scrolled_view.h"

namespace {

bool IsNumber(const VValue& value) {
    return IsOneOf(value.GetKind(), {ValueKind::kWord, ValueKind::kLong, ValueKind::kReal});
}

// Two numbers are compared as reals whatever their kinds, so a `kWord` 3 equals a `kLong` 3. Every
// other pair goes by `BytesOf`.
bool IsSameValue(const VValue& a, const VValue& b) {
    return IsNumber(a) && IsNumber(b) ? a.GetReal() == b.GetReal() : BytesOf(&a) == BytesOf(&b);
}

// A missing old cell and an empty one both count as nothing; of the new content only null does.
bool IsSameContent(tsCellData* old, tsCellData* content) {
    const bool was_empty = !old || old->IsEmpty();
    // Settles the cases in which a side is nothing, so both pointers can be followed below.
    if (was_empty || !content) return was_empty && !content;
    if (old->IsValue() && content->IsValue()) {
        const auto old_value = static_cast<tsCellValue*>(old)->GetValue();
        const auto value = static_cast<tsCellValue*>(content)->GetValue();
        return old_value && value && IsSameValue(*old_value, *value);
    }
    const tsCellFormula* old_formula = AsFormula(old);
    const tsCellFormula* formula = AsFormula(content);
    // A formula without code equals no other, not even one that also lacks it, and so is stored
    // again.
    return old_formula && formula && formula->GetCode() && formula->GetCode() == old_formula->GetCode();
}

// Asks the gate before anything changes. On a refusal the binding is destroyed with its pointer
// and the cell stays as it was.
MAY_RUN_HOST bool Bind(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<tsBoundCell> binding) {
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotStore(tsRange::OfCell(cell)))) return false;
    sheet.ReplaceContent(cell, std::move(binding), tsReport::kNo);
    return true;
}

}  // namespace

bool tsTessera::SetCellValue(tsCellPosition cell, std::unique_ptr<VValue> value, tsEntry entry) {
    if (!ShowsHostData(cell)) {
        ReplaceContent(cell, MakeCellFromValue(cell, std::move(value), entry), tsReport::kYes);
        return true;
    }

    // Null skips this test, so clearing a host position always goes on to `StoreInHost`.
    if (value && StOwnChanges::AreUnderWay()) {
        const std::unique_ptr<VValue> old = GetCellValueCopy(cell);
        if (old && IsSameValue(*old, *value)) return true;
    }
    StWrittenCells written(*this);
    const tsHostEntry kind = Turn().IsProgramAtWork() ? tsHostEntry::kPrograms : tsHostEntry::kPersons;
    const bool is_stored = StoreInHost(written, cell, std::move(value), tsMakeCurrent::kYes, nullptr, kind);
    // The host has not taken the value, so the entry bar has to show the current cell afresh.
    if (!is_stored) UpdateEntryBar();
    return is_stored;
}

// The first reading that succeeds wins: formula, then guessed value, then text without its quotes.
// Values that are not strings, and strings not entered as typed, are kept as they come.
std::unique_ptr<tsCellData> tsTessera::MakeCellFromValue(tsCellPosition cell, std::unique_ptr<VValue> value,
                                                         tsEntry entry) {
    if (!value) return nullptr;
    if (value->GetKind() == ValueKind::kString) {
        auto& text = static_cast<VString&>(*value);
        if (text.IsEmpty()) return nullptr;
        if (entry == tsEntry::kAsTyped) {
            // A cell that keeps entries as text skips formula and guess, but its text still goes
            // through `WithoutQuotes`.
            if (!KeepsEntriesAsText(*this, cell)) {
                if (std::unique_ptr<tsCellData> formula = MakeFormulaCell(cell, text)) return formula;
                if (std::unique_ptr<VValue> spelled = text.GuessValue())
                    return std::make_unique<tsCellValue>(ConvertToSheetValue(std::move(spelled)));
            }
            // Needs a name of its own, as `kept` is a view that may point into it.
            const std::wstring typed = text.ToWide();
            // Destroys the string to which `text` refers, so `text` must not be used from here on.
            if (const std::wstring_view kept = WithoutQuotes(typed); kept != typed)
                value = std::make_unique<VText>(kept);
        }
    }
    return std::make_unique<tsCellValue>(std::move(value));
}

void tsTessera::ReplaceContent(tsCellPosition cell, std::unique_ptr<tsCellData> content, tsReport report) {
    // To store what is there already is no change for a formula's method. Two formulas that do so would have
    // each other computed for ever.
    if (StOwnChanges::AreUnderWay() && IsSameContent(GetCellData(cell), content.get())) return;
    // What a formula's method writes, it writes again after an Undo, which would never get past it. Not so an
    // entry that ends while the method runs.
    const tsOwnUndo own{!StOwnChanges::AreUnderWay() || Turn().IsStoringEntry()};
    StWrittenCells written(*this, report);
    StoreInSheet(written, cell, std::move(content), tsMakeCurrent::kYes, own);
}

std::unique_ptr<tsCellData> tsTessera::SetCell(tsCellPosition cell, std::unique_ptr<tsCellData> data) {
    const tsCellData* old = GetCellData(cell);
    // Has to come before the comparison below: a cell that takes over the old style then compares
    // as equal, and the memo of common styles stays valid.
    if (old && data && !data->GetStyleObject()) data->SetStyleObject(old->GetStyleObject());
    if (OwnStyleOf(old) != OwnStyleOf(data.get())) common_style_.Forget();
    dependencies_->Memos().Forget(cell);
    // Whoever is typing there goes on.
    VFrame* const editor = editor_->IsEditingCell(cell) ? editor_->GetInputBox() : nullptr;
    // The input box lets go of the old cell's records before the exchange, and is laid into the
    // new ones after it.
    if (editor) DetachViewFromRecords(*editor);
    // Must be read now, since `data` is null once it has been moved into the grid.
    const bool stays = data && !data->IsEmpty();
    std::unique_ptr<VCell> taken = VCellView::SetCell(cell, std::move(data), Disposal::kKeep);
    if (editor) LayViewInPart(static_cast<VCellScrolledView&>(*editor->GetParent()), cell, *editor);
    if (!stays) PurgeCell(cell);
    SetModified();
    // `kKeep` has the grid hand the old cell back instead of deleting it, and the caller owns it
    // from here. Without an old cell the answer is null.
    return std::unique_ptr<tsCellData>(static_cast<tsCellData*>(taken.release()));
}

bool tsTessera::SetFieldCell(tsCellPosition cell, HostField field) {
    return Bind(*this, cell, std::make_unique<tsCellField>(field));
}

bool tsTessera::SetVariableCell(tsCellPosition cell, const VStringView& name) {
    return Bind(*this, cell, std::make_unique<tsCellVariable>(name));
}

void tsTessera::AddCellName(tsCellPosition cell, const VStringView& name) {
    // Stands before the change and lives to the end of the method, so the recalculation falls
    // within it too.
    const StRecorded<tsUndoCellName> recorded(*undo_, cell);
    if (!name.IsEmpty() && !cell_names_->FindCellByName(name)) {
        cell_names_->Add({cell, VText(name.View())});
        SetModified();
    }
    // Formulas that use cell names are among the volatile cells, which this recalculates whatever
    // the range. That is how they come to see the new name.
    ContentChanged(tsRange::OfCell(cell));
}
