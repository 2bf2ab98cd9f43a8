#include "sheet/controls/cell_control.h"

#include "core/is_one_of.h"
#include "graphics/painter/painter_guards.h"
#include "model/host_refusals.h"
#include "sheet/content/open_document.h"
#include "sheet/controls/control_cell.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/cell_text_edit.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "text/controls/text_drop_down.h"
#include "views/controls/check_radio_button.h"
#include "views/controls/push_button.h"
#include "views/grid/cell_scrolled_view.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"
#include "views/scrolling/scrolled_view.h"

namespace {

/// What the inner control leaves free for the grid lines.
constexpr VExtent kMargin = {2, 1};

/// A drop-down in a cell, which Tab leaves for the next cell.
class tsTextDropDown final : public VTextDropDown {
public:
    tsTextDropDown(VView* parent, tsTessera& sheet, bool editable) : VTextDropDown(parent), sheet_(sheet) {
        SetBordered(false);
        SetEditable(editable);
    }

    bool MouseDown(VClic& click) override {
        // Not before now, or Tab would walk through every drop-down of the sheet.
        SetFocusable(true);
        const VWeakRef<VFrame> self(this);
        VTextDropDown::MouseDown(click);
        if (self && !IsEditable()) sheet_.RequestFocus();
        return true;
    }

    KeyResult KeyDown(VKeySwitch& key) override {
        const bool ends = IsOneOf(key.GetKey(), {key::kTab, key::kReturn, key::kEnter, key::kEscape});
        // Nobody would see what became of it where its line has been hidden meanwhile.
        const bool is_hidden = GetParent()->GetBounds().IsEmpty();
        if (IsOpen() || !(is_hidden || ends)) return VTextDropDown::KeyDown(key);
        tsTessera& sheet = sheet_;
        const bool cancels = key.GetKey() == key::kEscape;
        if (cancels) VTextDropDown::KeyDown(key);
        const bool is_left = sheet.RequestFocus();
        return is_left && !cancels ? sheet.DispatchKeyDown(key) : KeyResult::kHandled;
    }

    /// The field follows the variable too, until the user types in it. What is typed next replaces a text
    /// that is selected, as one is that has just been stored.
    void Refresh(RedrawMode mode) override {
        if (GetField() && GetCommand() && !GetField()->IsModified() &&
            GetField()->GetText() != GetCommand()->GetValueText()) {
            LoadField();
            GetField()->SelectAll();
        }
        VTextDropDown::Refresh(mode);
    }

    /// The sheet undoes entries that are stored. As in a cell, there is nothing to undo while somebody types:
    /// no Redo would bring their text back.
    bool TakesEditCommands() const override { return true; }
    EditFlags GetEditFlags() override {
        constexpr EditFlags kHistory = edit_flag::kUndo | edit_flag::kRedo;
        const EditFlags sheets = HasTypedText() ? 0 : sheet_.GetEditFlags();
        return (VTextDropDown::GetEditFlags() & ~kHistory) | (sheets & kHistory);
    }
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument) override {
        if (code == command_id::kUndo || code == command_id::kRedo)
            return HasTypedText() || sheet_.Notify(sender, code);
        return VTextDropDown::Notify(sender, code, argument);
    }

private:
    tsTessera& sheet_;
};

/// The one in which the keyboard is, or null.
tsTextDropDown* FindFocusedList(tsTessera& sheet) {
    return dynamic_cast<tsTextDropDown*>(sheet.GetFocusFrame());
}

/// Whoever types there goes on there, wherever a program has put the current cell meanwhile.
void StoreWhatIsTypedIn(const tsTextDropDown& list, tsTessera& sheet) {
    const tsCellPosition cell = sheet.FindCellOfAttachedView(list.GetParent());
    sheet.RequestFocus();
    if (cell.IsCell() && sheet.GetCurrentCell() != cell) GoToCell(sheet, cell);
}

}  // namespace

