#include "model/borders/border_drawing.h"

#include <algorithm>

#include "graphics/painter/painter.h"
#include "host/plugin_strings.h"

namespace {

struct Stroke {
    int32_t pen;
    int32_t offset;  ///< From the middle of the line; negative is up or left.
};

using DoubleLine = std::array<Stroke, 2>;

/// From `kBorderFirstDouble` on.
constexpr DoubleLine kDoubleLines[] = {
    {{{1, -1}, {1, 1}}}, {{{2, -1}, {1, 1}}}, {{{1, -1}, {2, 2}}},
    {{{2, -1}, {2, 2}}}, {{{2, -2}, {2, 2}}}, {{{2, -2}, {2, 3}}},
};

/// By the style of a crossing line: how far a line must go beyond that line's middle to end at its far side
/// (`reach`), or to end at the stroke that faces it (`stop`). Negative numbers fall short of the middle.
struct JoinTable {
    using Row = std::array<int8_t, kBorderLastStyle + 1>;
    Row reach;
    Row stop;

    [[nodiscard]] int32_t Reach(uint8_t style) const { return style < reach.size() ? reach[style] : 0; }
    [[nodiscard]] int32_t Stop(uint8_t style) const { return style < stop.size() ? stop[style] : 0; }
};

constexpr JoinTable kStartJoins{.reach = {0, 0, 1, 1, 2, 2, 3, 1, 2, 1, 2, 3, 3, 0, 0},
                                .stop = {0, -1, -1, -2, -2, -3, -3, -1, -1, -1, -1, -1, -2, -1, -1}};
constexpr JoinTable kEndJoins{.reach = {0, 0, 0, 1, 1, 2, 2, 1, 1, 2, 2, 2, 3, 0, 0},
                              .stop = {0, -1, -2, -2, -3, -3, -4, -1, -1, -1, -1, -2, -2, -1, -1}};

int32_t SingleStrokeOverhang(const tsBorderJoin& join, const JoinTable& table) {
    const bool double_before = IsDoubleBorderStyle(join.before);
    const bool double_after = IsDoubleBorderStyle(join.after);
    if (double_before && double_after) return std::max(table.Stop(join.before), table.Stop(join.after));
    if (!IsDoubleBorderStyle(join.onward)) return std::max(table.Reach(join.before), table.Reach(join.after));
    if (double_before) return table.Stop(join.before);
    return double_after ? table.Stop(join.after) : 0;
}

/// For one stroke of a double line, given the crossing lines on its own and on the other side.
int32_t DoubleStrokeOverhang(uint8_t own_side, uint8_t other_side, const JoinTable& table) {
    return IsDoubleBorderStyle(own_side) ? table.Stop(own_side) : table.Reach(other_side);
}

bool IsHairline(uint8_t style) {
    return style == kBorderQuarterPoint || style == kBorderHalfPoint;
}

double SinglePenSize(uint8_t style) {
    if (!IsHairline(style)) return style;
    return style == kBorderQuarterPoint ? 0.25 : 0.5;
}

ColorRef ColorOf(const tsBorderLine& line) {
    return MakeRGB(line.red, line.green, line.blue);
}

void DrawLabel(const VStringView& label, HorizontalAlign align, const VRect& box, VPainter& painter) {
    painter.DrawTextInRect(label, align, VerticalAlign::kCenter, box, /*wrap=*/false);
}

/// On a finer screen, fonts have more pixels, and the boxes of a bar or a menu do not.
void FitFont(VPainter& painter, const VRect& box) {
    if (const int32_t height = painter.GetFontHeight(); height > box.height)
        painter.SetFontSize(painter.GetFontSize() * box.height / height);
}

/// A screen cannot show how thin a hairline is, so its sample says so.
void DrawHairlineSample(const tsBorderLine& line, VPainter& painter, const VRect& box, int32_t y) {
    constexpr int32_t kGapAfterLabel = 4;
    const bool quarter = line.style == kBorderQuarterPoint;
    const wchar_t* label = quarter ? L"1/4 pt" : L"1/2 pt";

    painter.SetLookFont(LookFont::kField);
    painter.SetFontSize(painter.GetFontSize() - 1);
    FitFont(painter, box);
    painter.SetTextColorRGB(ColorOf(line));
    const int32_t width = painter.GetTextSize(label).width;
    if (width > box.width) return DrawLabel(quarter ? L"/4" : L"/2", HorizontalAlign::kCenter, box, painter);

    DrawLabel(label, HorizontalAlign::kLeft, box, painter);
    painter.SetPenSize(1);
    painter.DrawLine(box.left + width + kGapAfterLabel, y, box.Right(), y);
}

}  // namespace

void DrawBorderLine(const tsBorderLine& line, VPainter& painter, Axis along, VPoint start, VPoint end,
                    const tsBorderJoin& at_start, const tsBorderJoin& at_end) {
    if (line.style == kBorderNone || line.style > kBorderLastStyle) return;
    const PerAxis<int32_t> from{start.x, start.y};
    const PerAxis<int32_t> to{end.x, end.y};
    const auto middle = static_cast<int32_t>((int64_t{from[Across(along)]} + to[Across(along)]) >> 1);

    const auto stroke = [&](double pen, int32_t offset, int32_t start_overhang, int32_t end_overhang) {
        const int32_t across = AddPixels(middle, offset);
        const auto a = PerAxis<int32_t>::Along(along, SubtractPixels(from[along], start_overhang), across);
        const auto b = PerAxis<int32_t>::Along(along, AddPixels(to[along], end_overhang), across);
        painter.SetPenSize(pen);
        painter.DrawLine(a.horizontal, a.vertical, b.horizontal, b.vertical);
    };

    painter.SetPenColorRGB(ColorOf(line));
    if (!IsDoubleBorderStyle(line.style)) {
        return stroke(SinglePenSize(line.style), 0, SingleStrokeOverhang(at_start, kStartJoins),
                      SingleStrokeOverhang(at_end, kEndJoins));
    }
    const auto& [first, second] = kDoubleLines[line.style - kBorderFirstDouble];
    stroke(first.pen, first.offset, DoubleStrokeOverhang(at_start.before, at_start.after, kStartJoins),
           DoubleStrokeOverhang(at_end.before, at_end.after, kEndJoins));
    stroke(second.pen, second.offset, DoubleStrokeOverhang(at_start.after, at_start.before, kStartJoins),
           DoubleStrokeOverhang(at_end.after, at_end.before, kEndJoins));
}

void DrawBorderSample(const tsBorderLine& line, VPainter& painter, const VRect& box) {
    int32_t y = box.top + (box.height >> 1);
    painter.SetPenColorRGB(ColorOf(line));
    if (line.style == kBorderNone || !line.IsSet()) {
        painter.SetLookFont(LookFont::kField);
        FitFont(painter, box);
        painter.SetTextColor(LookColor::kBlack);
        DrawLabel(MessageText(line.IsSet() ? tsMessage::kNone : tsMessage::kUnchanged),
                  HorizontalAlign::kCenter, box, painter);
    } else if (IsHairline(line.style)) {
        DrawHairlineSample(line, painter, box, y);
    } else {
        if (line.style == kBorderThinThick) --y;  // Centres it in the box.
        DrawBorderLine(line, painter, Axis::kHorizontal, {box.left, y}, {box.Right(), y});
    }
}
