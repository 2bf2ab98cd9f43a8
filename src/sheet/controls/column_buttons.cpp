/*
 * Draws, measures and works check boxes and pairs of radio buttons in a column's cells. A click
 * passes through `TakeClick`, which decides by the trigger and the cell pressed so far whether the
 * value may change, and remembers the pressed cell for the next click. Drawing and measuring take
 * their labels from the same function, so that the widths fit what is shown.
 */
#include "sheet/controls/column_buttons.h"

#include "graphics/painter/painter.h"
#include "host/system/system.h"
#include "sheet/controls/column_clicks.h"
#include "sheet/tessera.h"
#include "values/numbers.h"

namespace {

constexpr int32_t kCheckBoxIndent = 16;
constexpr int32_t kRadioIndent = 12;
/// What a button adds to the width of its label.
constexpr int32_t kButtonWidth = 20;

/// From the style's custom format "true;false", or else the system's word.
VText GetBooleanLabel(const tsTessera& sheet, const tsCellStyle& style, bool flag) {
    if (const VText* format = sheet.Styles().custom_formats.FindById(style.formats.boolean)) {
        const std::wstring_view both = format->View();
        const size_t cut = both.find(L';');
        // With "Yes;No" the cut is at 3: true gives "Yes", false gives "No". Without a semicolon
        // both get the whole text, and with several, all after the first belongs to false.
        if (cut == both.npos) return *format;
        return VText(flag ? both.substr(0, cut) : both.substr(cut + 1));
    }
    VText word;
    gSystem->GetBooleanWord(word, flag);
    return word;
}

LookState StateOf(bool on) {
    return on ? LookState::kOn : LookState::kNormal;
}

MAY_RUN_HOST bool ReadFlag(const tsColumnClick& press) {
    const std::unique_ptr<VValue> value = press.sheet.GetCellValueCopy(press.cell);
    return value && value->GetBoolean();
}

}  // namespace

bool tsColumnButton::TakeClick(const tsColumnClick& press, bool press_again) {
    const int32_t trigger = GetTrigger(press.sheet);
    const bool was_pressed = IsPressed(press.cell);
    // With a plain trigger, the first single click on a cell sets `presses` and returns false, so
    // the callers store nothing; the next one finds the cell pressed and returns true.
    bool presses = trigger == click_kind::kPlain && !was_pressed;
    bool stays_pressed = was_pressed;
    // `press_again` has a double click on a cell that is pressed already judged anew by the
    // trigger; without it, that click counts like a single one.
    if (press.click.IsDoubleClick() && trigger != 0 && (press_again || !was_pressed)) {
        presses = MatchesDoubleClick(press.click, trigger);
        stays_pressed = was_pressed && IsDoubleClickTrigger(trigger);
    }

    if (!presses && !stays_pressed) {
        SetPressed(kNoCell);
        TrackSelection(press);
        return false;
    }
    SetPressed(press.cell);
    press.sheet.RequestRedraw();
    return !presses;
}

void tsColumnCheckBox::DrawCell(const tsCellDrawing& drawing, const VText&, bool flag) const {
    const VRect& cell = drawing.rect;
    drawing.painter.DrawPart(LookPart::kCheckBox, StateOf(flag), cell);
    DrawLabel(drawing, GetBooleanLabel(drawing.sheet, drawing.style, flag),
              {cell.left + kCheckBoxIndent, cell.top, cell.width - kCheckBoxIndent - 1, cell.height - 1});
}

int32_t tsColumnCheckBox::GetCellWidth(const tsTessera& sheet, const VText&, VPainter& painter,
                                       const tsCellStyle& style) const {
    double widest = 0;
    // The wider label decides, so that a change of the value never calls for another width.
    for (const bool flag : {true, false})
        widest = std::max(widest, GetLabelWidth(sheet, GetBooleanLabel(sheet, style, flag), painter, style));
    return TruncateToPixel(widest) + kButtonWidth;
}

void tsColumnCheckBox::Click(const tsColumnClick& press) {
    if (TakeClick(press, /*press_again=*/false))
        StorePressed(press, std::make_unique<VBoolean>(!ReadFlag(press)));
}

void tsColumnRadioButton::DrawCell(const tsCellDrawing& drawing, const VText&, bool flag) const {
    const VRect& cell = drawing.rect;
    const int32_t half = cell.width / 2;
    for (const bool side : {true, false}) {
        const int32_t left = side ? cell.left : cell.left + half;
        const int32_t grid_line = side ? 0 : 1;
        // Exactly one side is on, the left one for true. At a width of 101 each half has 50, and
        // the last pixel belongs to neither.
        drawing.painter.DrawPart(LookPart::kRadioButton, StateOf(flag == side),
                                 {left, cell.top, half, cell.height});
        DrawLabel(drawing, GetBooleanLabel(drawing.sheet, drawing.style, side),
                  {left + kRadioIndent, cell.top, half - kRadioIndent - grid_line, cell.height - 1});
    }
}

int32_t tsColumnRadioButton::GetCellWidth(const tsTessera& sheet, const VText&, VPainter& painter,
                                          const tsCellStyle& style) const {
    double both = 0;
    for (const bool flag : {true, false})
        both += GetLabelWidth(sheet, GetBooleanLabel(sheet, style, flag), painter, style);
    return TruncateToPixel(both) + 2 * kButtonWidth;
}

void tsColumnRadioButton::Click(const tsColumnClick& press) {
    const bool flag = press.PointInCell().x < press.rect.width / 2;
    // `TakeClick` stands first, as it must update the pressed cell even when the chosen side is
    // already the value.
    if (TakeClick(press, /*press_again=*/true) && flag != ReadFlag(press))
        StorePressed(press, std::make_unique<VBoolean>(flag));
}
