// The painter's font and its metrics.
#include <utility>

#include "graphics/gdi/font_buffer.h"
#include "graphics/geometry/units.h"
#include "graphics/looks/look_handler.h"
#include "graphics/painter/painter.h"

namespace oldpack {
namespace {

constexpr size_t kLongestFontName = 80;
constexpr float kEscapementPerDegree = 10;
constexpr FontStyle kDrawnStyles = kFontBold | kFontItalic | kFontUnderline;

FontDescription Describe(const FontState& font, double scale) {
    const double height = font.unit == FontUnit::kPixels
                              ? font.size
                              : 0.5 + font.size * font.device.dpi_y / kPointsPerInch * scale;
    return {.height = TruncateToPixel(height),
            .escapement = TruncateToPixel(kEscapementPerDegree * font.angle),
            .style = static_cast<FontStyle>(font.style & kDrawnStyles),
            .device = font.device,
            .name = font.name};
}

/// The external leading counts as ascent, and the leading makes up the font's height again.
FontMetrics ToPainterMetrics(const TEXTMETRICW& device, double device_factor, double scale) {
    const auto unscaled = [&](int32_t length) { return TruncateToPixel(length / device_factor); };
    return {
        .ascent = TruncateToPixel(unscaled(device.tmAscent + device.tmExternalLeading) / scale),
        .descent = TruncateToPixel(unscaled(device.tmDescent) / scale),
        .leading = unscaled(device.tmHeight - device.tmAscent - device.tmExternalLeading - device.tmDescent)};
}

}  // namespace

void VPainter::SetFontName(const VStringView& name) {
    const std::wstring_view kept = name.View().substr(0, kLongestFontName);
    if (font_.name == kept) return;
    font_.name = kept;
    InvalidateFont();
}

void VPainter::SetFontSize(double size, FontUnit unit) {
    if (font_.size == size && font_.unit == unit) return;
    font_.size = size;
    font_.unit = unit;
    InvalidateFont();
}

void VPainter::SetFontStyle(FontStyle style) {
    if (std::exchange(font_.style, style) != style) InvalidateFont();
}

void VPainter::SetFontStyleBit(FontStyle bit, bool on) {
    SetFontStyle(on ? font_.style | bit : font_.style & ~bit);
}

void VPainter::SetTextAngle(float degrees) {
    font_.angle = degrees;
    InvalidateFont();
}

void VPainter::SetLookFont(LookFont kind) {
    std::optional<LookFontInfo> font = look_->GetFont(dc_, kind);
    if (!font) font = {.name = L"MS Sans Serif", .size = 8};
    SetFontName(font->name);
    SetFontSize(font->size);
    SetFontStyle((font->bold ? kFontBold : kFontPlain) | (font->italic ? kFontItalic : kFontPlain));
}

void VPainter::InvalidateFont() {
    font_.stale = true;
    font_.metrics.reset();
}

VFontBuffer& VPainter::SelectFont(double scale) {
    if (!font_.stale) return *font_.buffer;
    std::shared_ptr<VFontBuffer> buffer = VFontBuffer::Get(Describe(font_, scale));
    if (buffer != font_.buffer) {
        const HGDIOBJ replaced = ::SelectObject(dc_, buffer->GetHandle());
        if (!font_.replaced) font_.replaced = replaced;
        font_.buffer = std::move(buffer);
    }
    font_.stale = false;
    return *font_.buffer;
}

void VPainter::DeselectFont() {
    if (font_.replaced) ::SelectObject(dc_, std::exchange(font_.replaced, nullptr));
    font_.buffer = nullptr;
    InvalidateFont();
}

void VPainter::UpdateFont(double scale) {
    VFontBuffer& buffer = SelectFont(scale);
    if (!font_.metrics)
        font_.metrics = ToPainterMetrics(buffer.GetMetrics(dc_), transform_.Factors().y, scale);
}

const FontMetrics& VPainter::Metrics() {
    UpdateFont();
    return *font_.metrics;
}

bool VPainter::IsSymbolFont() {
    return SelectFont().IsSymbolFont();
}

}  // namespace oldpack
