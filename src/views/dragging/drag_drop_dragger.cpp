#include "views/dragging/drag_drop_dragger.h"

#include "graphics/painter/painter_guards.h"
#include "graphics/shapes/figures.h"
#include "graphics/shapes/polygon.h"
#include "graphics/shapes/region.h"
#include "host/scrap/host_scrap.h"
#include "views/dragging/drag_drop_properties.h"
#include "views/frames/screen_places.h"

namespace oldpack {
namespace {

void FrameShape(VPainter& painter, const VShape& shape) {
    if (const auto* region = dynamic_cast<const VRegion*>(&shape)) return painter.FrameRegion(*region);
    if (const auto* polygon = dynamic_cast<const VPolygon*>(&shape)) return painter.FramePolygon(*polygon);
    if (const auto* oval = dynamic_cast<const VOval*>(&shape)) return painter.FrameOval(*oval);
    if (const auto* round = dynamic_cast<const VRoundRect*>(&shape)) return painter.FrameRoundRect(*round);
    painter.FrameRect(shape.Bounds());
}

}  // namespace

VDragDropDragger::VDragDropDragger(VFrame& view, const VClic& click, uint32_t actions)
    : VDragger(view, click), actions_(actions) {
    SetCoordinateMode(Coordinates::kScreen);
}

VDragDropDragger::VDragDropDragger(void* host_drag, uint32_t actions)
    : actions_(actions), reference_(host_drag) {
    SetCoordinateMode(Coordinates::kScreen);
}

VDragDropDragger::VDragDropDragger(const HostTrackingRecord& record)
    : VDragDropDragger(record.drag, record.actions) {
    hot_rect_ = VRect(record.hot_rect);
}

VDragDropDragger::VDragDropDragger(const HostDropRecord& record)
    : VDragDropDragger(record.drag, record.actions) {}

VDragDropDragger::~VDragDropDragger() = default;

VScrap& VDragDropDragger::GetScrap() {
    if (!scrap_) scrap_ = std::make_unique<VDragScrap>(reference_);
    return *scrap_;
}

const VDragDropProperties* VDragDropDragger::GetSourceProperties() {
    if (source_properties_) return source_properties_.get();
    return GetView() ? GetView()->GetDragDropProperties(*this, GetClick()) : nullptr;
}

void VDragDropDragger::SetSourceProperties(const VDragDropProperties& properties) {
    source_properties_ = std::make_unique<VDragDropProperties>(properties);
}

void VDragDropDragger::TrackDragIn(VFrame& frame, VPoint screen_point, int32_t state) {
    DoTrackDrag(frame, *this, FromScreen(frame, screen_point), state);
}

void DoTrackDrag(VFrame& frame, VDragDropDragger& drag, VPoint point, int32_t state) {
    frame.TrackDrag(drag, point, state);
}

// ---- A drag between frames

void VDragDropDragger::BeginTracking(DragDropInfo&) {
    if (IsFeedbackOn()) SetDragCursor(cursor::kDragAndDrop);
    if (VFrame* target = GetTarget()) TrackDragIn(*target, last_screen_point_, drag_state::kEnter);
}

void VDragDropDragger::TrackMouse(VFrame* old_target, VFrame* new_target, int32_t dx, int32_t dy,
                                  DragDropInfo&) {
    const VPoint point = last_screen_point_;
    SetOutlineShown(false);
    if (new_target && new_target == old_target && hot_rect_.ContainsPoint(point)) {
        TrackDragIn(*new_target, point, drag_state::kMove);
    } else {
        if (old_target) TrackDragIn(*old_target, point - VPoint{dx, dy}, drag_state::kLeave);
        // The old target may have deleted the new one.
        if (VFrame* target = GetTarget()) TrackDragIn(*target, point, drag_state::kEnter);
    }
    if (VShape* shape = GetFeedbackShape()) shape->MoveBy(dx, dy);
    SetOutlineShown(true);
}

void VDragDropDragger::EndTracking(VFrame* target, DragDropInfo&) {
    SetOutlineShown(false);
    if (target) TrackDragIn(*target, last_screen_point_, drag_state::kLeave);
    if (GetTarget()) GetTarget()->DragLeave(*this, GetTargetPoint());
}

VFrame* VDragDropDragger::Locate(HWND window, const VPoint& point) {
    return GetLocator().FindDropFrame(*this, window, point);
}

void VDragDropDragger::SetOutlineShown(bool shown) {
    if (IsFeedbackOn() && std::exchange(outline_shown_, shown) != shown) ShowFeedback(shown);
}

void VDragDropDragger::ShowFeedback(bool /*shown*/) {
    if (!GetFeedbackShape() || !GetView()) return;
    const VDrawScope painter(*GetView());
    if (!painter) return;
    const StPenMode invert(*painter, PenMode::kInvert);
    painter->SetPenColor(LookColor::kBlack);
    painter->SetPenPattern(Pattern::kGray);
    FrameShape(*painter, *GetFeedbackShape());
    painter->SetPenPattern(Pattern::kSolid);
    painter->SetPenSize(1);
}

}  // namespace oldpack
