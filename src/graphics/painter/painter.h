#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

#include "abi/win32.h"
#include "graphics/color.h"
#include "graphics/font.h"
#include "graphics/geometry/rect.h"
#include "graphics/looks/look_types.h"
#include "graphics/painter/painter_state.h"
#include "graphics/painter/painter_types.h"
#include "graphics/painter/transform.h"
#include "graphics/pattern.h"
#include "graphics/shapes/icon.h"
#include "values/strings/string_view.h"

namespace oldpack {

class VFrame;
class VLine;
class VLookHandler;
class VOval;
class VPicture;
class VPolygon;
class VRegion;
class VRoundRect;

/// Draws on one device context, which it doesn't own.
///
/// Setters only note the pen, fill, colours and font; a drawing operation selects what it needs, from
/// process-wide caches. Coordinates are in painter units: from the current origin, before zoom and device
/// scale. Drawing reports no errors. painter_guards.h has scope guards for the paired calls.
class VPainter {
public:
    /// With `manage_dc_state` the painter starts in its default state, and gives the context its own state
    /// back in the end.
    VPainter(HDC dc, bool manage_dc_state);
    VPainter(const VPainter&) = delete;
    VPainter& operator=(const VPainter&) = delete;
    virtual ~VPainter();

    // --- The device

    /// Where drawing goes now: the attached context, or an off-screen buffer's.
    HDC GetDC() const { return dc_; }
    HDC GetAttachedDC() const { return attached_dc_; }
    bool IsBuffered() const { return dc_ != attached_dc_; }
    virtual bool IsPictureRecorder() const { return false; }
    virtual bool IsPrinter() const { return false; }
    /// Whether text is as wide as in a window without zoom.
    bool MeasuresLikeScreen() const { return !IsPrinter() && !IsPictureRecorder() && !transform_.IsScaled(); }
    virtual int32_t GetOffscreenWidth() const { return 0; }
    virtual int32_t GetOffscreenHeight() const { return 0; }

    /// Leaves the previous context and starts afresh on `dc`, without origin, zoom or scale.
    void AttachDC(HDC dc);
    /// Gives the context back the state that it had when it was attached.
    void RestoreDCState(bool forget_dc);
    /// Empties the stacks and drops origin, zoom and scale. Colours, patterns and modes stay.
    virtual void ReleaseDevice();
    /// Bracket code that draws on `GetDC()` by itself. They nest; an outermost pair on a painter that
    /// hasn't saved its context's state attaches `dc` (or the current context) for its length.
    void BeginDrawing(HDC dc = nullptr);
    void EndDrawing();
    static void FlushGDI() { ::GdiFlush(); }

    // --- Off-screen buffering; only a screen painter buffers

    /// Sends the drawing of `frame` to a buffer until a flush ends it. Buffers don't nest.
    virtual void AttachFrame(const VFrame& /*frame*/) {}
    virtual void FlushOffscreen(AfterFlush /*after*/) {}
    virtual void FlushOffscreenRect(const VRect& /*rect*/, AfterFlush /*after*/) {}
    virtual void FlushOffscreenRegion(const VRegion& /*region*/, AfterFlush /*after*/) {}
    /// Discards the buffer.
    virtual void EndDraw() {}
    /// The buffer's position in its window; (0, 0) without one.
    VPoint GetBufferOffset() const { return buffer_offset_; }

    // --- Origin and zoom. An unbalanced pop changes nothing.

    void PushOrigin(int32_t dx, int32_t dy) { transform_.PushOrigin(transform_.MapStep({dx, dy})); }
    void PopOrigin() { transform_.PopOrigin(); }
    /// `PushZoom` and `PopZoom` answer whether a zoom is in force afterwards.
    bool PushZoom(double zoom_x, double zoom_y);
    bool PopZoom();
    ScaleFactors GetZoom() const { return transform_.Zoom(); }
    /// Device pixels per painter unit: a printer's resolution over the screen's.
    ScaleFactors GetScale() const { return transform_.Scale(); }
    /// In painter units from the window's corner, also while buffering.
    VPoint GetOrigin() const;
    [[nodiscard]] VRect RectToDevice(const VRect& rect) const;

    // --- Colours, patterns and modes. The mode and alpha setters answer the previous value.

    /// Black on white, solid patterns, a pen of 1 in copy mode, transparent text in the look's field font.
    void ResetDrawingState();

