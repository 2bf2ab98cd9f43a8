/*
 * Shows border styles as a two-column grid of samples, drawn in one current colour. The items are
 * menu values, which become border lines only on demand: drawing a cell and reading the selection
 * go through the same conversion, so a sample matches what a caller gets. A new colour therefore
 * needs no more than a repaint.
 */
#include "dialogs/borders/border_chooser.h"

#include "dialogs/popup_choices.h"
#include "graphics/looks/look_table.h"
#include "graphics/painter/painter.h"
#include "model/borders/border_drawing.h"

namespace {

// A value is a position in the border menu, plus 1.
constexpr int32_t kNotSetValue = 256;
constexpr int32_t kNoLineValue = 1;
constexpr int32_t kLastValue = 15;

constexpr VExtent kFirstCellSize = {50, 20};
constexpr int32_t kColumns = 2;
constexpr int32_t kSampleMargin = 5;

}  // namespace

tsBorderChooser::tsBorderChooser(VView* parent)
    : VChooser(parent, kFirstCellSize, nullptr, 0, 0), values_{kNotSetValue} {
    for (int32_t value = kNoLineValue; value <= kLastValue; ++value) values_.push_back(value);
    // The base is constructed before `values_` exists, so the list can be handed over only here.
    SetItemList(&values_);
    // The chooser starts as large as its parent, whose layout then has no size to change.
    tsBorderChooser::SetSize(GetWidth(), GetHeight(), RedrawMode::kNone);
}

void tsBorderChooser::Reset() {
    SetLineColor(GetLookColor(LookColor::kBlack));
    SelectItem(kNoLineValue, false);
}

void tsBorderChooser::SetLineColor(uint32_t color) {
    color_ = color;
    Invalidate();
}

tsBorderLine tsBorderChooser::LineOf(int32_t value) const {
    tsBorderLine line{BorderStyleFromMenuItem(value - 1)};
    SetBorderLineColor(line, color_);
    return line;
}

void tsBorderChooser::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    // Rounds up, so that an odd last item still gets a row: 16 values give 17 / 2 = 8 rows.
    const auto rows = static_cast<int32_t>(values_.size() + 1) / kColumns;
    SetCellSize(width / kColumns, height / rows);
    VChooser::SetSize(width, height, mode);
}

void tsBorderChooser::DrawCell(VPainter& painter, int32_t value, bool selected, bool highlight_only) {
    const VRect cell(0, 0, GetCellSize().width, GetCellSize().height);
    // A highlight-only call leaves the sample alone and just inverts the cell, which a second
    // inversion undoes.
    if (!highlight_only) DrawBorderSample(LineOf(value), painter, cell.InsetBy(kSampleMargin, 0));
    if (selected || highlight_only) painter.InvertRect(cell);
}
