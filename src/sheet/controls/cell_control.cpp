#include "sheet/controls/cell_control.h"

#include "graphics/painter/painter_guards.h"
#include "model/host_refusals.h"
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
        if (key.GetKey() != key::kTab || IsOpen()) return VTextDropDown::KeyDown(key);
        tsTessera& sheet = sheet_;
        if (sheet.RequestFocus()) sheet.MoveToNextCell({}, RedrawMode::kNow);
        return KeyResult::kHandled;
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

void LeaveControlOutOfSight(tsTessera& sheet) {
    const auto* list = dynamic_cast<const tsTextDropDown*>(sheet.GetFocusFrame());
    const VFrame* control = list && list->GetField() ? list->GetParent() : nullptr;
    if (control && ShownPartOf(*control).Size() != control->GetBounds().Size()) sheet.RequestFocus();
}
