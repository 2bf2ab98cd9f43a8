// The painter's device, origin and look.
#include "graphics/painter/painter.h"

#include <utility>

#include "graphics/looks/look_table.h"

namespace oldpack {
namespace {

// Several kinds share one look here. `SetLook` stores the result, so a painter that was given
// `kWindows` later reports `kSystem`.
LookKind PainterLookFor(LookKind kind) {
    switch (kind) {
        case LookKind::kDefault:
        case LookKind::kWindows:
        case LookKind::kWindows2: return LookKind::kSystem;
        case LookKind::kMac:
        case LookKind::kCop2: return LookKind::kCop;
        default: return kind;
    }
}

}  // namespace

VPainter::VPainter() {
    SetLook(LookKind::kDefault);
}

VPainter::VPainter(HDC dc, bool manage_dc_state) : VPainter() {
    manage_dc_state_ = manage_dc_state;
    AttachDC(dc);
    // Counts as an open drawing, so that a `BeginDrawing` that follows just raises the depth and
    // doesn't attach again. Without a saved state, as after a null `dc`, the depth stays as it
    // was.
    if (saved_state_) draw_depth_ = 1;
}

VPainter::~VPainter() {
    RestoreDCState(true);
}

void VPainter::AttachDC(HDC dc) {
    // The old context gets its state back before the new one replaces it, since the restoring goes
    // through `attached_dc_`.
    RestoreDCState(true);
    dc_ = attached_dc_ = dc;
    if (!dc) return;
    transform_.Reset();
    ink_ = {};
    cursor_ = {};
    // Of the font, just the name outlives the change of device. Size, style and the rest return to
    // their defaults.
    std::wstring font_name = std::move(font_.name);
    font_ = {};
    font_.name = std::move(font_name);
    font_.device = DeviceClass::Of(dc);
    if (!manage_dc_state_) return;
    SaveDCState();
    ResetDrawingState();
}

void VPainter::SaveDCState() {
    // Saving and setting up are one step here: `SetTextAlign` and `SelectObject` return the former
    // value while they install the new one. The colours and modes are merely read, and
    // `ResetDrawingState` comes after this.
    saved_state_ = {.text_align = ::SetTextAlign(dc_, kTextAtPosition),
                    .brush = ::SelectObject(dc_, ::GetStockObject(BLACK_BRUSH)),
                    .pen = ::SelectObject(dc_, ::GetStockObject(BLACK_PEN)),
                    .font = ::SelectObject(dc_, ::GetStockObject(SYSTEM_FONT)),
                    .text_color = ::GetTextColor(dc_),
                    .back_color = ::GetBkColor(dc_),
                    .back_mode = ::GetBkMode(dc_),
                    .raster_operation = ::GetROP2(dc_),
                    .viewport_origin = {}};
    ::GetViewportOrgEx(dc_, &saved_state_->viewport_origin);
}

void VPainter::RestoreDCState(bool forget_dc) {
    DeselectFont();
    draw_mode_ = DrawMode::kNone;
    // Taking the state out makes a second call harmless, such as that of the base destructor after
    // a derived one. Everything goes back to `attached_dc_`, because `RedirectTo` may have pointed
    // `dc_` elsewhere.
    if (const auto saved = std::exchange(saved_state_, std::nullopt)) {
        FlushGDI();
        ::SetTextAlign(attached_dc_, saved->text_align);
        ::SetViewportOrgEx(attached_dc_, saved->viewport_origin.x, saved->viewport_origin.y, nullptr);
        for (const HGDIOBJ object : {saved->brush, saved->pen, saved->font})
            ::SelectObject(attached_dc_, object);
        ::SetTextColor(attached_dc_, saved->text_color);
        ::SetBkColor(attached_dc_, saved->back_color);
        ::SetBkMode(attached_dc_, saved->back_mode);
        ::SetROP2(attached_dc_, saved->raster_operation);
    }
    // When the context isn't forgotten, a later `BeginDrawing` without a `dc` can attach it again.
    if (forget_dc) dc_ = attached_dc_ = nullptr;
}

void VPainter::ReleaseDevice() {
    saved_clips_.clear();
    saved_cursors_.clear();
    cursor_.carry = 0;
    transform_ = {};
    SetTextAngle(0);
    ForgetGdiObjects();
    draw_mode_ = DrawMode::kNone;
}

void VPainter::BeginDrawing(HDC dc) {
    // The depth goes up even when nothing else happens, so each call needs its `EndDrawing`. Just
    // the outermost pair attaches and restores.
    if (draw_depth_++ > 0 || IsBuffered()) return;
    // Must be set before `AttachDC`, which otherwise leaves the context's state unsaved.
    manage_dc_state_ = true;
    transform_.PushOrigin(-transform_.Origin());
    AttachDC(dc ? dc : dc_);
}

void VPainter::EndDrawing() {
    draw_mode_ = DrawMode::kNone;
    // A surplus call stops at depth 0 and doesn't count below it. Inner calls only count down, and
    // the outermost one undoes what `BeginDrawing` did.
    if (draw_depth_ == 0 || --draw_depth_ > 0 || IsBuffered()) return;
    RestoreDCState(false);
    PopOrigin();
    manage_dc_state_ = false;
}

void VPainter::RedirectTo(HDC dc, VPoint offset) {
    // The font has to leave the old context while `dc_` still names it. `attached_dc_` stays, so
    // the saved state still returns to where it came from.
    DeselectFont();
    draw_mode_ = DrawMode::kNone;
    dc_ = dc;
    buffer_offset_ = offset;
}

void VPainter::SetDeviceScale(ScaleFactors scale) {
    transform_.SetScale(scale);
    ForgetGdiObjects();
}

bool VPainter::PushZoom(double zoom_x, double zoom_y) {
    transform_.PushZoom({zoom_x, zoom_y});
    ForgetGdiObjects();
    return transform_.IsZoomed();
}

bool VPainter::PopZoom() {
    transform_.PopZoom();
    ForgetGdiObjects();
    return transform_.IsZoomed();
}

VPoint VPainter::GetOrigin() const {
    const VPoint origin = buffer_offset_ + transform_.Origin();
    const ScaleFactors factors = transform_.Factors();
    // The origin is kept in device pixels, and callers get it in their own units: 30 pixels at a
    // factor of 1.5 are 20.
    return {TruncateToPixel(origin.x / factors.x), TruncateToPixel(origin.y / factors.y)};
}

VRect VPainter::RectToDevice(const VRect& rect) const {
    const VPoint corner = transform_.MapStep(rect.Position() + GetOrigin() - buffer_offset_);
    const VExtent size = transform_.MapSize(rect.Size());
    return VRect::Signed(corner.x, corner.y, size.width, size.height);
}

LookKind VPainter::SetLook(LookKind kind) {
    const LookKind previous = look_kind_;
    // A kind below `kDefault` changes nothing, so passing one just asks for the current look.
    if (kind >= LookKind::kDefault) {
        look_kind_ = PainterLookFor(kind);
        look_ = &LookHandlerForKind(look_kind_);
    }
    return previous;
}

ColorRef VPainter::GetLookRGB(LookColor index) const {
    return look_->GetColor(index);
}

void VPainter::DrawPart(LookPart part, LookState state, const VRect& rect, const VString* text,
                        const LookExtra& extra) {
    // A look that answers false has not handled the part. It then gets a plain box, with any text
    // in black, left-aligned and wrapped.
    if (look_->DrawPart(*this, part, state, rect, text, extra)) return;
    DrawDefaultBox(*this, rect);
    if (!text) return;
    SetTextColor(LookColor::kBlack);
    DrawTextBox(*text, HorizontalAlign::kLeft, VerticalAlign::kCenter, rect, TextFit::kWrap);
}

void VPainter::DrawView(IDeviceDrawable& view, const VRect& rect, int32_t value) {
    view.PrepareToDraw(value);
    view.DrawInDevice(dc_, rect.MovedBy(transform_.Origin()), IsPrinter());
    // The view has drawn on the context directly, so the painter can't count on the mode it had
    // set before.
    draw_mode_ = DrawMode::kNone;
}

}  // namespace oldpack
