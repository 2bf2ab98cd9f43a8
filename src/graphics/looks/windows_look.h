#pragma once

#include "graphics/looks/look_handler.h"
#include "graphics/looks/look_icons.h"

namespace oldpack {

/// The classic Windows look. Its colours, fonts and sizes follow the user's settings.
class VWinLookHandler : public VLookHandler {
public:
    // windows_look_parts.cpp
    bool DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect, const VString* text,
                  const LookExtra& extra) override;

    // windows_look.cpp
    ColorRef GetColor(LookColor index) const override;
    std::optional<LookFontInfo> GetFont(HDC dc, LookFont kind) const override;
    int32_t GetMetric(LookMetric index) const override;

private:
    LookIcons icons_;
};

}  // namespace oldpack
