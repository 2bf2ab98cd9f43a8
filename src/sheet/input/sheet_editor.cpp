#include "sheet/input/sheet_editor.h"

#include <algorithm>

#include "core/is_one_of.h"
#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "host/system/system.h"
#include "model/formula/calc_request.h"
#include "model/formula/formula_cell.h"
#include "sheet/area_command.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/written_cells.h"
#include "sheet/events/host_hooks.h"
#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/edit_text.h"
#include "sheet/input/input_editor.h"
#include "sheet/input/key_scrolling.h"
#include "sheet/input/pict_box.h"
#include "sheet/input/spell_checker_com.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/record_finder.h"
#include "sheet/links/sheet_links.h"
#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/turn.h"
#include "views/grid/cell_scrolled_view.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"

namespace {

MAY_RUN_HOST tsSeenRecord GetRecordBehind(tsTessera& sheet, tsCellPosition cell) {
    return sheet.ShowsHostData(cell) ? tsSeenRecord(GetSeenRecord(sheet, cell)) : std::nullopt;
}

MAY_RUN_HOST void FitWrappingRow(tsTessera& sheet, tsCellPosition cell) {
    if (!cell.IsCell() || sheet.GetCellStyle(cell).wrap != tsFlag::kOn || cell.row > sheet.GetRowCount() ||
        sheet.HasNoHeight(cell.row))
        return;
    const int32_t height = sheet.GetDefaultRowHeight(cell.row, 1, kEndOfSheet);
    // Not `ResizeLine`: this height only follows the content, and undo need not spare it.
    sheet.SetLineSize(Axis::kRows, cell.row, height);
    sheet.UpdateFrozenArea(Axis::kRows);
}

/// What the entry bar shows of a cell that nobody is editing.
MAY_RUN_HOST std::wstring GetPlainContent(tsTessera& sheet, tsCellPosition cell) {
    if (!cell.IsCell() || sheet.GetCellStyle(cell).hidden == tsFlag::kOn) return {};
    const std::unique_ptr<VValue> content = sheet.GetCellContentValue(cell);
    return content ? GetEditingText(sheet, cell, *content).ToWide() : std::wstring();
}

/// Gives a key to a word whose cell has gone: see `tsLostEntries`. False if there is none, or nothing of it
/// to give back, and the key means something else.
bool TypeOnInLostWord(const VKeySwitch& key) {
    tsLostEntries& lost = tsSharedState::Get().LostEntries();
    if (!lost.IsWordOpen()) return false;
    if (key.GetKey() == key::kBackspace) {
        lost.Erase();
    } else if (!key.IsControlKeyDown() && TypesCharacter(key)) {
        lost.TypeOn(key.GetCharacter());
    } else {
        return lost.EndWord();
    }
    return true;
}

}  // namespace

// ---- The editors

tsEditBox* tsSheetEditor::GetEditBox() const {
    return dynamic_cast<tsEditBox*>(box_.Get());
}

tsInputEditor* tsSheetEditor::GetEntryEditor() const {
    const tsSheetOwner* area = entry_editor_ && entry_editor_->IsVisible() ? sheet_.GetArea() : nullptr;
    return area && area->IsBarShown(area_bar::kEntry) ? entry_editor_.Get() : nullptr;
}

bool tsSheetEditor::IsEntryBarEdited() const {
    return entry_editor_ && entry_editor_->HasFocus();
}

tsFrameTextEdit* tsSheetEditor::GetActiveTextEditor() const {
    if (IsEntryBarEdited()) return entry_editor_;
    return GetEditBox();
}

TextRange tsSheetEditor::GetEditSelection() const {
    const tsFrameTextEdit* editor = GetActiveTextEditor();
    return editor ? editor->GetSelection() : TextRange{0, 0};
}

void tsSheetEditor::SetEditSelection(TextRange selection) {
    if (tsFrameTextEdit* editor = GetActiveTextEditor()) editor->SetSelection(selection.start, selection.end);
}

bool tsSheetEditor::IsEditingCell(tsCellPosition cell) const {
    return cell == GetCell() && IsOpen();
}

void tsSheetEditor::SetEntryEditor(tsInputEditor& editor) {
    entry_editor_ = &editor;
}

