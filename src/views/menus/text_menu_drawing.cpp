// Measures a text menu, and draws and tracks it whole.

#include <algorithm>
#include <utility>

#include "graphics/painter/painter_guards.h"
#include "views/menus/text_menu.h"

namespace oldpack {
namespace {

constexpr int32_t kLineSpacing = 2;
constexpr int32_t kFastScrollStep = 3;
/// Scrolling is fast only while more entries than this lie beyond the edge.
constexpr int32_t kFastScrollReserve = 4;

}  // namespace

void VTextMenu::SelectFont(VPainter& painter) const {
    painter.SetLookFont(IsSmallFont() ? LookFont::kMenu : LookFont::kMenuTitle);
}

VExtent VTextMenu::GetMenuSize(VPainter& painter, int32_t available_height) {
    SelectFont(painter);
    const bool tight_look = painter.GetLook() == LookKind::kCop || painter.GetLook() == LookKind::kCop2;
    layout_ = {};
    layout_.line_height = painter.GetLineHeight() + (tight_look && !IsSmallFont() ? 0 : kLineSpacing);

    VMenuColumns& columns = layout_.columns;
    columns.check = ::GetSystemMetrics(SM_CXMENUCHECK);
    int32_t owner_drawn_shortcut = 0;
    int32_t fitting_height = 0;
    for (VMenuItem* item : items_) {
        const VMenuColumns needed = item->Measure(painter, layout_.line_height);
        columns.check = std::max(columns.check, needed.check);
        columns.text = std::max(columns.text, needed.text);
        if (item->IsOwnerDrawn()) {
            owner_drawn_shortcut = std::max(owner_drawn_shortcut, needed.modifiers + needed.key);
        } else {
            columns.modifiers = std::max(columns.modifiers, needed.modifiers);
            columns.key = std::max(columns.key, needed.key);
        }
        layout_.total_height = AddPixels(layout_.total_height, item->GetHeight());
        if (AddPixels(layout_.total_height, layout_.line_height) < available_height) {
            fitting_height = layout_.total_height;
            ++layout_.last_visible;
        }
    }

    // Windows makes room for the shortcuts of the entries that it draws itself.
    const int32_t native_shortcut = columns.modifiers + columns.key;
    int32_t shortcut_room = std::max(owner_drawn_shortcut - native_shortcut, 0);
    if (shortcut_room > 0 && native_shortcut == 0) shortcut_room += VMenuColumns::kShortcutGap;
    const bool fits = layout_.total_height <= available_height;
    return {columns.check + columns.text + shortcut_room,
            fits ? layout_.total_height : fitting_height + layout_.line_height};
}

int32_t VTextMenu::GetItemWidth() const {
    const VMenuColumns& columns = layout_.columns;
    return columns.check + columns.text + VMenuColumns::kShortcutGap + columns.modifiers + columns.key;
}

void VTextMenu::DrawNativeItem(VPainter& painter, VMenuItem& item, int32_t width, bool hilited) {
    item.Draw(painter, hilited, width, layout_.columns);
}

VRect VTextMenu::GetItemRect(MenuItemNumber number) const {
    const VMenuItem* item = GetItem(number);
    if (!item) return {};
    int32_t top = layout_.first_visible == 1 ? 0 : layout_.line_height;
    for (MenuItemNumber above = layout_.first_visible; above < number; ++above) {
        top += GetItem(above)->GetHeight();
    }
    return {0, top, 0, item->GetHeight()};
}

void VTextMenu::DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) {
    VMenuItem* item = GetItem(number);
    if (!item) return;
    const StOrigin origin(painter, 0, GetItemRect(number).top);
    DrawNativeItem(painter, *item, width, hilited);
}

bool VTextMenu::Shows(Band band, VExtent size) const {
    if (layout_.total_height <= size.height) return false;
    return band == Band::kUpper ? layout_.first_visible > 1 : layout_.last_visible < CountItems();
}

