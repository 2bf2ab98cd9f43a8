#pragma once

#include "support/canvas.h"
#include "views/frames/view.h"

namespace oldpack {

/// The active top of a frame tree that has no window. What its frames draw at once lands on its canvas.
class CanvasView : public VView {
public:
    CanvasView(int32_t width, int32_t height) : VView(nullptr), canvas_(width, height) {
        VView::SetSize(width, height, RedrawMode::kNone);
    }
    ~CanvasView() override { VView::Shutdown(); }

    [[nodiscard]] Canvas& GetCanvas() { return canvas_; }
    /// Draws the whole tree afresh.
    Canvas& Repaint() {
        canvas_.Clear();
        DoDraw(canvas_);
        return canvas_;
    }

    [[nodiscard]] bool IsActive() const override { return true; }
    VPainter* BeginDraw() override { return &canvas_; }
    void EndDraw() override {}

private:
    Canvas canvas_;
};

}  // namespace oldpack
