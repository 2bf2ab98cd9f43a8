/*
 * Lets the column controls judge a click in one way and act on it in one way. The trigger comes
 * from the sheet's settings and is compared with the kind of the click; depending on that, a
 * control goes on to drag a selection or to store a value. Nothing is kept between calls.
 */
#include "sheet/controls/column_clicks.h"

#include <bit>

#include "graphics/painter/painter.h"
#include "model/styles/styled_text.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"

namespace {

using namespace click_kind;

constexpr int32_t kDoubleClicks = (kPlain | kWithAlt | kWithControl | kWithShift) << 1;
constexpr double kLabelPadding = 3;

}  // namespace

int32_t GetTrigger(const tsTessera& sheet) {
    // Other single clicks, such as one with Alt alone, are masked out, so the answer is 0 when the
    // settings name nothing else.
    return sheet.Settings().edit_start_actions & (kPlain | kDoubleClicks);
}

bool IsDoubleClickTrigger(int32_t trigger) {
    // A 0 has no bit set and a setting of two kinds has two, so both answer false.
    return trigger != kPlain && std::has_single_bit(static_cast<uint32_t>(trigger));
}

bool MatchesDoubleClick(const VClic& click, int32_t trigger) {
    return IsDoubleClickTrigger(trigger) && GetClickKind(click) == trigger;
}

void DrawLabel(const tsCellDrawing& drawing, const VStringView& text, const VRect& box) {
    const tsCellStyle& style = drawing.style;
    const double zoom = drawing.zoomed ? drawing.sheet.GetZoomFactor() : 1.0;
    SetPainterFromStyle(style.font, drawing.sheet.Styles().fonts, drawing.painter, zoom, drawing.even_row);
    tsTextLayout(style.placement, style.wrap == tsFlag::kOn, VText(text), ValueKind::kString, {box, zoom},
                 drawing.painter)
        .Draw();
}

double GetLabelWidth(const tsTessera& sheet, const VStringView& text, VPainter& painter,
                     const tsCellStyle& style) {
    SetPainterFromStyle(style.font, sheet.Styles().fonts, painter);
    return painter.GetStringWidth(text) + kLabelPadding;
}

void TrackSelection(const tsColumnClick& press) {
    if (press.view) press.sheet.TrackSelection(*press.view, press.click, press.cell);
}

void StorePressed(const tsColumnClick& press, std::unique_ptr<VValue> value) {
    // The redraw follows also when the cell refuses the value.
    if (press.sheet.Editor().CanEditCell(press.cell))
        press.sheet.SetCellValue(press.cell, std::move(value), tsEntry::kRaw);
    press.sheet.RequestRedraw();
}
