#include "model/styles/styled_text.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <string>
#include <vector>

#include "graphics/painter/computing_painter.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/painter/text_layout.h"
#include "host/system/system.h"
#include "model/styles/document_lists.h"
#include "views/scrolling/axis_geometry.h"

namespace {

constexpr size_t kLongestFontName = 40;
/// Between a text and the edges of its cell, in the direction of writing.
constexpr int32_t kTextMargin = 2;
/// Lines that are centred and too long are laid out in a box this much wider on each side.
constexpr int32_t kCenteredSpill = 1000;
constexpr size_t kMostKeptLineHeights = 64;

struct KeptLineHeight {
    std::wstring font_name;
    uint16_t size;
    uint8_t face;
    int32_t height;
};

std::vector<KeptLineHeight> gLineHeights;

/// The last answer, by what the caller gives: entering cells asks for the same font again and again, and the
/// others are found by comparing names.
struct LastLineHeight {
    uint64_t fonts_revision = 0;
    uint16_t font_id = 0;
    uint16_t size = 0;
    tsStyleFace face = {};
    int32_t height = 0;

    [[nodiscard]] bool IsOf(const tsStyleFont& font, const tsFontNameList& fonts) const {
        return fonts_revision == fonts.GetRevision() && font_id == font.id && size == font.size &&
               std::memcmp(&face, &font.face, sizeof(face)) == 0;
    }
};

LastLineHeight gLastLineHeight;

std::wstring_view NameOf(const tsStyleFont& font, const tsFontNameList& fonts) {
    const VText* name = fonts.FindById(font.id);
    return name ? name->View().substr(0, kLongestFontName) : std::wstring_view();
}

/// Kept out of `GetLineHeightOf`, which runs twice for every cell that is entered.
[[gnu::noinline]] int32_t FindLineHeight(const tsStyleFont& font, const tsFontNameList& fonts) {
    const std::wstring_view name = NameOf(font, fonts);
    const uint8_t face = GetStyleFace(font.face);
    for (const KeptLineHeight& kept : gLineHeights) {
        if (kept.size == font.size && kept.face == face && kept.font_name == name) return kept.height;
    }

    if (gLineHeights.size() == kMostKeptLineHeights) gLineHeights.clear();
    VComputingPainter painter;
    SetPainterFromStyle(font, fonts, painter);
    const int32_t height = ToScreenPixels(VComputingPainter::StandardRulerFor(painter).GetLineHeight());
    gLineHeights.push_back({std::wstring(name), font.size, face, height});
    return gLineHeights.back().height;
}

using Anchor = tsTextAnchor;

/// Where writing begins along a cell side of length `room`. A `reversed` text runs leftwards or upwards.
int32_t WritingStart(Anchor anchor, int32_t room, int32_t length, bool reversed, int32_t margin) {
    const int32_t shift = reversed ? length : 0;
    switch (anchor) {
        case Anchor::kStart: return margin + shift;
        case Anchor::kMiddle: return ((room - length) >> 1) + shift;
        default: return room - length - margin + shift;
    }
}

/// Where the baseline crosses a cell side of length `room`.
int32_t Baseline(Anchor anchor, int32_t room, tsRotation rotation, VPainter& painter) {
    const int32_t ascent = painter.GetFontAscent();
    const int32_t descent = painter.GetFontDescent();
    const bool descent_first = rotation == tsRotation::kDownwards || rotation == tsRotation::kUpsideDown;
    if (anchor == Anchor::kStart) return descent_first ? descent + 1 : ascent;
    if (anchor == Anchor::kEnd) return descent_first ? room - ascent : room - descent - 1;

    const int32_t spare = room - ascent - descent;
    if (descent_first) return (spare >> 1) + descent;
    return ascent + (rotation == tsRotation::kUpwards ? spare >> 1 : (spare - 1) >> 1);
}

tsTextOverflow OverflowOf(Axis axis, Anchor anchor, int32_t room, int32_t length) {
    const int32_t excess = length + kTextMargin - room;
    return {axis, anchor != Anchor::kStart, anchor != Anchor::kEnd,
            anchor == Anchor::kMiddle ? excess / 2 : excess};
}

/// The longest text that shows whole in `box`, which lies around the cell.
int32_t RoomIn(const VRect& box, const VRect& cell, Axis axis, Anchor anchor, int32_t margin = kTextMargin) {
    const bool across = axis == Axis::kHorizontal;
    const int32_t size = across ? cell.width : cell.height;
    const int32_t before = across ? cell.left - box.left : cell.top - box.top;
    const int32_t after = (across ? box.width : box.height) - size - before;
    return anchor == Anchor::kMiddle ? size + 2 * std::min(before, after) : size + before + after - margin;
}

VText WithDigits(double number, int32_t significant) {
    char digits[32];
    const auto end =
        std::to_chars(digits, std::end(digits), number, std::chars_format::general, significant).ptr;
    std::wstring text(digits, end);
    std::ranges::replace(text, L'.', gSystem->Locale().decimal_separator);
    std::ranges::replace(text, L'e', L'E');
    return VText(text);
}

}  // namespace

