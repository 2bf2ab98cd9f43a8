/*
 * Keeps the views of all cells in one shared map, where a cell has an entry only while its flag is
 * set.
 */
#include "views/grid/cell.h"

#include "views/frames/view.h"

namespace oldpack {

std::unordered_map<const VCell*, std::forward_list<VFrame*>> VCell::attached_views_;

VCell::~VCell() {
    while (HasAttachedViews()) {
        VFrame* view = GetAttachedViews().front();
        // Detaching first makes sure that the loop moves on and that the list no longer holds the
        // view when it is deleted.
        Detach(*view);
        DeleteFrame(view);
    }
}

const std::forward_list<VFrame*>& VCell::GetAttachedViews() const {
    static const std::forward_list<VFrame*> kNone;
    return HasAttachedViews() ? attached_views_.at(this) : kNone;
}

VFrame* VCell::FindAttachedView(const VView* pane_part) const {
    for (VFrame* view : GetAttachedViews()) {
        if (view->GetParent() == pane_part) return view;
    }
    return nullptr;
}

void VCell::Attach(VFrame& view) {
    attached_views_[this].push_front(&view);
    has_attached_views_ = true;
}

void VCell::Detach(VFrame& view) {
    const auto views = attached_views_.find(this);
    if (views == attached_views_.end()) return;
    views->second.remove(&view);
    if (!views->second.empty()) return;
    // The entry and the flag go together, since `GetAttachedViews` looks up the entry whenever the
    // flag is set.
    attached_views_.erase(views);
    has_attached_views_ = false;
}

}  // namespace oldpack
