#pragma once

#include "graphics/looks/look_handler.h"
#include "graphics/looks/look_icons.h"

namespace oldpack {

class PartPainter;

/// Flat grey chrome in fixed colours, fonts and sizes. The print look and the alternative look vary it.
class VMacLookHandler : public VLookHandler {
public:
    bool DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect, const VString* text,
                  const LookExtra& extra) override;
    ColorRef GetColor(LookColor index) const override;
    std::optional<LookFontInfo> GetFont(HDC dc, LookFont kind) const override;
    int32_t GetMetric(LookMetric index) const override;

protected:
    static constexpr int32_t kCheckBoxSize = 12;

    /// A check box or radio button. Its cross runs `reach` pixels down and right from the box's corner.
    static void DrawCrossedBox(const PartPainter& draw, LookState state, const VRect& rect, int32_t reach);

    LookIcons icons_;
};

}  // namespace oldpack
