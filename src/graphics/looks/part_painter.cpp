/*
 * Turns colour roles and rectangles into strokes on one painter: fills, outlines, edges, labels
 * and sort triangles. Each stroke asks the look for its colour when it draws, sets that on the
 * painter and leaves it there. Pen size, pen mode and, outside FillChecker, patterns are taken as
 * they stand, so UsePlainInk or the like has to come first. Text goes through DrawText, which
 * draws nothing when the part has none.
 */
#include "graphics/looks/part_painter.h"

#include "values/strings/string.h"

namespace oldpack {
namespace {

constexpr int32_t kMarkTitleIndent = 20;
constexpr int32_t kSortArrowMargin = 6;

VPoint BottomLeft(const VRect& rect) {
    return {rect.left, rect.Bottom() - 1};
}

}  // namespace

void PartPainter::UsePlainInk() const {
    painter_.SetFillPattern(Pattern::kSolid);
    painter_.SetPenPattern(Pattern::kSolid);
    painter_.SetPenSize(1);
    painter_.SetPenMode(PenMode::kCopy);
}

void PartPainter::Fill(LookColor color, const VRect& rect) const {
    painter_.SetFillColorRGB(look_.GetColor(color));
    if (!rect.IsEmpty()) painter_.PaintRect(rect);
}

// Fill sets no pattern of its own, so the one chosen here must be in place before it and go back
// to solid after it, or later fills would be dotted.
void PartPainter::FillChecker(LookColor color, const VRect& rect, Pattern pattern) const {
    painter_.SetFillBackColorRGB(kWhiteRGB);
    painter_.SetFillPattern(pattern);
    Fill(color, rect);
    painter_.SetFillPattern(Pattern::kSolid);
}

void PartPainter::Frame(LookColor color, const VRect& rect) const {
    SetPen(color);
    painter_.FrameRect(rect);
}

void PartPainter::Line(LookColor color, VPoint from, VPoint step) const {
    SetPen(color);
    painter_.DrawLines(from, {step});
}

// The steps are relative: a rectangle 5 wide and 4 high gives 3 up, then 4 right. The bottom left
// and top right corners also belong to BottomRightEdge, so the edge drawn last colours them.
void PartPainter::TopLeftEdge(LookColor color, const VRect& rect) const {
    SetPen(color);
    painter_.DrawLines(BottomLeft(rect), {{0, 1 - rect.height}, {rect.width - 1, 0}});
}

void PartPainter::BottomRightEdge(LookColor color, const VRect& rect) const {
    SetPen(color);
    painter_.DrawLines(BottomLeft(rect), {{rect.width - 1, 0}, {0, 1 - rect.height}});
}

void PartPainter::DrawText(LookColor color, HorizontalAlign align, const VRect& box, TextFit fit) const {
    if (!text_) return;
    painter_.SetTextColorRGB(look_.GetColor(color));
    painter_.DrawTextBox(*text_, align, VerticalAlign::kCenter, box, fit);
}

void PartPainter::Label(LookColor color, HorizontalAlign align, const VRect& box) const {
    DrawText(color, align, box, TextFit::kWrap);
}

void PartPainter::EmbossedLabel(HorizontalAlign align, const VRect& box) const {
    Label(LookColor::kHighlight, align, box.MovedBy({1, 1}));
    Label(LookColor::kGrayText, align, box);
}

void PartPainter::FieldText(LookState state, const VRect& box) const {
    const LookColor color = state == LookState::kPressed    ? LookColor::kSelectedText
                            : state == LookState::kDisabled ? LookColor::kGrayText
                                                            : LookColor::kWindowText;
    DrawText(color, HorizontalAlign::kLeft, box, TextFit::kEllipsis);
}

void PartPainter::MarkTitle(LookState state, const VRect& rect) const {
    if (!text_) return;
    painter_.SetLookFont(LookFont::kControl);
    const VRect box = Trimmed(rect, kMarkTitleIndent, 0, 0, 0);
    if (state == LookState::kDisabled) return EmbossedLabel(HorizontalAlign::kLeft, box);
    Label(LookColor::kWindowText, HorizontalAlign::kLeft, box);
}

// With five rows and a right end of 100, the middle is at 100 - 6 - 4 = 90 and the widest row runs
// from 86 to 94. When both directions are set, up wins.
void PartPainter::SortArrow(const LookExtra& extra, const VRect& item, int32_t rows) const {
    if (!extra.sort_up && !extra.sort_down) return;
    const VPoint top_middle = {item.Right() - kSortArrowMargin - (rows - 1),
                               item.top + (item.height - rows) / 2};
    for (int32_t row = 0; row < rows; ++row) {
        const int32_t reach = extra.sort_up ? row : rows - 1 - row;
        Line(LookColor::kShadow, top_middle + VPoint{-reach, row}, {2 * reach, 0});
    }
}

}  // namespace oldpack