PerAxis<tsTextAnchor> AnchorsOf(const tsTextPlacement& placement, ValueKind kind) {
    PerAxis<Anchor> anchors{Anchor::kStart, Anchor::kEnd};
    switch (placement.horizontal) {
        case tsHorizontalAlignment::kCenter: anchors.horizontal = Anchor::kMiddle; break;
        case tsHorizontalAlignment::kRight: anchors.horizontal = Anchor::kEnd; break;
        case tsHorizontalAlignment::kByKind:
        case tsHorizontalAlignment::kNotSet:
            if (kind != ValueKind::kBoolean && kind != ValueKind::kString) anchors.horizontal = Anchor::kEnd;
            break;
        default: break;
    }
    if (placement.vertical == tsVerticalAlignment::kTop) anchors.vertical = Anchor::kStart;
    if (placement.vertical == tsVerticalAlignment::kMiddle) anchors.vertical = Anchor::kMiddle;
    return anchors;
}

float AngleOf(tsRotation rotation) {
    switch (rotation) {
        case tsRotation::kDownwards: return -90;
        case tsRotation::kUpsideDown: return 180;
        case tsRotation::kUpwards: return 90;
        default: return 0;
    }
}

tsColorPair TextColorsFor(const tsStyleFont& font, tsSignClass sign) {
    if (sign == tsSignClass::kPositive) return font.text_color;
    return sign == tsSignClass::kZero ? font.zero_color : font.minus_color;
}

void SetPainterFromStyle(const tsStyleFont& font, const tsFontNameList& fonts, VPainter& painter, double zoom,
                         bool even_row, tsSignClass sign) {
    painter.SetFontName(NameOf(font, fonts));
    painter.SetFontSize(font.size * zoom);
    painter.SetFontStyle(GetStyleFace(font.face));
    painter.SetTextColorRGB(TextColorsFor(font, sign).ForRow(even_row));
}

int32_t GetLineHeightOf(const tsStyleFont& font, const tsFontNameList& fonts) {
    if (!gLastLineHeight.IsOf(font, fonts)) {
        const int32_t height = FindLineHeight(font, fonts);
        gLastLineHeight = {fonts.GetRevision(), font.id, font.size, font.face, height};
    }
    return gLastLineHeight.height;
}

int32_t ToScreenPixels(int32_t length) {
    return TruncateToPixel(std::ceil(length * VComputingPainter::GetScreenScale()));
}

// A column has been rounded to whole pixels, and its interior is one less.
int32_t ToRulerPixels(int32_t length) {
    return TruncateToPixel(std::round((length + 1) / VComputingPainter::GetScreenScale())) - 1;
}

