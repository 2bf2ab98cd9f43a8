// The painter's closed shapes.
#include "graphics/gdi/blending.h"
#include "graphics/gdi/palette.h"
#include "graphics/gdi/pens_and_brushes.h"
#include "graphics/looks/look_table.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/shapes/figures.h"
#include "graphics/shapes/polygon.h"
#include "graphics/shapes/region.h"

namespace oldpack {
namespace {

// Draws closed shapes and regions through GDI. The usual path maps the shape to device pixels,
// lets Tools select the pen, brush and draw mode for the verb, and makes one GDI call before the
// scope ends. Rectangles without a frame are filled directly, and plain inverting needs no tools
// at all. Some methods follow only the origin and not the zoom or scale, so they suit callers that
// already work in device sizes. Methods that borrow the painter's colours put them back before
// they return.
constexpr PatternBits kCheckerBits = {0xF0, 0xF0, 0xF0, 0xF0, 0x0F, 0x0F, 0x0F, 0x0F};
// Fewer corners enclose no area, so nothing is drawn for them.
constexpr size_t kFewestCorners = 3;

std::vector<POINT> MapCorners(const VPolygon& polygon, const PainterTransform& transform) {
    std::vector<POINT> corners;
    for (const VPoint& point : polygon.Points()) {
        const VPoint mapped = transform.MapPoint(point);
        corners.push_back({mapped.x, mapped.y});
    }
    return corners;
}

}  // namespace

/// Selects the pen and the brush of one verb for a scope.
class VPainter::Tools {
public:
    Tools(VPainter& painter, ShapeVerb verb)
        : pen_(painter.dc_, Frames(verb) ? painter.Pen() : ::GetStockObject(NULL_PEN)),
          brush_(painter.dc_, BrushFor(painter, verb)) {
        // The draw mode comes last, after the pen and brush have been fetched, and right before
        // the caller's GDI call.
        painter.SelectDrawMode(ModeFor(painter, verb));
    }

    static bool Frames(ShapeVerb verb) {
        return verb == ShapeVerb::kFrame || verb == ShapeVerb::kFrameAndPaint;
    }

private:
    static HGDIOBJ BrushFor(VPainter& painter, ShapeVerb verb) {
        // The stock null brush leaves the inside of a framed shape untouched.
        if (verb == ShapeVerb::kFrame) return ::GetStockObject(NULL_BRUSH);
        return verb == ShapeVerb::kErase ? painter.EraseBrush() : painter.FillBrush();
    }

    /// The device has one colour for patterns; a solid pen doesn't need it, and leaves it to the fill.
    static DrawMode ModeFor(const VPainter& painter, ShapeVerb verb) {
        if (verb == ShapeVerb::kErase) return DrawMode::kErase;
        const bool solid_pen = painter.ink_.pen_pattern == kSolidPatternBits;
        // With a patterned pen, framing and painting together uses the pen's colour for the
        // device; with a solid pen the same verb uses the fill colour.
        return verb == ShapeVerb::kFrame || (Frames(verb) && !solid_pen) ? DrawMode::kPen : DrawMode::kFill;
    }