    void SetPenColor(LookColor index) { StorePenColor(GetLookRGB(index)); }
    void SetPenColorRGB(ColorRef color) { StorePenColor(color & kRGBMask); }
    /// Alone among the getters, it keeps the flag of a palette display.
    ColorRef GetPenColor() const;
    void SetFillColor(LookColor index) { StoreFillColor(GetLookRGB(index)); }
    void SetFillColorRGB(ColorRef color) { StoreFillColor(color & kRGBMask); }
    ColorRef GetFillColor() const { return ink_.fill_color & kRGBMask; }
    /// The colour of erasing, of the clear bits of patterns and behind opaque text.
    void SetFillBackColor(LookColor index) { StoreBackColor(GetLookRGB(index)); }
    void SetFillBackColorRGB(ColorRef color) { StoreBackColor(color & kRGBMask); }
    ColorRef GetFillBackColor() const { return ink_.back_color & kRGBMask; }
    void SetTextColor(LookColor index) { StoreTextColor(GetLookRGB(index)); }
    void SetTextColorRGB(ColorRef color) { StoreTextColor(color & kRGBMask); }
    ColorRef GetTextColor() const { return ink_.text_color & kRGBMask; }
    /// The colours that the black and the white of a one-bit painter take when its bits are copied.
    void SetCopyForeColor(LookColor index) { SetCopyForeColorRGB(GetLookRGB(index)); }
    void SetCopyForeColorRGB(ColorRef color);
    ColorRef GetCopyForeColor() const { return ink_.copy_fore_color & kRGBMask; }
    void SetCopyBackColor(LookColor index) { SetCopyBackColorRGB(GetLookRGB(index)); }
    void SetCopyBackColorRGB(ColorRef color);
    ColorRef GetCopyBackColor() const { return ink_.copy_back_color & kRGBMask; }

    /// Sizes below 1 give the device's thinnest line.
    void SetPenSize(double size);
    double GetPenSize() const { return ink_.pen_size; }
    void SetPenPattern(Pattern pattern);
    void SetPenPatternBits(const PatternBits& bits);
    const PatternBits& GetPenPatternBits() const { return ink_.pen_pattern; }
    void SetFillPattern(Pattern pattern);
    void SetFillPatternBits(const PatternBits& bits);
    const PatternBits& GetFillPatternBits() const { return ink_.fill_pattern; }
    /// Governs fills as well as lines.
    PenMode SetPenMode(PenMode mode);
    PenMode GetPenMode() const { return ink_.pen_mode; }
    TextMode SetTextMode(TextMode mode);
    TextMode GetTextMode() const { return ink_.text_mode; }
    uint8_t SetBlendAlpha(uint8_t alpha);
    uint8_t GetBlendAlpha() const { return blend_alpha_; }

    // --- The look

    /// Answers the previous kind. The default and Windows kinds become `kSystem`, the Mac and Cop kinds
    /// `kCop`; `kInherited` changes nothing.
    LookKind SetLook(LookKind kind);
    LookKind GetLook() const { return look_kind_; }
    VLookHandler& GetLookHandler() const { return *look_; }
    ColorRef GetLookRGB(LookColor index) const;
    /// Leaves colours, patterns and the font changed.
    void DrawPart(LookPart part, LookState state, const VRect& rect, const VString* text = nullptr,
                  const LookExtra& extra = {});

    // --- The font

    void SetFontName(const VStringView& name);
    const std::wstring& GetFontName() const { return font_.name; }
    void SetFontSize(double size, FontUnit unit = FontUnit::kPoints);
    double GetFontSize() const { return font_.size; }
    void SetFontStyle(FontStyle style);
    FontStyle GetFontStyle() const { return font_.style; }
    void SetFontStyleBit(FontStyle bit, bool on);
    bool HasFontStyle(FontStyle bit) const { return (font_.style & bit) != 0; }
    void SetFontPlain() { SetFontStyle(kFontPlain); }
    void SetFontBold(bool on) { SetFontStyleBit(kFontBold, on); }
    void SetFontItalic(bool on) { SetFontStyleBit(kFontItalic, on); }
    void SetFontUnderline(bool on) { SetFontStyleBit(kFontUnderline, on); }
    /// In degrees, counter-clockwise.
    void SetTextAngle(float degrees);
    float GetTextAngle() const { return font_.angle; }
    /// Name, size and style of the current look's font of that kind.
    void SetLookFont(LookFont kind);

