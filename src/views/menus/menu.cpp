/*
 * Runs a menu from the building of its native form to the sending of the choice. `TrackPopup`
 * builds, tracks, hands the choice to the menu that holds the entry and then releases; a resident
 * menu stays built and is told of changes in its commands. Native identifiers and followed
 * commands are recorded as they are taken, so that `ReleaseNativeMenu` can give them back. Lookups
 * and notices go on to the owner.
 */
#include "views/menus/menu.h"

#include <algorithm>
#include <utility>

#include "graphics/painter/screen_painter.h"
#include "host/system/system.h"
#include "values/numbers.h"
#include "views/menus/menu_hook.h"
#include "views/menus/menu_lines.h"
#include "views/windows/cursor.h"

namespace oldpack {
namespace {

int32_t DivideRoundingUp(int32_t dividend, int32_t divisor) {
    return (dividend + divisor - 1) / divisor;
}

}  // namespace

VMenu::VMenu(ICommandOwner* owner, CommandID command) : owner_(owner) {
    SetCommand(command);
}

VMenu::~VMenu() {
    // Names this class's version, as the derived part of the object is already gone.
    VMenu::ReleaseNativeMenu();
}

CommandID VMenu::GetCommandID() const {
    return command_ ? command_->GetID() : command_id::kNone;
}

void VMenu::ShowPopup(VPoint screen_point, Align align) {
    if (IsTextMenu()) gCursor->SetCursor(cursor::kDefault);
    TrackPopup(screen_point, align);
}

void VMenu::TrackPopup(VPoint screen_point, Align align, std::function<bool()> give_up) {
    native_marks_ = false;
    SetLook(look_);
    {
        // The painter lives for the layout alone and is gone before tracking starts.
        VScreenPainter painter(mac::GetPortDC(mac::GetPort()));
        BuildNativeMenu(painter, Use::kPopUp, Nesting::kTopLevel);
        GetMenuSize(painter);
    }
    if (!native_menu_) return;
    // With x = 500 and entries 120 wide the pop-up starts at 380.
    if (align == Align::kRight) screen_point.MoveBy(-GetItemWidth(), 0);

    VMenuHook hook(std::move(give_up));
    const std::optional<WinMenuLine> choice =
        WinMenuLine::LookUp(hook.TrackPopup(native_menu_, screen_point, GetNativeWindow()));

    // The command that is sent may delete the menu.
    const VWeakRef<VMenu> self(this);
    if (choice && choice->number != 0) {
        choice->menu->SelectItem(choice->number);
        // For a choice from a sub-menu this is the number within that sub-menu.
        if (self) chosen_item_ = choice->number;
    } else {
        hook.ChooseHoveredCell();
    }
    if (self) ReleaseNativeMenu();
}

void VMenu::SelectItem(MenuItemNumber number) {
    if (!command_) return;
    if (VValue* value = command_->GetValue()) {
        // Writing into the value that is there keeps its type; `VLong` serves where there is none.
        value->FromLong(number);
        command_->SetValue(*value);
    } else {
        command_->SetValue(std::make_unique<VLong>(number));
    }
    SendCommand(GetCommandID());
}

void VMenu::EnsureNativeMenu(Use use) {
    if (native_menu_) return;
    native_menu_ = use == Use::kPopUp ? ::CreatePopupMenu() : ::CreateMenu();
    // A pop-up is released after one showing and needs no news of changes.
    if (use == Use::kResident) Follow(command_);
}

void VMenu::Follow(VCommand* command) {
    if (!command) return;
    command->AddMenu(*this);
    // The reference is weak, so `ReleaseNativeMenu` can skip a command that was deleted first.
    followed_.emplace_back(command);
}

uint16_t VMenu::NewNativeID(MenuItemNumber number) {
    return native_ids_.emplace_back(WinMenuLine::Add({this, number}));
}

bool VMenu::StartsColumn(MenuItemNumber number) const {
    const int32_t screen_rows = std::max(VSystem::GetScreenHeight() / ::GetSystemMetrics(SM_CYMENU), 1);
    const int32_t count = CountItems();
    if (number == 1 || count <= screen_rows) return false;
    // With 100 entries and 40 rows, 3 columns of up to 34 are needed, so entries 35 and 69 start
    // one.
    return (number - 1) % DivideRoundingUp(count, DivideRoundingUp(count, screen_rows)) == 0;
}

void VMenu::SelectFont(VPainter& painter) const {
    painter.SetLookFont(small_font_ ? LookFont::kMenu : LookFont::kMenuTitle);
}

bool VMenu::IsInside(VExtent size, VPoint point) {
    return VRect::Signed(1, 1, size.width - 1, size.height - 1).ContainsPoint(point);
}

// Either number may be 0 for no entry, which `DrawItem` has to ignore.
MenuItemNumber VMenu::MoveHilite(VPainter& painter, int32_t width, MenuItemNumber from, MenuItemNumber to) {
    if (from != to) {
        DrawItem(painter, width, from, false);
        DrawItem(painter, width, to, true);
    }
    return to;
}

void VMenu::ReleaseNativeMenu() {
    for (const uint16_t id : native_ids_) WinMenuLine::Remove(id);
    native_ids_.clear();
    // Cleared so that the next `EnsureNativeMenu` makes a new menu and a second release destroys
    // nothing.
    if (native_menu_) ::DestroyMenu(std::exchange(native_menu_, nullptr));
    for (VCommand* command : followed_) {
        if (command) command->RemoveMenu(*this);
    }
    followed_.clear();
}

void VMenu::DrawBackground(VPainter& painter, VExtent size) {
    const int32_t right = size.width - 1;
    const int32_t bottom = size.height - 1;
    painter.SetFillColor(LookColor::kMenu);
    painter.PaintRect({{}, size});
    painter.SetPenColor(LookColor::kWhite);
    painter.DrawLine(0, 0, 0, bottom);
    painter.DrawLine(0, 0, right, 0);
    painter.SetPenColor(LookColor::kShadow);
    painter.DrawLine(right, 1, right, bottom);
    painter.DrawLine(1, bottom, right, bottom);
}

VCommand* VMenu::FindCommand(CommandID id) const {
    return owner_ ? owner_->FindCommand(id) : nullptr;
}

const VShortcut* VMenu::FindShortcut(CommandID id) const {
    return owner_ ? owner_->FindShortcut(id) : nullptr;
}

// Without an owner the notice counts as not handled.
bool VMenu::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    return owner_ && owner_->Notify(sender, code, argument);
}

VPainter* VMenu::BeginDraw() {
    return owner_ ? owner_->BeginDraw() : nullptr;
}

void VMenu::EndDraw() {
    if (owner_) owner_->EndDraw();
}

mac::Port VMenu::GetPort() const {
    return owner_ ? owner_->GetPort() : nullptr;
}

HWND VMenu::GetNativeWindow() const {
    return owner_ ? owner_->GetNativeWindow() : nullptr;
}

}  // namespace oldpack
