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
#include "values/rounding.h"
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

/// The longest text that shows whole in a cell side of length `size` and the room beside it.
int32_t LongestIn(int32_t size, const tsRoomBeside& beside, Anchor anchor, int32_t margin) {
    if (anchor == Anchor::kMiddle) return size + 2 * std::min(beside.before, beside.after);
    return size + beside.before + beside.after - margin;
}

bool IsText(ValueKind kind) {
    return kind == ValueKind::kBoolean || kind == ValueKind::kString;
}

/// The text less a middle that no cell of that unzoomed size shows. A formula can make one of a million
/// letters, over which the system would take minutes.
VText WithoutEndlessMiddle(VText text, VExtent cell) {
    // Where the last lines break depends on all before them, so a small cell has more than it can show, too.
    constexpr size_t kLeast = 4096;
    constexpr int64_t kSmallestLetter = 8;
    const size_t most = std::max<size_t>(kLeast, int64_t{cell.width} * cell.height / kSmallestLetter);
    if (text.View().size() > most) text = VText(EndsOf(text, most));
    return text;
}

/// Halves go away from zero, as wherever a number is rounded for somebody.
double RoundToDigits(double number, int32_t significant) {
    if (number == 0) return number;
    const auto first_digit = static_cast<int32_t>(std::floor(std::log10(std::abs(number))));
    const double rounded = RoundToDecimals(number, significant - 1 - first_digit);
    return std::isfinite(rounded) ? rounded : number;
}