// ---- Starting

bool tsSheetEditor::CanEditCell(tsCellPosition cell) {
    const std::optional<tsMessage> reason = WhyNotType(sheet_, cell);
    return !reason || reason == tsMessage::kEntryNotTaken;
}

bool tsSheetEditor::IsCurrentCellEditable() {
    // When all columns have been deleted, the keys still lead to a cell that nobody sees.
    const tsCellPosition cell = sheet_.GetCurrentCell();
    return !sheet_.ClipToGrid(tsRange::OfCell(cell)).IsEmpty() && CanEditCell(cell);
}

bool tsSheetEditor::CanEditInPane(const VSplittedPane* pane) const {
    return !sheet_.IsFrozen() || !sheet_.GetFreezeOption() || pane == sheet_.GetLastPane();
}

bool tsSheetEditor::MayStartEditing() {
    if (!LeaveHiddenCell(sheet_)) return false;
    // A search or a program may have left a frozen title for this cell. What is typed here would be lost.
    if (sheet_.IsFrozen()) FollowIntoPaneOfCell(sheet_);
    return CanEditInPane(sheet_.GetCurrentPane()) && IsCurrentCellEditable() &&
           !sheet_.PersonsPlace().entry_refused;
}

bool tsSheetEditor::MayType() {
    if (MayStartEditing()) return true;
    const tsCellPosition cell = sheet_.GetCurrentCell();
    const std::optional<tsMessage> reason = cell.IsCell() ? WhyNotType(sheet_, cell) : std::nullopt;
    if (!reason || reason == tsMessage::kEntryNotTaken) return false;
    // The rest of a word comes once the alert has gone.
    if (std::exchange(refused_cell_, cell) == cell) {
        VSystem::Beep();
    } else {
        AlertUser(sheet_, *reason);
    }
    return false;
}

void tsSheetEditor::CurrentCellMoved() {
    if (!CanEditInPane(sheet_.GetCurrentPane())) return;
    sheet_.Links().LoadRecordOf(sheet_.GetCurrentCell());
    const bool opens = (sheet_.Settings().edit_start_actions & edit_start::kArrival) != 0;
    if (!opens || sheet_.PersonsPlace().entry_refused || box_ || !IsCurrentCellEditable()) return;
    EditNextCell();
}

void tsSheetEditor::EditNextCell() {
    // The rows of a list wait for an editor, and there may always be one.
    sheet_.Links().RefreshIfDue();
    if (!sheet_.HasCurrentCell()) {
        // It has gone with its record. What is typed next would replace another cell unnoticed.
        AlertUser(sheet_, tsMessage::kRecordsHaveMoved);
        ReplaceLostCurrentCell(sheet_);
    }
    if (box_ || sheet_.PersonsPlace().entry_refused || !IsCurrentCellEditable()) return;
    StartEditingCurrentCell(tsEditStart::kWithContent);
}

void tsSheetEditor::StartEditingCurrentCell(tsEditStart start) {
    FinishEntry();
    sheet_.PersonsPlace().entry_refused = false;
    sheet_.Links().LoadRecordOf(sheet_.GetCurrentCell());
    sheet_.ScrollToCurrentCell();
    // One request, so that measuring the open editor does not try a failed formula again.
    const StCalcRequest request;
    const bool is_picture =
        sheet_.HasCurrentCell() && IsPicture(sheet_.GetValueKindAt(sheet_.GetCurrentCell()));
    tsSeenRecord record = GetRecordBehind(sheet_, sheet_.GetCurrentCell());
    // The host has heard of all this, and may have changed anything.
    if (box_ || !sheet_.HasCurrentCell()) return;
    const tsCellPosition cell = sheet_.GetCurrentCell();
    const std::unique_ptr<VValue> content =
        start == tsEditStart::kWithContent ? sheet_.GetCellContentValue(cell) : nullptr;
    VCellScrolledView* const view = VCellView::GetPartView(sheet_.GetCurrentPane());
    if (!view) return;

    entry_.Begin(cell, std::move(record), content.get());
    is_picture ? OpenPictBox(*view, content.get()) : OpenEditBox(*view, content.get());
    if (!box_) return;
    box_->RequestFocus();
    sheet_.WatchFocusChanges(true);
    if (tsSheetOwner* area = sheet_.GetArea()) area->RequestCommandUpdate();
}

