#include "views/grid/cell.h"

#include "views/frames/view.h"

namespace oldpack {

VCell::~VCell() {
    while (HasAttachedViews()) {
        VFrame* view = attached_views_.front();
        attached_views_.pop_front();
        DeleteFrame(view);
    }
}

VFrame* VCell::FindAttachedView(const VView* pane_part) const {
    for (VFrame* view : attached_views_) {
        if (view->GetParent() == pane_part) return view;
    }
    return nullptr;
}

}  // namespace oldpack
