// The painter's text in boxes.
#include <algorithm>
#include <cmath>

#include "graphics/gdi/font_buffer.h"
#include "graphics/painter/computing_painter.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/painter/text_layout.h"

namespace oldpack {
namespace {

constexpr int32_t kCellTextMargin = 1;
constexpr float kQuarterTurn = 90;
constexpr std::wstring_view kEllipsis = L"\u2026";
constexpr std::wstring_view kThreeStops = L"...";
/// A font whose ellipsis is narrower than this has no real one.
constexpr float kNarrowestEllipsis = 5;

/// A text, its box and its font's measures, in device pixels.
struct TextBox {
    HDC dc;
    HDC ruler;            ///< Decides what fits.
    int32_t ruler_width;  ///< Of the box, in the ruler's pixels.
    std::wstring_view text;
    HorizontalAlign horizontal;
    VerticalAlign vertical;
    VRect box;
    // The ruler's measure brought to device pixels, so the text actually drawn may differ from it
    // by a little.
    int32_t text_width;
    int32_t line_height;
    int32_t ascent;

    /// What a text may take that the ruler has given `width`.
    int32_t Most(int32_t width) const { return dc == ruler ? kAnyWidth : width; }

    bool IsCentered() const {
        // In a TextBox the default alignment counts as centred, both across and down.
        return horizontal == HorizontalAlign::kCenter || horizontal == HorizontalAlign::kDefault;
    }

    // For a box at 10 that is 100 wide, a width of 40 gives 40 when centred, 70 at the right and
    // 10 at the left. A width of 0 gives the anchor itself: the middle, the right edge or the left
    // edge. A width greater than the box's makes the spare space negative, so centred text sticks
    // out on both sides.
    int32_t LeftFor(int32_t width) const {
        const int32_t spare = SubtractPixels(box.width, width);
        return AddPixels(box.left, IsCentered()                            ? HalfOf(spare)
                                   : horizontal == HorizontalAlign::kRight ? spare
                                                                           : 0);
    }

    int32_t TopFor(int32_t height) const {
        const int32_t spare = SubtractPixels(box.height, height);
        const bool centered = vertical == VerticalAlign::kCenter || vertical == VerticalAlign::kDefault;
        return AddPixels(box.top, centered ? HalfOf(spare) : vertical == VerticalAlign::kBottom ? spare : 0);
    }
};

/// Without an `ellipsis` the whole text is drawn.
void DrawOneLine(const TextBox& box, std::wstring_view ellipsis) {
    // Text at the left edge is kept one pixel away from it.
    const bool starts_left = !box.IsCentered() && box.horizontal != HorizontalAlign::kRight;
    // A shortened line is taken to fill the box, so it starts at the left edge whatever its
    // alignment.
    const int32_t left = box.LeftFor(ellipsis.empty() ? box.text_width : box.box.width);
    ::MoveToEx(box.dc, AddPixels(left, starts_left ? 1 : 0),
               AddPixels(box.TopFor(box.line_height), box.ascent), nullptr);
    if (ellipsis.empty()) return DrawTextOnward(box.dc, box.text, box.Most(box.text_width));

    // The ellipsis is paid for first, and the text gets what remains in the ruler's pixels.
    const int32_t room = box.ruler_width - MeasureText(box.ruler, ellipsis);
    // This stays 0 when there is no room beside the ellipsis, and then the ellipsis is drawn
    // alone.
    int fitting = 0;
    SIZE extent;
    if (room > 0) {
        ::GetTextExtentExPointW(box.ruler, box.text.data(), static_cast<int>(box.text.size()), room, &fitting,
                                nullptr, &extent);
    }
    // The ruler has chosen the characters, but another device may draw them wider, so they are
    // also held to the width left on the device. When both are the same device, no limit is
    // needed.
    const int32_t most = box.Most(box.box.width - MeasureText(box.dc, ellipsis));
    DrawTextOnward(box.dc, box.text.substr(0, fitting), most);
    // This goes on from the current position, where the shortened text ended.
    DrawTextOnward(box.dc, ellipsis);
}

/// The block is placed by an estimate of its lines, and as one line in a box of at most two.
int32_t EstimateBlockHeight(const TextBox& box) {
    // The product below is made in 64 bits because a long text in a narrow box could overflow 32.
    int64_t height = box.line_height;
    if (box.box.height > 2 * height && box.text_width > box.box.width)
        height *= box.text_width / box.box.width + 1;
    // The cap keeps the block from starting above the box when there are more lines than fit.
    return static_cast<int32_t>(std::min<int64_t>(height, box.box.height));
}

void DrawWrapped(const TextBox& box) {
    // GDI aligns each line about the anchor that LeftFor(0) returns, so the lines need no
    // measuring of their own. The two must agree on the alignment.
    const UINT side = box.IsCentered()                            ? TA_CENTER
                      : box.horizontal == HorizontalAlign::kRight ? TA_RIGHT
                                                                  : TA_LEFT;
    const StTextAlign align(box.dc, TA_BASELINE | side);
    const StBackMode transparent(box.dc, TRANSPARENT);

    RECT clip = box.box.ToRECT();
    // The clip starts at the block's top and still ends at the bottom of the box, so lines beyond
    // the estimate are cut off there.
    clip.top = box.TopFor(EstimateBlockHeight(box));
    int32_t top = clip.top;
    const auto draw = [&](std::wstring_view line) {
        ::ExtTextOutW(box.dc, box.LeftFor(0), AddPixels(top, box.ascent), ETO_CLIPPED, &clip, line.data(),
                      static_cast<UINT>(line.size()), nullptr);
        top = AddPixels(top, box.line_height);
    };
    // A text that fits is drawn whole, without a search for breaks.
    if (box.text_width <= box.box.width) return draw(box.text);
    for (const std::wstring_view line : BreakAtSpaces(box.ruler, box.text, box.ruler_width)) draw(line);
}

/// A block as one device draws it, in its pixels.
struct DeviceBlock {
    const TextBlock& text;
    VRect box;
    VRect shown;  ///< The part of the box that the device shows.
    HorizontalAlign horizontal;
    VerticalAlign vertical;
    ScaleFactors scale;  ///< From the block's units.

