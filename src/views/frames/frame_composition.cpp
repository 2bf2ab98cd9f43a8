// A frame's dealings with the input method of its window.

#include "graphics/geometry/units.h"
#include "views/frames/frame.h"
#include "views/input/input_context.h"

namespace oldpack {
namespace {

// The device context is borrowed from the window and has to be released against that same window
// once the resolution is read.
int VerticalResolutionOf(HWND window) {
    const HDC dc = ::GetDC(window);
    const int dots_per_inch = ::GetDeviceCaps(dc, LOGPIXELSY);
    ::ReleaseDC(window, dc);
    return dots_per_inch;
}

}  // namespace

void VFrame::SetCompositionFont(const VStringView& face, int32_t points, bool bold, bool italic,
                                const VPoint& caret) {
    const HWND window = GetNativeWindow();
    const InputContext context(window);
    if (!context.Get()) return;

    LOGFONTW font = {};
    // A negative height asks GDI for the character height without internal leading. At 72 points
    // to the inch, 12 points on a 96 dpi display give -16.
    font.lfHeight = -::MulDiv(points, VerticalResolutionOf(window), kPointsPerInch);
    font.lfWeight = bold ? FW_BOLD : FW_NORMAL;
    font.lfItalic = italic;
    font.lfCharSet = DEFAULT_CHARSET;
    // The copy stops one short of the array and adds no terminator; the zeroed structure supplies
    // it.
    face.View().copy(font.lfFaceName, LF_FACESIZE - 1);
    ::ImmSetCompositionFontW(context.Get(), &font);

    // The caret is kept unscrolled, so the window can be placed again from the same values after
    // the content has moved.
    composition_x_ = caret.x;
    composition_y_ = caret.y;
    PlaceCompositionWindow();
}

void VFrame::PlaceCompositionWindow() const {
    if (composition_x_ == kNoComposition || composition_y_ == kNoComposition) return;
    const InputContext context(GetNativeWindow());
    if (!context.IsOpen()) return;

    VPoint caret{composition_x_, composition_y_};
    // From content to window coordinates: a caret at x 120, scrolled by 50 in a frame whose window
    // origin is 10, lands at 120 - 50 + 10 - 1 = 79.
    if (HasScrolledContent()) caret = caret - GetScrollOrigin();
    const VPoint place = GetWindowOrigin() + caret - VPoint{1, 0};
    COMPOSITIONFORM form = {CFS_POINT, {place.x, place.y}, {}};
    ::ImmSetCompositionWindow(context.Get(), &form);
}

// Completing turns the pending text into the result instead of discarding it. LoseFocus relies on
// this before it gives the focus up.
void VFrame::CompleteComposition() const {
    const InputContext context(GetNativeWindow());
    if (context.IsOpen()) ::ImmNotifyIME(context.Get(), NI_COMPOSITIONSTR, CPS_COMPLETE, 0);
}

}  // namespace oldpack
