#pragma once

#include "views/dragging/dragger.h"
#include "views/scrolling/axis_geometry.h"

namespace oldpack {

/// Moves a grey band that spans a view, along one axis and between two limits. While the mouse is beyond
/// a limit, the band waits there until it comes back.
class VBandDragger : public VDragger {
public:
    /// Where the band starts and how far it may go, in the view's coordinates.
    struct Travel {
        int32_t start;
        int32_t minimum;
        int32_t maximum;
    };

    [[nodiscard]] int32_t GetBandPosition() const { return position_; }
    /// How far the mouse has moved along the axis, regardless of the limits.
    [[nodiscard]] int32_t GetDistance() const { return distance_; }

    void DrawFeedback(VPainter& painter) override;
    /// Inverts the band at once; a second call takes it away.
    void ShowFeedback(bool shown) override;

protected:
    /// The band begins `lead` pixels before its position.
    VBandDragger(VFrame& view, const VClic& click, Axis axis, const Travel& travel, int32_t thickness,
                 int32_t lead);

    [[nodiscard]] Axis GetAxis() const { return axis_; }
    void MoveLimitsBy(int32_t distance);

    void BeginTracking(DragDropInfo& info) override;
    void TrackMouse(VFrame* old_target, VFrame* new_target, int32_t dx, int32_t dy,
                    DragDropInfo& info) override;
    void EndTracking(VFrame* target, DragDropInfo& info) override;

private:
    void PaintBand(VPainter& painter) const;
    void SetActive(bool active);

    Axis axis_;
    Travel travel_;
    int32_t thickness_;
    int32_t lead_;
    int32_t position_;
    int32_t distance_ = 0;
};

}  // namespace oldpack
