#pragma once

#include "graphics/looks/mac_look.h"

namespace oldpack {

/// The Mac look for paper: without pictures, with flat scroll bars and headers, and with greys for roles.
class VPrintLookHandler : public VMacLookHandler {
public:
    bool DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect, const VString* text,
                  const LookExtra& extra) override;
    /// Black for an index without a colour.
    ColorRef GetColor(LookColor index) const override;
};

}  // namespace oldpack
