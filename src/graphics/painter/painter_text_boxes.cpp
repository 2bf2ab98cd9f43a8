// The painter's text in boxes.
#include <algorithm>
#include <cmath>

#include "graphics/gdi/font_buffer.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/painter/text_layout.h"

namespace oldpack {
namespace {

constexpr UINT kCellTextFormat = DT_EDITCONTROL | DT_NOPREFIX;
constexpr int32_t kCellTextMargin = 1;
constexpr int32_t kUnboundedExtent = 10000;
constexpr std::wstring_view kEllipsis = L"\u2026";
constexpr std::wstring_view kThreeStops = L"...";
/// A font whose ellipsis is narrower than this has no real one.
constexpr float kNarrowestEllipsis = 5;

/// A text, its box and its font's measures, in device pixels.
struct TextBox {
    HDC dc;
    std::wstring_view text;
    HorizontalAlign horizontal;
    VerticalAlign vertical;
    VRect box;
    int32_t text_width;
    int32_t line_height;
    int32_t ascent;

    bool IsCentered() const {
        return horizontal == HorizontalAlign::kCenter || horizontal == HorizontalAlign::kDefault;
    }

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
    const bool starts_left = !box.IsCentered() && box.horizontal != HorizontalAlign::kRight;
    const int32_t left = box.LeftFor(ellipsis.empty() ? box.text_width : box.box.width);
    ::MoveToEx(box.dc, AddPixels(left, starts_left ? 1 : 0),
               AddPixels(box.TopFor(box.line_height), box.ascent), nullptr);
    if (ellipsis.empty()) return DrawTextOnward(box.dc, box.text);

    const int32_t room = box.box.width - MeasureText(box.dc, ellipsis);
    int fitting = 0;
    SIZE extent;
    if (room > 0) {
        ::GetTextExtentExPointW(box.dc, box.text.data(), static_cast<int>(box.text.size()), room, &fitting,
                                nullptr, &extent);
    }
    DrawTextOnward(box.dc, box.text.substr(0, fitting));
    DrawTextOnward(box.dc, ellipsis);
}

/// The block is placed by an estimate of its lines, and as one line in a box of at most two.
int32_t EstimateBlockHeight(const TextBox& box) {
    int64_t height = box.line_height;
    if (box.box.height > 2 * height && box.text_width > box.box.width)
        height *= box.text_width / box.box.width + 1;
    return static_cast<int32_t>(std::min<int64_t>(height, box.box.height));
}

void DrawWrapped(const TextBox& box) {
    const UINT side = box.IsCentered()                            ? TA_CENTER
                      : box.horizontal == HorizontalAlign::kRight ? TA_RIGHT
                                                                  : TA_LEFT;
    const StTextAlign align(box.dc, TA_BASELINE | side);
    const StBackMode transparent(box.dc, TRANSPARENT);

    RECT clip = box.box.ToRECT();
    clip.top = box.TopFor(EstimateBlockHeight(box));
    int32_t top = clip.top;
    const auto draw = [&](std::wstring_view line) {
        ::ExtTextOutW(box.dc, box.LeftFor(0), AddPixels(top, box.ascent), ETO_CLIPPED, &clip, line.data(),
                      static_cast<UINT>(line.size()), nullptr);
        top = AddPixels(top, box.line_height);
    };
    if (box.text_width <= box.box.width) return draw(box.text);
    for (const std::wstring_view line : BreakAtSpaces(box.dc, box.text, box.box.width)) draw(line);
}

RECT DrawFormatted(HDC dc, std::wstring_view text, RECT rect, UINT format) {
    if (NeedsShaping(dc, text)) return DrawShapedText(dc, text, rect, format);
    ::DrawTextW(dc, text.data(), static_cast<int>(text.size()), &rect, format);
    return rect;
}

VExtent MeasureFormatted(HDC dc, std::wstring_view text, int32_t width, UINT format) {
    return VRect(DrawFormatted(dc, text, {0, 0, width, kUnboundedExtent}, format | DT_CALCRECT)).Size();
}

void DrawUpright(VPainter& painter, std::wstring_view text, HorizontalAlign horizontal,
                 VerticalAlign vertical, const VRect& box, bool wrap) {
    const HDC dc = painter.GetDC();
    UINT format = kCellTextFormat | (wrap ? DT_WORDBREAK : 0);
    if (horizontal == HorizontalAlign::kCenter) format |= DT_CENTER;
    if (horizontal == HorizontalAlign::kRight) format |= DT_RIGHT;
    RECT rect = box.ToRECT();
    if (vertical == VerticalAlign::kCenter || vertical == VerticalAlign::kBottom) {
        const int32_t spare =
            SubtractPixels(box.height, MeasureFormatted(dc, text, box.width, format).height);
        rect.top = AddPixels(box.top, vertical == VerticalAlign::kCenter ? spare / 2 : spare);
    }
    // The system clips to `rect` by itself, which is enough unless that starts above the box.
    std::optional<StClip> clip;
    if (rect.top < box.top) {
        clip.emplace(painter);
        painter.SetClipRectDevice(box, ClipMode::kIntersect);
    }
    DrawFormatted(dc, text, rect, format);
}

void DrawRotated(HDC dc, std::wstring_view text, RotatedBlock block) {
    const std::vector<std::wstring_view> lines = SplitIntoLines(text);
    block.line_count = static_cast<int32_t>(lines.size());
    for (int32_t index = 0; index < block.line_count; ++index) {
        const VRect place = block.PlaceLine(index, MeasureText(dc, lines[index]));
        DrawFormatted(dc, lines[index], place.ToRECT(), kCellTextFormat | DT_NOCLIP);
    }
}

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
    if (device_box.IsEmpty()) return;

