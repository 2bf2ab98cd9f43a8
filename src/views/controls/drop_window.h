#pragma once

#include "views/windows/window.h"

namespace oldpack {

/// The pop-up window of a drop-down. It is never activated: the keyboard focus stays with its owner.
class VDropWindow : public VWindow {
public:
    explicit VDropWindow(VFrame* owner);

    /// Puts the window below `anchor`, a rectangle of the screen, or above it when there is no room below.
    void PlaceBeside(const VRect& anchor, VExtent size);
    /// The largest size for which there is room above or below `anchor`.
    [[nodiscard]] static VExtent GetRoomBeside(const VRect& anchor);

    void GainFocus() override { ActivateAll(true); }
    void LoseFocus(VFrame*) override { ActivateAll(false); }
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
};

}  // namespace oldpack
