/*
 * Paints the value text of the bar's command on white, under a rule along the top edge.
 */
#include "sheet/view/widgets.h"

#include "graphics/painter/painter_guards.h"
#include "views/commands/command.h"

namespace {

constexpr wchar_t kStatusFont[] = L"Arial";
constexpr double kStatusFontSize = 9;

}  // namespace

void tsCalcStatusBar::Draw(VPainter& painter) {
    // Without a command, or with a value of zero, nothing is painted, not even the background.
    if (!GetCommand() || !GetCommand()->GetValue()) return;
    const VRect under_rule(0, 1, GetWidth(), GetHeight() - 1);
    painter.ResetDrawingState();
    painter.SetFillColor(LookColor::kWhite);
    painter.PaintRect(under_rule);
    painter.DrawLine(0, 0, GetWidth(), 0);

    painter.SetFontName(kStatusFont);
    painter.SetFontSize(kStatusFontSize);
    painter.SetTextColorRGB(text_color_);
    const StClip clip(painter, under_rule);
    painter.DrawTextInRect(GetCommand()->GetValueText(), HorizontalAlign::kLeft, VerticalAlign::kCenter,
                           under_rule, false);
}
