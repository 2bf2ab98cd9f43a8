// The private state of a painter, by topic.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "graphics/color.h"
#include "graphics/font.h"
#include "graphics/gdi/font_buffer.h"
#include "graphics/gdi/gdi_objects.h"
#include "graphics/painter/painter_types.h"
#include "graphics/pattern.h"

namespace oldpack {

/// Text starts at the device's current position, on its baseline, and moves the position to its end.
inline constexpr UINT kTextAtPosition = TA_BASELINE | TA_UPDATECP;

/// What a device context held before a painter was attached to it.
struct SavedDeviceState {
    UINT text_align;
    HGDIOBJ brush;
    HGDIOBJ pen;
    HGDIOBJ font;
    COLORREF text_color;
    COLORREF back_color;
    int back_mode;
    int raster_operation;
    POINT viewport_origin;
};

/// Colours, patterns and modes, and the GDI objects for them; a null object is fetched when next needed.
struct InkState {
    double pen_size = 1.0;
    ColorRef pen_color = kUndefinedColor;
    ColorRef fill_color = kUndefinedColor;
    ColorRef back_color = kUndefinedColor;
    ColorRef text_color = kUndefinedColor;
    ColorRef copy_fore_color = kBlackRGB;
    ColorRef copy_back_color = kWhiteRGB;
    PatternBits pen_pattern = kSolidPatternBits;
    PatternBits fill_pattern = kSolidPatternBits;
    PenMode pen_mode = PenMode::kCopy;
    TextMode text_mode = TextMode::kOpaque;

    SharedGdiObject pen;
    SharedGdiObject pen_brush;
    SharedGdiObject fill_brush;
    SharedGdiObject erase_brush;
};

struct FontMetrics {
    int32_t ascent = 0;
    int32_t descent = 0;
    int32_t leading = 0;
};

struct FontState {
    static constexpr double kNoSize = -1.0;

    std::wstring name;
    double size = kNoSize;
    FontUnit unit = FontUnit::kPoints;
    FontStyle style = kFontPlain;
    float angle = 0;
    DeviceClass device;

    /// The font selected into the device; no longer the one described above while `stale`.
    std::shared_ptr<VFontBuffer> buffer;
    bool stale = true;
    std::optional<FontMetrics> metrics;
    /// What the first selection of a font pushed out of the device.
    HGDIOBJ replaced = nullptr;
};

/// The text position in device units from the origin, and the fraction that relative moves still owe.
struct TextCursor {
    double x = 0;
    double y = 0;
    float carry = 0;
};

}  // namespace oldpack
