#pragma once

#include "views/frames/view.h"

namespace oldpack {

/// Ends the drawing that a frame's `BeginDraw` began, even if the frame does not outlive it: drawing a cell
/// may run a method of the host, which may delete views.
class StEndDraw {
public:
    explicit StEndDraw(VFrame& frame) : frame_(&frame), top_(&frame) {
        while (top_->GetParent()) top_ = top_->GetParent();
    }
    StEndDraw(const StEndDraw&) = delete;
    StEndDraw& operator=(const StEndDraw&) = delete;
    ~StEndDraw() { (frame_ ? frame_.Get() : top_)->EndDraw(); }

private:
    VWeakRef<VFrame> frame_;
    VFrame* top_;
};

}  // namespace oldpack
