/*
 * Checks that a painter tied to a frame takes clips and flushes in the frame's content
 * coordinates, while drawing lands at the frame's place in the window. The frame used is scrolled
 * by 100, so content row 100 is its top row.
 */
#include <gtest/gtest.h>

#include "graphics/painter/screen_painter.h"
#include "graphics/shapes/region.h"
#include "support/canvas.h"
#include "support/test_window.h"
#include "views/frames/frame.h"

namespace oldpack {
namespace {

class ScrolledFrame : public VFrame {
public:
    using VFrame::VFrame;

    bool HasScrolledContent() const override { return true; }
    VPoint GetScrollOrigin() const override { return {0, 100}; }
};

TEST(PainterFrames, ClipsAndFlushesInTheCoordinatesOfScrolledContent) {
    const ScrolledFrame frame(nullptr, {10, 5, 20, 20});
    const VPoint corner = frame.GetWindowOrigin();
    Canvas window(40, 40);
    VScreenPainter painter(window.GetDC());
    painter.AttachFrame(frame);
    painter.PushOrigin(corner.x, corner.y);
    painter.EraseRect({0, 0, 20, 20});

    const VRect part(2, 103, 8, 8);
    painter.ClipToFrame(frame, &part, ClipMode::kIntersect);
    // Both clips lose the scroll offset of 100: (2, 3) to (10, 11) meets everything from (4, 0)
    // on, which leaves (4, 3, 6, 8).
    painter.ClipToFrameRegion(frame, VRegion(4, 100, 50, 50), ClipMode::kIntersect);
    painter.PaintRect({0, 0, 20, 20});
    // Flushes only the top six rows, so rows 3 to 5 of the clip appear. The buffer is kept, and
    // the last flush brings the other five.
    painter.FlushOffscreenRect({0, 100, 20, 6}, AfterFlush::kKeepBuffer);
    EXPECT_EQ(window.Ink(), VRect(4, 3, 6, 3).MovedBy(corner));

    painter.PopOrigin();
    painter.FlushOffscreen(AfterFlush::kEndBuffer);
    EXPECT_EQ(window.Ink(), VRect(4, 3, 6, 8).MovedBy(corner));
}

TEST(PainterFrames, BitsAreCopiedIntoTheVisiblePartOfAWindow) {
    const TestWindow window(100, 80);
    const VFrame& frame = window.Area().MakeSubFrame<ScrolledFrame>(VRect(10, 10, 20, 20));
    Canvas source(8, 8, kRedRGB);
    // The target starts at row 104 - 100 = 4 and is 50 wide, but the frame cuts it at column 20.
    source.CopyBitsToFrame({0, 0, 8, 8}, frame, {2, 104, 50, 8}, TransferMode::kCopy);
    EXPECT_EQ(window.PixelAt(frame, {2, 4}), kRedRGB);
    EXPECT_EQ(window.PixelAt(frame, {19, 11}), kRedRGB);
    EXPECT_NE(window.PixelAt(frame, {1, 4}), kRedRGB);
    EXPECT_NE(window.PixelAt(frame, {20, 4}), kRedRGB);
}

}  // namespace
}  // namespace oldpack
