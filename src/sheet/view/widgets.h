// Small frames for a sheet's bars.
#pragma once

#include "core/framework.h"
#include "views/controls/text_box.h"
#include "views/scrolling/view_scroller.h"

/// Shows its command's value as one line of status, under a rule.
class tsCalcStatusBar final : public VTextBox {
public:
    tsCalcStatusBar(VView* parent, ColorRef text_color) : VTextBox(parent), text_color_(text_color) {}

    void Draw(VPainter& painter) override;

private:
    ColorRef text_color_;
};

/// A scroller that never has a vertical bar.
class tsEditBoxScroller final : public VViewScroller {
public:
    explicit tsEditBoxScroller(VView* parent) : VViewScroller(parent, {}) {}

    void SetScrollBar(Axis axis, bool show, Relayout relayout) override {
        if (axis == Axis::kHorizontal) VViewScroller::SetScrollBar(axis, show, relayout);
    }
};
