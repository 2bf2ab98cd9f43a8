/*
 * Answers frames' notices about the mouse and keeps weak references to the frame under it and the
 * frame that captured it.
 */
#include "views/input/mouse_frames.h"

#include <utility>

namespace oldpack {

bool VMouseFrames::HandleMessage(VObject* sender, int32_t code, VNoticeArgument argument) {
    switch (code) {
        case notice::kGetFrameUnderMouse: argument.Answer(GetUnderMouse()); return true;
        case notice::kGetCaptureFrame: argument.Answer(GetCapturing()); return true;
        // A sender that is not a frame leaves nothing capturing.
        case notice::kCaptureMouse: capturing_ = dynamic_cast<VFrame*>(sender); return true;
        case notice::kReleaseMouse: Release(); return true;
        default: return false;
    }
}

void VMouseFrames::Forget(const VObject* frame) {
    if (capturing_ == frame) capturing_ = nullptr;
    if (under_mouse_ == frame) under_mouse_ = nullptr;
}

bool VMouseFrames::MoveTo(const VWeakRef<VFrame>& frame) {
    if (frame == under_mouse_) return false;
    // The reference is cleared before the call, so the frame is no longer reported as under the
    // mouse while it handles leaving.
    if (VFrame* left = std::exchange(under_mouse_, nullptr)) left->MouseLeave();
    under_mouse_ = frame;
    return true;
}

}  // namespace oldpack
