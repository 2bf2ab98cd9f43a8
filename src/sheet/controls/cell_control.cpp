/*
 * Puts a working control over a sheet cell: a transparent view around an inner button, check box
 * or list, with a binding that its clones in other panes share. A click first stores the sheet's
 * pending entry and makes the cell current, then goes on to the inner control, whose command comes
 * back through `Notify` and is committed to the cell. Keys come from `WorkControl` to the view in
 * the current pane. Host methods that run on the way may destroy the view, so weak references and
 * copies guard what is used afterwards.
 */
#include "sheet/controls/cell_control.h"

#include "graphics/painter/painter_guards.h"
#include "model/host_refusals.h"
#include "sheet/content/open_document.h"
#include "sheet/controls/cell_list.h"
#include "sheet/controls/control_cell.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "text/controls/drop_down.h"
#include "views/controls/check_radio_button.h"
#include "views/controls/push_button.h"
#include "views/grid/cell_scrolled_view.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"

namespace {

/// What the inner control leaves free for the grid lines.
constexpr VExtent kMargin = {2, 1};

}  // namespace

// `binding_` must be initialized before `inner_`, as `MakeInnerControl` reads the kind from it;
// the order of the members in the class ensures that.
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
        default: return MakeCellList(*this, binding_->GetSheet(), kind == tsControlKind::kComboBox);
    }
}

// Resolves the id that the constructor gives the inner control to the command of this binding, so
// that controls with the same id in other cells keep apart.
VCommand* tsCellControl::FindCommand(CommandID id) const {
    return id == tsControlSettings::kCommand ? &binding_->GetCommand() : VView::FindCommand(id);
}

bool tsCellControl::IsVisible() const {
    if (!VView::IsVisible()) return false;
    const tsTessera& sheet = binding_->GetSheet();
    const tsCellPosition cell = sheet.FindCellOfAttachedView(this);
    return cell == kNoCell || sheet.GetCellStyle(cell).hidden != tsFlag::kOn;
}

void tsCellControl::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    // A view of 80 by 20 gives the inner control 78 by 19, and a width of 1 gives 0 instead of -1.
    // The redraw is left to the view's own `SetSize` below.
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
        const StCellMoves moves(sheet);
        sheet.StoreEntry();
        // A method may have sorted its line in answer to the entry, and nobody has pressed it there.
        const std::optional<tsCellPosition> place = moves.Follow(cell);
        // The cell is followed both as a position and as a range; if the two disagree, the click
        // is noted as refused and goes no further. A cell that can no longer be followed skips
        // this test, and `self` decides.
        if (place && tsRange::OfCell(*place) != moves.Follow(tsRange::OfCell(cell))) {
            StHostRefusals::Note();
            return true;
        }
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
    // Once the view is gone the click counts as handled, since the base class must not run on a
    // destroyed object.
    return !self || VView::DispatchClick(click);
}

void tsCellControl::MakeCellCurrent() {
    // What a button does may be meant for the cell in which the frame is, such as to delete its line.
    if (binding_->Settings().kind == tsControlKind::kPushButton) return;
    tsTessera& sheet = binding_->GetSheet();
    const SelectionKind mode = sheet.Options().selection_mode;
    VSplittedPane& pane = static_cast<VCellScrolledView*>(GetParent())->GetPane();
    if (mode == SelectionKind::kNothing || !sheet.Editor().CanEditInPane(&pane)) return;
    // Looked up before anything moves: from here on just locals are used, as changing the pane or
    // the cell may destroy this view.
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
    // The copy keeps the binding alive through `Commit`, even if a method there destroys this view
    // and its own reference.
    const std::shared_ptr<tsControlBinding> binding = binding_;
    const tsCellPosition cell = binding->GetSheet().FindCellOfAttachedView(this);
    if (cell != kNoCell) binding->Commit(cell);
    return true;
}

bool tsCellControl::WorkByKey(VKeySwitch& key) {
    const bool is_enter = key.GetKey() == key::kEnter;
    if (binding_->Settings().kind == tsControlKind::kComboBox) {
        const VWeakRef<VFrame> self(this);
        // Enter just brings the keyboard into the combo box; another key is also its first input,
        // unless taking the focus destroyed the view.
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
    // The list shares ownership of the bindings, so a method that takes a control away during the
    // loop leaves the rest of the walk valid.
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
    // Tested after the scrolling above. A control that is hidden or has no area gets no key, and
    // the caller learns that nothing took it.
    return control && control->IsVisible() && !control->GetBounds().IsEmpty() && control->WorkByKey(key);
}
