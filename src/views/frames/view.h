#pragma once

#include <utility>

#include "views/frames/frame.h"
#include "views/frames/walk_list.h"

namespace oldpack {

/// A frame that holds sub-frames, stacked from the first at the bottom to the last on top.
///
/// `Shutdown` deletes the sub-frames. The destructor only lets go of those that are left.
class VView : public VFrame {
public:
    explicit VView(VView* parent) : VFrame(parent) {}
    ~VView() override;

    /// Makes `Frame(this, arguments...)`, which this view owns.
    template <typename Frame, typename... Arguments>
    Frame& MakeSubFrame(Arguments&&... arguments) {
        return *new Frame(this, std::forward<Arguments>(arguments)...);
    }

    [[nodiscard]] const VWalkList<VFrame>& GetSubFrames() const { return sub_frames_; }
    /// Called by the frame as it joins or leaves, so it may be only partly built.
    virtual void AddSubFrame(VFrame& frame) { sub_frames_.Append(&frame); }
    virtual void RemoveSubFrame(VFrame& frame) { sub_frames_.Remove(&frame); }
    /// Puts a sub-frame on top of the others.
    void RaiseSubFrame(VFrame& frame);
    [[nodiscard]] bool ContainsFrame(const VFrame& frame, bool direct_only) const;
    /// Takes the visible sub-frames that lie on top of `frame` out of a window region.
    void SubtractFramesAbove(const VFrame& frame, VRegion& region) const;

    void Shutdown() override;
    VFrame* Clone(VView* parent) const override;
    void CopyFrom(const VFrame& model) override;
    [[nodiscard]] bool IsView() const override { return true; }
    void UpdateWindowOrigin() override;
    void SetHidden(bool hidden) override;
    void SetUserVisible(bool visible) override;
    void DoDraw(VPainter& painter) override;
    /// The click's point stays in the coordinates of the frame that took it.
    bool DispatchClick(VClic& click) override;
    void DispatchMouseWheel(VClic& click) override;
    [[nodiscard]] VFrame* HitTest(const VPoint& point) override;
    [[nodiscard]] VFrame* FindFrameAt(const VPoint& point, bool mouse_enabled_only) override;
    [[nodiscard]] VFrame* FindDropFrame(VDragDropDragger& drag, const VPoint& point) override;
    void DispatchIdle(bool after_user_event) override;
    void ActivateAll(bool active) override;

protected:
    /// Draws the visible sub-frames in `look`, each at its position from the painter's origin.
    void DrawSubFrames(VPainter& painter, LookKind look);
    /// Gives the wheel to the topmost sub-frame under it; false when there is none.
    bool PassWheelToSubFrame(VClic& click);

private:
    VWalkList<VFrame> sub_frames_;
};

}  // namespace oldpack