    /// Selects the font into the device now. `scale` enlarges a size in points, but only for a font that
    /// has changed since it was last selected or that `InvalidateFont` has given up.
    void UpdateFont(double scale = 1.0);
    void InvalidateFont();

    int32_t GetFontAscent() { return Metrics().ascent; }
    int32_t GetFontDescent() { return Metrics().descent; }
    int32_t GetFontLeading() { return Metrics().leading; }
    int32_t GetFontHeight() { return GetFontAscent() + GetFontDescent(); }
    int32_t GetLineHeight() { return GetFontHeight() + GetFontLeading(); }
    bool IsSymbolFont();

    // --- Text at the text position, which lies on the baseline

    void MoveTo(double x, double y, bool clear_carry = true);
    /// Keeps the position whole, and carries fractions over to the next move.
    void Move(double dx, double dy);
    void AdvanceText(float width);
    TextPosition GetTextPosition() const;
    void PushTextPosition();
    void PopTextPosition();
    /// Leaves the text position after the text. `scale` is `UpdateFont`'s.
    void DrawString(const VStringView& text, double scale = 1.0);
    /// Sets the text closer where it is wider than `width`.
    void DrawStringWithin(const VStringView& text, int32_t width);
    float GetStringWidth(const VStringView& text, double scale = 1.0);
    /// From the font's table of widths.
    float GetCharWidth(wchar_t character);

    // --- Text in boxes

    /// For controls: one line with an ellipsis, or lines broken at spaces.
    void DrawTextBox(const VStringView& text, HorizontalAlign horizontal, VerticalAlign vertical,
                     const VRect& box, TextFit fit);
    /// For cells: lines end at carriage returns and, with `wrap`, between words. One pixel is kept free
    /// left and right. Wrapped text ignores the text angle. On every device the lines are those that the
    /// screen would have.
    void DrawTextInRect(const VStringView& text, HorizontalAlign horizontal, VerticalAlign vertical,
                        const VRect& box, bool wrap);
    /// The room that `DrawTextInRect` needs. With `wrap_width` the text is wrapped for a box of that width,
    /// which is then the width answered.
    VExtent GetTextSize(const VStringView& text, std::optional<int32_t> wrap_width = std::nullopt);
    /// The two steps of `DrawTextInRect`, which may be taken by two painters. This one's font is then
    /// `magnification` times as large; a line that would still take more room in it is set closer.
    TextBlock BreakText(const VStringView& text, std::optional<int32_t> wrap_width = std::nullopt);
    void DrawTextBlock(const TextBlock& block, HorizontalAlign horizontal, VerticalAlign vertical,
                       const VRect& box, double magnification = 1.0);

    // --- Clipping

    /// An unbalanced `RestoreClip` removes all clipping.
    void SaveClip();
    void RestoreClip();
    void SetClipRect(const VRect& rect, ClipMode mode);
    void SetClipRegionMapped(const VRegion& region, ClipMode mode);
    /// `SetClipRectDevice` and `SetClipRegion` take device coordinates.
    void SetClipRectDevice(const VRect& rect, ClipMode mode);
    void SetClipRegion(const VRegion& region, ClipMode mode);
    /// `part` and `region` are in the coordinates of the frame's content; null stands for the whole frame.
    void ClipToFrame(const VFrame& frame, const VRect* part, ClipMode mode);
    void ClipToFrameRegion(const VFrame& frame, const VRegion& region, ClipMode mode);
    /// In device coordinates; `kWholePlane` when nothing clips.
    VRegion GetClipRegion() const;
    /// A rectangle in painter units outside which nothing shows.
    VRect GetClipBounds() const;

    bool IsRectVisible(const VRect& rect) const;
    bool IsFrameRectVisible(const VFrame& frame, const VRect* part) const;
    /// Both take device coordinates.
    bool IsDeviceRectVisible(const VRect& rect) const;
    bool IsRegionVisible(const VRegion& region) const;

    // --- Lines, with the pen; both ends are part of a line

