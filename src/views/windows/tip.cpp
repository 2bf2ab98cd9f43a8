/*
 * Hands a tip's text and the frame's window rectangle to the host, with a point only if the caller
 * gave one.
 */
#include "views/windows/tip.h"

#include "host/engine/engine.h"
#include "values/strings/text.h"
#include "views/frames/frame.h"

namespace oldpack {

std::unique_ptr<VTip> gTip;

void VTip::Show(const VStringView& text, const VFrame& frame, std::optional<VPoint> point) {
    std::optional<POINT> where;
    if (point) where = POINT{point->x, point->y};
    gEngine->ShowHelpTip(VText(text.View()), frame.GetWindowBounds().ToMacRect(), where);
}

}  // namespace oldpack
