// The events of a drag that the host runs.

#include "forms/area/plug_in.h"
#include "host/engine/engine.h"
#include "views/dragging/drag_drop_dragger.h"
#include "views/frames/screen_places.h"

namespace oldpack {
namespace {

/// Null for a host before that version.
template <typename Record>
Record* MessageOf(const EventRecord& event, uint16_t first_version) {
    // The event's message holds the address of a record only from `first_version` on. Callers
    // return on null and leave the event as it came.
    return gEngine->GetHostVersion() >= first_version ? ParamAddress<Record>(event.message) : nullptr;
}

VPoint PointOf(HostPoint point) {
    return {point.h, point.v};
}

}  // namespace

// The point plays no part: the host decides by the area's reference and the drag alone.
bool VPlugIn::AcceptsDrag(VDragDropDragger& drag, const VPoint&) {
    return gEngine->MayDropOnArea(reference_, AddressParam(drag.GetDragReference()));
}

void VPlugIn::OnBeginDrag(const EventRecord& event) {
    void* reference = MessageOf<void>(event, kHostBeginsDrags);
    if (!reference) return;
    VDragDropDragger drag(reference);
    BeginDrag(drag);
}

void VPlugIn::OnDragOver(EventRecord& event) {
    const auto* record = MessageOf<const HostDropRecord>(event, kHostAsksForDrops);
    if (!record) return;
    VDragDropDragger drag(*record);
    // The answer travels back to the host in the event's modifiers.
    event.modifiers =
        AcceptsDrag(drag, FromScreen(*this, PointOf(event.where))) ? kDragAccepted : kDragRefused;
}

void VPlugIn::OnDragTracking(EventRecord& event) {
    auto* record = MessageOf<HostTrackingRecord>(event, kHostTracksDrags);
    if (!record) return;
    VDragDropDragger drag(*record);
    drag.TrackDragIn(*this, PointOf(record->where), record->state);
    // The hot rectangle goes back to the host in its own record, but not on leaving, when the drag
    // no longer has a place in the area.
    if (record->state != drag_state::kLeave) record->hot_rect = drag.GetHotRect().ToMacRect();
    event.modifiers = kDragAccepted;
}

void VPlugIn::OnDrop(const EventRecord& event) {
    const auto* record = MessageOf<const HostDropRecord>(event, kHostTracksDrags);
    if (!record) return;
    VDragDropDragger drag(*record);
    // Converted before `Drop`, so that `DragLeave` gets the place of the drop even if an override
    // moves the area.
    const VPoint point = FromScreen(*this, PointOf(record->where));
    Drop(drag, *record);
    DragLeave(drag, point);
}

}  // namespace oldpack
