/*
 * Draws a menu of border samples, one to a row, and the bar item that opens it. Menu items count
 * from 1, and `BorderStyleFromMenuItem` turns such a number into a style both for drawing and for
 * choosing, so what is shown is what is stored. The bar item reads the style back from its
 * command's value and draws it with the same `DrawStyle`.
 */
#include "area/border_menu.h"

#include "dialogs/popup_choices.h"
#include "graphics/painter/painter.h"
#include "model/borders/border_drawing.h"

namespace {

constexpr VExtent kItemSize = {60, 12};
constexpr int32_t kMenuInset = 5;
constexpr int32_t kChooserInset = 2;

void DrawStyle(VPainter& painter, uint8_t style, LookColor color, const VRect& box) {
    const ColorRef rgb = painter.GetLookRGB(color);
    DrawBorderSample({style, RedOf(rgb), GreenOf(rgb), BlueOf(rgb)}, painter, box);
}

}  // namespace

int32_t tsBorderMenu::CountItems() const {
    return kBorderLastStyle;
}

void tsBorderMenu::SelectItem(MenuItemNumber number) {
    // Zero, which `TrackMouse` uses for no item, ends here and leaves the value alone.
    if (number < 1 || number > CountItems()) return;
    const int32_t style = BorderStyleFromMenuItem(number);
    ChooseValue(style, style);
}

VExtent tsBorderMenu::GetMenuSize(VPainter&, int32_t) {
    return {kItemSize.width, kItemSize.height * CountItems()};
}

VRect tsBorderMenu::GetItemRect(MenuItemNumber number) const {
    return {{0, kItemSize.height * (number - 1)}, kItemSize};
}

void tsBorderMenu::DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) {
    if (number < 1 || number > CountItems()) return;
    const VRect row(0, GetItemRect(number).top, width, kItemSize.height);
    painter.SetFillColor(hilited ? LookColor::kMenuSelection : LookColor::kMenu);
    painter.PaintRect(row);
    DrawStyle(painter, BorderStyleFromMenuItem(number), hilited ? LookColor::kWhite : LookColor::kBlack,
              row.InsetBy(kMenuInset, 0));
}

MenuItemNumber tsBorderMenu::TrackMouse(VPainter& painter, VExtent size, VPoint point,
                                        MenuItemNumber hilited) {
    // With rows 12 high, y = 30 gives 30 / 12 + 1 = 3, whose row starts at 24. A y of -5 would
    // give 1, as division rounds towards zero, so the next line also tests the point against the
    // menu's bounds.
    const MenuItemNumber number = point.y / kItemSize.height + 1;
    const bool on_item = VRect({}, size).Overlaps({point, {}}) && number <= CountItems();
    return MoveHilite(painter, size.width, hilited, on_item ? number : 0);
}

void tsBorderMenuChooser::DrawSample(VPainter& painter, const VRect& rect) {
    DrawStyle(painter, static_cast<uint8_t>(GetCommand()->GetValueLong()), LookColor::kBlack,
              rect.InsetBy(kChooserInset, 0));
}

std::unique_ptr<VMenu> tsBorderMenuChooser::MakeMenu() {
    return std::make_unique<tsBorderMenu>(this, GetCommandID());
}
