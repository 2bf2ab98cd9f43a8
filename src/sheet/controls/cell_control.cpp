#include "sheet/controls/cell_control.h"

#include "core/is_one_of.h"
#include "graphics/painter/painter_guards.h"
#include "model/host_refusals.h"
#include "sheet/controls/control_cell.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/input/cell_text_edit.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "text/controls/text_drop_down.h"
#include "views/controls/check_radio_button.h"
#include "views/controls/push_button.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"
#include "views/scrolling/scrolled_view.h"

namespace {

/// What the inner control leaves free for the grid lines.
constexpr VExtent kMargin = {2, 1};

/// What the pane shows of a cell control.
VRect ShownPartOf(const VFrame& control) {
    const auto* cells = dynamic_cast<const VScrolledView*>(control.GetParent());
    return cells ? cells->GetVisibleContent().Intersect(control.GetBounds()) : control.GetBounds();
}

/// A drop-down in a cell, which Tab leaves for the next cell.
class tsTextDropDown final : public VTextDropDown {
public:
    tsTextDropDown(VView* parent, std::shared_ptr<tsControlBinding> binding)
        : VTextDropDown(parent), binding_(std::move(binding)), sheet_(binding_->GetSheet()) {
        SetBordered(false);
        SetEditable(binding_->Settings().kind == tsControlKind::kComboBox);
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
        // A program or a command may have hidden its line since. What is typed now is meant for the sheet.
        if (!IsOpen() && ShownPartOf(*GetParent()).IsEmpty()) {
            tsTessera& sheet = sheet_;
            return sheet.RequestFocus() ? sheet.DispatchKeyDown(key) : KeyResult::kHandled;
        }
        if (IsOpen()) {
            was_closed_by_return_ = key.GetKey() == key::kReturn;
            return VTextDropDown::KeyDown(key);
        }
        if (key.GetKey() == key::kTab) {
            tsTessera& sheet = sheet_;
            if (!sheet.RequestFocus()) return KeyResult::kHandled;
            key.IsShiftKeyDown() ? sheet.MoveToPreviousCell({}, RedrawMode::kNow)
                                 : sheet.MoveToNextCell({}, RedrawMode::kNow);
            return KeyResult::kHandled;
        }
        if (!IsOneOf(key.GetKey(), {key::kReturn, key::kEnter, key::kEscape}) || !IsInCurrentCell())
            return VTextDropDown::KeyDown(key);
        const bool cancels = key.GetKey() == key::kEscape;
        if (cancels) VTextDropDown::KeyDown(key);
        ReturnToSheet(cancels ? nullptr : &key);
        return KeyResult::kHandled;
    }

