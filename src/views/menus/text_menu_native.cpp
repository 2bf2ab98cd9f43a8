// Builds a text menu's native menu and keeps it up to date.

#include "values/strings/doubled.h"
#include "views/commands/shortcut.h"
#include "views/menus/menu_lines.h"
#include "views/menus/text_menu.h"

namespace oldpack {
namespace {

/// What a native entry shows of its commands' state.
class NativeItem : public MENUITEMINFOW {
public:
    // The mask covers just state, text and marks, so RefreshNativeItems leaves type, ID and
    // sub-menu as they are. InsertNativeItem adds those bits itself. For a separator the mask
    // stays 0.
    NativeItem(VMenuItem& item, bool shows_ampersands) : MENUITEMINFOW{} {
        cbSize = sizeof(MENUITEMINFOW);
        if (item.IsSeparator()) return;
        fMask = MIIM_STATE;
        fState = item.IsEnabled() ? MFS_ENABLED : MFS_DISABLED;
        if (item.IsOwnerDrawn()) {
            // Windows keeps no text for an entry that it does not draw. The state is also stored
            // in the entry, where GetChoiceAt reads it.
            item.SetEnabledFlag(item.IsEnabled());
            return;
        }

        // Windows takes a single '&' as an underline mark, so "R&D" is passed as "R&&D" to show as
        // typed. The text after a tab goes into the shortcut column.
        text_ = shows_ampersands ? WithDoubled(L'&', item.GetText()) : item.GetText();
        if (const VShortcut* shortcut = item.GetShortcut()) text_ += L'\t' + shortcut->GetText();
        fMask |= MIIM_STRING | MIIM_CHECKMARKS;
        // Points into text_, so the text must be complete by now and this object must outlive the
        // call that uses it.
        dwTypeData = text_.data();
        const MenuMark mark = item.GetMark();
        if (mark != MenuMark::kNone) fState |= MFS_CHECKED;
        // Otherwise the bitmap stays null, which under MIIM_CHECKMARKS brings back the default
        // check mark when an entry is no longer mixed.
        if (mark == MenuMark::kMixed || mark == MenuMark::kMixedCharacter) hbmpChecked = GetMixedMarkBitmap();
    }
    // A copy would keep dwTypeData pointing into the text of the object it was copied from.
    NativeItem(const NativeItem&) = delete;
    NativeItem& operator=(const NativeItem&) = delete;

private:
    std::wstring text_;
};

}  // namespace

void VTextMenu::BuildNativeMenu(VPainter& painter, Use use, Nesting) {
    EnsureNativeMenu(use);
    if (::GetMenuItemCount(GetNativeMenu()) == 0) {
        InsertNativeItems(painter, use);
    } else {
        RefreshNativeItems();
    }
}

void VTextMenu::InsertNativeItems(VPainter& painter, Use use) {
    bool has_owner_drawn_items = false;
    for (MenuItemNumber number = 1; number <= CountItems(); ++number) {
        InsertNativeItem(painter, use, number);
        has_owner_drawn_items |= GetItem(number)->IsOwnerDrawn();
    }
    // Called for the columns_ it sets, which DrawNativeItem passes to each entry; the size itself
    // is not needed here.
    if (has_owner_drawn_items) GetMenuSize(painter);
}

void VTextMenu::InsertNativeItem(VPainter& painter, Use use, MenuItemNumber number) {
    VMenuItem& item = *GetItem(number);
    NativeItem native(item, shows_ampersands_);
    native.fMask |= MIIM_FTYPE | MIIM_ID | MIIM_SUBMENU | MIIM_DATA;
    native.fType = StartsColumn(number) ? MFT_MENUBARBREAK : 0;
    if (item.IsSeparator()) {
        native.fType |= MFT_SEPARATOR;
    } else {
        native.wID = NewNativeID(number);
    }
    if (item.IsOwnerDrawn()) {
        native.fType |= MFT_OWNERDRAW;
        // The pointer is converted to VMenuObject first, because a trip through ULONG_PTR adjusts
        // no base class offset. It must be read back as that same type.
        native.dwItemData = reinterpret_cast<ULONG_PTR>(static_cast<VMenuObject*>(&item));
    }
    if (VMenu* sub_menu = item.GetSubMenu(painter)) {
        // Look and font are passed on before the build, which may measure the sub-menu's entries
        // with them. The build in turn must come before its handle is taken.
        sub_menu->SetLook(GetLook());
        sub_menu->SetSmallFont(IsSmallFont());
        sub_menu->BuildNativeMenu(painter, use, Nesting::kNested);
        native.hSubMenu = sub_menu->GetNativeMenu();
    }
    if (use == Use::kResident) Follow(item.GetCommand());
    ::InsertMenuItemW(GetNativeMenu(), number - 1, TRUE, &native);
}

void VTextMenu::RefreshNativeItems() {
    const HMENU native_menu = GetNativeMenu();
    const int count = ::GetMenuItemCount(native_menu);
    for (int position = 0; position < count; ++position) {
        MENUITEMINFOW identity = {};
        identity.cbSize = sizeof identity;
        identity.fMask = MIIM_ID;
        if (!::GetMenuItemInfoW(native_menu, position, TRUE, &identity)) continue;
        // Lines are matched by ID, not by position. A line whose ID is unknown or whose number has
        // no entry is left alone.
        const std::optional<WinMenuLine> line = WinMenuLine::LookUp(identity.wID);
        if (VMenuItem* item = line ? GetItem(line->number) : nullptr) {
            const NativeItem native(*item, shows_ampersands_);
            ::SetMenuItemInfoW(native_menu, position, TRUE, &native);
        }
    }
}

void VTextMenu::UpdateNativeMenu(VCommand&) {
    if (!GetNativeMenu()) return;
    if (::GetMenuItemCount(GetNativeMenu()) > 0) {
        // One changed command refreshes the lines of all entries, whichever it was.
        RefreshNativeItems();
    } else if (const VDrawScope painter{*this}) {
        InsertNativeItems(*painter, Use::kResident);
    }
}

void VTextMenu::ReleaseNativeMenu() {
    for (const VMenuItem* item : items_) {
        // Sub-menus let go before their parent, since Win32 destroys attached menus along with the
        // menu that holds them.
        if (VMenu* sub_menu = item->PeekSubMenu()) sub_menu->ReleaseNativeMenu();
    }
    VMenu::ReleaseNativeMenu();
}

}  // namespace oldpack
