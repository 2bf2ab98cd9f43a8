/*
 * Draws lines, shapes, clips and bitmap copies on small canvases and compares them pixel by pixel,
 * as rows of color letters or as the bounds and counts of inked pixels. Where a test draws several
 * times on one canvas, later checks build on the earlier pixels and painter settings. Guards such
 * as StOrigin and StClip set a state for their scope, and several tests rely on it coming back
 * when they end.
 */
#include <gtest/gtest.h>

#include "graphics/gdi/gdi_objects.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/painter/printer_painter.h"
#include "graphics/shapes/figures.h"
#include "graphics/shapes/polygon.h"
#include "graphics/shapes/region.h"
#include "support/canvas.h"

namespace oldpack {
namespace {

TEST(PainterLines, ThinLinesIncludeBothEnds) {
    Canvas canvas(8, 5);
    canvas.DrawLine(3, 0, 0, 0);
    canvas.DrawLine(0, 2, 2, 4);
    // Takes steps, not points: (5, 4) goes up 3 to (5, 1), then right 2 to (7, 1).
    canvas.DrawBentLine(5, 4, 0, -3, 2, 0);
    canvas.DrawLine(7, 4, 7, 4);
    EXPECT_EQ(canvas.Rows(), (Drawing{"####....", ".....###", "#....#..", ".#...#..", "..#..#.#"}));

    canvas.Clear();
    canvas.DrawLine(VLine(0, 4, 4, 0));
    // This form takes points: down to (7, 4), then left to (5, 4).
    canvas.DrawBentLineTo(7, 0, 7, 4, 5, 4);
    EXPECT_EQ(canvas.Rows(), (Drawing{"....#..#", "...#...#", "..#....#", ".#.....#", "#....###"}));
}

TEST(PainterLines, InvertingMeetsEachPixelOfAChainOnce) {
    Canvas canvas(4, 3);
    const StPenMode inverting(canvas, PenMode::kInvert);
    // The steps lead over (3, 0) and (3, 2) to (1, 2). A corner met by both of its lines would be
    // inverted twice and show as a gap.
    canvas.DrawLines({0, 0}, {{3, 0}, {0, 2}, {-2, 0}});
    EXPECT_EQ(canvas.Rows(), (Drawing{"####", "...#", ".###"}));
    canvas.DrawLines({0, 0}, {{3, 0}, {0, 2}, {-2, 0}});
    EXPECT_EQ(canvas.Ink(), VRect());
}

TEST(PainterLines, WidePensEndFlatOnTheEndPoint) {
    Canvas canvas(20, 10);
    canvas.SetPenSize(3);
    canvas.DrawLine(2, 5, 12, 5);
    // The pen adds a row above and below but nothing at the ends: columns 2 to 12 make 11, where
    // round ends would reach further.
    EXPECT_EQ(canvas.Ink(), VRect(2, 4, 11, 3));
}

TEST(PainterLines, PatternsTakeThePenAndBackColorsAsTheyChange) {
    Canvas canvas(6, 4);
    canvas.SetPenPattern(Pattern::kGray);
    // The colors change after the pattern is set, so the painter has to follow them and not keep
    // those of the moment when the pattern was chosen.
    canvas.SetFillBackColorRGB(kBlueRGB);
    canvas.DrawLine(0, 0, 5, 0);
    canvas.SetPenColorRGB(kRedRGB);
    canvas.SetFillBackColorRGB(kGreenRGB);
    canvas.DrawLine(0, 1, 5, 1);
    canvas.SetPenPattern(Pattern{13});
    canvas.DrawLine(0, 2, 5, 2);
    canvas.SetPenPattern(Pattern::kNone);
    canvas.DrawLine(0, 3, 5, 3);
    EXPECT_EQ(canvas.Rows(), (Drawing{"b#b#b#", "rgrgrg", "grgrgr", "......"}));
}

TEST(PainterLines, ZoomedStepsAreCutOneByOne) {
    Canvas canvas(8, 4);
    canvas.PushZoom(1.5, 1.5);
    // Each step of 1.5 is cut to 1 before the next is added, so the chain ends at column 3. The
    // single line below maps its end at once, 3 * 1.5 = 4.5, and reaches column 4.
    canvas.DrawLines({0, 0}, {{1, 0}, {1, 0}, {1, 0}});
    canvas.DrawLine(0, 2, 3, 2);
    EXPECT_FALSE(canvas.PopZoom());
    canvas.DrawLine(0, 2, 3, 2);
    EXPECT_EQ(canvas.Rows(), (Drawing{"####....", "........", "####....", "#####..."}));
}

TEST(PainterShapes, EveryVerbCoversTheSamePixelsOfARectangle) {
    Canvas canvas(19, 3);
    canvas.SetFillColorRGB(kRedRGB);
    canvas.SetFillBackColorRGB(kBlueRGB);
    canvas.FrameRect({0, 0, 3, 3});
    canvas.PaintRect({4, 0, 3, 3});
    canvas.FrameAndPaintRect({8, 0, 3, 3});
    // Erasing and inverting start from column 12, so the inverted square lands at 12 + 4 = 16.
    const StOrigin origin(canvas, 12, 0);
    canvas.EraseRect({0, 0, 3, 3});
    canvas.InvertRect({4, 0, 3, 3});
    EXPECT_EQ(canvas.Rows(), (Drawing{"###.rrr.###.bbb.###", "#.#.rrr.#r#.bbb.###", "###.rrr.###.bbb.###"}));
}

TEST(PainterShapes, AFramedPatternIsInTheFillColor) {
    Canvas canvas(4, 3);
    canvas.SetFillColorRGB(kRedRGB);
    canvas.SetFillPattern(Pattern::kGray);
    // The dither takes the fill color and leaves white between; the frame stays solid black.
    canvas.FrameAndPaintRect({0, 0, 4, 3});
    EXPECT_EQ(canvas.Rows(), (Drawing{"####", "#.r#", "####"}));
}

TEST(PainterShapes, AScaledDeviceScalesShapesAndTurnsDithersIntoGrays) {
    Canvas page(40, 40);
    VPrinterPainter printer(page.GetDC(), 2.5, 2.5);
    const StOrigin origin(printer, 2, 4);
    printer.SetFillPattern(Pattern::kGray);
    printer.PaintRect({1, 1, 2, 2});
    // The origin is added before scaling: (1 + 2) * 2.5 = 7.5 and (1 + 4) * 2.5 = 12.5, cut to 7
    // and 12. The far edges, 12.5 and 17.5, are cut too, so 5 pixels remain each way.
    EXPECT_EQ(page.Ink(), VRect(7, 12, 5, 5));
    // All 25 pixels are one middle grey; a dither would mix two colors.
    EXPECT_EQ(page.Count(MakeRGB(128, 128, 128)), 25);
    EXPECT_EQ(printer.RectToDevice({1, 1, 2, 2}), VRect(7, 12, 5, 5));

    page.Clear();
    VPolygon square;
    for (const VPoint corner : {VPoint{2, 2}, {6, 2}, {6, 6}, {2, 6}}) square.AddPoint(corner.x, corner.y);
    printer.InvertPolygon(square);
    // The corners map to (10, 15) and (20, 25), far edges excluded.
    EXPECT_EQ(page.Ink(), VRect(10, 15, 10, 10));
}

TEST(PainterShapes, RegionsAndOvalsFollowTheOrigin) {
    Canvas canvas(30, 30);
    const StOrigin origin(canvas, 5, 6);
    const VRegion region(VRect(1, 1, 10, 10));
    canvas.FrameRegion(region);
    EXPECT_EQ(canvas.Ink(), VRect(6, 7, 10, 10));
    // A one pixel frame of a 10 by 10 square has 4 * 10 - 4 = 36 pixels. Inverting the whole
    // square turns these white and the other 64 black.
    EXPECT_EQ(canvas.Count(kBlackRGB), 36);
    canvas.InvertRegion(region);
    EXPECT_EQ(canvas.Count(kBlackRGB), 64);
    canvas.EraseRegion(region);
    canvas.FrameAndPaintOval(VOval(0, 0, 11, 9));
    EXPECT_EQ(canvas.Ink(), VRect(5, 6, 11, 9));
    // The corner of the bounds lies outside the oval and was erased with the region.
    EXPECT_EQ(canvas.At(5, 6), kWhiteRGB);
}

/// The figure as each of the verbs draws it, side by side.
template <class Figure, class... Verbs>
Drawing Drawn(const Figure& figure, Verbs... verbs) {
    Canvas canvas(20, 5);
    canvas.SetFillColorRGB(kRedRGB);
    canvas.SetFillBackColorRGB(kBlueRGB);
    int32_t left = 0;
    // The braces make an initializer list, so all verbs of a call must have the same type.
    for (const auto verb : {verbs...}) {
        // Figures stand 7 apart, so one up to 6 wide keeps a gap, and three fill the 20 columns.
        // The guard ends with each round, or the offsets would add up.
        const StOrigin origin(canvas, std::exchange(left, left + 7), 0);
        (canvas.*verb)(figure);
    }
    return canvas.Rows();
}

TEST(PainterShapes, EveryFigureIsFramedPaintedAndErased) {
    using P = VPainter;
    const Drawing round = {".####...rrrr...bbbb.", "#....#.rrrrrr.bbbbbb", "#....#.rrrrrr.bbbbbb",
                           "#....#.rrrrrr.bbbbbb", ".####...rrrr...bbbb."};
    // Corners of 4 by 4 on a 6 by 5 rectangle round it just like the oval, so both share the
    // expected rows.
    EXPECT_EQ(Drawn(VOval(0, 0, 6, 5), &P::FrameOval, &P::PaintOval, &P::EraseOval), round);
    EXPECT_EQ(
        Drawn(VRoundRect({0, 0, 6, 5}, {4, 4}), &P::FrameRoundRect, &P::PaintRoundRect, &P::EraseRoundRect),
        round);
    EXPECT_EQ(Drawn(VRegion(0, 0, 6, 5), &P::FrameRegion, &P::PaintRegion, &P::EraseRegion),
              (Drawing{"######.rrrrrr.bbbbbb", "#....#.rrrrrr.bbbbbb", "#....#.rrrrrr.bbbbbb",
                       "#....#.rrrrrr.bbbbbb", "######.rrrrrr.bbbbbb"}));

    VPolygon triangle;
    for (const VPoint corner : {VPoint{0, 0}, {4, 4}, {0, 4}}) triangle.AddPoint(corner.x, corner.y);
    // Only the frame reaches the slanted edge and the last row. Painting and erasing leave them
    // out and cover 1, 2 and 3 pixels in rows 1 to 3.
    EXPECT_EQ(Drawn(triangle, &P::FramePolygon, &P::PaintPolygon, &P::ErasePolygon),
              (Drawing{"#...................", "##.....r......b.....", "#.#....rr.....bb....",
                       "#..#...rrr....bbb...", "#####..............."}));
}

TEST(PainterShapes, InvertedFramesDisappearTheSecondTime) {
    const VRegion region(6, 0, 4, 4);
    Canvas canvas(10, 4);
    const auto invert = [&] {
        canvas.InvertFrameRect({0, 0, 5, 4});
        canvas.InvertFrameRegion(region);
    };
    invert();
    EXPECT_EQ(canvas.Rows(), (Drawing{"#####.####", "#...#.#..#", "#...#.#..#", "#####.####"}));
    invert();
    EXPECT_EQ(canvas.Ink(), VRect());
}

TEST(PainterShapes, CheckerAndFloodFillLeaveTheStateAlone) {
    Canvas canvas(8, 8);
    canvas.SetFillColorRGB(kRedRGB);
    canvas.PaintCheckerRect({0, 0, 8, 8});
    EXPECT_EQ(canvas.Count(0xCCCCCC), 32);
    // The checks are 4 by 4, and equal ones touch only at corners. The fill takes all 16 pixels of
    // the first and leaves the white one beside it.
    canvas.FloodFill(0, 0, kBlueRGB);
    EXPECT_EQ(canvas.Count(kBlueRGB, {0, 0, 4, 4}), 16);
    EXPECT_EQ(canvas.At(7, 0), kWhiteRGB);
    // Red again without setting it: neither call above may change the fill color.
    canvas.PaintRect({0, 0, 8, 8});
    EXPECT_EQ(canvas.Count(kRedRGB), 64);
}

TEST(PainterShapes, ATranslucentRectangleMayBeFarLargerThanTheDevice) {
    Canvas canvas(4, 4);
    // Only columns 2 and 3 and rows 1 to 3 lie on the canvas. Black at 85 of 255 over white leaves
    // 255 - 85 = 170.
    canvas.PaintTranslucentRect({2, 1, 2'000'000'000, 2'000'000'000}, 85, LookColor::kBlack);
    EXPECT_EQ(canvas.Ink(), VRect(2, 1, 2, 3));
    EXPECT_NEAR(RedOf(canvas.At(3, 3)), RedOf(BlendColors(kBlackRGB, kWhiteRGB, 85, false)), 1);
    EXPECT_NEAR(RedOf(canvas.At(3, 3)), 170, 1);
}

TEST(PainterClip, NarrowsReplacesAndComesBack) {
    Canvas canvas(60, 60);
    // Paints more than the canvas holds, so the ink is the clip itself. Clear() has to reach
    // beyond the clip, or ink from an earlier call would count.
    const auto painted = [&] {
        canvas.Clear();
        canvas.PaintRect({-100, -100, 200, 200});
        return canvas.Ink();
    };
    canvas.PushZoom(2, 2);
    canvas.PushOrigin(5, 10);
    {
        const StClip outer(canvas, {5, 5, 10, 10});
        // The origin is added before the zoom: (5 + 5) * 2 = 20 and (5 + 10) * 2 = 30.
        EXPECT_EQ(painted(), VRect(20, 30, 20, 20));
        EXPECT_EQ(canvas.GetClipBounds(), VRect(5, 5, 10, 10));
        EXPECT_TRUE(canvas.IsRectVisible({14, 14, 5, 5}));
        // The clip ends before column 15, so a rectangle starting there misses it.
        EXPECT_FALSE(canvas.IsRectVisible({15, 14, 5, 5}));
        // Device coordinates skip zoom and origin: this one reaches pixel (20, 30), the first in
        // the clip, while the next ends short of it.
        EXPECT_TRUE(canvas.IsDeviceRectVisible({15, 25, 6, 6}));
        EXPECT_FALSE(canvas.IsDeviceRectVisible({14, 14, 5, 5}));
        EXPECT_FALSE(canvas.IsRegionVisible(VRegion(0, 0, 20, 60)));
        {
            // The open right and lower sides must not overflow when mapped. The left side becomes
            // (10 + 5) * 2 = 30.
            const StClip inner(canvas, {10, 0, INT32_MAX, INT32_MAX});
            EXPECT_EQ(painted(), VRect(30, 30, 10, 20));
            // Only the place is mapped, (1, 1) to (12, 22); the size stays 3 by 3. Replacing lets
            // the clip leave the outer one, and the end of the inner guard still brings the outer
            // one back.
            canvas.SetClipRegionMapped(VRegion(1, 1, 3, 3), ClipMode::kReplace);
            EXPECT_EQ(painted(), VRect(12, 22, 3, 3));
        }
        EXPECT_EQ(canvas.GetClipRegion().Bounds(), VRect(20, 30, 20, 20));
    }
    EXPECT_EQ(canvas.GetClipRegion().Bounds(), kWholePlane);
}

TEST(PainterBits, AreCopiedStretchedAndCombined) {
    Canvas source(2, 1);
    source.SetPixel(0, 0, kRedRGB);
    Canvas target(4, 3, kBlueRGB);
    source.CopyBits({0, 0, 2, 1}, target, {0, 0, 4, 1}, TransferMode::kCopy);
    target.PushOrigin(1, 1);
    source.CopyBits({0, 0, 2, 1}, target, {0, 0, 2, 1}, TransferMode::kAnd);
    source.CopyBits({0, 0, 2, 1}, target, {0, 1, 2, 1}, TransferMode{6});
    // A dot is the blue backdrop here and 'o' is white. Red combined with blue by kAnd gives
    // black, white leaves the blue, and mode 6 changes nothing in the last row.
    EXPECT_EQ(target.Rows(), (Drawing{"rroo", ".#..", "...."}));
}

TEST(PainterBits, TakeTheSourcesCopyColorsAndItsAlpha) {
    MemoryDC stencil;
    // One bit per pixel: the bitmap has no colors of its own, so the source's copy colors decide,
    // red for painted pixels and blue for erased ones.
    stencil.SetBitmap(::CreateBitmap(4, 1, 1, 1, nullptr));
    VPainter source(stencil.Get(), true);
    source.EraseRect({0, 0, 4, 1});
    source.PaintRect({0, 0, 2, 1});
    source.SetCopyForeColorRGB(kRedRGB);
    source.SetCopyBackColorRGB(kBlueRGB);
    Canvas target(4, 2);
    source.CopyBits({0, 0, 4, 1}, target, {0, 0, 4, 1}, TransferMode::kCopy);
    EXPECT_EQ(target.Rows(), (Drawing{"rrbb", "...."}));

    target.SetBlendAlpha(85);
    // The canvas is both source and target, so it is its own alpha that counts. Red at 85 of 255
    // over white keeps red at 255 and lowers green to 170.
    target.CopyBits({0, 0, 4, 1}, target, {0, 1, 4, 1}, TransferMode::kBlend);
    EXPECT_NEAR(GreenOf(target.At(0, 1)), 170, 1);
    EXPECT_EQ(RedOf(target.At(0, 1)), 255);
}

TEST(Painter, LetsAViewDrawInTheDeviceAndThenSelectsItsOwnColorsAgain) {
    struct View : IDeviceDrawable {
        void PrepareToDraw(int32_t value) override { color = value; }
        // Leaves the device's text color changed on purpose of the test: the second dither must
        // come out black, not blue, so the painter has to select its colors again.
        void DrawInDevice(HDC dc, const VRect& place, bool) override {
            ::SetPixel(dc, place.left, place.top, color);
            ::SetTextColor(dc, color);
        }
        ColorRef color = 0;
    } view;
    Canvas canvas(4, 2);
    const StOrigin origin(canvas, 1, 0);
    canvas.SetFillPattern(Pattern::kGray);
    canvas.PaintRect({0, 0, 3, 1});
    canvas.DrawView(view, {1, 0, 2, 1}, kBlueRGB);
    canvas.PaintRect({0, 1, 3, 1});
    EXPECT_EQ(canvas.Rows(), (Drawing{".#b#", "..#."}));
}

}  // namespace
}  // namespace oldpack
