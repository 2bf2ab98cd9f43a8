/*
 * Opens a picker menu at a screen point and gives the menus derived from it a common background
 * and centred text.
 */
#include "sheet/controls/picker_menu.h"

#include "graphics/painter/painter.h"
#include "host/system/key_state.h"

bool tsPickerMenu::Track(VPoint corner) {
    TrackPopup(corner, Align::kRight);
    // Escape is asked about only after `TrackPopup` has returned.
    return !WasKeyDown(VK_ESCAPE);
}

void tsPickerMenu::PaintBackground(VPainter& painter, const VRect& rect) {
    painter.SetFillColor(LookColor::kMenu);
    painter.PaintRect(rect);
}

void tsPickerMenu::DrawCentred(VPainter& painter, const VStringView& text, const VRect& box) {
    painter.SetLookFont(LookFont::kMenu);
    painter.DrawTextBox(text, HorizontalAlign::kCenter, VerticalAlign::kCenter, box, TextFit::kEllipsis);
}