    void DrawLine(int32_t x1, int32_t y1, int32_t x2, int32_t y2);
    void DrawLine(const VLine& line);
    void DrawLineBy(int32_t x, int32_t y, int32_t dx, int32_t dy) { DrawLines({x, y}, {{dx, dy}}); }
    /// A chain of segments, each a step from the end of the one before.
    void DrawLines(VPoint start, std::initializer_list<VPoint> steps);
    void DrawBentLine(int32_t x, int32_t y, int32_t dx1, int32_t dy1, int32_t dx2, int32_t dy2) {
        DrawLines({x, y}, {{dx1, dy1}, {dx2, dy2}});
    }
    void DrawBentLineTo(int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t x3, int32_t y3);
    /// `SetPixel` and `GetPixel` ignore zoom and scale.
    ColorRef SetPixel(int32_t x, int32_t y, ColorRef color);
    ColorRef GetPixel(int32_t x, int32_t y) const;

    // --- Shapes. Frame: outline with the pen. Paint: fill. Erase: fill with the back colour.

    void FrameRect(const VRect& rect) { DrawRect(rect, ShapeVerb::kFrame); }
    void PaintRect(const VRect& rect) { DrawRect(rect, ShapeVerb::kPaint); }
    void FrameAndPaintRect(const VRect& rect) { DrawRect(rect, ShapeVerb::kFrameAndPaint); }
    void EraseRect(const VRect& rect) { DrawRect(rect, ShapeVerb::kErase); }
    /// Ignores zoom and scale.
    void InvertRect(const VRect& rect);
    void InvertFrameRect(const VRect& rect);

    void FrameOval(const VOval& oval) { DrawOval(oval, ShapeVerb::kFrame); }
    void PaintOval(const VOval& oval) { DrawOval(oval, ShapeVerb::kPaint); }
    void FrameAndPaintOval(const VOval& oval) { DrawOval(oval, ShapeVerb::kFrameAndPaint); }
    void EraseOval(const VOval& oval) { DrawOval(oval, ShapeVerb::kErase); }

    void FrameRoundRect(const VRoundRect& shape) { DrawRoundRect(shape, ShapeVerb::kFrame); }
    void PaintRoundRect(const VRoundRect& shape) { DrawRoundRect(shape, ShapeVerb::kPaint); }
    void FrameAndPaintRoundRect(const VRoundRect& shape) { DrawRoundRect(shape, ShapeVerb::kFrameAndPaint); }
    void EraseRoundRect(const VRoundRect& shape) { DrawRoundRect(shape, ShapeVerb::kErase); }

    /// Fewer than three corners draw nothing.
    void FramePolygon(const VPolygon& polygon) { DrawPolygon(polygon, ShapeVerb::kFrame); }
    void PaintPolygon(const VPolygon& polygon) { DrawPolygon(polygon, ShapeVerb::kPaint); }
    void FrameAndPaintPolygon(const VPolygon& polygon) { DrawPolygon(polygon, ShapeVerb::kFrameAndPaint); }
    void ErasePolygon(const VPolygon& polygon) { DrawPolygon(polygon, ShapeVerb::kErase); }
    void InvertPolygon(const VPolygon& polygon);

    /// Regions are never stretched: under zoom or scale they aren't framed at all, and only painting
    /// scales their position.
    void FrameRegion(const VRegion& region);
    void PaintRegion(const VRegion& region);
    void EraseRegion(const VRegion& region);
    void InvertRegion(const VRegion& region);
    void InvertFrameRegion(const VRegion& region);

    /// Light grey and white squares of 4 x 4 pixels.
    void PaintCheckerRect(const VRect& rect);
    /// Lays `alpha` parts in 255 of a look colour over what is drawn.
    void PaintTranslucentRect(const VRect& rect, uint8_t alpha, LookColor color);
    /// 16 x 16 pixels. Leaves the fill colour changed.
    void DrawGrowBox(int32_t x, int32_t y);
    /// Frees the icon of `DrawGrowBox`; for `TermGraphics`.
    static void ReleaseGrowIcon();
    /// Fills the pixels joined to (x, y) that have its colour, with `color` in the fill pattern.
    void FloodFill(int32_t x, int32_t y, ColorRef color);

    // --- Icons, pictures and bit copies

    void DrawIcon(const VIcon& icon, IconMode mode = IconMode::kNormal);
    void DrawIconGrayed(const VIcon& icon) { DrawIcon(icon, IconMode::kGrayed); }
    void DrawIconEmbossed(const VIcon& icon) { DrawIcon(icon, IconMode::kEmbossed); }
    void DrawIconWhite(const VIcon& icon) { DrawIcon(icon, IconMode::kWhite); }

