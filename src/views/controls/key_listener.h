#pragma once

#include "views/controls/control.h"

namespace oldpack {

/// A label that is grayed while Caps Lock, or Num Lock, is off.
class VKeyListener : public VControl {
public:
    /// A resource names the key in place of a command. With any other number nothing shows.
    static constexpr int32_t kCapsLock = -900;
    static constexpr int32_t kNumLock = -899;

    explicit VKeyListener(VView* parent) : VControl(parent) {}
    /// From an 'XKLI' resource.
    VKeyListener(VView* parent, const VControlSource& source);

    VFrame* Clone(VView* parent) const override { return CloneAs<VKeyListener>(parent); }
    void CopyFrom(const VFrame& model) override;
    void Draw(VPainter& painter) override;
    void DispatchIdle(bool after_user_event) override;

private:
    [[nodiscard]] bool IsKeyOn() const;

    int32_t key_ = 0;
    bool shown_on_ = false;
};

}  // namespace oldpack
