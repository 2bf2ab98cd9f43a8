/*
 * Draws the picture of one page at a chosen zoom, and lets a drag move it when it is larger than
 * the view. The stored offset is only a request: `GetPageRect` works out the real place from it,
 * the zoom and the view's size, and drawing, cursor and dragging all go by that rectangle. A new
 * picture passes through `SetZoom`, which clears the offset and the reduced copy.
 */
#include "dialogs/printing/page_displayer.h"

#include <algorithm>

#include "graphics/gdi/shrinking.h"
#include "graphics/pictures/image_data.h"
#include "graphics/pictures/picture.h"
#include "views/dragging/dragger.h"

namespace {

/// Lets the page follow the mouse.
class tsPreviewDragger final : public VDragger {
public:
    tsPreviewDragger(tsPageDisplayer& displayer, const VClic& click)
        : VDragger(displayer, click), displayer_(displayer), painter_(displayer) {
        if (painter_) painter_->AttachFrame(displayer);
    }
    ~tsPreviewDragger() override {
        if (painter_) painter_->EndDraw();
    }

private:
    void BeginTracking(DragDropInfo&) override {}
    void EndTracking(VFrame*, DragDropInfo&) override {}
    void TrackMouse(VFrame*, VFrame*, int32_t dx, int32_t dy, DragDropInfo&) override {
        displayer_.ScrollBy(dx, dy);
        // Without a painter the offset still moves, but nothing is redrawn during the drag.
        if (!painter_) return;
        displayer_.Draw(*painter_);
        // The same painter serves the whole drag, so its buffer is kept for the next movement.
        painter_->FlushOffscreen(AfterFlush::kKeepBuffer);
    }

    tsPageDisplayer& displayer_;
    VDrawScope painter_;
};

// A smaller page is centred and its offset ignored. Otherwise the offset is held so that no gap
// opens: a page of 500 in a view of 300 may lie from -200 to 0, while one of 100 lies at 100.
int32_t PlaceInView(int32_t offset, int32_t page, int32_t view) {
    return view > page ? (view - page) / 2 : std::clamp(offset, view - page, 0);
}

void DrawFitted(VPainter& painter, VPicture& picture, const VRect& rect) {
    picture.SetBoundsFrom(rect);
    picture.SetDrawMode(PictureDrawMode::kFitCentered);
    painter.DrawPicture(picture);
}

/// Null when there is no memory for it.
std::unique_ptr<VOffscreenPainter> Reduced(VPicture& picture, VExtent size) {
    const VRect bounds({}, picture.GetData()->GetSize());
    VOffscreenPainter whole(bounds.width, bounds.height, kShrinkableDepth);
    DrawFitted(whole, picture, bounds);
    auto reduced = std::make_unique<VOffscreenPainter>(size.width, size.height, kShrinkableDepth);
    return ShrinkBits(reduced->GetDC(), whole.GetDC()) ? std::move(reduced) : nullptr;
}

}  // namespace

void tsPageDisplayer::SetPicture(std::shared_ptr<VPicture> picture) {
    picture_ = std::move(picture);
    SetZoom(zoom_);
}

void tsPageDisplayer::SetZoom(int32_t percent) {
    zoom_ = percent;
    offset_ = {};
    // The copy fits one picture at one zoom, so it must go when either changes.
    reduced_.reset();
    Invalidate();
}

void tsPageDisplayer::ScrollBy(int32_t dx, int32_t dy) {
    // Adds to the place shown, not to the stored offset, so that movement past an edge does not
    // pile up. At the left edge a drag of 50 stores 50 but shows 0, and a following -10 gives -10.
    offset_ = GetPageRect().Position() + VPoint{dx, dy};
}

VRect tsPageDisplayer::GetPageRect() const {
    if (!picture_ || !picture_->GetData()) return {};
    const auto zoomed = [&](int32_t size) {
        // The product is taken in 64 bits so that it cannot overflow. A negative zoom counts as 0,
        // which makes the page empty, and `Draw` then stops after the background.
        return Saturated(int64_t{size} * std::max(zoom_, 0) / kActualSize);
    };
    const int32_t width = zoomed(picture_->GetData()->GetSize().width);
    const int32_t height = zoomed(picture_->GetData()->GetSize().height);
    return {PlaceInView(offset_.x, width, GetWidth()), PlaceInView(offset_.y, height, GetHeight()), width,
            height};
}

bool tsPageDisplayer::IsPageLargerThanView() const {
    const VRect page = GetPageRect();
    return page.width > GetWidth() || page.height > GetHeight();
}

void tsPageDisplayer::DrawPicture(VPainter& painter, const VRect& page) {
    // Made at the first drawing below actual size and then reused. If that fails, the picture is
    // drawn directly, and the next drawing tries again.
    if (zoom_ < kActualSize && !reduced_) reduced_ = Reduced(*picture_, page.Size());
    if (!reduced_) return DrawFitted(painter, *picture_, page);
    reduced_->CopyBits({{}, page.Size()}, painter, page, TransferMode::kCopy);
}

void tsPageDisplayer::Draw(VPainter& painter) {
    DrawPart(painter, LookPart::kBackground);
    const VRect page = GetPageRect();
    if (page.IsEmpty()) return;
    DrawPicture(painter, page);

    painter.SetPenColor(LookColor::kBlack);
    painter.SetPenMode(PenMode::kCopy);
    painter.SetPenPattern(Pattern::kSolid);
    painter.SetPenSize(1);
    painter.FrameRect(page);
    painter.DrawBentLineTo(page.Right(), page.top + 1, page.Right(), page.Bottom(), page.left + 1,
                           page.Bottom());
}

bool tsPageDisplayer::MouseDown(VClic& click) {
    if (IsPageLargerThanView()) tsPreviewDragger(*this, click).Track();
    return true;
}

CursorID tsPageDisplayer::GetCursorAt(const VPoint&) {
    return IsPageLargerThanView() ? cursor::kHand : cursor::kDefault;
}
