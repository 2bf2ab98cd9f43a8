#include "graphics/painter/text_layout.h"

#include "core/saturated.h"

namespace oldpack {
namespace {

constexpr float kUpward = 90;
constexpr float kDownward = -90;
constexpr float kUpsideDown = 180;

/// How far something moves from the start of its room, when `spare` is left over.
template <class Align>
int64_t ShiftFor(Align align, int64_t spare) {
    constexpr Align kFarEnd{2};
    if (align == Align::kCenter) return spare / 2;
    return align == kFarEnd ? spare : 0;
}

/// The text runs leftwards from its origin, and its lines stack upwards.
VPoint PlaceUpsideDown(const RotatedBlock& block, int32_t index, int32_t line_width) {
    const int64_t line = block.line_height;
    const int64_t top = int64_t{block.box.top} - 1 + line + block.descent +
                        ShiftFor(block.vertical, block.box.height - line * block.line_count);
    const int64_t spare = int64_t{block.box.width} - line_width;
    const int64_t back =
        block.horizontal == HorizontalAlign::kCenter ? spare / 2 : spare - ShiftFor(block.horizontal, spare);
    return {Saturated(block.box.Right() - back), Saturated(top + (block.line_count - index - 1) * line)};
}

/// Upward text starts at the bottom and its lines follow to the right; downward text the other way round.
VPoint PlaceSideways(const RotatedBlock& block, int32_t index, int32_t line_width) {
    const bool upward = block.angle == kUpward;
    const bool downward = block.angle == kDownward;
    const int64_t line = block.line_height;
    const int64_t column = downward ? block.line_count - index : upward ? index : index - 1;
    const int64_t left = block.box.left +
                         ShiftFor(block.horizontal, block.box.width - line * block.line_count) +
                         column * line;

    const int64_t spare = int64_t{block.box.height} - line_width;
    int64_t top = upward ? block.box.Bottom() : block.box.top;
    if (block.vertical == VerticalAlign::kCenter) {
        top += upward ? -(spare / 2) : spare / 2;
    } else if (block.vertical == VerticalAlign::kBottom) {
        top += downward ? spare : 0;
    } else {
        top -= upward ? spare : 0;
    }
    return {Saturated(left), Saturated(top)};
}

}  // namespace

int32_t MeasureText(HDC dc, std::wstring_view text) {
    SIZE extent = {};
    ::GetTextExtentPoint32W(dc, text.data(), static_cast<int>(text.size()), &extent);
    return extent.cx;
}

std::vector<std::wstring_view> BreakAtSpaces(HDC dc, std::wstring_view text, int32_t width) {
    std::vector<std::wstring_view> lines;
    while (!text.empty()) {
        int fitting = 0;
        SIZE extent;
        ::GetTextExtentExPointW(dc, text.data(), static_cast<int>(text.size()), width, &fitting, nullptr,
                                &extent);
        const size_t space = text.substr(0, fitting).rfind(L' ');
        const bool is_last = static_cast<size_t>(fitting) == text.size() || space == std::wstring_view::npos;
        lines.push_back(is_last ? text : text.substr(0, space + 1));
        text.remove_prefix(lines.back().size());
    }
    return lines;
}

std::vector<std::wstring_view> SplitAtReturns(std::wstring_view text) {
    std::vector<std::wstring_view> lines;
    for (size_t end = text.find(L'\r'); end != std::wstring_view::npos && end + 1 < text.size();
         end = text.find(L'\r')) {
        lines.push_back(text.substr(0, end));
        text.remove_prefix(end + 1);
    }
    lines.push_back(text);
    return lines;
}

VRect RotatedBlock::PlaceLine(int32_t index, int32_t line_width) const {
    const VPoint start = (angle == kUpsideDown ? PlaceUpsideDown : PlaceSideways)(*this, index, line_width);
    return {start, {box.width, line_height}};
}

}  // namespace oldpack
