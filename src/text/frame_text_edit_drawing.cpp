#include "abi/mac_layer/ports.h"
#include "graphics/painter/painter.h"
#include "text/engine/native_text_edit.h"
#include "text/engine/text_device.h"
#include "text/frame_text_edit.h"

namespace oldpack {
namespace {

constexpr int32_t kHundredthsPerMillimetre = 100;

HDC CurrentPortDC() {
    return mac::GetPortDC(mac::GetPort());
}

bool IsPrinter(HDC dc) {
    return ::GetDeviceCaps(dc, TECHNOLOGY) == DT_RASPRINTER;
}

/// Multiplies the horizontal and the vertical values of a rectangle by a ratio each.
VRect Scaled(const VRect& rect, VExtent numerators, VExtent denominators) {
    const auto x = [&](int32_t value) { return ::MulDiv(value, numerators.width, denominators.width); };
    const auto y = [&](int32_t value) { return ::MulDiv(value, numerators.height, denominators.height); };
    return VRect(RECT{x(rect.left), y(rect.top), x(rect.Right()), y(rect.Bottom())});
}

/// Has an engine lay its text out, for a scope, in a metafile for a device on which a pixel of the screen
/// becomes a point.
class MetafileLayout {
public:
    MetafileLayout(NativeTextEdit& engine, HDC device, const VRect& points)
        : engine_(engine),
          zoom_(engine.GetZoom()),
          plain_(device),
          resolution_{::GetDeviceCaps(device, LOGPIXELSX), ::GetDeviceCaps(device, LOGPIXELSY)},
          pixels_(Scaled(points, resolution_, {kPointsPerInch, kPointsPerInch})) {
        const auto capability = [device](int index) { return ::GetDeviceCaps(device, index); };
        const VExtent size = {capability(HORZSIZE) * kHundredthsPerMillimetre,
                              capability(VERTSIZE) * kHundredthsPerMillimetre};
        const RECT frame = Scaled(pixels_, size, {capability(HORZRES), capability(VERTRES)}).ToRECT();
        dc_ = ::CreateEnhMetaFileW(device, nullptr, &frame, L"VFrameTextEdit\0\0");
        engine_.SetZoom(
            {::MulDiv(GetScreenResolution(), zoom_.numerator, zoom_.denominator), kPointsPerInch});
    }
    MetafileLayout(const MetafileLayout&) = delete;
    MetafileLayout& operator=(const MetafileLayout&) = delete;
    ~MetafileLayout() {
        if (dc_) ::DeleteEnhMetaFile(::CloseEnhMetaFile(dc_));
        engine_.SetZoom(zoom_);
    }

    /// Null when the metafile could not be made.
    [[nodiscard]] HDC GetDC() const { return dc_; }
    [[nodiscard]] VExtent Resolution() const { return resolution_; }
    [[nodiscard]] const VRect& Pixels() const { return pixels_; }

    /// Ends the recording.
    void PlayOn(HDC device) {
        const HENHMETAFILE metafile = ::CloseEnhMetaFile(std::exchange(dc_, nullptr));
        const RECT place = pixels_.ToRECT();
        ::PlayEnhMetaFile(device, metafile, &place);
        ::DeleteEnhMetaFile(metafile);
    }

private:
    NativeTextEdit& engine_;
    NativeTextEdit::Zoom zoom_;
    StPlainDevice plain_;
    VExtent resolution_;
    VRect pixels_;
    HDC dc_ = nullptr;
};

}  // namespace

void VFrameTextEdit::Draw(VPainter& painter) {
    const VPoint position = painter.RectToDevice(GetLocalBounds()).Position();
    engine_->DrawWindow(painter.GetDC(), position);
}

void VFrameTextEdit::DrawInto(VPainter* painter, const VRect& rect, bool print) {
    const HDC dc = painter ? painter->GetDC() : CurrentPortDC();
    if (!painter && (print || IsPrinter(dc))) return DrawThroughMetafile(dc, rect);

    const VRect place = painter ? painter->RectToDevice(rect) : rect;
    const int saved = ::SaveDC(dc);
    if (print) {
        engine_->DrawInto(dc, place);
    } else {
        engine_->DrawText(dc, place);
    }
    ::RestoreDC(dc, saved);
}

void VFrameTextEdit::DrawThroughMetafile(HDC dc, const VRect& rect) {
    MetafileLayout layout(*engine_, dc, rect);
    if (!layout.GetDC()) return;
    engine_->DrawInto(layout.GetDC(), layout.Pixels());
    layout.PlayOn(dc);
}

VExtent VFrameTextEdit::GetTextExtent(TextMeasuring measuring) {
    const HDC dc = CurrentPortDC();
    if (!measuring.for_device && !IsPrinter(dc))
        return engine_->GetNaturalSize(nullptr, measuring.through_metafile);
    return measuring.through_metafile ? MeasureThroughMetafile(dc) : engine_->GetPrintSize(dc);
}

VExtent VFrameTextEdit::MeasureThroughMetafile(HDC dc) {
    const MetafileLayout layout(*engine_, dc, GetBounds());
    if (!layout.GetDC()) return {};
    engine_->SetBounds({{}, layout.Pixels().Size()});
    const VExtent pixels = engine_->GetNaturalSize(layout.GetDC());
    engine_->SetBounds(GetWindowBounds());
    return Scaled({{}, pixels}, {kPointsPerInch, kPointsPerInch}, layout.Resolution()).Size();
}

}  // namespace oldpack