void tsSheetEditor::OpenPictBox(VCellScrolledView& view, const VValue* value) {
    auto& box = view.MakeSubFrame<tsPictBox>(sheet_);
    if (value) box.SetValue(*value);
    sheet_.AttachCellView(GetCell(), &box, PaneScope::kCurrent, Disposal::kDispose);
    box.SetNextKeyTarget(&sheet_);
    box_ = &box;
}

void tsSheetEditor::OpenEditBox(VCellScrolledView& view, const VValue* value) {
    auto& box = view.MakeSubFrame<tsEditBox>(sheet_);
    box_ = &box;
    sheet_.AttachCellView(GetCell(), &box, PaneScope::kCurrent, Disposal::kDispose);
    if (!box.FitToCell()) return;
    // Before it gets its text, which only a shown box lays out for its size.
    box.SetOption(text_option::kShown, true);
    if (value) box.SetValue(*value);
}

void tsSheetEditor::EditCellWithKey(VKeySwitch& key) {
    if (!MayType()) return;
    StartEditingCurrentCell(key.GetKey() == key::kEnter ? tsEditStart::kWithContent : tsEditStart::kEmpty);
    if (TypesCharacter(key)) std::ignore = TypeKey(key);
}

void tsSheetEditor::EditCellAtClick(const VClic& click) {
    if (!MayStartEditing()) return;
    EditNextCell();
    tsEditBox* box = GetEditBox();
    if (!box || box->GetCharCount() == 0) return;
    // The cell has shown its text from the start, but a long one has just been scrolled to the caret at its
    // end.
    box->SetSelection(0, 0);
    VClic in_box = click;
    in_box.SetPoint(click - box->GetPosition());
    const ScopeExit passed([this, outer = std::exchange(act_, Act::kPassingClick)] { act_ = outer; });
    box->MouseDown(in_box);
}

void tsSheetEditor::EditCellErased() {
    // Backspace begins something new. So if the cell may not be changed, an alert says why, also where the
    // letters of a word have just been refused with a beep.
    refused_cell_ = kNoCell;
    if (!MayType()) return;
    StartEditingCurrentCell(tsEditStart::kWithContent);
    if (tsEditBox* box = GetEditBox()) {
        box->ClearText();
        EditedTextChanged(*box);
    }
}

void tsSheetEditor::BeginEntryBarEdit() {
    if (IsOpen()) return;
    const tsCellPosition cell = sheet_.GetCurrentCell();
    tsSeenRecord record = GetRecordBehind(sheet_, cell);
    entry_.Begin(cell, std::move(record), sheet_.GetCellContentValue(cell).get());
}

void tsSheetEditor::ResumeTyping() {
    if (box_ && !box_->HasFocus()) box_->RequestFocus();
}

// ---- While it lasts

bool tsSheetEditor::OfferKeyToHost(const VKeySwitch& key) {
    if (TypeOnInLostWord(key)) return true;
    if (!FindEventMethod(sheet_, tsHostEvent::kKeyDown)) return false;
    const VWeakRef<VFrame> open_sheet(&sheet_);
    const bool was_typed = GetActiveTextEditor() != nullptr;
    const tsCellPosition current = sheet_.GetCurrentCell();
    const bool is_edited = IsEditingCell(current);
    bool taken = false;
    sheet_.Links().NoteMovesDuring([&]() MAY_RUN_HOST {
        taken = sheet_.CallHostAreaEvent(tsHostEvent::kKeyDown, current, key.GetCharCode(), key.GetKey());
    });
    if (!open_sheet || sheet_.IsClosing() || TypeOnInLostWord(key)) return true;
    const bool ends_word = FinishesEntry(key);
    const tsCellPosition shown = FindShownNear(sheet_, GetCell());
    const bool has_led_on = is_edited && !IsOneOf(sheet_.GetCurrentCell(), {GetCell(), shown});
    // A method that has led on means the next entry. If it has hidden the cell, the word still ends there
    // first.
    const bool means_next = has_led_on && (ends_word || shown == GetCell());
    // So does one that takes the Return after a barcode, and has the sheet saved or printed.
    if (means_next || (taken && ends_word && entry_.IsWritten())) FinishEntry();
    // Where the method has ended this entry, a character begins the next one, and Return still leads on.
    const bool is_late = was_typed && !GetActiveTextEditor() && !ends_word && !TypesCharacter(key);
    return taken || is_late;
}