    /// See `WorkControl`.
    bool WorkByKey(VKeySwitch& key) {
        if (!IsEditable() && !(HasChoices() && TypesCharacter(key))) return false;
        SetFocusable(true);
        if (!TakeFocus()) return true;
        if (IsEditable()) {
            if (key.GetKey() != key::kEnter) VTextDropDown::KeyDown(key);
            return true;
        }
        const VWeakRef<VFrame> self(this);
        opening_key_ = key;
        was_closed_by_return_ = false;
        OpenPopup(VClic(INT16_MIN, INT16_MIN));
        if (!self) return true;
        opening_key_.reset();
        VKeySwitch return_key(0, key::kReturn);
        ReturnToSheet(was_closed_by_return_ ? &return_key : nullptr);
        return true;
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

protected:
    void BuildPopupContent(VDropWindow& window) override {
        VTextDropDown::BuildPopupContent(window);
        // The list takes it now, and what is typed next.
        if (opening_key_ && opening_key_->GetCharacter() != L' ') VTextDropDown::KeyDown(*opening_key_);
    }

private:
    /// Else the person has clicked here, and their keys lead nowhere.
    [[nodiscard]] bool IsInCurrentCell() const {
        return sheet_.FindCellOfAttachedView(GetParent()) == sheet_.GetCurrentCell();
    }

    /// Stores the entry. The key, which may be null, leads on from its cell as it does from any other.
    void ReturnToSheet(VKeySwitch* key) {
        tsTessera& sheet = sheet_;
        if (sheet.RequestFocus() && key) sheet.DispatchKeyDown(*key);
    }

    void OpenPopup(const VClic& click) override {
        // The control may go while its list is open, and so may the sheet.
        const std::shared_ptr<tsControlBinding> binding = binding_;
        const VWeakRef<VFrame> sheet(&sheet_);
        binding->ListOpens();
        VTextDropDown::OpenPopup(click);
        if (sheet) binding->ListCloses();
    }

    std::shared_ptr<tsControlBinding> binding_;
    tsTessera& sheet_;
    std::optional<VKeySwitch> opening_key_;
    bool was_closed_by_return_ = false;
};

}  // namespace

tsCellControl::tsCellControl(VView* parent, std::shared_ptr<tsControlBinding> binding)
    : VView(parent), binding_(std::move(binding)), inner_(MakeInnerControl()) {
    SetTransparent(true);
    inner_.SetCommand(tsControlSettings::kCommand);
    inner_.SetTitle(binding_->Settings().title);
}

VControl& tsCellControl::MakeInnerControl() {
    switch (binding_->Settings().kind) {
        case tsControlKind::kPushButton: return MakeSubFrame<VPushButton>();
        case tsControlKind::kRadioButton: return MakeSubFrame<VRadioButton>();
        case tsControlKind::kCheckBox: return MakeSubFrame<VCheckBox>();
        default: return MakeSubFrame<tsTextDropDown>(binding_);
    }
}

VCommand* tsCellControl::FindCommand(CommandID id) const {
    return id == tsControlSettings::kCommand ? &binding_->GetCommand() : VView::FindCommand(id);
}

std::wstring tsCellControl::GetTypedText() const {
    const auto* list = dynamic_cast<const VFieldControl*>(&inner_);
    return list && list->HasTypedText() ? list->GetField()->GetText() : std::wstring();
}

// A program may take the control away, or the pane, from somebody who is typing into it.
void tsCellControl::Shutdown() {
    tsSharedState::Get().NoteLostEntry(GetTypedText());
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
    inner_.Draw(painter);
    SetSize(bounds.width, bounds.height, RedrawMode::kNone);
}

bool tsCellControl::DispatchClick(VClic& click) {
    const VWeakRef<VFrame> self(this);
    if (!click.IsContextClick() && !click.IsMouseUp()) {
        tsTessera& sheet = binding_->GetSheet();
        const std::shared_ptr<tsControlBinding> binding = binding_;
        const tsControlBinding::HostState seen = binding->GetHostState();
        sheet.EndEditing(tsEditEnd::kStore);
        // A method may have sorted the array in answer to the entry. They can click again.
        if (self && binding->GetHostState().IsSortedSince(seen)) {
            StHostRefusals::Note();
            return true;
        }
        // This has a combo box store what was typed, before a button's method looks for it.
        if (self && !binding_->Settings().HasList()) sheet.RequestFocus();
    }
    return !self || VView::DispatchClick(click);
}

bool tsCellControl::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (code != tsControlSettings::kCommand) return VView::Notify(sender, code, argument);
    const std::shared_ptr<tsControlBinding> binding = binding_;
    const tsCellPosition cell = binding->GetSheet().FindCellOfAttachedView(this);
    if (cell != kNoCell) binding->Commit(cell);
    return true;
}

bool tsCellControl::WorkByKey(VKeySwitch& key) {
    if (auto* list = dynamic_cast<tsTextDropDown*>(&inner_)) return list->WorkByKey(key);
    if (key.GetCharacter() != L' ' && key.GetKey() != key::kEnter) return false;
    VClic press(0, 0);
    inner_.MouseDown(press);
    return true;
}

bool WorkControl(tsTessera& sheet, VKeySwitch& key) {
    if (sheet.IsCommandRunning()) return false;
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
    return control && !ShownPartOf(*control).IsEmpty() && control->WorkByKey(key);
}

void LeaveControlOutOfSight(tsTessera& sheet) {
    const auto* list = dynamic_cast<const tsTextDropDown*>(sheet.GetFocusFrame());
    const VFrame* control = list && list->GetField() ? list->GetParent() : nullptr;
    if (control && ShownPartOf(*control).Size() != control->GetBounds().Size()) sheet.RequestFocus();
}