tsTextRoom::tsTextRoom(const VRect& part, double factor)
    : tsTextRoom(part,
                 {TruncateToPixel(std::round(part.width / factor)),
                  TruncateToPixel(std::round(part.height / factor))},
                 factor) {}

tsTextRoom::tsTextRoom(const VRect& cell, VExtent unzoomed_size, double factor)
    : rect(cell),
      unzoomed{ToRulerPixels(unzoomed_size.width), ToRulerPixels(unzoomed_size.height)},
      zoom(factor) {}

tsTextOverflow MeasureOverflow(const tsTextPlacement& placement, const VStringView& text, ValueKind kind,
                               VExtent cell, VPainter& ruler) {
    const Axis writing = placement.IsQuarterTurn() ? Axis::kVertical : Axis::kHorizontal;
    return OverflowOf(writing, AnchorsOf(placement, kind)[writing],
                      writing == Axis::kHorizontal ? cell.width : cell.height, ruler.GetTextSize(text).width);
}

VRect tsTextOverflow::PlaceIn(const VRect& interior, double scale) const {
    const int32_t beyond = TruncateToPixel(std::ceil(excess * scale));
    const int32_t start = StartOf(interior, axis) - (before ? beyond : -kTextMargin);
    const int32_t end = EndOf(interior, axis) + (after ? beyond : -kTextMargin);
    return WithSpan(interior, axis, start, end - start);
}

VText WithoutEndlessMiddle(VText text, VExtent cell) {
    // Where the last lines break depends on all before them, so a small cell has more than it can show, too.
    constexpr size_t kLeast = 4096;
    constexpr int64_t kSmallestLetter = 8;
    const size_t most = std::max<size_t>(kLeast, int64_t{cell.width} * cell.height / kSmallestLetter);
    return text.View().size() > most ? VText(EndsOf(text, most)) : text;
}