    // The handles selected here belong to the painter's ink, so a setter that drops the pen or
    // brush must not run while a Tools object is alive.
    StSelectedObject pen_;
    StSelectedObject brush_;
};

void VPainter::DrawRect(const VRect& rect, ShapeVerb verb) {
    const RECT edges = transform_.MapCorners(rect);
    // Rectangle draws the frame, with the fill if asked. With a null pen it would stop a pixel
    // short at the right and bottom, so the frameless verbs go on to fill the exact edges below.
    if (Tools::Frames(verb)) {
        const Tools tools(*this, verb);
        ::Rectangle(dc_, edges.left, edges.top, edges.right, edges.bottom);
        return;
    }
    if (::IsRectEmpty(&edges)) return;
    const bool erases = verb == ShapeVerb::kErase;
    SelectDrawMode(erases ? DrawMode::kErase : DrawMode::kFill);
    // Erasing covers what was there whatever the pen mode; painting follows it.
    FillDeviceRect(VRect(edges), erases ? EraseBrush() : FillBrush(),
                   erases ? PenMode::kCopy : ink_.pen_mode);
}

void VPainter::InvertRect(const VRect& rect) {
    const RECT edges = rect.MovedBy(transform_.Origin()).ToRECT();
    ::InvertRect(dc_, &edges);
}

void VPainter::InvertFrameRect(const VRect& rect) {
    const StPenMode inverting(*this, PenMode::kInvert);
    FrameRect(rect);
}

void VPainter::DrawOval(const VOval& oval, ShapeVerb verb) {
    const RECT edges = transform_.MapCorners(oval.Bounds());
    const Tools tools(*this, verb);
    ::Ellipse(dc_, edges.left, edges.top, edges.right, edges.bottom);
}

void VPainter::DrawRoundRect(const VRoundRect& shape, ShapeVerb verb) {
    const RECT edges = transform_.MapCorners(shape.Bounds());
    const VExtent corner = transform_.MapSize(shape.Corner());
    const Tools tools(*this, verb);
    ::RoundRect(dc_, edges.left, edges.top, edges.right, edges.bottom, corner.width, corner.height);
}

void VPainter::DrawPolygon(const VPolygon& polygon, ShapeVerb verb) {
    const std::vector<POINT> corners = MapCorners(polygon, transform_);
    if (corners.size() < kFewestCorners) return;
    const Tools tools(*this, verb);
    ::Polygon(dc_, corners.data(), static_cast<int>(corners.size()));
}

void VPainter::InvertPolygon(const VPolygon& polygon) {
    const std::vector<POINT> corners = MapCorners(polygon, transform_);
    if (corners.size() < kFewestCorners) return;
    // With ALTERNATE, parts that a self-crossing polygon covers twice count as outside and are not
    // inverted.
    const VRegion inside(::CreatePolygonRgn(corners.data(), static_cast<int>(corners.size()), ALTERNATE),
                         true);
    ::InvertRgn(dc_, inside.GetHandle());
}

VRegion VPainter::AtOrigin(const VRegion& region) const {
    // Moving the bounds' corner by the origin shifts the whole region by that much; the shape
    // keeps its size.
    return region.MovedTo(region.Bounds().Position() + transform_.Origin());
}

void VPainter::FrameRegion(const VRegion& region) {
    // A region can be moved here but not enlarged, so under zoom or scale no frame is drawn.
    if (transform_.IsZoomedOrScaled()) return;
    // FrameRgn paints its border with a brush, so one is made from the pen's pattern and colour.
    // The local keeps it alive during the call.
    const SharedGdiObject brush = GetFillBrush(ink_.pen_pattern, ink_.pen_color, false);
    const int32_t width = TruncateToPixel(ink_.pen_size);
    SelectDrawMode(DrawMode::kPen);
    ::FrameRgn(dc_, AtOrigin(region).GetHandle(), static_cast<HBRUSH>(brush.get()), width, width);
}

void VPainter::PaintRegion(const VRegion& region) {
    // The corner is mapped with zoom and scale, but the region itself is not resized.
    const Tools tools(*this, ShapeVerb::kPaint);
    ::PaintRgn(dc_, region.MovedTo(transform_.MapPoint(region.Bounds().Position())).GetHandle());
}

void VPainter::EraseRegion(const VRegion& region) {
    const Tools tools(*this, ShapeVerb::kErase);
    ::PaintRgn(dc_, AtOrigin(region).GetHandle());
}

void VPainter::InvertRegion(const VRegion& region) {
    ::InvertRgn(dc_, AtOrigin(region).GetHandle());
}

void VPainter::InvertFrameRegion(const VRegion& region) {
    const StPenMode inverting(*this, PenMode::kInvert);
    FrameRegion(region);
}

void VPainter::PaintCheckerRect(const VRect& rect) {
    // Read as plain values before the look colours replace them, so that the end of the method can
    // restore exactly what was set, even a colour that belongs to no look.
    const ColorRef back_color = GetFillBackColor();
    const ColorRef fill_color = GetFillColor();
    const PatternBits pattern = GetFillPatternBits();
    SetFillBackColor(LookColor::kWhite);
    SetFillColor(LookColor::kGray2);
    SetFillPatternBits(kCheckerBits);
    PaintRect(rect);
    SetFillBackColorRGB(back_color);
    SetFillColorRGB(fill_color);
    SetFillPatternBits(pattern);
}

void VPainter::PaintTranslucentRect(const VRect& rect, uint8_t alpha, LookColor color) {
    // Blending is limited to what shows, and an area wholly outside the clip is skipped.
    const VRect area = GetDeviceClipBounds().Intersect(rect.MovedBy(transform_.Origin()));
    // The colour is taken from the system look, whichever look the painter has set.
    if (!area.IsEmpty()) BlendColor(dc_, area, LookHandlerForKind(LookKind::kSystem).GetColor(color), alpha);
}

void VPainter::FloodFill(int32_t x, int32_t y, ColorRef color) {
    const ColorRef fill_color = GetFillColor();
    SetFillColorRGB(color);
    {
        const Tools tools(*this, ShapeVerb::kPaint);
        // GetPixel adds the origin itself, so it gets the unshifted point while GDI gets the
        // shifted one. The fill spreads as long as it meets the colour found at the seed.
        const VPoint seed = transform_.Origin() + VPoint{x, y};
        ::ExtFloodFill(dc_, seed.x, seed.y, ForDisplay(GetPixel(x, y)), FLOODFILLSURFACE);
    }
    // The inner block has ended, so the brush is out of the device before this call can drop it.
    SetFillColorRGB(fill_color);
}

}  // namespace oldpack
