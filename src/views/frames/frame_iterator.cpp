/*
 * Walks the frames below a root view in either direction without a stack, finding each next place
 * from the current frame's parent and siblings. Public steps pick a candidate and hand it to
 * SettleOn, which keeps moving the same way until Accept agrees, then records the place. The place
 * is held weakly, so the frames are not owned by the walk. The root view itself is not visited,
 * and it must outlive the walk.
 */
#include "views/frames/frame_iterator.h"

namespace oldpack {

void VFrameIterator::Reset(const VView& root, bool deep) {
    root_ = &root;
    deep_ = deep;
    started_ = false;
    current_ = nullptr;
}

VFrame* VFrameIterator::First() {
    return SettleOn(root_->GetSubFrames().First(), &VFrameIterator::Successor);
}

VFrame* VFrameIterator::Last() {
    return SettleOn(LastWithin(root_->GetSubFrames().Last()), &VFrameIterator::Predecessor);
}

// Once the walk has run off the end, the place is null and both Next and Previous stay null until
// First, Last or Reset is called.
VFrame* VFrameIterator::Next() {
    if (!started_) return First();
    return current_ ? SettleOn(Successor(*current_), &VFrameIterator::Successor) : nullptr;
}

VFrame* VFrameIterator::Previous() {
    if (!started_) return Last();
    return current_ ? SettleOn(Predecessor(*current_), &VFrameIterator::Predecessor) : nullptr;
}

VFrame* VFrameIterator::Current() {
    return started_ ? current_.Get() : First();
}

VFrame* VFrameIterator::SettleOn(VFrame* frame, Step step) {
    while (frame && !Accept(*frame)) frame = (this->*step)(*frame);
    started_ = true;
    current_ = frame;
    return frame;
}

// Goes down first, then to the next sibling, then climbs until an ancestor has one. With A holding
// a1 and a2, followed by B, the order is A, a1, a2, B: from a2 it climbs to A and finds B.
// Reaching the root ends the walk.
VFrame* VFrameIterator::Successor(VFrame& frame) const {
    if (const VView* view = Enterable(&frame)) return view->GetSubFrames().First();
    for (VFrame* done = &frame; done != root_ && done->GetParent(); done = done->GetParent()) {
        if (VFrame* sibling = done->GetParent()->GetSubFrames().Next(done)) return sibling;
    }
    return nullptr;
}

// The exact reverse of Successor: from B it goes to the deepest last frame within A, which is a2,
// and from a1, which has no earlier sibling, to A itself.
VFrame* VFrameIterator::Predecessor(VFrame& frame) const {
    VView* parent = frame.GetParent();
    if (!parent) return nullptr;
    if (VFrame* sibling = parent->GetSubFrames().Previous(&frame)) return LastWithin(sibling);
    return parent == root_ ? nullptr : parent;
}

VFrame* VFrameIterator::LastWithin(VFrame* frame) const {
    while (const VView* view = Enterable(frame)) frame = view->GetSubFrames().Last();
    return frame;
}

// Views without sub-frames count as not enterable, so callers can take a first or last sub-frame
// without a null check. The cast relies on IsView being true only for a VView.
const VView* VFrameIterator::Enterable(const VFrame* frame) const {
    if (!deep_ || !frame || !frame->IsView()) return nullptr;
    const auto* view = static_cast<const VView*>(frame);
    return view->GetSubFrames().IsEmpty() ? nullptr : view;
}

}  // namespace oldpack
