// The painter's colours, patterns and modes, and their way into the device context.
#include <utility>

#include "graphics/gdi/palette.h"
#include "graphics/gdi/pens_and_brushes.h"
#include "graphics/painter/painter.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

// Keeps the painter's colours, patterns and modes, and brings them to the device when drawing asks
// for them. A setter stores its value and drops the GDI objects made from it; a changed colour,
// pattern or mode also voids the current draw mode. SelectDrawMode then writes the device settings
// anew, and Pen, PenBrush, FillBrush and EraseBrush fetch what was dropped. Drawing code therefore
// calls these after its last setter and just before the GDI call.
constexpr double kFlatEndsFromSize = 2.0;

bool IsWindows9x() {
    const SystemVersion version = VSystem::GetSystemVersion();
    return version == SystemVersion::kWindows3 || version == SystemVersion::kWindows95;
}

int RasterOperationOf(PenMode mode) {
    switch (mode) {
        case PenMode::kCombine:
        case PenMode::kTransparent: return R2_MASKPEN;
        // Black inverts and white leaves the pixel, as NOT (0 XOR d) is NOT d and NOT (1 XOR d) is
        // d. Drawing the same thing twice restores the device.
        case PenMode::kInvert: return R2_NOTXORPEN;
        default: return R2_COPYPEN;
    }
}

// The PatBlt counterparts of R2_MASKPEN and R2_NOTXORPEN, for which the Windows headers have no
// names.
constexpr DWORD kPatternAndDestination = 0x00A000C9;
constexpr DWORD kPatternEqualsDestination = 0x00A50065;

/// What `PatBlt` needs to do what a pen does in that mode.
DWORD PatternOperationOf(PenMode mode) {
    if (mode == PenMode::kInvert) return kPatternEqualsDestination;
    return mode == PenMode::kCopy ? PATCOPY : kPatternAndDestination;
}

}  // namespace

void VPainter::ResetDrawingState() {
    if (!dc_) return;
    SetFillBackColor(LookColor::kWhite);
    SetFillColor(LookColor::kBlack);
    SetPenColor(LookColor::kBlack);
    SetTextColor(LookColor::kBlack);
    SetFillPattern(Pattern::kSolid);
    SetPenPattern(Pattern::kSolid);
    SetPenSize(1.0);
    SetPenMode(PenMode::kCopy);
    SetLookFont(LookFont::kField);
    SetTextMode(TextMode::kTransparent);
    // The setters leave the draw mode alone when a value is unchanged, so it is voided here to
    // make the next drawing write all settings to the device.
    draw_mode_ = DrawMode::kNone;
}

template <class T>
bool VPainter::ChangeInk(T& setting, const T& value) {
    // An equal value keeps the cached objects and the draw mode, so repeated setting costs no GDI
    // calls.
    if (setting == value) return false;
    setting = value;
    draw_mode_ = DrawMode::kNone;
    return true;
}

void VPainter::StorePenColor(ColorRef color) {
    // The colour is converted before it is compared, so two colours that ForDisplay makes equal
    // count as no change.
    if (ChangeInk(ink_.pen_color, ForDisplay(color))) ink_.pen = ink_.pen_brush = nullptr;
}

void VPainter::StoreFillColor(ColorRef color) {
    if (ChangeInk(ink_.fill_color, ForDisplay(color))) ink_.fill_brush = nullptr;
}

void VPainter::StoreBackColor(ColorRef color) {
    if (ChangeInk(ink_.back_color, ForDisplay(color))) ink_.erase_brush = nullptr;
}

void VPainter::StoreTextColor(ColorRef color) {
    ChangeInk(ink_.text_color, ForDisplay(color));
}

ColorRef VPainter::GetPenColor() const {
    return ink_.pen_color & (kPaletteRelative | kRGBMask);
}

void VPainter::SetCopyForeColorRGB(ColorRef color) {
    // CopyBits reads the copy colours at each call, so no draw mode or GDI object has to be
    // dropped.
    ink_.copy_fore_color = ForDisplay(color & kRGBMask);
}

void VPainter::SetCopyBackColorRGB(ColorRef color) {
    ink_.copy_back_color = ForDisplay(color & kRGBMask);
}

void VPainter::SetPenSize(double size) {
    // The size affects the pen alone: its brush depends on pattern and colour, and the draw mode
    // on neither size nor width.
    if (std::exchange(ink_.pen_size, size) != size) ink_.pen = nullptr;
}

void VPainter::SetPenPattern(Pattern pattern) {
    // A pattern without bits falls back to the current ones, which makes the call do nothing.
    SetPenPatternBits(GetPatternBits(pattern).value_or(ink_.pen_pattern));
}

void VPainter::SetPenPatternBits(const PatternBits& bits) {
    if (ChangeInk(ink_.pen_pattern, bits)) ink_.pen = ink_.pen_brush = nullptr;
}

