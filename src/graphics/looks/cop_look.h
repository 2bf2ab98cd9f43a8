#pragma once

#include "graphics/looks/mac_look.h"

namespace oldpack {

/// The alternative look, which painters take in place of the Mac look: shaded greys, with blue scroll thumbs
/// and menu selections.
class VCopLookHandler : public VMacLookHandler {
public:
    bool DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect, const VString* text,
                  const LookExtra& extra) override;
    /// Magenta for an index without a colour.
    ColorRef GetColor(LookColor index) const override;
    int32_t GetMetric(LookMetric index) const override;
};

}  // namespace oldpack
