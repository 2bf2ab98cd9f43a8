#pragma once

#include "views/frames/frame.h"

namespace oldpack {

/// The two frames that the top of a frame tree keeps for the mouse: the one under it, and the one that has
/// captured it.
class VMouseFrames {
public:
    /// Takes the notices by which frames ask for these two and capture the mouse. False for any other.
    bool HandleMessage(VObject* sender, int32_t code, VNoticeArgument argument);
    /// For a frame that leaves the tree.
    void Forget(const VObject* frame);

    [[nodiscard]] VFrame* GetUnderMouse() const { return under_mouse_.Get(); }
    /// Tells the frame that the mouse has left. Answers whether it is now over another one, or over none.
    bool MoveTo(const VWeakRef<VFrame>& frame);

    [[nodiscard]] VFrame* GetCapturing() const { return capturing_.Get(); }
    void Release() { capturing_ = nullptr; }

private:
    VWeakRef<VFrame> under_mouse_;
    VWeakRef<VFrame> capturing_;
};

}  // namespace oldpack