void VPainter::SetFillPattern(Pattern pattern) {
    SetFillPatternBits(GetPatternBits(pattern).value_or(ink_.fill_pattern));
}

void VPainter::SetFillPatternBits(const PatternBits& bits) {
    if (ChangeInk(ink_.fill_pattern, bits)) ink_.fill_brush = nullptr;
}

PenMode VPainter::SetPenMode(PenMode mode) {
    const PenMode previous = ink_.pen_mode;
    ChangeInk(ink_.pen_mode, mode);
    return previous;
}

TextMode VPainter::SetTextMode(TextMode mode) {
    const TextMode previous = ink_.text_mode;
    ChangeInk(ink_.text_mode, mode);
    return previous;
}

uint8_t VPainter::SetBlendAlpha(uint8_t alpha) {
    return std::exchange(blend_alpha_, alpha);
}

void VPainter::SelectDrawMode(DrawMode mode) {
    // Does nothing when the mode is already in force, so whoever changes these device settings
    // directly must set draw_mode_ to kNone.
    if (std::exchange(draw_mode_, mode) == mode) return;
    const bool is_text = mode == DrawMode::kText;
    const bool follows_pen_mode = mode == DrawMode::kPen || mode == DrawMode::kFill;
    ::SetROP2(dc_, follows_pen_mode ? RasterOperationOf(ink_.pen_mode) : R2_COPYPEN);
    ::SetBkMode(dc_, is_text && ink_.text_mode != TextMode::kOpaque ? TRANSPARENT : OPAQUE);
    // Erasing copies a solid brush, which carries its own colour. The other modes set the device's
    // text and background colours, because GDI draws monochrome pattern brushes in those two.
    if (mode == DrawMode::kErase) return;
    ::SetBkColor(dc_, ink_.back_color);
    ::SetTextColor(dc_, is_text                  ? ink_.text_color
                        : mode == DrawMode::kPen ? ink_.pen_color
                                                 : ink_.fill_color);
    if (is_text) ::SetTextAlign(dc_, kTextAtPosition);
}

// Takes device pixels. PatBlt ignores the ROP2 setting, so the mode has to be passed in.
void VPainter::FillDeviceRect(const VRect& rect, HGDIOBJ brush, PenMode mode) {
    const StSelectedObject selected(dc_, brush);
    ::PatBlt(dc_, rect.left, rect.top, rect.width, rect.height, PatternOperationOf(mode));
}

void VPainter::ForgetGdiObjects() {
    // The pen's width and the fill brush also depend on the transform, whose changes pass through
    // none of the setters above.
    ink_.pen = ink_.pen_brush = ink_.fill_brush = ink_.erase_brush = nullptr;
    font_.metrics.reset();
}

int32_t VPainter::DevicePenWidth() const {
    const ScaleFactors zoom = transform_.Zoom();
    const ScaleFactors scale = transform_.Scale();
    // Pens are equally wide in both directions, so the axes are averaged: size 2 at zoom 1 by 2
    // and scale 1 gives 2 * 1.5 = 3 pixels.
    return TruncateToPixel(ink_.pen_size * ((zoom.x + zoom.y) / 2) * ((scale.x + scale.y) / 2));
}

bool VPainter::IsPenByPixels() const {
    return ink_.pen_pattern != kSolidPatternBits && ink_.pen_pattern != kEmptyPatternBits && IsWindows9x();
}

HGDIOBJ VPainter::Pen() {
    if (!ink_.pen) {
        // Where lines are plotted pixel by pixel, this pen serves the outlines of shapes, which
        // then come out solid. Flat ends go by the size before zooming, so a pen of size 1
        // enlarged to 3 pixels doesn't get them.
        ink_.pen = GetPen({.pattern = IsPenByPixels() ? kSolidPatternBits : ink_.pen_pattern,
                           .color = ink_.pen_color,
                           .width = DevicePenWidth(),
                           .flat_ends = ink_.pen_size >= kFlatEndsFromSize});
    }
    return ink_.pen.get();
}

HGDIOBJ VPainter::PenBrush() {
    if (!ink_.pen_brush) ink_.pen_brush = GetExactBrush(ink_.pen_pattern, ink_.pen_color);
    return ink_.pen_brush.get();
}

HGDIOBJ VPainter::FillBrush() {
    if (!ink_.fill_brush)
        ink_.fill_brush = GetFillBrush(ink_.fill_pattern, ink_.fill_color, transform_.IsScaled());
    return ink_.fill_brush.get();
}

HGDIOBJ VPainter::EraseBrush() {
    if (!ink_.erase_brush) ink_.erase_brush = GetExactBrush(kSolidPatternBits, ink_.back_color);
    return ink_.erase_brush.get();
}

}  // namespace oldpack
