#pragma once

#include "graphics/looks/theme.h"
#include "graphics/looks/windows_look.h"

namespace oldpack {

/// Draws in the visual style of the running Windows. The parts that styles don't cover, and all parts while
/// styles are switched off, are those of the Windows look.
class VXPLookHandler : public VWinLookHandler {
public:
    bool DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect, const VString* text,
                  const LookExtra& extra) override;
    int32_t GetMetric(LookMetric index) const override;

private:
    /// The size of the theme's expander box, which is measured once.
    VExtent GetExpanderSize() const;

    mutable CXPTheme theme_;
    mutable std::optional<VExtent> expander_size_;
};

}  // namespace oldpack
