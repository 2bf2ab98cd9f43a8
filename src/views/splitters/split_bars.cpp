/*
 * Draws split bars and turns mouse presses on bars and split boxes into notices. The two frame
 * classes change no split themselves; whoever receives the notice decides. `VPaneSplitter` answers
 * a press on a split area by calling `VSplitDragger::Drag`, which tracks the mouse and returns the
 * distance that becomes the offset of a new split.
 */
#include "views/splitters/split_bars.h"

#include "graphics/painter/painter.h"
#include "views/frames/view.h"

namespace oldpack {

void DrawSplitBar(VPainter& painter, Axis axis, const VRect& bar) {
    constexpr int32_t kThinnestRaisedBar = 4;
    const Axis across = Across(axis);
    // Leaves the last pixel of the bar's length for the black line that closes a raised bar: one
    // that is 200 long has a body of 199.
    const VRect body = WithSpan(bar, across, StartOf(bar, across), SizeOf(bar, across) - 1);
    if (SizeOf(bar, axis) < kThinnestRaisedBar) {
        painter.SetFillColor(LookColor::kBlack);
        painter.PaintRect(body);
        return;
    }
    painter.DrawPart(LookPart::kBackground, LookState::kNormal, body);
    painter.DrawPart(LookPart::kRaisedBorder, LookState::kNormal, body);
    painter.SetPenColor(LookColor::kBlack);
    painter.SetPenSize(1);
    painter.DrawLines(PointAlong(axis, StartOf(bar, axis), EndOf(body, across)),
                      {PointAlong(axis, SizeOf(bar, axis))});
}

VSplitArea::VSplitArea(VView* parent, Axis axis) : VFrame(parent), axis_(axis) {
    SetDraggable(true);
}

VFrame* VSplitArea::Clone(VView* parent) const {
    return CloneAs<VSplitArea>(parent, axis_);
}

void VSplitArea::Draw(VPainter& painter) {
    DrawPart(painter, axis_ == Axis::kVertical ? LookPart::kSplitBox1 : LookPart::kSplitBox0);
}

bool VSplitArea::MouseDown(VClic& click) {
    Notify(this, notice::kSplitAreaPressed, &click);
    return true;
}

VSplitBar::VSplitBar(VView* parent, Axis axis) : VFrame(parent), axis_(axis) {
    VFrame::SetCursor(SplitCursor(axis));
}

VFrame* VSplitBar::Clone(VView* parent) const {
    return CloneAs<VSplitBar>(parent, axis_);
}

void VSplitBar::Draw(VPainter& painter) {
    DrawSplitBar(painter, axis_, GetLocalBounds());
}

bool VSplitBar::MouseDown(VClic& click) {
    if (click.IsDoubleClick()) {
        Notify(this, notice::kRemoveSplit);
    } else {
        Notify(this, notice::kSplitBarPressed, &click);
    }
    return true;
}

int32_t VSplitDragger::Drag(VFrame& view, const VFrame& pressed, VClic click, Axis axis,
                            const Travel& travel) {
    // The click is relative to the pressed frame but is tracked in `view`. With window origins of
    // 110 and 10 it shifts by 100, and only in this copy.
    const VPoint offset = pressed.GetWindowOrigin() - view.GetWindowOrigin();
    click.MoveBy(offset.x, offset.y);
    VSplitDragger dragger(view, click, axis, travel);
    dragger.Track();
    return dragger.GetDistance();
}

}  // namespace oldpack
