#pragma once

#include "views/frames/frame.h"

namespace oldpack {

/// A gap between the items of a bar, which sizes it.
class VSpace : public VFrame {
public:
    static constexpr OSType kKind = FourCC("XSPC");
    static constexpr int32_t kThickness = 8;

    /// A drawn space shows a separator.
    VSpace(VView* parent, bool drawn) : VFrame(parent, {0, 0, kThickness, kThickness}), drawn_(drawn) {}

    [[nodiscard]] OSType GetKind() const override { return kKind; }
    VFrame* Clone(VView* parent) const override { return CloneAs<VSpace>(parent, drawn_); }
    void Draw(VPainter& painter) override {
        if (drawn_) DrawPart(painter, LookPart::kToolSeparator);
    }

private:
    bool drawn_;
};

}  // namespace oldpack