tsCellControl::tsCellControl(VView* parent, std::shared_ptr<tsControlBinding> binding)
    : VView(parent), binding_(std::move(binding)), inner_(MakeInnerControl()) {
    SetTransparent(true);
    inner_.SetCommand(tsControlSettings::kCommand);
    inner_.SetTitle(binding_->Settings().title);
}

VControl& tsCellControl::MakeInnerControl() {
    switch (const tsControlKind kind = binding_->Settings().kind) {
        case tsControlKind::kPushButton: return MakeSubFrame<VPushButton>();
        case tsControlKind::kRadioButton: return MakeSubFrame<VRadioButton>();
        case tsControlKind::kCheckBox: return MakeSubFrame<VCheckBox>();
        default: return MakeSubFrame<tsTextDropDown>(binding_->GetSheet(), kind == tsControlKind::kComboBox);
    }
}

VCommand* tsCellControl::FindCommand(CommandID id) const {
    return id == tsControlSettings::kCommand ? &binding_->GetCommand() : VView::FindCommand(id);
}

bool tsCellControl::IsVisible() const {
    if (!VView::IsVisible()) return false;
    const tsTessera& sheet = binding_->GetSheet();
    const tsCellPosition cell = sheet.FindCellOfAttachedView(this);
    return cell == kNoCell || sheet.GetCellStyle(cell).hidden != tsFlag::kOn;
}

std::wstring tsCellControl::GetTypedText() const {
    const auto* list = dynamic_cast<const VFieldControl*>(&inner_);
    return list && list->HasTypedText() ? list->GetField()->GetText() : std::wstring();
}

// A program may take the control away, or the pane, from somebody who is typing into it.
void tsCellControl::Shutdown() {
    tsSharedState::Get().LostEntries().Note(GetTypedText());
    VView::Shutdown();
}

void tsCellControl::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    inner_.SetSize(std::max(width - kMargin.width, 0), std::max(height - kMargin.height, 0),
                   RedrawMode::kNone);
    VView::SetSize(width, height, mode);
}

void tsCellControl::DrawInRect(VPainter& painter, const VRect& rect) {
    const VRect bounds = GetBounds();
    const StClip clip(painter, rect);
    const StOrigin origin(painter, rect.Position());
    painter.SetTextAngle(0);
    SetSize(rect.width, rect.height, RedrawMode::kNone);
    if (auto* list = dynamic_cast<VDropDown*>(&inner_)) {
        list->DrawWithValue(painter);
    } else {
        inner_.Draw(painter);
    }
    SetSize(bounds.width, bounds.height, RedrawMode::kNone);
}

bool tsCellControl::DispatchClick(VClic& click) {
    const VWeakRef<VFrame> self(this);
    if (!click.IsContextClick() && !click.IsMouseUp()) {
        tsTessera& sheet = binding_->GetSheet();
        const tsControlBinding::HostState seen = binding_->GetHostState();
        const tsCellPosition cell = sheet.FindCellOfAttachedView(this);
        const StPlace place(sheet, cell);
        sheet.StoreEntry();
        // A method may have sorted its line in answer to the entry, and nobody has pressed it there.
        if (!self && place.Now().IsCell() && place.Now() != cell) StHostRefusals::Note();
        if (self) MakeCellCurrent();
        if (self && !binding_->Settings().HasList()) {
            // A method may have sorted the array in answer to the entry. They can click again.
            if (binding_->GetHostState().IsSortedSince(seen)) {
                StHostRefusals::Note();
                return true;
            }
            // This has a combo box store what was typed, before a button's method looks for it.
            sheet.RequestFocus();
        }
    }
    return !self || VView::DispatchClick(click);
}

