#pragma once

#include "views/frames/view.h"

namespace oldpack {

/// Walks a view's sub-frames in list order; a deep walk visits each view before its own
/// sub-frames. Every step answers the frame reached, or null at the end.
class VFrameIterator {
public:
    VFrameIterator(const VView& root, bool deep) : root_(&root), deep_(deep) {}
    virtual ~VFrameIterator() = default;

    void Reset(const VView& root, bool deep);

    VFrame* First();
    VFrame* Last();
    /// Before the first step these three start the walk, `Previous` from its end.
    VFrame* Next();
    VFrame* Previous();
    VFrame* Current();

protected:
    /// A frame that is refused is skipped, but not its sub-frames.
    [[nodiscard]] virtual bool Accept(const VFrame&) const { return true; }

private:
    using Step = VFrame* (VFrameIterator::*)(VFrame&) const;

    VFrame* SettleOn(VFrame* frame, Step step);
    [[nodiscard]] VFrame* Successor(VFrame& frame) const;
    [[nodiscard]] VFrame* Predecessor(VFrame& frame) const;
    [[nodiscard]] VFrame* LastWithin(VFrame* frame) const;
    [[nodiscard]] const VView* Enterable(const VFrame* frame) const;

    const VView* root_;
    bool deep_;
    bool started_ = false;
    VWeakRef<VFrame> current_;
};

}  // namespace oldpack
