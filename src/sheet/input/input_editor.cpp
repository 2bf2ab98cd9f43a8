#include "sheet/input/input_editor.h"

#include <cwchar>

#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "model/cells/cell_names.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/edit_text.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "views/frames/screen_places.h"
#include "views/input/click.h"
#include "views/menus/menu_item.h"
#include "views/menus/text_menu.h"

namespace {

constexpr TextOptions kOptions = text_option::kMultiLine | text_option::kAutoScrollVertically |
                                 text_option::kAutoScrollHorizontally | text_option::kWantReturn |
                                 text_option::kKeepSelectionVisible | text_option::kEnabled;
constexpr CursorID kLockedCursor = 12000;
/// Letters such as a J reach to the left of their place.
constexpr int32_t kTextInset = 2;

constexpr int16_t kPopUpMenu = 12130;
constexpr int16_t kNoNamesMenu = 12127;
constexpr int16_t kNoFieldsMenu = 12140;
/// For each function: how far the place of its arguments lies from the end of its text.
constexpr int16_t kCaretOffsetList = 12281;
constexpr HostKind kUnlistedFields[] = {HostKind::kPictureField, HostKind::kUndefined, HostKind::kSubtable,
                                        HostKind::kBlob};

void FillNamesMenu(VTextMenu& menu, const tsCellNameList& names) {
    menu.DeleteItems();
    if (names.IsEmpty()) menu.ReadItems(gResourceChainFile, kNoNamesMenu);
    int32_t number = 0;
    for (const tsCellName& name : names.GetNames()) {
        menu.AddItem<VMenuItemText>(tsInputEditor::kInsertCellName, name.name).SetParameter(++number);
    }
}

std::unique_ptr<VTextMenu> MakeFieldsMenu(VTextMenu& parent) {
    constexpr CommandID kCommand = tsInputEditor::kInsertField;
    auto menu = gEngine->NewFieldMenu(&parent, MessageText(tsMessage::kFields), kCommand, kUnlistedFields,
                                      HostVariant::kAlternate);
    return menu ? std::move(menu)
                : std::make_unique<VTextMenu>(&parent, kCommand, gResourceChainFile, kNoFieldsMenu);
}

}  // namespace

tsInputEditor::tsInputEditor(VView* control, tsTessera& sheet) : tsFrameTextEdit(control, sheet, kOptions) {
    SetTextInsets({.left = kTextInset});
    AttachSheet();
}

void tsInputEditor::AttachSheet() {
    sheet_.Editor().SetEntryEditor(*this);
}

CursorID tsInputEditor::GetCursorAt(const VPoint& /*point*/) {
    // To ask makes the cell's record current, which is up to the sheet in which somebody works.
    const tsSheetOwner* area = sheet_.GetArea();
    const bool is_locked = area && area->TakesKeys() && !sheet_.Editor().IsCurrentCellEditable();
    return is_locked ? kLockedCursor : cursor::kText;
}

// ---- The focus

bool tsInputEditor::RequestFocus() {
    if (!HasFocus() && !sheet_.IsEditing()) {
        if (!LeaveHiddenCell(sheet_)) return false;
        // A program may have changed the cell, or gone to another one, and no idle time has passed since.
        sheet_.UpdateEntryBar();
    }
    return (HasFocus() || sheet_.Editor().IsCurrentCellEditable()) && tsFrameTextEdit::RequestFocus();
}

void tsInputEditor::GainFocus() {
    sheet_.Editor().BeginEntryBarEdit();
    SetOption(text_option::kAutoScrollHorizontally, true);
    tsFrameTextEdit::GainFocus();
}

void tsInputEditor::LoseFocus(VFrame* next) {
    const bool goes_to_a_bar = next && next->GetKind() != tsTessera::kKind;
    if (goes_to_a_bar && HasFocus() && !sheet_.Editor().GetInputBox()) return StoreBefore(next);
    SetOption(text_option::kAutoScrollHorizontally, false);
    const VWeakRef<VFrame> self(this);
    tsFrameTextEdit::LoseFocus(next);
    // At rest the bar shows the start of its text, and no selection.
    if (self) SetText(GetText());
}

// Without the focus the text is no longer part of an edit, and the next change of the sheet would replace it.
void tsInputEditor::StoreBefore(VFrame* next) {
    const VWeakRef<VFrame> target(next);
    const VWeakRef<VFrame> sheet(&sheet_);
    // Gives the focus to the sheet.
    sheet_.Editor().FinishEntry();
    if (sheet && sheet->HasFocus()) sheet->LoseFocus(target);
}

void tsInputEditor::TextChanged() {
    sheet_.Editor().EditedTextChanged(*this);
}

// ---- The pop-up menu

bool tsInputEditor::ContextMouseDown(VClic& click) {
    if (!HasFocus()) return false;
    VTextMenu menu(this, kInsertFunction, gResourceChainFile, kPopUpMenu);
    if (auto* names = dynamic_cast<VTextMenu*>(menu.GetSubMenuOf(kInsertCellName)))
        FillNamesMenu(*names, sheet_.CellNames());
    if (auto* fields = dynamic_cast<VMenuItemSub*>(menu.FindItemOf(kInsertField)))
        fields->SetSubMenu(MakeFieldsMenu(menu));
    menu.SetLook(GetEffectiveLook());
    menu.TrackPopup(ToScreen(*this, click));
    return true;
}

VCommand* tsInputEditor::FindCommand(CommandID id) const {
    const auto own = std::ranges::find(commands_, id, &VCommand::GetID);
    return own != std::end(commands_) ? own : tsFrameTextEdit::FindCommand(id);
}

bool tsInputEditor::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    switch (code) {
        case kInsertFunction: InsertFunction(argument.Number()); break;
        case kInsertCellName: InsertCellName(argument.Number()); break;
        case kInsertField: InsertFieldReference(argument.Number()); break;
        default: return tsFrameTextEdit::Notify(sender, code, argument);
    }
    TextChanged();
    return true;
}

// The first argument is only a name for what belongs there, which typing replaces.
void tsInputEditor::InsertFunction(int32_t number) {
    const auto item = static_cast<int16_t>(number);
    ReplaceText(GetFunctionUsage(item), TextScope::kSelection);
    const int32_t end = GetSelection().end;
    const int32_t offset = std::wcstol(PlugInString(kCaretOffsetList, item).c_str(), nullptr, 10);
    if (offset <= 0 || offset > end) return;
    const size_t length = GetText({end - offset, end}).find_first_of(L";)");
    SetSelection(end - offset,
                 end - offset + (length == std::wstring::npos ? 0 : static_cast<int32_t>(length)));
}

void tsInputEditor::InsertCellName(int32_t number) {
    const std::vector<tsCellName> names = sheet_.CellNames().GetNames();
    ReplaceText(number >= 1 && number <= std::ssize(names) ? names[number - 1].name : VText(),
                TextScope::kSelection);
}

void tsInputEditor::InsertFieldReference(int32_t table_and_field) {
    const HostField field{static_cast<int16_t>(HIWORD(table_and_field)),
                          static_cast<int16_t>(LOWORD(table_and_field))};
    ReplaceText(gEngine->GetFieldReference(field, HostVariant::kAlternate), TextScope::kSelection);
}
