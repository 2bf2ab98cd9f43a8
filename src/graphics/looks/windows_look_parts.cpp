// How the Windows look draws the parts of controls.
#include "graphics/looks/windows_look.h"

namespace oldpack {

bool VWinLookHandler::DrawPart(VPainter&, LookPart, LookState, const VRect&, const VString*, const LookExtra&) {
    // TODO: draw the parts of controls; until then the painter draws its plain box for each.
    return false;
}

}  // namespace oldpack
