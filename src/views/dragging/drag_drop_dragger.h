#pragma once

#include <memory>

#include "abi/drags.h"
#include "views/dragging/dragger.h"

namespace oldpack {

class VDragScrap;
class VScrap;

/// A drag of data as frames see it: one event of a drag that the host runs, or a whole drag between frames,
/// which `Track` runs.
class VDragDropDragger : public VDragger {
public:
    VDragDropDragger(VFrame& view, const VClic& click, uint32_t actions);
    explicit VDragDropDragger(const HostTrackingRecord& record);
    explicit VDragDropDragger(const HostDropRecord& record);
    explicit VDragDropDragger(void* host_drag, uint32_t actions = 0);
    ~VDragDropDragger() override;

    [[nodiscard]] uint32_t GetActions() const { return actions_; }
    /// The host's reference of the drag; null for a drag between frames.
    [[nodiscard]] void* GetDragReference() const { return reference_; }
    [[nodiscard]] VScrap& GetScrap();

    /// The hot rectangle on the screen. While the pointer stays in it, the target only hears
    /// `drag_state::kMove`.
    [[nodiscard]] const VRect& GetHotRect() const { return hot_rect_; }
    void SetHotRect(const VRect& rect) { hot_rect_ = rect; }

    /// What the source of the drag offers: the properties that were set, else the view's, else null.
    [[nodiscard]] const VDragDropProperties* GetSourceProperties();
    void SetSourceProperties(const VDragDropProperties& properties);

    /// `state` is one of `drag_state`.
    void TrackDragIn(VFrame& frame, VPoint screen_point, int32_t state);

    /// Inverts the outline of the feedback shape, so that a second call erases it.
    void ShowFeedback(bool shown) override;

protected:
    void BeginTracking(DragDropInfo& info) override;
    void TrackMouse(VFrame* old_target, VFrame* new_target, int32_t dx, int32_t dy,
                    DragDropInfo& info) override;
    void EndTracking(VFrame* target, DragDropInfo& info) override;
    [[nodiscard]] VFrame* Locate(HWND window, const VPoint& point) override;

private:
    void SetOutlineShown(bool shown);

    uint32_t actions_;
    void* reference_ = nullptr;
    VRect hot_rect_;
    std::unique_ptr<VDragDropProperties> source_properties_;
    std::unique_ptr<VDragScrap> scrap_;
    bool outline_shown_ = false;
};

/// Tells a frame of a drag at a point of its own. `state` is one of `drag_state`.
void DoTrackDrag(VFrame& frame, VDragDropDragger& drag, VPoint point, int32_t state);

}  // namespace oldpack
