/*
 * Fills a native menu with font names and, where the list is shown whole, lays it out, draws it
 * and finds the entry under a point. In the second case `GetMenuSize` has to come first: it sets
 * the check column and the `scroll_` state from which rectangles, drawing and hits are worked out.
 * The current font is known by its name in the command's value, which `RefreshNativeItems` turns
 * into a check mark.
 */
#include "views/menus/font_menu.h"

#include <algorithm>

#include "graphics/painter/painter_guards.h"
#include "host/system/system.h"
#include "values/arrays/string_array.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

constexpr wchar_t kCheckCharacter[] = L"\x12";
constexpr int32_t kCheckMargin = 2;
constexpr int32_t kNameIndent = 4;
// The name starts 4 pixels after the check column, so 6 of these 10 are left on its right.
constexpr int32_t kNameMargins = 10;

}  // namespace

const VArrayString& VFontMenu::Names() const {
    return gSystem->GetFontNameList(all_fonts_);
}

int32_t VFontMenu::CountItems() const {
    return Names().GetCount();
}

void VFontMenu::SelectItem(MenuItemNumber number) {
    if (!GetCommand() || number < 1 || number > CountItems()) return;
    GetCommand()->SetValue(std::make_unique<VText>(VStringView(*Names().GetStringPtr(number)).View()));
    SendCommand(GetCommandID());
}

void VFontMenu::BuildNativeMenu(VPainter&, Use use, Nesting) {
    // `EnsureNativeMenu` keeps a menu that exists, so without the release a second build would
    // append the names again.
    ReleaseNativeMenu();
    VCommand* command = GetCommand();
    // The count is tested because an empty list has no first name to take.
    if (command && CountItems() > 0 && !dynamic_cast<const VString*>(command->GetValue())) {
        command->SetValueString(nullptr, *Names().GetStringPtr(1));
    }

    EnsureNativeMenu(use);
    for (MenuItemNumber number = 1; number <= CountItems(); ++number) {
        const std::wstring name(VStringView(*Names().GetStringPtr(number)).View());
        const UINT flags = StartsColumn(number) ? MF_MENUBARBREAK : MF_STRING;
        ::AppendMenuW(GetNativeMenu(), flags, NewNativeID(number), name.c_str());
    }
    RefreshNativeItems();
}

void VFontMenu::UpdateNativeMenu(VCommand&) {
    if (GetNativeMenu()) RefreshNativeItems();
}

void VFontMenu::RefreshNativeItems() {
    const VCommand* command = GetCommand();
    // Without a command this is 0, which no entry has, so nothing is checked.
    const MenuItemNumber current = command ? Names().FindString(VText(command->GetValueText())) : 0;
    MENUITEMINFOW native = {};
    native.cbSize = sizeof native;
    native.fMask = MIIM_STATE;
    for (MenuItemNumber number = 1; number <= CountItems(); ++number) {
        // The whole state is written anew, which also clears the check of the font chosen before.
        native.fState = command && command->IsEnabled() ? MFS_ENABLED : MFS_DISABLED;
        if (number == current) native.fState |= MFS_CHECKED;
        ::SetMenuItemInfoW(GetNativeMenu(), number - 1, TRUE, &native);
    }
}

VExtent VFontMenu::GetMenuSize(VPainter& painter, int32_t available_height) {
    SelectFont(painter);
    int32_t widest = 0;
    for (MenuItemNumber number = 1; number <= CountItems(); ++number) {
        widest = std::max(widest, TruncateToPixel(painter.GetStringWidth(*Names().GetStringPtr(number))));
    }
    check_column_ = TruncateToPixel(painter.GetCharWidth(kCheckCharacter[0])) + kCheckMargin;

    // At least 1, as the height is a divisor below.
    const int32_t line = std::max(painter.GetLineHeight(), 1);
    scroll_ = {.count = CountItems(), .total_height = line * CountItems(), .line_height = line};
    const bool fits = scroll_.total_height <= available_height;
    // A list that is too tall gives up one line to scrolling. With lines of 16, 20 entries and 100
    // available, 100 / 16 - 1 = 5 entries show and the menu is 16 * 6 = 96 high.
    scroll_.last_visible = fits ? scroll_.count : std::max(available_height / line - 1, 0);
    return {check_column_ + widest + kNameMargins,
            fits ? scroll_.total_height : line * (scroll_.last_visible + 1)};
}

VRect VFontMenu::GetItemRect(MenuItemNumber number) const {
    if (number < 1) return {};
    const int32_t line = scroll_.line_height;
    return {0, scroll_.EntriesTop() + line * (number - scroll_.first_visible), 0, line};
}

void VFontMenu::DrawFontBand(VPainter& painter, int32_t width, bool hilited) const {
    painter.SetFillColor(hilited ? LookColor::kMenuSelection : LookColor::kMenu);
    painter.PaintRect({0, 0, width, scroll_.line_height});
    painter.SetTextColor(hilited ? LookColor::kMenuSelectedText : LookColor::kWindowText);
}

void VFontMenu::DrawFontEntry(VPainter& painter, const VStringView& name, int32_t width, bool hilited,
                              bool checked) const {
    DrawFontBand(painter, width, hilited);
    if (checked) {
        painter.MoveTo(0, painter.GetFontAscent());
        painter.DrawString(kCheckCharacter);
    }
    painter.MoveTo(check_column_ + kNameIndent, painter.GetFontAscent());
    painter.DrawString(name);
}

void VFontMenu::DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) {
    if (number < 1 || number > CountItems()) return;
    // Moves the origin to the entry's row, since `DrawFontEntry` draws at 0.
    const StOrigin origin(painter, 0, GetItemRect(number).top);
    DrawFontEntry(painter, *Names().GetStringPtr(number), width, hilited, false);
}

void VFontMenu::DrawMenu(VPainter& painter, VExtent size) {
    SelectFont(painter);
    for (MenuItemNumber number = scroll_.first_visible; number <= scroll_.LastDrawn(size); ++number) {
        DrawItem(painter, size.width, number, false);
    }
    DrawBands(painter, size);
}

MenuItemNumber VFontMenu::GetChoiceAt(VExtent size, VPoint point) const {
    // The second test keeps the division below from meeting a line height of 0.
    if (!IsInside(size, point) || scroll_.line_height <= 0) return 0;
    // Reverses `GetItemRect`: with lines of 16 and entry 4 on top, a point 20 below the top of the
    // first row gives 4 + 20 / 16 = 5.
    const MenuItemNumber number =
        scroll_.first_visible + (point.y - scroll_.EntriesTop()) / scroll_.line_height;
    return number <= CountItems() ? number : 0;
}

}  // namespace oldpack