bool tsSheetEditor::TypeKey(VKeySwitch& key) {
    const VWeakRef<tsFrameTextEdit> editor(GetActiveTextEditor());
    if (!editor) return false;
    // The edit goes on, even where one scroll does not bring all of the cell into view.
    const ScopeExit shown([this, outer = std::exchange(act_, Act::kShowingCell)] { act_ = outer; });
    // A program may have gone to another cell.
    if (sheet_.GetCurrentCell() != GetCell()) GoToCell(sheet_, GetCell());
    if (editor && editor.Get() == GetEditBox()) sheet_.ScrollToCurrentCell();
    // The host hears of scrolling, and may end the edit.
    return !editor || editor->Type(key);
}

bool tsSheetEditor::FinishesEntry(const VKeySwitch& key) const {
    switch (key.GetKey()) {
        case key::kReturn: return !BreaksLine(key);
        case key::kEnter:
        case key::kTab:
        case key::kEscape: return true;
        default: return false;
    }
}

bool tsSheetEditor::BreaksLine(const VKeySwitch& return_key) const {
    switch (sheet_.Settings().return_key_mode) {
        case tsReturnMode::kAlways: return true;
        case tsReturnMode::kWithControl: return return_key.IsControlKeyDown();
        case tsReturnMode::kWithAlt: return return_key.IsAltKeyDown();
        case tsReturnMode::kWithShift: return return_key.IsShiftKeyDown();
        default: return false;
    }
}

bool tsSheetEditor::KeepsArrows(Axis axis) const {
    return (sheet_.Settings().arrow_key_mode & kKeptArrows[axis]) != 0;
}

void tsSheetEditor::EditedTextChanged(tsFrameTextEdit& source) {
    const std::wstring text = source.GetText();
    pointing_ = text.starts_with(L'=');

    tsEditBox* box = GetEditBox();
    if (&source == box) {
        if (tsInputEditor* entry = GetEntryEditor()) entry->SetText(text);
    } else if (box) {
        const TextRange selection = box->GetSelection();
        box->SetText(text);
        box->SetSelection(selection.start, selection.end);
        box->GrowWithText();
    }

    // The text may run over the cell's neighbours.
    for (const VSplittedPane* pane : sheet_.GetPanes()) {
        VCellScrolledView* view = VCellView::GetPartView(pane);
        if (view && GetTextToDraw(pane)) view->Invalidate();
    }
    if (tsSheetOwner* area = sheet_.GetArea()) area->RequestCommandUpdate();
}

std::optional<std::wstring> tsSheetEditor::GetTextToDraw(const VFrame* pane) const {
    const tsFrameTextEdit* editor = GetActiveTextEditor();
    if (!editor || (box_ && box_->GetParent()->GetParent() == pane)) return std::nullopt;
    return editor->GetText();
}

void tsSheetEditor::FollowScroll() {
    tsEditBox* box = GetEditBox();
    if (!box) return;
    const VRect visible = static_cast<VScrolledView*>(box->GetParent())->GetVisibleContent();
    const VRect cell = sheet_.GetCellRect(GetCell(), Zoom::kZoomed);
    // A cell that is larger than the pane shows as much as it can when it fills the pane.
    const VExtent most{std::min(cell.width, visible.width), std::min(cell.height, visible.height)};
    box->ClipToPane();
    if (!IsPointing() && act_ != Act::kShowingCell && VRect(cell).Intersect(visible).Size() != most)
        sheet_.StoreEntry();
}

// ---- Storing and ending

bool tsSheetEditor::FinishEntryBefore(StPlace& next) {
    refused_cell_ = kNoCell;
    return End(Text::kStored, next);
}

