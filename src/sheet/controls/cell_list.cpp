#include "sheet/controls/cell_list.h"

#include "core/is_one_of.h"
#include "sheet/gate/user_actions.h"
#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "text/controls/text_drop_down.h"
#include "views/input/key_switch.h"
#include "views/scrolling/scrolled_view.h"

namespace {

/// The cells of the pane in which a list shows.
const VScrolledView& PaneOf(const VFrame& list) {
    return *static_cast<const VScrolledView*>(list.GetParent()->GetParent());
}

class tsCellList final : public VTextDropDown {
public:
    tsCellList(VView* parent, tsTessera& sheet, bool editable) : VTextDropDown(parent), sheet_(sheet) {
        SetBordered(false);
        SetEditable(editable);
    }

    // A program may take the control away from somebody who is typing into it.
    void Shutdown() override {
        if (HasTypedText()) tsSharedState::Get().LostEntries().BeginWord(GetField()->GetText());
        VTextDropDown::Shutdown();
    }

    // The field is a window of its own, which the pane would not clip: before it moves, as it would otherwise
    // paint over the headers and the bars.
    void UpdateWindowOrigin() override {
        if (GetField()) ClipField();
        VTextDropDown::UpdateWindowOrigin();
    }
    /// Whether a key is about to bring the list back into sight.
    [[nodiscard]] bool IsReturning() const { return is_returning_; }

    bool MouseDown(VClic& click) override {
        const VWeakRef<VFrame> self(this);
        VTextDropDown::MouseDown(click);
        if (self && !IsEditable()) sheet_.RequestFocus();
        return true;
    }

    KeyResult KeyDown(VKeySwitch& key) override {
        if (!IsOpen() && !ReturnToCell()) return KeyResult::kHandled;
        const bool ends = IsOneOf(key.GetKey(), {key::kTab, key::kReturn, key::kEnter, key::kEscape});
        // Nobody would see what they begin to type where the line has been hidden meanwhile.
        const bool is_hidden = !HasTypedText() && GetParent()->GetBounds().IsEmpty();
        if (IsOpen() || !(is_hidden || ends)) return VTextDropDown::KeyDown(key);
        tsTessera& sheet = sheet_;
        const bool cancels = key.GetKey() == key::kEscape;
        if (cancels) VTextDropDown::KeyDown(key);
        const bool is_left = sheet.RequestFocus();
        return is_left && !cancels ? sheet.DispatchKeyDown(key) : KeyResult::kHandled;
    }

    /// The field follows the variable too, until somebody types in it. What is typed next replaces a text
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
    MAY_RUN_HOST bool Notify(VObject* sender, int32_t code, VNoticeArgument argument) override {
        if (code == command_id::kUndo || code == command_id::kRedo)
            return HasTypedText() || sheet_.Notify(sender, code);
        return VTextDropDown::Notify(sender, code, argument);
    }

private:
    void ClipField() {
        VRect shown = PaneOf(*this).GetVisibleContent().MovedBy(
            -(GetParent()->GetPosition() + GetPosition() + GetField()->GetPosition()));
        GetField()->SetClipRect(shown.Intersect(GetField()->GetLocalBounds()));
    }
    /// A program may have gone to another cell meanwhile, or scrolled. False if a method that hears of the
    /// way back has taken the list away.
    bool ReturnToCell() {
        const VWeakRef<VFrame> self(this);
        is_returning_ = true;
        const tsCellPosition cell = sheet_.FindCellOfAttachedView(GetParent());
        if (cell != sheet_.GetCurrentCell()) GoToCell(sheet_, cell);
        if (self && cell == sheet_.GetCurrentCell()) sheet_.ScrollToCurrentCell();
        if (self) is_returning_ = false;
        return self != nullptr;
    }

    tsTessera& sheet_;
    bool is_returning_ = false;
};

/// The list in which the keyboard is, or null.
tsCellList* FindFocusedList(tsTessera& sheet) {
    return dynamic_cast<tsCellList*>(sheet.GetFocusFrame());
}

/// Whoever types in the list goes on in its cell.
void StoreAndStay(tsTessera& sheet, const tsCellList& list) {
    const tsCellPosition cell = sheet.FindCellOfAttachedView(list.GetParent());
    sheet.RequestFocus();
    if (cell.IsCell() && sheet.GetCurrentCell() != cell) GoToCell(sheet, cell);
}

}  // namespace

VControl& MakeCellList(VView& control, tsTessera& sheet, bool editable) {
    return control.MakeSubFrame<tsCellList>(sheet, editable);
}

void LeaveCellList(tsTessera& sheet, tsCellPosition next) {
    const tsCellList* list = FindFocusedList(sheet);
    if (list && (next == kNoCell || next != sheet.FindCellOfAttachedView(list->GetParent())))
        sheet.RequestFocus();
}

void StoreCellList(tsTessera& sheet) {
    const tsCellList* list = sheet.Turn().EndsTyping() ? FindFocusedList(sheet) : nullptr;
    if (!list) return;
    StoreAndStay(sheet, *list);
    if (tsSheetOwner* area = sheet.GetArea()) area->RunQueuedCallbacks();
}

void MoveCellListToFirstPane(tsTessera& sheet) {
    const tsCellList* list = FindFocusedList(sheet);
    if (!list) return;
    VFrame* const control = list->GetParent();
    auto& former = static_cast<VCellScrolledView&>(*control->GetParent());
    VCellScrolledView& first = *VCellView::GetPartView(sheet.FindPane(kFirstPane));
    const tsCellPosition cell = sheet.FindCellOfAttachedView(control);
    VFrame* const other = sheet.GetAttachedView(cell, &first);
    if (!other || other == control) return;
    sheet.AttachViewInPart(first, cell, control, Disposal::kKeep);
    other->SetVisible(true);
    sheet.AttachViewInPart(former, cell, other, Disposal::kKeep);
    sheet.VCellView::SetCurrentPane(first.GetPane());
}

void StoreCellListOutOfSight(tsTessera& sheet) {
    const tsCellList* list = sheet.Turn().EndsTyping() ? FindFocusedList(sheet) : nullptr;
    if (!list || !list->GetField() || list->IsReturning()) return;
    const VRect control = list->GetParent()->GetBounds();
    if (PaneOf(*list).GetVisibleContent().Intersect(control) != control) StoreAndStay(sheet, *list);
}
