#pragma once

#include <array>

#include "views/bars/dock_side.h"
#include "views/dragging/dragger.h"

namespace oldpack {

class VDockView;
class VToolBar;

/// Shows, as an outline, where a bar would dock or float.
class VToolbarDragger : public VDragger {
public:
    /// What a floating window's title adds to the bar.
    static constexpr int32_t kTitleHeight = 14;

    /// The click is in the dock view's coordinates.
    VToolbarDragger(VDockView& dock, const VClic& click, const VToolBar& bar);

    /// The side whose zone holds the pointer; floating outside them all.
    [[nodiscard]] DockSide GetZone() const { return zone_; }
    void ShowFeedback(bool shown) override;

private:
    struct Zone {
        VRect bounds;
        VExtent outline;
    };

    void BeginTracking(DragDropInfo& info) override;
    void TrackMouse(VFrame* old_target, VFrame* new_target, int32_t dx, int32_t dy,
                    DragDropInfo& info) override;
    void EndTracking(VFrame* target, DragDropInfo& info) override;

    [[nodiscard]] Zone& ZoneOf(DockSide side) { return zones_[static_cast<size_t>(side)]; }
    [[nodiscard]] DockSide ZoneAt(VPoint point);

    VDockView& dock_;
    std::array<Zone, kDockSideCount> zones_;
    DockSide zone_;
    VRect outline_;
};

}  // namespace oldpack