void tsSheetEditor::FinishFormula() {
    const tsFrameTextEdit* editor = GetActiveTextEditor();
    if (!editor || !GetCell().IsCell()) return;
    const std::unique_ptr<tsCellData> content = sheet_.MakeCellFromValue(
        GetCell(), ReadEditedText(sheet_, GetCell(), std::make_unique<VText>(editor->GetText())));
    const tsCellFormula* formula = AsFormula(content.get());
    if (!formula) return;
    if (formula->GetSyntaxError() != tsFormulaError::kNone) return LoseEntryIn(tsRange::OfCell(GetCell()));
    FinishEntry();
    // The rest of it must not replace the formula.
    tsSharedState::Get().LostEntries().BeginWord({});
}

bool tsSheetEditor::PlaceEntry() {
    if (placed_ || !IsOpen() || !GetCell().IsCell()) return false;
    std::unique_ptr<VValue> value = GetEnteredValue();
    auto placed = std::make_unique<tsPlacedEntry>(sheet_, GetCell());
    if (!value || !entry_.PutInto(*placed, std::move(value))) return false;
    placed_ = std::move(placed);
    // To measure a formula may run a method, which may end the entry or move its cell.
    const tsCellPosition cell = GetCell();
    const int32_t height = sheet_.GetDefaultRowHeight(cell.row, cell.column, cell.column);
    if (placed_ && placed_->GetCell() == cell) placed_->GrowRow(height);
    return true;
}

void tsSheetEditor::ReportStoredEntry() {
    const StStoringEntry storing(sheet_.Turn());
    StWrittenCells(sheet_).AddStored(GetCell());
}

void tsSheetEditor::StoreEntryBeforeLock(const tsCellStyle& style) {
    // One that names a style sheet takes the place of all that the cells were given.
    const tsDocumentStyles& styles = sheet_.Styles();
    const tsCellStyle given =
        styles.ResolveCellStyle(style, style.style_sheet == kIdNotSet ? tsCellStyle() : styles.default_cell);
    if (given.locked == tsFlag::kOn || given.hidden == tsFlag::kOn) sheet_.StoreEntry();
}

void tsSheetEditor::End(Text text) {
    StPlace nowhere(sheet_, kNoCell);
    End(text, nowhere);
}

bool tsSheetEditor::End(Text text, StPlace& next) {
    const bool is_checking = act_ == Act::kCheckingSpelling;
    if (!IsOpen() && !is_checking) {
        if (sheet_.Turn().EndsTyping())
            tsSharedState::Get().LostEntries().EndWordFrom(sheet_.GetAreaReference());
        return true;
    }
    placed_.reset();
    std::optional<tsWayFromEntry> way;
    if (IsOpen() && entry_.IsForHost()) way.emplace(sheet_, GetCell(), next);
    if (text == Text::kStored) {
        // The spell checker's dialog takes the focus, which would end the edit a second time. A program that
        // changes the sheet meanwhile does not wait for it, and would take an open entry along.
        if (is_checking && sheet_.Turn().IsPersonTold()) return true;
        if (!is_checking && !CheckSpelling()) {
            UpdateEntryBar();
            return true;
        }
    }
    const bool in_cell = box_ != nullptr;
    const tsCellEntry entry = entry_;
    const StPlace entered(sheet_, entry.GetCell());
    std::unique_ptr<VValue> value = text == Text::kStored ? GetEnteredValue() : nullptr;

    // Closed first: storing calls the host, which finds the sheet at rest, and may begin another entry.
    CloseEditors();
    if (entry.IsWritten() && !entry.IsForHost()) sheet_.SetModified();
    const bool is_given_back = value && entry.GetCell().IsCell() && !entry.Store(std::move(value));
    if (in_cell) FitWrappingRow(sheet_, entered.Now());
    const bool may_lead_on = (!way || way->FollowRecords()) && !is_given_back;
    UpdateEntryBar();
    sheet_.Invalidate();
    if (tsSheetOwner* area = sheet_.GetArea()) area->RequestCommandUpdate();
    return may_lead_on;
}