void tsCellControl::MakeCellCurrent() {
    // What a button does may be meant for the cell in which the frame is, such as to delete its line.
    if (binding_->Settings().kind == tsControlKind::kPushButton) return;
    tsTessera& sheet = binding_->GetSheet();
    const SelectionKind mode = sheet.Options().selection_mode;
    VSplittedPane& pane = static_cast<VCellScrolledView*>(GetParent())->GetPane();
    if (mode == SelectionKind::kNothing || !sheet.Editor().CanEditInPane(&pane)) return;
    const tsCellPosition cell = sheet.FindCellOfAttachedView(this);
    if (!sheet.IsCurrentPane(pane)) sheet.SetCurrentPane(pane);
    if (sheet.Settings().allowed_actions == 0 || LineAxisOf(mode)) {
        GoToCell(sheet, cell);
    } else {
        sheet.SelectCell(cell, SelectionChange::kReplace, cell, RedrawMode::kNow);
    }
    sheet.Editor().CurrentCellMoved();
}

bool tsCellControl::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (code != tsControlSettings::kCommand) return VView::Notify(sender, code, argument);
    const std::shared_ptr<tsControlBinding> binding = binding_;
    const tsCellPosition cell = binding->GetSheet().FindCellOfAttachedView(this);
    if (cell != kNoCell) binding->Commit(cell);
    return true;
}

bool tsCellControl::WorkByKey(VKeySwitch& key) {
    const bool is_enter = key.GetKey() == key::kEnter;
    if (binding_->Settings().kind == tsControlKind::kComboBox) {
        const VWeakRef<VFrame> self(this);
        inner_.SetFocusable(true);
        if (inner_.RequestFocus() && self && !is_enter) inner_.KeyDown(key);
        return true;
    }
    if (!is_enter && key.GetCharacter() != L' ') return false;
    VClic press(0, 0);
    inner_.MouseDown(press);
    return true;
}

std::vector<std::shared_ptr<tsControlBinding>> FindControls(const tsTessera& sheet) {
    std::vector<std::shared_ptr<tsControlBinding>> controls;
    // Every pane has a view of each.
    for (const VFrame* frame : VCellView::GetPartView(sheet.FindPane(kFirstPane))->GetSubFrames()) {
        if (const auto* control = dynamic_cast<const tsCellControl*>(frame))
            controls.push_back(control->GetBinding());
    }
    return controls;
}

void FollowAllowedNames(tsTessera& sheet) {
    for (const auto& control : FindControls(sheet)) control->ReadVariable();
    sheet.Links().Refetch();
}

bool WorkControl(tsTessera& sheet, VKeySwitch& key) {
    const tsCellPosition cell = sheet.GetCurrentCell();
    const auto* carrier = dynamic_cast<const tsControlCell*>(sheet.GetCellData(cell));
    if (!carrier) return false;
    // Who may not change the cell still presses its button.
    const bool has_value = carrier->Settings().kind != tsControlKind::kPushButton;
    if (has_value && tsEditGate(sheet).WhyNotChange({tsRange::OfCell(cell)}) != tsObstacle::kNone)
        return false;
    sheet.ScrollToCurrentCell();
    auto* control = dynamic_cast<tsCellControl*>(
        sheet.GetAttachedView(cell, VCellView::GetPartView(sheet.GetCurrentPane())));
    return control && control->IsVisible() && !control->GetBounds().IsEmpty() && control->WorkByKey(key);
}

void LeaveControl(tsTessera& sheet) {
    if (FindFocusedList(sheet)) sheet.RequestFocus();
}

void StoreControlIn(tsTessera& sheet, const tsRange& cells) {
    tsTextDropDown* const list = FindFocusedList(sheet);
    if (!list || !cells.Contains(sheet.FindCellOfAttachedView(list->GetParent()))) return;
    tsSheetOwner* const area = sheet.GetArea();
    StoreWhatIsTypedIn(*list, sheet);
    if (area) area->RunQueuedCallbacks();
}

void LeaveControlOutOfSight(tsTessera& sheet) {
    const tsTextDropDown* list = FindFocusedList(sheet);
    const VFrame* control = list && list->GetField() ? list->GetParent() : nullptr;
    const auto* cells = control ? dynamic_cast<const VScrolledView*>(control->GetParent()) : nullptr;
    if (cells && cells->GetVisibleContent().Intersect(control->GetBounds()) != control->GetBounds())
        StoreWhatIsTypedIn(*list, sheet);
}