    /// A line may take its share of the box or, if it is too long for that, as much as it was measured to be.
    int32_t RoomFor(const TextBlock::Line& line, int32_t side) const {
        // A line measured at 67 units takes 101 pixels at a scale of 1.5, even in a box of 100.
        // Without this, rounding could squeeze a line that fitted when it was broken.
        return std::max(side, TruncateToPixel(std::ceil(line.width * scale.x)));
    }
    int32_t Down(double length) const { return TruncateToPixel(length * scale.y); }
};

// Places lines from the top down, each by its own measured width. Unlike in TextBox, the default
// alignments here mean left and top.
void DrawUpright(HDC dc, const DeviceBlock& block) {
    const StTextAlign align(dc, TA_LEFT | TA_BASELINE);
    const auto count = static_cast<double>(block.text.lines.size());
    // The height of the whole block is scaled at once, so the rounding of single lines does not
    // add up. The spare space is negative for a block taller than its box; aligned to the bottom,
    // it then loses its first lines to the clip and keeps its last.
    const int32_t spare = SubtractPixels(block.box.height, block.Down(count * block.text.line_height));
    const int32_t shift = block.vertical == VerticalAlign::kCenter   ? spare / 2
                          : block.vertical == VerticalAlign::kBottom ? spare
                                                                     : 0;
    // The baseline is summed in the block's units and converted afresh for each line. With an
    // ascent of 10, a line height of 13 and a scale of 1.25, the baselines fall at 12, 28 and 45;
    // adding a rounded height of 16 each time would put the third at 44.
    double baseline = block.text.ascent;
    for (const TextBlock::Line& line : block.text.lines) {
        const int32_t y = AddPixels(AddPixels(block.box.top, shift), block.Down(baseline));
        // The baseline moves on before the visibility test, so that skipped lines still take up
        // their space.
        baseline += block.text.line_height;
        const int32_t height = block.Down(block.text.line_height);
        // A line is skipped only when it is more than a full line height outside the shown part,
        // which leaves room for what reaches above or below its baseline.
        if (y + height < block.shown.top || y - height > block.shown.Bottom()) continue;
        const int32_t room = block.RoomFor(line, block.box.width);
        const int32_t width = MeasureText(dc, line.text);
        // The width is what the line will take up once it has been held to its room.
        const int32_t free = block.box.width - std::min(width, room);
        const int32_t indent = block.horizontal == HorizontalAlign::kCenter  ? free / 2
                               : block.horizontal == HorizontalAlign::kRight ? free
                                                                             : 0;
        DrawLineOfText(dc, line.text, {AddPixels(block.box.left, indent), y},
                       width > room ? room : kAnyWidth);
    }
}

void DrawRotated(HDC dc, const DeviceBlock& block, float angle) {
    const StTextAlign align(dc, TA_LEFT | TA_TOP);
    // Only exact quarter turns count; their lines run along the height of the box, and those at
    // other angles are tested and limited by its width.
    const bool sideways = std::abs(angle) == kQuarterTurn;
    const RotatedBlock lines = {block.box,
                                angle,
                                block.horizontal,
                                block.vertical,
                                static_cast<int32_t>(block.text.lines.size()),
                                block.Down(block.text.line_height),
                                block.Down(block.text.line_height - block.text.ascent)};
    // The last member given to RotatedBlock is the part of a line below its baseline, since these
    // lines are placed by their top and not by their baseline.
    for (int32_t index = 0; index < lines.line_count; ++index) {
        // A line lies on one side or the other of the point where it starts.
        const VPoint start = lines.PlaceLine(index, 0).Position();
        // A strip without thickness through the line's start, as long as the box. Grown by two
        // line heights on each side, it covers the line, so lines out of sight are skipped before
        // they are measured.
        const VRect edge = sideways ? VRect(start.x, block.box.top, 0, block.box.height)
                                    : VRect(block.box.left, start.y, block.box.width, 0);
        const int32_t reach = 2 * lines.line_height;
        if (edge.InsetBy(-reach, -reach).Intersect(block.shown).IsEmpty()) continue;
        const TextBlock::Line& line = block.text.lines[index];
        const int32_t room = block.RoomFor(line, sideways ? block.box.height : block.box.width);
        // The line is placed a second time, now with its real width, because alignment along the
        // line depends on it.
        const VRect place = lines.PlaceLine(index, std::min(MeasureText(dc, line.text), room));
        DrawLineOfText(dc, line.text, {place.left, place.top}, room);
    }
}

// Rounds up so that a converted length does not fall short: 101 pixels at a factor of 0.5 become
// 51 units, not 50.
int32_t ScaleUp(int32_t length, double factor) {
    return TruncateToPixel(std::ceil(length * factor));
}

}  // namespace

void VPainter::DrawTextBox(const VStringView& text, HorizontalAlign horizontal, VerticalAlign vertical,
                           const VRect& box, TextFit fit) {
    if (box.IsEmpty() || text.IsEmpty()) return;
    SelectTextState();
    // A zoom alone leaves boxes as they are, as it does the font.
    const ScaleFactors factors = transform_.IsScaled() ? transform_.Factors() : ScaleFactors();
    const auto across = [&](int32_t length) { return TruncateToPixel(length * factors.x); };
    const auto down = [&](int32_t length) { return TruncateToPixel(length * factors.y); };
    const VRect device_box(across(box.left), down(box.top), across(box.width), down(box.height));
    // A small box can shrink to nothing in scaling: a width of 1 at a factor of 0.5 becomes 0.
    if (device_box.IsEmpty()) return;

    // The ruler may be this painter itself. Measuring the text also selects the font in the
    // ruler's device context, which the later measurements of the ellipsis and the line breaks
    // rely on.
    VPainter& ruler = VComputingPainter::RulerFor(*this);
    const int32_t text_width = TruncateToPixel(ruler.GetStringWidth(text));
    const float ellipsis_width = ruler.GetCharWidth(kEllipsis[0]);
    const TextBox text_box = {.dc = dc_,
                              .ruler = ruler.GetDC(),
                              .ruler_width = &ruler == this ? device_box.width : box.width,
                              .text = text,
                              .horizontal = horizontal,
                              .vertical = vertical,
                              .box = device_box.MovedBy(transform_.Origin()),
                              .text_width = across(text_width),
                              .line_height = down(GetLineHeight()),
                              .ascent = down(GetFontAscent())};
    if (fit == TextFit::kWrap) {
        DrawWrapped(text_box);
    } else if (text_box.text_width < device_box.width) {
        DrawOneLine(text_box, {});
    } else {
        DrawOneLine(text_box, ellipsis_width >= kNarrowestEllipsis ? kEllipsis : kThreeStops);
    }
}

// Measures in device pixels and stores the results in painter units, so that DrawTextBlock can
// draw the same lines at another scale or on another painter.
TextBlock VPainter::BreakText(const VStringView& text, std::optional<int32_t> wrap_width) {
    const TEXTMETRICW& metrics = SelectFont().GetMetrics(dc_);
    const ScaleFactors scale = transform_.Scale();
    TextBlock block = {.wrapped = wrap_width.has_value(),
                       .line_height = ScaleUp(metrics.tmHeight, 1 / scale.y),
                       .ascent = ScaleUp(metrics.tmAscent, 1 / scale.y)};
    // The margins on both sides come off before scaling: a wrap width of 100 at a scale of 1.5
    // leaves 98 * 1.5 = 147 pixels.
    const int32_t room =
        wrap_width ? ScaleUp(SubtractPixels(*wrap_width, 2 * kCellTextMargin), scale.x) : kAnyWidth;
    const std::wstring spaced = WithSpacesForTabs(text);
    // Each line gets a string of its own, since the block outlives the local text it was broken
    // from.
    for (const TextLine& line : BreakIntoLines(dc_, spaced, room))
        block.lines.push_back({std::wstring(line.text), ScaleUp(line.width, 1 / scale.x)});
    return block;
}

void VPainter::DrawTextBlock(const TextBlock& block, HorizontalAlign horizontal, VerticalAlign vertical,
                             const VRect& box, double magnification) {
    const ScaleFactors factors = transform_.Factors();
    // These are the margins that BreakText took off the wrap width, so the two must stay equal.
    const VRect inner = box.InsetBy(kCellTextMargin, 0);
    if (inner.IsEmpty()) return;
    const VRect device_box = VRect(ScaleUp(inner.left, factors.x), ScaleUp(inner.top, factors.y),
                                   ScaleUp(inner.width, factors.x), ScaleUp(inner.height, factors.y))
                                 .MovedBy(transform_.Origin());
    // Magnification enlarges the text but not its box, which is scaled by the factors alone.
    const ScaleFactors scale = {transform_.Scale().x * magnification, transform_.Scale().y * magnification};
    const StClip clip(*this);
    SetClipRectDevice(device_box, ClipMode::kIntersect);
    // The clip bounds are read after the box has been added to the clip, so lines outside either
    // one are skipped.
    const DeviceBlock device_block = {block, device_box, GetDeviceClipBounds(), horizontal, vertical, scale};
    SelectTextState();
    if (font_.angle == 0) return DrawUpright(dc_, device_block);
    // Wrapped lines were broken to the width of the box, so they are drawn upright even when the
    // font is turned.
    if (!block.wrapped) return DrawRotated(dc_, device_block, font_.angle);
    // Declared before the selection so that the font outlives it; the old font is back in the
    // device context before this reference goes.
    const std::shared_ptr<VFontBuffer> upright = font_.buffer->Upright();
    const StSelectedObject font(dc_, upright->GetHandle());
    DrawUpright(dc_, device_block);
}

void VPainter::DrawTextInRect(const VStringView& text, HorizontalAlign horizontal, VerticalAlign vertical,
                              const VRect& box, bool wrap) {
    if (text.IsEmpty()) return;
    VPainter& ruler = VComputingPainter::RulerFor(*this);
    DrawTextBlock(ruler.BreakText(text, wrap ? std::optional(box.width) : std::nullopt), horizontal, vertical,
                  box);
}

VExtent VPainter::GetTextSize(const VStringView& text, std::optional<int32_t> wrap_width) {
    if (text.IsEmpty()) return {wrap_width.value_or(0), 0};
    const ScaleFactors scale = transform_.Scale();
    // Without a wrap width, line ends or tabs the text is a single line, and its size is found
    // without building a block.
    if (!wrap_width && text.View().find_first_of(L"\r\n\t") == std::wstring_view::npos) {
        const int32_t height = SelectFont().GetMetrics(dc_).tmHeight;
        return {ScaleUp(MeasureText(dc_, text), 1 / scale.x), ScaleUp(height, 1 / scale.y)};
    }
    const TextBlock block = BreakText(text, wrap_width);
    const auto widest = std::ranges::max_element(block.lines, {}, &TextBlock::Line::width);
    // The argument of value_or is evaluated even when a wrap width is given, so the block must
    // have at least one line here.
    return {wrap_width.value_or(widest->width),
            Saturated(static_cast<int64_t>(block.lines.size()) * block.line_height)};
}

}  // namespace oldpack