void tsSheetEditor::LoseEntryIn(const tsRange& cells) {
    if (!IsOpen() || !cells.Contains(GetCell())) return;
    const tsFrameTextEdit* editor = GetChangedTextEditor();
    const std::wstring text = editor ? editor->GetText() : std::wstring();
    // Whose spelling is being checked, that has been typed to its end.
    const bool is_whole = act_ == Act::kCheckingSpelling;
    End(Text::kDropped);
    tsLostEntries& lost = tsSharedState::Get().LostEntries();
    is_whole ? lost.Note(text) : lost.BeginWord(text);
}

// ---- Following what happens

void tsSheetEditor::Follow(const tsSheetChange& change) {
    if (placed_) placed_->Follow(change);
    if (!IsOpen()) return;
    const tsCellPosition cell = PositionAfter(GetCell(), change).value_or(kNoCell);
    if (cell == GetCell()) return;
    if (!cell.IsCell()) return LoseEntryIn(tsRange::OfCell(GetCell()));
    entry_.SetCell(cell);
    LayOverCell();
}

void tsSheetEditor::LayOverCell() {
    if (box_) sheet_.LayViewInPart(*VCellView::GetPartView(sheet_.GetCurrentPane()), GetCell(), *box_);
    if (tsEditBox* box = GetEditBox(); box && box->FitToCell()) box->GrowWithText();
}

void tsSheetEditor::ClickBegins() {
    refused_cell_ = kNoCell;
}

void tsSheetEditor::EventBegins() {
    if (IsOpen()) entry_.EventBegins();
}

tsFrameTextEdit* tsSheetEditor::GetChangedTextEditor() const {
    // Both editors show the same text, whichever has changed it. Each has to complete what is being composed.
    tsEditBox* box = GetEditBox();
    const bool is_box_changed = box && box->IsChanged();
    if (entry_editor_ && entry_editor_->IsChanged()) return entry_editor_;
    return is_box_changed ? box : nullptr;
}

bool tsSheetEditor::CheckSpelling() {
    tsFrameTextEdit* editor = VNLSAPISpellChecker::IsAvailable() ? GetChangedTextEditor() : nullptr;
    if (!editor || sheet_.GetCellStyle(GetCell()).spell_check != tsFlag::kOn) return true;
    const ScopeExit checked([this, outer = std::exchange(act_, Act::kCheckingSpelling)] { act_ = outer; });
    tsSpellCheckerCom text(*editor);
    VNLSAPISpellChecker(&text).Check();
    return act_ == Act::kCheckingSpelling;
}

std::unique_ptr<VValue> tsSheetEditor::GetEnteredValue() {
    if (const tsFrameTextEdit* editor = GetChangedTextEditor()) {
        const std::wstring text = editor->GetText();
        return entry_.IsUnchanged(text) ? nullptr : std::make_unique<VText>(text);
    }
    const auto* picture = dynamic_cast<const tsPictBox*>(box_.Get());
    return picture ? picture->GetValue() : nullptr;
}

void tsSheetEditor::CloseEditors() {
    if (act_ == Act::kCheckingSpelling) act_ = Act::kNone;
    pointing_ = false;
    sheet_.WatchFocusChanges(false);
    // Forgotten first: the host hears of the focus, and may end the edit itself.
    const VWeakRef<VFrame> box = std::exchange(box_, nullptr);
    if (entry_editor_) entry_editor_->SetModified(false);
    if (VFrame* focus = IsEntryBarEdited() ? entry_editor_.Get() : box.Get()) focus->LoseFocus(&sheet_);
    DeleteFrame(box);
    if (!sheet_.IsClosing()) sheet_.RequestFocus();
}

// ---- The entry bar

void tsSheetEditor::UpdateEntryBar() {
    tsInputEditor* entry = GetEntryEditor();
    if (!entry || IsEntryBarEdited() || !sheet_.Turn().IsPersons()) return;
    const tsEditBox* box = GetEditBox();
    const std::wstring text = box ? box->GetText() : GetPlainContent(sheet_, sheet_.GetCurrentCell());
    // Reading a cell may call the host.
    if (entry != GetEntryEditor()) return;
    if (text != entry->GetText()) entry->SetText(text);
    if (!box) entry->SetModified(false);
}

void tsSheetEditor::SelectionStyleChanged() {
    if (tsEditBox* box = GetEditBox()) {
        box->ApplyCellFont();
        box->GrowWithText();
    }
}