    /// `scale` enlarges the picture and its frame about the frame's top-left corner.
    void DrawPicture(const VPicture& picture, double scale = 1.0);
    PictureRects GetPictureRects(const VPicture& picture, double scale) const;
    /// `value` goes to the view's preparation.
    void DrawView(IDeviceDrawable& view, const VRect& rect, int32_t value);

    /// Copy this painter's pixels, stretched when the sizes differ. Zoom and scale are ignored.
    void CopyBits(const VRect& source, VPainter& target, const VRect& destination, TransferMode mode);
    void CopyBitsToFrame(const VRect& source, const VFrame& frame, const VRect& destination,
                         TransferMode mode);

protected:
    /// Without a device, for the forms that make their own and attach it.
    VPainter();

    /// Sends drawing to a buffer that lies at `offset` in the attached context, or back to that context.
    void RedirectTo(HDC dc, VPoint offset);
    /// Hands over the clip, null when there is none, and shuts drawing out of it.
    OwnedGdiObject<HRGN> TakeClip();
    void SetDeviceScale(ScaleFactors scale);
    void ClearTextCarry() { cursor_.carry = 0; }

    PainterTransform transform_;

private:
    enum class DrawMode : uint8_t { kNone, kPen, kFill, kErase, kText };
    enum class ShapeVerb : uint8_t { kFrame, kPaint, kFrameAndPaint, kErase };
    enum class LineEnd : uint8_t { kJoint, kLast };
    class Tools;

    void SaveDCState();
    void ForgetGdiObjects();
    template <class T>
    bool ChangeInk(T& setting, const T& value);
    void StorePenColor(ColorRef color);
    void StoreFillColor(ColorRef color);
    void StoreBackColor(ColorRef color);
    void StoreTextColor(ColorRef color);
    /// Sets the raster operation, the background mode and the two colours of the device.
    void SelectDrawMode(DrawMode mode);
    void FillDeviceRect(const VRect& rect, HGDIOBJ brush, PenMode mode);
    int32_t DevicePenWidth() const;
    /// Whether a patterned pen has to be drawn pixel by pixel, as the Windows 9x family has none.
    bool IsPenByPixels() const;
    HGDIOBJ Pen();
    HGDIOBJ PenBrush();
    HGDIOBJ FillBrush();
    HGDIOBJ EraseBrush();

    VFontBuffer& SelectFont(double scale = 1.0);
    void DeselectFont();
    const FontMetrics& Metrics();
    void SelectTextState(double scale = 1.0);
    void DrawAtPosition(const VStringView& text, int32_t device_width);
    float ToPainterWidth(int32_t device_width) const;

    void Clip(const RECT& device_rect, ClipMode mode);
    VRect GetDeviceClipBounds() const;
    bool IsVisible(const RECT& device_rect) const;
    RECT FrameRectToDevice(const VFrame& frame, const VRect* part, VPoint scroll) const;

    VPoint MapLinePoint(VPoint point) const { return transform_.MapStep(point) + transform_.Origin(); }
    void DrawDeviceLine(VPoint from, VPoint to, LineEnd end);
    void DrawThinLine(VPoint from, VPoint to, LineEnd end);

    void DrawRect(const VRect& rect, ShapeVerb verb);
    void DrawOval(const VOval& oval, ShapeVerb verb);
    void DrawRoundRect(const VRoundRect& shape, ShapeVerb verb);
    void DrawPolygon(const VPolygon& polygon, ShapeVerb verb);
    VRegion AtOrigin(const VRegion& region) const;

    void DrawHostPicture(const VPicture& picture, double scale);

    HDC dc_ = nullptr;
    HDC attached_dc_ = nullptr;
    VPoint buffer_offset_;
    bool manage_dc_state_ = true;
    uint32_t draw_depth_ = 0;
    std::optional<SavedDeviceState> saved_state_;

    LookKind look_kind_ = LookKind::kInherited;
    VLookHandler* look_ = nullptr;

    InkState ink_;
    DrawMode draw_mode_ = DrawMode::kNone;
    uint8_t blend_alpha_ = UINT8_MAX;

    FontState font_;
    TextCursor cursor_;
    std::vector<TextCursor> saved_cursors_;
    /// Null stands for a device that had no clip.
    std::vector<OwnedGdiObject<HRGN>> saved_clips_;
};

}  // namespace oldpack