void DrawStyledText(const tsTextPlacement& placement, bool wrap, const VStringView& text, ValueKind kind,
                    const tsTextRoom& room, VPainter& painter, const tsOverflowWidener& widen,
                    const tsTextShortener& shorten) {
    const tsRotation rotation = placement.rotation;
    const PerAxis<Anchor> anchors = AnchorsOf(placement, kind);
    const Axis writing = placement.IsQuarterTurn() ? Axis::kVertical : Axis::kHorizontal;
    painter.SetTextAngle(AngleOf(rotation));

    // What shows
    const double scale = room.zoom * VComputingPainter::GetScreenScale();
    const bool zoomed = scale != 1.0;
    const VRect& cell = room.rect;
    const VRect unzoomed_cell = zoomed ? VRect({}, room.unzoomed) : cell;
    // Others may use the ruler meanwhile.
    const auto ruler = [&]() -> VPainter& { return VComputingPainter::StandardRulerFor(painter, room.zoom); };
    const bool wraps = wrap && writing == Axis::kHorizontal;
    const int32_t length = wraps ? unzoomed_cell.width : ruler().GetTextSize(text).width;
    const tsTextOverflow overflow =
        OverflowOf(writing, anchors[writing], SizeOf(unzoomed_cell, writing), length);
    const bool overflows = !wraps && overflow.excess > 0;
    const bool spreads = overflows && widen;
    const VRect unzoomed_box = spreads ? widen(unzoomed_cell, overflow, Zoom::kUnzoomed) : unzoomed_cell;
    // Wrapping breaks a text at its spaces only.
    if (shorten && (overflows || (wrap && text.View().find(L' ') == std::wstring_view::npos))) {
        const int32_t most = RoomIn(unzoomed_box, unzoomed_cell, writing, anchors[writing]);
        if ((wraps ? ruler().GetTextSize(text).width : length) > most)
            return DrawStyledText(placement, wrap, shorten(most, ruler()), kind, room, painter, widen);
    }

    // Where it shows
    VRect box = !zoomed ? unzoomed_box : spreads ? widen(cell, overflow, Zoom::kZoomed) : cell;
    const bool is_one_line = !wraps && text.View().find_first_of(kLineEnds) == std::wstring_view::npos;
    // In a low row, a short text must not cover the row above either.
    const int32_t room_across = Across(writing) == Axis::kRows ? cell.height : cell.width;
    const bool is_low = is_one_line && painter.GetFontAscent() + painter.GetFontDescent() > room_across;
    std::optional<StClip> clip;
    if (overflows || is_low) clip.emplace(painter, box);

    if (is_one_line) {
        const int32_t margin = std::min(kTextMargin, TruncateToPixel(kTextMargin * scale));
        const int32_t shown = RoomIn(box, cell, writing, anchors[writing], margin);
        const int32_t most = overflows ? std::max(shown, TruncateToPixel(length * scale)) : shown;
        const int32_t natural =
            !zoomed && painter.MeasuresLikeScreen() ? length : painter.GetTextSize(text).width;
        const int32_t drawn = std::min(natural, most);
        const bool reversed = rotation == tsRotation::kUpsideDown || rotation == tsRotation::kUpwards;
        const PerAxis<int32_t> size{cell.width, cell.height};
        const auto start = PerAxis<int32_t>::Along(
            writing, WritingStart(anchors[writing], size[writing], drawn, reversed, margin),
            Baseline(anchors[Across(writing)], size[Across(writing)], rotation, painter));
        painter.MoveTo(AddPixels(cell.left, start.horizontal), AddPixels(cell.top, start.vertical));
        natural > most ? painter.DrawStringWithin(text, most) : painter.DrawString(text);
        return;
    }

    if (overflows && anchors.horizontal == Anchor::kMiddle) box = cell.InsetBy(-kCenteredSpill, 0);
    const std::optional<int32_t> wrap_width = wraps ? std::optional(unzoomed_cell.width) : std::nullopt;
    TextBlock block = ruler().BreakText(text, wrap_width);
    if (writing == Axis::kHorizontal && anchors.vertical != Anchor::kEnd) {
        // No line shows its upper half at the cell's lower edge. Those that are left out keep their place.
        const int64_t line_height = std::max(block.line_height, 1);
        const int64_t excess = std::ssize(block.lines) * line_height - unzoomed_cell.height;
        const int64_t above = anchors.vertical == Anchor::kMiddle ? std::max<int64_t>(excess, 0) / 2 : 0;
        const int64_t whole = std::max<int64_t>((unzoomed_cell.height + above) / line_height, 1);
        for (int64_t line = whole; line < std::ssize(block.lines); ++line) block.lines[line].text.clear();
    }
    painter.DrawTextBlock(block, static_cast<HorizontalAlign>(anchors.horizontal),
                          static_cast<VerticalAlign>(anchors.vertical), box.MovedBy({1, 0}), scale);
}

bool ShowsFigure(ValueKind kind, const tsStyleFormats& formats) {
    return formats.forced_text != tsFlag::kOn && kind != ValueKind::kString && kind != ValueKind::kBoolean;
}

VText ShortenFigure(const VValue& value, const tsStyleFormats& formats, int32_t room, int32_t cell_room,
                    VPainter& painter) {
    constexpr int32_t kMostDigits = 14;
    const bool is_plain_real = value.GetKind() == ValueKind::kReal && ShowsPlainNumbers(formats);
    const double number = is_plain_real ? value.GetReal() : 0;
    if (is_plain_real && std::isfinite(number)) {
        for (int32_t digits = kMostDigits; digits >= 1; --digits) {
            if (VText text = WithDigits(number, digits); painter.GetTextSize(text).width <= room) return text;
        }
    }
    const int32_t mark_width = std::max(painter.GetTextSize(L"#").width, 1);
    return VText(std::wstring(std::max((cell_room - kTextMargin) / mark_width, 1), L'#'));
}
