/*
 * Draws a column of line samples in rows of fixed size and finds the row under the mouse. An
 * entry's number is its place in `styles_` plus 1, and the number that the command holds gets the
 * check mark. `DrawDash` needs no menu and leaves clipping to its caller.
 */
#include "views/menus/line_dash_menu.h"

#include <numeric>

#include "graphics/painter/painter_guards.h"
#include "views/menus/menu_marks.h"

namespace oldpack {
namespace {

constexpr VExtent kRow = {128, 16};

}  // namespace

VLineDashMenu::VLineDashMenu(ICommandOwner* owner, CommandID command, std::span<const DashStyle> styles)
    : VCustomMenu(owner, command) {
    for (const DashStyle style : styles) styles_.emplace_back(style.begin(), style.end());
}

void VLineDashMenu::DrawDash(VPainter& painter, const VRect& rect, DashStyle style) {
    const int32_t y = rect.top + rect.height / 2;
    // Without a positive total `x` would not advance and the loop below would not end.
    if (std::accumulate(style.begin(), style.end(), int64_t{0}) <= 0) {
        return painter.DrawLine(rect.left, y, rect.Right(), y);
    }
    int32_t x = rect.left;
    do {
        for (size_t segment = 0; segment < style.size(); ++segment) {
            const int32_t end = AddPixels(x, style[segment]);
            // Even segments are dashes and odd ones gaps: {6, 3} from 20 draws 20 to 25, then
            // starts again at 29.
            if (segment % 2 == 0) painter.DrawLine(x, y, end - 1, y);
            x = end;
        }
    } while (x < rect.Right());
}

VExtent VLineDashMenu::GetMenuSize(VPainter&, int32_t) {
    return {kRow.width, kRow.height * CountItems()};
}

VRect VLineDashMenu::GetItemRect(MenuItemNumber number) const {
    return {{0, kRow.height * (number - 1)}, kRow};
}

void VLineDashMenu::DrawItem(VPainter& painter, int32_t, MenuItemNumber number, bool hilited) {
    if (number < 1 || number > CountItems()) return;
    const VRect row = GetItemRect(number);
    painter.DrawPart(LookPart::kMenuTitle, hilited ? LookState::kPressed : LookState::kNormal, row);
    if (number == CurrentValue()) {
        VIcon& check = *GetMarkPicture(MenuMark::kChecked);
        check.SetPosition(0, row.top + (row.height - check.Height()) / 2);
        painter.DrawIcon(check, hilited ? IconMode::kWhite : IconMode::kNormal);
    }

    const int32_t check_width = ::GetSystemMetrics(SM_CXMENUCHECK);
    const VRect sample(check_width, row.top, row.width - check_width, row.height);
    // `DrawDash` finishes its pattern even past the right edge, so the sample is clipped.
    const StClip clip(painter, sample);
    painter.SetPenSize(1);
    painter.SetPenColor(LookColor::kBlack);
    DrawDash(painter, sample, styles_[number - 1]);
}

MenuItemNumber VLineDashMenu::TrackMouse(VPainter& painter, VExtent size, VPoint point,
                                         MenuItemNumber hilited) {
    // `IsInside` shuts out y = 0, so rows are counted from 1: y 1 to 16 is entry 1, 17 is entry 2.
    const MenuItemNumber number = (point.y - 1) / kRow.height + 1;
    const bool on_row = IsInside(size, point) && number <= CountItems();
    // Off the rows, 0 takes the hilite away, as `DrawItem` draws nothing for it.
    return MoveHilite(painter, size.width, hilited, on_row ? number : 0);
}

}  // namespace oldpack
