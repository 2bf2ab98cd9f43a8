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

class tsCellList final : public VTextDropDown {
public:
    tsCellList(VView* parent, tsTessera& sheet, bool editable) : VTextDropDown(parent), sheet_(sheet) {
        SetBordered(false);
        SetEditable(editable);
    }

    // A program may take the control away, or the pane, from somebody who is typing into it.
    void Shutdown() override {
        if (HasTypedText()) tsSharedState::Get().LostEntries().Note(GetField()->GetText());
        VTextDropDown::Shutdown();
    }

    bool MouseDown(VClic& click) override {
        const VWeakRef<VFrame> self(this);
        VTextDropDown::MouseDown(click);
        if (self && !IsEditable()) sheet_.RequestFocus();
        return true;
    }

    KeyResult KeyDown(VKeySwitch& key) override {
        const bool ends = IsOneOf(key.GetKey(), {key::kTab, key::kReturn, key::kEnter, key::kEscape});
        // Nobody would see what is typed where the line has been hidden meanwhile.
        const bool is_hidden = GetParent()->GetBounds().IsEmpty();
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
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument) override {
        if (code == command_id::kUndo || code == command_id::kRedo)
            return HasTypedText() || sheet_.Notify(sender, code);
        return VTextDropDown::Notify(sender, code, argument);
    }

private:
    tsTessera& sheet_;
};

/// The list in which the keyboard is, or null.
tsCellList* FindFocusedList(tsTessera& sheet) {
    return dynamic_cast<tsCellList*>(sheet.GetFocusFrame());
}

/// Whoever types in the list goes on there, wherever a program has put the current cell meanwhile.
void StoreAndStay(tsTessera& sheet, const tsCellList& list) {
    const tsCellPosition cell = sheet.FindCellOfAttachedView(list.GetParent());
    sheet.RequestFocus();
    if (cell.IsCell() && sheet.GetCurrentCell() != cell) GoToCell(sheet, cell);
}

}  // namespace

VControl& MakeCellList(VView& control, tsTessera& sheet, bool editable) {
    return control.MakeSubFrame<tsCellList>(sheet, editable);
}

void LeaveCellList(tsTessera& sheet) {
    if (FindFocusedList(sheet)) sheet.RequestFocus();
}

void StoreCellListIn(tsTessera& sheet, const tsRange& cells) {
    const tsCellList* list = FindFocusedList(sheet);
    if (!list || !cells.Contains(sheet.FindCellOfAttachedView(list->GetParent()))) return;
    StoreAndStay(sheet, *list);
    if (tsSheetOwner* area = sheet.GetArea()) area->RunQueuedCallbacks();
}

void LeaveCellListOutOfSight(tsTessera& sheet) {
    const tsCellList* list = FindFocusedList(sheet);
    if (!list || !list->GetField()) return;
    const VRect control = list->GetParent()->GetBounds();
    const auto* pane = static_cast<const VScrolledView*>(list->GetParent()->GetParent());
    if (pane->GetVisibleContent().Intersect(control) != control) StoreAndStay(sheet, *list);
}
