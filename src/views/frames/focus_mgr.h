#pragma once

#include "views/frames/frame.h"
#include "views/frames/walk_list.h"

namespace oldpack {

/// Knows which frame of a tree has the keyboard focus, and the order in which Tab moves it.
///
/// Frames reach it through notifications: the top frame passes `HandleMessage` the codes of
/// `notice::IsForFocusMgr` and `notice::kFrameLeaves`. Top frames that share a manager hold it by
/// `std::shared_ptr`.
class VFocusMgr : public VObject {
public:
    explicit VFocusMgr(VFrame& owner) : owner_(&owner) {}
    ~VFocusMgr() override;

    /// The manager whose tree has the keyboard, or null.
    [[nodiscard]] static VFocusMgr* GetActive();

    /// False for a code that is not the manager's.
    bool HandleMessage(VObject* sender, int32_t code, VNoticeArgument argument = {});
    /// Takes over the other manager's focus chain and watchers.
    void Absorb(VFocusMgr& other);

    [[nodiscard]] VFrame* GetFocusFrame() const { return focus_; }
    [[nodiscard]] VFrame* GetDefaultFocus() const { return default_focus_; }

    /// The tree gains the keyboard: the default frame gets the focus if none has it.
    void Activate();
    void Deactivate();
    /// If no frame has the focus, gives it to the default frame, or else to the first that can
    /// take it.
    void SetInitialFocus();
    /// The Tab step, always forward and round the end.
    void FocusNext();
    [[nodiscard]] bool CanLoseFocus() const;
    /// Whether a press at `point`, in the coordinates of `window`, must be swallowed: it lies
    /// outside a focus frame that will not give up the focus.
    [[nodiscard]] bool RefusesClick(HWND window, const VPoint& point) const;

    /// Offers the key to the focus frame. A Tab that it leaves moves the focus inside the tree, or
    /// gives the focus up and asks the caller to move the host's.
    KeyResult HandleKey(VKeySwitch& key, bool tab_stays_inside);
    void FocusIdle();
    void MarkFocusModified();
    void NotifyFocusChange(VFrame* previous, VFrame* next);

private:
    bool HandleFrameMessage(VFrame& sender, int32_t code, VNoticeArgument argument);
    bool NotifyOwner(int32_t code);
    bool Request(VFrame& frame);
    void MoveFocusTo(VFrame* frame);
    void FocusDefault();
    void FrameGainedFocus(VFrame& frame);
    void FrameLostFocus(VFrame& frame);
    void Forget(VFrame& frame);
    [[nodiscard]] VFrame* NextInChain() const;

    VWeakRef<VFrame> owner_;
    VWeakRef<VFrame> focus_;
    VWeakRef<VFrame> default_focus_;
    VWalkList<VFrame> chain_;
    VWalkList<VFrame> watchers_;
};

}  // namespace oldpack
