#pragma once

#include <memory>

#include "core/framework.h"
#include "graphics/painter/offscreen_painter.h"
#include "views/frames/view.h"

namespace oldpack {
class VPicture;
}

/// Shows the picture of a page: in the middle or, when it is larger than the view, where the user drags it.
class tsPageDisplayer final : public VView {
public:
    explicit tsPageDisplayer(VView* parent) : VView(parent) {}

    /// Shows the top left corner of another page, or nothing for null. `SetZoom` goes back to that corner
    /// too.
    void SetPicture(std::shared_ptr<VPicture> picture);
    void SetZoom(int32_t percent);
    /// Moves the page, as far as that leaves no gap at its edges. It does not redraw.
    void ScrollBy(int32_t dx, int32_t dy);
    /// Where the page lies in the view; empty without a picture.
    [[nodiscard]] VRect GetPageRect() const;

    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;
    [[nodiscard]] CursorID GetCursorAt(const VPoint& point) override;

private:
    static constexpr int32_t kActualSize = 100;

    [[nodiscard]] bool IsPageLargerThanView() const;
    void DrawPicture(VPainter& painter, const VRect& page);

    std::shared_ptr<VPicture> picture_;
    /// The picture at a zoom below its actual size; null until it has been drawn so.
    std::unique_ptr<VOffscreenPainter> reduced_;
    int32_t zoom_ = kActualSize;
    VPoint offset_;
};
