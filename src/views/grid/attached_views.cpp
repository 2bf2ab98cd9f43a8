/*
 * Records each view's object and place in a map, and has the object list the view in turn. Both
 * sides change together in adding, removing and clearing.
 */
#include "views/grid/attached_views.h"

#include <utility>

namespace oldpack {

VCellPosition VAttachedViews::GetPlace(const VFrame* view) const {
    const auto found = attachments_.find(const_cast<VFrame*>(view));
    return found != attachments_.end() ? found->second.place : kNoCell;
}

void VAttachedViews::Add(VFrame& view, VCell& object, VCellPosition place) {
    attachments_[&view] = {&object, place};
    object.Attach(view);
}

VCellPosition VAttachedViews::Remove(VFrame& view) {
    const auto removed = attachments_.extract(&view);
    if (!removed) return kNoCell;
    removed.mapped().object->Detach(view);
    return removed.mapped().place;
}

void VAttachedViews::Clear() {
    // The map is emptied before the first view is detached.
    for (auto& [view, attachment] : std::exchange(attachments_, {})) attachment.object->Detach(*view);
}

void VAttachedViews::SetPlace(const VCell& object, VCellPosition place) {
    if (!object.HasAttachedViews()) return;
    for (VFrame* view : object.GetAttachedViews()) {
        // The object may list views that this map does not hold; they are passed over.
        if (const auto found = attachments_.find(view); found != attachments_.end())
            found->second.place = place;
    }
}

void VAttachedViews::Shift(Axis axis, int32_t from, int32_t distance) {
    for (auto& [view, attachment] : attachments_) {
        // Shifting by 2 from 5 turns 5 into 7 and leaves 4. With `from` above 0, `kNoCell` stays
        // put.
        if (attachment.place[axis] >= from) attachment.place[axis] += distance;
    }
}

}  // namespace oldpack