MenuItemNumber VTextMenu::LastDrawnItem(VExtent size) const {
    if (layout_.total_height <= size.height) return CountItems();
    return std::min(layout_.last_visible + (Shows(Band::kUpper, size) ? 0 : 1), CountItems());
}

void VTextMenu::DrawMenu(VPainter& painter, VExtent size) {
    SelectFont(painter);
    int32_t top = GetItemRect(layout_.first_visible).top;
    for (MenuItemNumber number = layout_.first_visible; number <= LastDrawnItem(size); ++number) {
        VMenuItem& item = *GetItem(number);
        const StOrigin origin(painter, 0, top);
        DrawNativeItem(painter, item, size.width, false);
        top += item.GetHeight();
    }
    DrawBands(painter, size);
}

void VTextMenu::DrawBands(VPainter& painter, VExtent size) const {
    for (const Band band : {Band::kUpper, Band::kLower}) {
        if (!Shows(band, size)) continue;
        const StOrigin origin(painter, 0, band == Band::kUpper ? 0 : size.height - layout_.line_height);
        DrawScrollBand(painter, {size.width, layout_.line_height}, band == layout_.hot_band);
    }
}

void VTextMenu::DrawScrollBand(VPainter& painter, VExtent size, bool hilited) const {
    painter.SetFillColor(hilited ? LookColor::kMenuSelection : LookColor::kMenu);
    painter.PaintRect({{}, size});
    const bool enabled = GetCommand() && GetCommand()->IsEnabled();
    const LookColor plain_text = enabled ? LookColor::kWindowText : LookColor::kGrayText;
    painter.SetTextColor(hilited ? LookColor::kSelectedText : plain_text);
}

VTextMenu::Band VTextMenu::BandAt(VExtent size, VPoint point) const {
    if (!VRect({}, size).ContainsPoint(point)) return Band::kNone;
    if (Shows(Band::kUpper, size) && point.y < layout_.line_height) return Band::kUpper;
    if (Shows(Band::kLower, size) && point.y >= size.height - layout_.line_height) return Band::kLower;
    return Band::kNone;
}

MenuItemNumber VTextMenu::ItemAt(VExtent size, VPoint point) const {
    if (!VRect::Signed(1, 1, size.width - 1, size.height - 1).ContainsPoint(point)) return 0;
    int32_t bottom = GetItemRect(layout_.first_visible).top;
    for (MenuItemNumber number = layout_.first_visible; number <= CountItems(); ++number) {
        const VMenuItem& item = *GetItem(number);
        bottom += item.GetHeight();
        if (point.y < bottom) return item.IsEnabledFlag() ? number : 0;
    }
    return 0;
}

void VTextMenu::Scroll(Band band, VExtent size, VPoint point) {
    const bool upward = band == Band::kUpper;
    const int32_t beyond = upward ? layout_.first_visible - 1 : CountItems() - layout_.last_visible;
    const int32_t from_edge = upward ? point.y : size.height - 1 - point.y;
    const bool fast = from_edge < layout_.line_height / 2 && beyond > kFastScrollReserve;
    const int32_t step = (fast ? kFastScrollStep : 1) * (upward ? -1 : 1);
    layout_.first_visible += step;
    layout_.last_visible += step;
}

MenuItemNumber VTextMenu::TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber hilited) {
    const Band band = BandAt(size, point);
    const bool left_band = band != std::exchange(layout_.hot_band, band);
    if (band != Band::kNone) {
        Scroll(band, size, point);
        DrawMenu(painter, size);
        return 0;
    }

    const MenuItemNumber number = ItemAt(size, point);
    if (number != hilited) {
        DrawItem(painter, size.width, hilited, false);
        DrawItem(painter, size.width, number, true);
    }
    if (left_band || number != hilited) DrawBands(painter, size);
    return number;
}

}  // namespace oldpack
