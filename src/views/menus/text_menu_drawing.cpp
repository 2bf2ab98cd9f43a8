// Measures a text menu, and draws it whole.

#include <algorithm>

#include "graphics/painter/painter_guards.h"
#include "views/menus/text_menu.h"

namespace oldpack {
namespace {

// Pixels added to the font's line height, except for the normal font in the two tight looks.
constexpr int32_t kLineSpacing = 2;

}  // namespace

// Besides the size, this sets scroll_ and columns_, on which drawing and hit testing depend, so it
// has to run before them and again when entries or fonts change. Each call starts scroll_ afresh
// and so drops the scrolled position.
VExtent VTextMenu::GetMenuSize(VPainter& painter, int32_t available_height) {
    SelectFont(painter);
    const bool tight_look = painter.GetLook() == LookKind::kCop || painter.GetLook() == LookKind::kCop2;
    scroll_ = {.count = CountItems()};
    scroll_.line_height = painter.GetLineHeight() + (tight_look && !IsSmallFont() ? 0 : kLineSpacing);

    columns_ = {};
    columns_.check = ::GetSystemMetrics(SM_CXMENUCHECK);
    int32_t owner_drawn_shortcut = 0;
    int32_t fitting_height = 0;
    for (VMenuItem* item : items_) {
        const VMenuColumns needed = item->Measure(painter, scroll_.line_height);
        columns_.check = std::max(columns_.check, needed.check);
        columns_.text = std::max(columns_.text, needed.text);
        if (item->IsOwnerDrawn()) {
            // Kept apart from the native columns, because only the part that exceeds them has to
            // be added to the returned width.
            owner_drawn_shortcut = std::max(owner_drawn_shortcut, needed.modifiers + needed.key);
        } else {
            columns_.modifiers = std::max(columns_.modifiers, needed.modifiers);
            columns_.key = std::max(columns_.key, needed.key);
        }
        scroll_.total_height = AddPixels(scroll_.total_height, item->GetHeight());
        // Entries count as visible only while one more line, for a scroll band, still fits below
        // them. With lines of 18, 6 entries and 100 available, the fourth ends at 72 and 72 + 18 =
        // 90 fits, but the fifth would need 108. The total of 108 is too tall, so the returned
        // height is 72 + 18 = 90.
        if (AddPixels(scroll_.total_height, scroll_.line_height) < available_height) {
            fitting_height = scroll_.total_height;
            ++scroll_.last_visible;
        }
    }

    // Windows makes room for the shortcuts of the entries that it draws itself.
    const int32_t native_shortcut = columns_.modifiers + columns_.key;
    // If owner-drawn entries need 60 and native ones 40, only 20 are added. With no native
    // shortcuts the gap before the column is missing too, so it is added as well.
    int32_t shortcut_room = std::max(owner_drawn_shortcut - native_shortcut, 0);
    if (shortcut_room > 0 && native_shortcut == 0) shortcut_room += VMenuColumns::kShortcutGap;
    const bool fits = scroll_.total_height <= available_height;
    return {columns_.check + columns_.text + shortcut_room,
            fits ? scroll_.total_height : fitting_height + scroll_.line_height};
}

int32_t VTextMenu::GetItemWidth() const {
    return columns_.check + columns_.text + VMenuColumns::kShortcutGap + columns_.modifiers + columns_.key;
}

void VTextMenu::DrawNativeItem(VPainter& painter, VMenuItem& item, int32_t width, bool hilited) {
    item.Draw(painter, hilited, width, columns_);
}

// Meant for entries from first_visible on: with first_visible 3, entry 5 starts below the heights
// of 3 and 4. Left and width stay 0, as only the vertical place is worked out.
VRect VTextMenu::GetItemRect(MenuItemNumber number) const {
    const VMenuItem* item = GetItem(number);
    if (!item) return {};
    int32_t top = scroll_.EntriesTop();
    for (MenuItemNumber above = scroll_.first_visible; above < number; ++above) {
        top += GetItem(above)->GetHeight();
    }
    return {0, top, 0, item->GetHeight()};
}

void VTextMenu::DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) {
    VMenuItem* item = GetItem(number);
    if (!item) return;
    // Entries draw themselves from 0, so the origin is moved to the entry's top.
    const StOrigin origin(painter, 0, GetItemRect(number).top);
    DrawNativeItem(painter, *item, width, hilited);
}

void VTextMenu::DrawMenu(VPainter& painter, VExtent size) {
    SelectFont(painter);
    // A running top saves calling GetItemRect for each entry, which would add up all the heights
    // above it again.
    int32_t top = GetItemRect(scroll_.first_visible).top;
    for (MenuItemNumber number = scroll_.first_visible; number <= scroll_.LastDrawn(size); ++number) {
        VMenuItem& item = *GetItem(number);
        const StOrigin origin(painter, 0, top);
        DrawNativeItem(painter, item, size.width, false);
        top += item.GetHeight();
    }
    DrawBands(painter, size);
}

void VTextMenu::DrawScrollBand(VPainter& painter, VExtent size, bool hilited) const {
    painter.SetFillColor(hilited ? LookColor::kMenuSelection : LookColor::kMenu);
    painter.PaintRect({{}, size});
    const bool enabled = GetCommand() && GetCommand()->IsEnabled();
    const LookColor plain_text = enabled ? LookColor::kWindowText : LookColor::kGrayText;
    painter.SetTextColor(hilited ? LookColor::kSelectedText : plain_text);
}

MenuItemNumber VTextMenu::GetItemAt(VExtent size, VPoint point) const {
    if (!IsInside(size, point) || scroll_.BandAt(size, point) != VMenuScroll::Band::kNone) return 0;
    // The first entry whose bottom lies below the point is the one hit. With a top of 0 and
    // heights of 18, 8 and 18, y = 20 passes the bottom at 18 and stops at 26, which is entry 2.
    int32_t bottom = GetItemRect(scroll_.first_visible).top;
    for (MenuItemNumber number = scroll_.first_visible; number <= CountItems(); ++number) {
        bottom += GetItem(number)->GetHeight();
        if (point.y < bottom) return number;
    }
    return 0;
}

MenuItemNumber VTextMenu::GetChoiceAt(VExtent size, VPoint point) const {
    const MenuItemNumber number = GetItemAt(size, point);
    const VMenuItem* item = GetItem(number);
    // Tests the stored flag, which NativeItem sets for owner-drawn entries, and not the command's
    // present state.
    return item && item->IsEnabledFlag() ? number : 0;
}

}  // namespace oldpack