VText WithDigits(double number, int32_t significant) {
    number = RoundToDigits(number, significant);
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
            if (!IsText(kind)) anchors.horizontal = Anchor::kEnd;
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

bool ShowsFigure(ValueKind kind, const tsStyleFormats& formats) {
    return formats.forced_text != tsFlag::kOn && !IsText(kind);
}

tsTextLayout::tsTextLayout(const tsTextPlacement& placement, bool wrap, VText text, ValueKind kind,
                           const tsTextRoom& room, VPainter& painter)
    : text_(WithoutEndlessMiddle(std::move(text), room.unzoomed)),
      wraps_(wrap && !placement.IsQuarterTurn()),
      rotation_(placement.rotation),
      anchors_(AnchorsOf(placement, kind)),
      room_(room),
      painter_(painter) {
    overflow_.axis = placement.IsQuarterTurn() ? Axis::kVertical : Axis::kHorizontal;
    // Nobody asks how long a text would be that wraps.
    if (!wraps_ || !IsText(kind)) Measure();
}

void tsTextLayout::Measure() {
    const Axis writing = overflow_.axis;
    const Anchor anchor = anchors_[writing];
    length_ = VComputingPainter::StandardRulerFor(painter_, room_.zoom).GetTextSize(text_).width;
    const int32_t excess = length_ + kTextMargin - Along(room_.unzoomed, writing);
    overflow_ = {writing, anchor != Anchor::kStart, anchor != Anchor::kEnd,
                 anchor == Anchor::kMiddle ? excess / 2 : excess};
}

VRect tsTextLayout::GetFigureBox() const {
    const int32_t beyond = ToScreenPixels(overflow_.excess);
    return BoxWith({overflow_.before ? beyond : -kTextMargin, overflow_.after ? beyond : -kTextMargin});
}

VRect tsTextLayout::BoxWith(const tsRoomBeside& beside) const {
    const Axis writing = overflow_.axis;
    return WithSpan(room_.rect, writing, StartOf(room_.rect, writing) - beside.before,
                    beside.before + SizeOf(room_.rect, writing) + beside.after);
}

void tsTextLayout::ShortenFigure(const VValue& value, const tsStyleFormats& formats,
                                 const tsRoomBeside& beside) {
    constexpr int32_t kMostDigits = 14;
    // Wrapping breaks a text at its spaces only.
    if (wraps_ && text_.View().find(L' ') != std::wstring_view::npos) return;
    const Axis writing = overflow_.axis;
    const int32_t most = LongestIn(Along(room_.unzoomed, writing), beside, anchors_[writing], kTextMargin);
    if (length_ <= most) return;
    const bool is_plain_real = value.GetKind() == ValueKind::kReal && ShowsPlainNumbers(formats);
    const double number = is_plain_real ? value.GetReal() : 0;
    if (is_plain_real && std::isfinite(number)) {
        for (int32_t digits = kMostDigits; digits >= 1; --digits) {
            text_ = WithDigits(number, digits);
            Measure();
            if (length_ <= most) return;
        }
    }
    HideFigure();
}

void tsTextLayout::HideFigure() {
    text_ = L"#";
    Measure();
    const int32_t count = (Along(room_.unzoomed, overflow_.axis) - kTextMargin) / std::max(length_, 1);
    text_ = VText(std::wstring(std::max(count, 1), L'#'));
    Measure();
}

void tsTextLayout::Draw(const tsRoomBeside& beside) const {
    const float angle = AngleOf(rotation_);
    painter_.SetTextAngle(angle);
    const VRect box = BoxWith(beside);
    const bool is_one_line = !wraps_ && text_.View().find_first_of(kLineEnds) == std::wstring_view::npos;
    // In a low row, a short text must not cover the row above either.
    const bool is_low = is_one_line && painter_.GetFontAscent() + painter_.GetFontDescent() >
                                           SizeOf(room_.rect, Across(overflow_.axis));
    std::optional<StClip> clip;
    if (Overflows() || is_low) clip.emplace(painter_, box);
    is_one_line ? DrawLine(beside) : DrawLines(box);
    if (angle != 0) painter_.SetTextAngle(0);
}

void tsTextLayout::DrawLine(const tsRoomBeside& beside) const {
    const double scale = room_.zoom * VComputingPainter::GetScreenScale();
    const Axis writing = overflow_.axis;
    const PerAxis<int32_t> size{room_.rect.width, room_.rect.height};
    const int32_t margin = std::min(kTextMargin, TruncateToPixel(kTextMargin * scale));
    const int32_t shown = LongestIn(size[writing], beside, anchors_[writing], margin);
    const int32_t most = Overflows() ? std::max(shown, TruncateToPixel(length_ * scale)) : shown;
    // A turned text may have another length than it has upright.
    const bool is_measured = scale == 1.0 && AngleOf(rotation_) == 0 && painter_.MeasuresLikeScreen();
    const int32_t natural = is_measured ? length_ : painter_.GetTextSize(text_).width;
    const bool reversed = rotation_ == tsRotation::kUpsideDown || rotation_ == tsRotation::kUpwards;
    const auto start = PerAxis<int32_t>::Along(
        writing, WritingStart(anchors_[writing], size[writing], std::min(natural, most), reversed, margin),
        Baseline(anchors_[Across(writing)], size[Across(writing)], rotation_, painter_));
    painter_.MoveTo(AddPixels(room_.rect.left, start.horizontal), AddPixels(room_.rect.top, start.vertical));
    natural > most ? painter_.DrawStringWithin(text_, most) : painter_.DrawString(text_);
}

void tsTextLayout::DrawLines(const VRect& box) const {
    const VExtent cell = room_.unzoomed;
    VPainter& ruler = VComputingPainter::StandardRulerFor(painter_, room_.zoom);
    TextBlock block = ruler.BreakText(text_, wraps_ ? std::optional(cell.width) : std::nullopt);
    if (overflow_.axis == Axis::kHorizontal && anchors_.vertical != Anchor::kEnd) {
        // No line shows its upper half at the cell's lower edge, but one may lack its lowest pixel. Those
        // that are left out keep their place.
        const int64_t line_height = std::max(block.line_height, 1);
        const int64_t excess = std::ssize(block.lines) * line_height - cell.height;
        const int64_t above = anchors_.vertical == Anchor::kMiddle ? std::max<int64_t>(excess, 0) / 2 : 0;
        const int64_t whole = std::max<int64_t>((cell.height + above + 1) / line_height, 1);
        for (int64_t line = whole; line < std::ssize(block.lines); ++line) block.lines[line].text.clear();
    }
    const bool spills = Overflows() && anchors_.horizontal == Anchor::kMiddle;
    painter_.DrawTextBlock(block, static_cast<HorizontalAlign>(anchors_.horizontal),
                           static_cast<VerticalAlign>(anchors_.vertical),
                           (spills ? room_.rect.InsetBy(-kCenteredSpill, 0) : box).MovedBy({1, 0}),
                           room_.zoom * VComputingPainter::GetScreenScale());
}