    const TextBox text_box = {.dc = dc_,
                              .text = text,
                              .horizontal = horizontal,
                              .vertical = vertical,
                              .box = device_box.MovedBy(transform_.Origin()),
                              .text_width = across(TruncateToPixel(GetStringWidth(text))),
                              .line_height = down(GetLineHeight()),
                              .ascent = down(GetFontAscent())};
    if (fit == TextFit::kWrap) {
        DrawWrapped(text_box);
    } else if (text_box.text_width < device_box.width) {
        DrawOneLine(text_box, {});
    } else {
        DrawOneLine(text_box, GetCharWidth(kEllipsis[0]) >= kNarrowestEllipsis ? kEllipsis : kThreeStops);
    }
}

void VPainter::DrawTextInRect(const VStringView& text, HorizontalAlign horizontal, VerticalAlign vertical,
                              const VRect& box, bool wrap) {
    if (text.View().find(L'\t') != std::wstring_view::npos)
        return DrawTextInRect(WithSpacesForTabs(text), horizontal, vertical, box, wrap);
    const ScaleFactors factors = transform_.Factors();
    const VRect inner = box.InsetBy(kCellTextMargin, 0);
    if (text.IsEmpty() || inner.IsEmpty()) return;
    const VRect device_box = VRect(ScaleUp(inner.left, factors.x), ScaleUp(inner.top, factors.y),
                                   ScaleUp(inner.width, factors.x), ScaleUp(inner.height, factors.y))
                                 .MovedBy(transform_.Origin());
    SelectTextState();
    const StTextAlign align(dc_, TA_LEFT | TA_TOP);

    const bool rotated = font_.angle != 0;
    if (rotated && !wrap) {
        const StClip clip(*this);
        SetClipRectDevice(device_box, ClipMode::kIntersect);
        const TEXTMETRICW& metrics = font_.buffer->GetMetrics(dc_);
        DrawRotated(dc_, text,
                    {device_box, font_.angle, horizontal, vertical, 0, metrics.tmHeight, metrics.tmDescent});
        return;
    }
    const std::shared_ptr<VFontBuffer> upright = rotated ? font_.buffer->Upright() : nullptr;
    const StSelectedObject font(dc_, upright ? upright->GetHandle() : nullptr);
    DrawUpright(*this, text, horizontal, vertical, device_box, wrap);
}

VExtent VPainter::GetTextSize(const VStringView& text, std::optional<int32_t> wrap_width) {
    if (text.IsEmpty()) return {wrap_width.value_or(0), 0};
    if (text.View().find(L'\t') != std::wstring_view::npos)
        return GetTextSize(WithSpacesForTabs(text), wrap_width);
    SelectFont();
    const StTextAlign align(dc_, TA_LEFT | TA_TOP);
    const ScaleFactors scale = transform_.Scale();
    const int32_t room =
        wrap_width ? ScaleUp(SubtractPixels(*wrap_width, 2 * kCellTextMargin), scale.x) : kUnboundedExtent;
    const VExtent size = MeasureFormatted(dc_, text, room, kCellTextFormat | (wrap_width ? DT_WORDBREAK : 0));
    return {wrap_width.value_or(TruncateToPixel(std::ceil(size.width / scale.x))),
            TruncateToPixel(std::ceil(size.height / scale.y))};
}

}  // namespace oldpack
