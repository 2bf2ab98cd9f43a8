// Selecting, moving and resizing floating pictures with the mouse.
#include <algorithm>

#include "core/scope_exit.h"
#include "sheet/pictures/picture_draggers.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/pictures/undo_pictures.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

namespace {

/// Without a width or a height, nobody could see or click a picture any more.
constexpr double kSmallestSize = 1;

}  // namespace

struct tsPictureList::Hit {
    tsPicture* picture = nullptr;
    std::optional<tsPictureHandle> handle;
};

tsPictureList::Hit tsPictureList::HitTest(VPoint point) const {
    // Goes from the topmost picture down, so the first hit is the one that is seen. A handle
    // counts even where it sticks out of its picture.
    for (int32_t number = GetCount(); number > 0; --number) {
        Hit hit{GetPicture(number), std::nullopt};
        const VRect rect = hit.picture->GetRect(sheet_, Zoom::kZoomed);
        // Only the handles of selected, unlocked pictures can be hit. A locked picture still stops
        // the search and covers what lies below it.
        const bool has_handles = hit.picture->IsSelected() && !hit.picture->Settings().locked;
        if (has_handles && rect.InsetBy(-kHandleReach, -kHandleReach).ContainsPoint(point))
            hit.handle = FindHandle(rect, point);
        if (hit.handle || rect.ContainsPoint(point)) return hit;
    }
    return {};
}

CursorID tsPictureList::GetCursor(VPoint point, CursorID otherwise) const {
    const Hit hit = HitTest(point);
    if (!hit.picture || hit.picture->Settings().locked) return otherwise;
    return hit.handle ? CursorOf(*hit.handle) : cursor::kMove;
}

bool tsPictureList::Click(VScrolledView& view, const VClic& click) {
    if (IsEmpty() || click.IsMouseUp() || click.IsContextClick()) return false;
    // A click beside all pictures deselects them and is then left to the cells.
    if (!HitTest(click).picture) {
        if (SelectOnly(nullptr)) sheet_.Invalidate(RedrawMode::kNow);
        return false;
    }

    // The host hears of this, and may change the pictures and the panes.
    const VWeakRef<VScrolledView> clicked_view(&view);
    TakeSelectionFromCells();
    // The point is tested anew, because the picture that was hit before may have been removed or
    // moved by now.
    const Hit hit = HitTest(click);
    // The cells have already given up their selection, so the click counts as used even if nothing
    // is left to act on.
    if (!hit.picture || !clicked_view) return true;

    tsPicture& picture = *hit.picture;
    if (hit.handle) {
        BeginResize(view, click, hit);
    } else if (click.IsDoubleClick()) {
        if (!picture.IsSelected()) SelectOnly(&picture);
        if (tsSheetOwner* area = sheet_.GetArea()) area->EditPicture(picture);
    } else if (picture.Settings().locked) {
        return false;
    } else {
        // Shift adds or removes one picture. Without it, clicking a picture that is already
        // selected keeps the whole selection, so that a group can be dragged by any of its
        // members.
        if (click.IsShiftKeyDown()) {
            picture.SetSelected(!picture.IsSelected());
        } else if (!picture.IsSelected()) {
            SelectOnly(&picture);
        }
        BeginMove(view, click);
    }
    sheet_.Invalidate();
    return true;
}

void tsPictureList::TakeSelectionFromCells() {
    sheet_.StoreEntry();
    // A combo box, too, stores what is typed into it. The next keys are for the picture.
    sheet_.RequestFocus();
    // Set only around the deselection, during which `SelectOnly` does nothing. The scope guard
    // resets it even if an exception leaves the method.
    taking_selection_ = true;
    const ScopeExit done([this] { taking_selection_ = false; });
    sheet_.DeselectAll(kChooseCell, RedrawMode::kNow);
}

void tsPictureList::BeginResize(VScrolledView& view, const VClic& click, const Hit& hit) {
    const VWeakRef<tsPicture> picture(hit.picture);
    std::optional<VRect> dragged;
    // A click with Control on the bottom right handle drags nothing and gives the picture its
    // natural size.
    if (hit.handle != kBottomRightHandle || !click.IsControlKeyDown()) {
        const VRect rect = picture->GetRect(sheet_, Zoom::kZoomed);
        tsPictSizer sizer(view, click, rect, *hit.handle);
        // The host's other processes run while the mouse is followed.
        sizer.Track();
        // The picture may have been deleted during the tracking. An unchanged rectangle ends here
        // too, so that a mere click on a handle leaves no undo step.
        if (!picture || sizer.GetRect() == rect) return;
        dragged = sizer.GetRect();
    }
    tsPictureSettings settings = picture->Settings();
    if (dragged) {
        settings.SetFromRect(sheet_, *dragged, Zoom::kZoomed);
        // Dragging a handle onto the opposite edge gives a length of 0, which becomes 1.
        for (const Axis axis : kBothAxes) settings.size[axis] = std::max(settings.size[axis], kSmallestSize);
    } else {
        settings.size = picture->GetNaturalLengths();
    }
    ChangePictures(sheet_, {{picture, settings}});
}

void tsPictureList::BeginMove(VScrolledView& view, const VClic& click) {
    std::vector<VRect> outlines;
    for (const tsPicture* picture : GetSelected())
        outlines.push_back(picture->GetRect(sheet_, Zoom::kZoomed));
    tsSelectedPictsMover mover(view, click, std::move(outlines));
    mover.Track();
    // A click without movement records nothing. `MoveSelected` asks for the selection again after
    // the tracking instead of keeping pointers across it.
    if (mover.GetDistance() != VPoint{}) MoveSelected(mover.GetDistance());
}
