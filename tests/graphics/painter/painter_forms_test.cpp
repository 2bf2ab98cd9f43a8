/*
 * Runs painters on real device contexts and checks what they leave in the device, how buffered
 * drawing reaches the window, and how many GDI objects they hold. Drawings are read back as rows
 * of letters or as the bounding box of their ink. The Buffering fixture starts its tests with a
 * clip set, a buffer open and red painted into it, and a shared closing check shows that the
 * painter then draws straight to the window again.
 */
#include <gtest/gtest.h>

#include "graphics/painter/computing_painter.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/painter/screen_painter.h"
#include "graphics/shapes/region.h"
#include "support/canvas.h"

namespace oldpack {
namespace {

auto StateOf(HDC dc) {
    return std::tuple(::GetTextAlign(dc), ::GetTextColor(dc), ::GetBkColor(dc), ::GetBkMode(dc),
                      ::GetROP2(dc), ::GetCurrentObject(dc, OBJ_PEN), ::GetCurrentObject(dc, OBJ_BRUSH),
                      ::GetCurrentObject(dc, OBJ_FONT));
}

void DrawALittleOfEverything(VPainter& painter, ColorRef color) {
    const StClip clip(painter, {0, 0, 20, 20});
    painter.SetFillColorRGB(color);
    painter.SetPenColorRGB(color);
    painter.SetPenPattern(Pattern::kGray);
    painter.FrameAndPaintRect({0, 0, 10, 10});
    // Colors 0 to 5 give the sizes 8, 9, 10, 8, 9, 10, so a few colors also bring several fonts
    // into use.
    painter.SetFontSize(8 + color % 3);
    painter.DrawTextInRect(L"Text", HorizontalAlign::kLeft, VerticalAlign::kTop, {0, 0, 20, 20}, true);
    painter.PaintTranslucentRect({0, 0, 5, 5}, 85, LookColor::kSelection);
    painter.SetPenMode(PenMode::kInvert);
    painter.DrawLine(0, 0, 9, 9);
}

TEST(Painter, GivesTheDeviceItsStateBack) {
    const MemoryDC device(ScreenDC().Get(), {20, 20});
    ::SetTextColor(device.Get(), kGreenRGB);
    const auto before = StateOf(device.Get());
    {
        VScreenPainter painter(device.Get());
        DrawALittleOfEverything(painter, kRedRGB);
        // Checked while the painter lives, for without a change here the equality after its end
        // would prove nothing.
        EXPECT_NE(StateOf(device.Get()), before);
    }
    EXPECT_EQ(StateOf(device.Get()), before);
}

TEST(Painter, BufferedLettersAreNoMirrorImagesWhereTheWindowRunsFromRightToLeft) {
    Canvas window(40, 30);
    ::SetLayout(window.GetDC(), LAYOUT_RTL);
    {
        VScreenPainter painter(window.GetDC());
        painter.BeginBuffer({0, 0, 40, 30});
        painter.SetFillColorRGB(kWhiteRGB);
        painter.PaintRect({0, 0, 40, 30});
        painter.SetFontName(L"Arial");
        painter.SetFontSize(16);
        painter.DrawTextInRect(L"L", HorizontalAlign::kLeft, VerticalAlign::kTop, {0, 0, 40, 30}, true);
        painter.FlushOffscreen(AfterFlush::kEndBuffer);
    }
    ::SetLayout(window.GetDC(), 0);
    const VRect ink = window.Ink();
    // Left-aligned text starts at the right edge under the right-to-left layout. With the layout
    // reset, x counts from the left again, and the ink must lie in the right half.
    EXPECT_GT(ink.left, 20);
    // The top three rows of an L hold only its stem, which stands at the left of the ink. In a
    // mirror image it would stand at the right.
    EXPECT_EQ(window.Ink({ink.left, ink.top, ink.width, 3}).left, ink.left);
}

TEST(Painter, MapsLookKinds) {
    VComputingPainter painter;
    // The first number is asked for, the second is what the painter keeps. One painter runs
    // through all pairs, so its look carries over from one pair to the next.
    const std::pair<int32_t, int32_t> cases[] = {{1, 4}, {2, 6}, {5, 4}, {3, 6}, {7, 7}, {-2, 7}, {-1, 6}};
    for (const auto& [asked, kept] : cases) {
        SCOPED_TRACE(asked);
        const LookKind before = painter.GetLook();
        EXPECT_EQ(painter.SetLook(LookKind{asked}), before);
        EXPECT_EQ(painter.GetLook(), LookKind{kept});
    }
}

TEST(Painter, NativeDrawingKeepsTheOriginAndCannotSpoilTheColors) {
    Canvas canvas(8, 2);
    VScreenPainter painter(canvas.GetDC());
    painter.PushOrigin(2, 0);
    painter.SetFillPattern(Pattern::kGray);
    painter.PaintRect({0, 0, 4, 1});
    {
        const StNativeDrawing native(painter);
        ::SetTextColor(painter.GetDC(), kRedRGB);
    }
    painter.PaintRect({0, 1, 4, 1});
    // Pixels where x + y is odd are black in both rows, so the pattern is phased by the device and
    // not by the origin of 2. Red left over from the native text color would show in the second
    // row.
    EXPECT_EQ(canvas.Rows(), (Drawing{"...#.#..", "..#.#..."}));
}

class Buffering : public testing::Test {
protected:
    Buffering() {
        // The clip ends at column 6 and the buffer covers columns 2 to 7 from row 1 on, so at most
        // columns 2 to 6 of rows 1 to 3 can turn red.
        painter.SetClipRect({0, 0, 7, 4}, ClipMode::kReplace);
        painter.BeginBuffer({2, 1, 6, 3});
        painter.SetFillColorRGB(kRedRGB);
        painter.PaintRect({0, 0, 8, 4});
    }

    void ExpectToPaintTheWindowAgain() {
        EXPECT_FALSE(painter.IsBuffered());
        painter.SetFillColorRGB(kBlueRGB);
        // Columns 1 to 8 are asked for, and the clip cuts them to 1 to 6. A leftover origin or
        // zoom would change these rows.
        painter.PaintRect({1, 0, 8, 4});
        EXPECT_EQ(window.Rows(), Drawing(4, ".bbbbbb."));
    }

    // The window comes first because the painter is built on its device context and must be
    // destroyed before it.
    Canvas window{8, 4};
    VScreenPainter painter{window.GetDC()};
};

TEST_F(Buffering, ShowsOnlyWhatIsFlushedAndLetThroughByTheClip) {
    EXPECT_FALSE(painter.BeginBuffer({0, 0, 8, 4}));
    EXPECT_EQ(painter.GetOrigin(), VPoint());
    EXPECT_EQ(window.Ink(), VRect());
    painter.FlushOffscreenRect({3, 2, 2, 1}, AfterFlush::kKeepBuffer);
    EXPECT_EQ(window.Rows(), (Drawing{"........", "........", "...rr...", "........"}));
    painter.FlushOffscreen(AfterFlush::kEndBuffer);
    EXPECT_EQ(window.Ink(), VRect(2, 1, 5, 3));
    ExpectToPaintTheWindowAgain();
}

TEST_F(Buffering, FlushesARegion) {
    VRegion region(2, 1, 1, 1);
    region.UnionRect({6, 3, 2, 1});
    painter.FlushOffscreenRegion(region, AfterFlush::kEndBuffer);
    EXPECT_EQ(window.Rows(), (Drawing{"........", "..r.....", "........", "......r."}));
    ExpectToPaintTheWindowAgain();
}

// Each update has a buffer of its own, and together they fill the window.
TEST(Buffers, PutPatternsWhereTheWindowHasThem) {
    const auto draw = [](VPainter& painter) {
        painter.SetPenPattern(Pattern::kGray);
        painter.DrawLine(5, 0, 5, 15);
        painter.SetFillPattern(Pattern::kGray);
        painter.SetFillColorRGB(kBlackRGB);
        painter.PaintRect({8, 0, 8, 16});
    };
    Canvas whole(16, 16);
    draw(whole);
    Canvas window(16, 16);
    // The second buffer starts at (0, 5). A checkerboard phased by the buffer's corner would be
    // shifted by an odd number of rows there and come out inverted.
    for (const VRect& update : {VRect(0, 0, 16, 5), VRect(0, 5, 9, 11), VRect(9, 5, 7, 11)}) {
        VScreenPainter painter(window.GetDC());
        painter.BeginBuffer(update);
        painter.EraseRect({0, 0, 16, 16});
        draw(painter);
        painter.FlushOffscreen(AfterFlush::kEndBuffer);
    }
    EXPECT_EQ(window.Rows(), whole.Rows());
}

TEST_F(Buffering, CanBeDiscarded) {
    painter.EndDraw();
    EXPECT_EQ(window.Ink(), VRect());
    ExpectToPaintTheWindowAgain();
}

TEST_F(Buffering, EndsWithTheDeviceAsZoomAndOriginDo) {
    painter.PushOrigin(3, 1);
    painter.PushZoom(2, 2);
    // The origin and the zoom are still pushed here, so ReleaseDevice has to undo both along with
    // the buffer.
    painter.ReleaseDevice();
    EXPECT_EQ(window.Ink(), VRect());
    ExpectToPaintTheWindowAgain();
}

TEST(GdiObjects, AreNeitherLeakedNorMadeAgainByBufferedDraws) {
    Canvas window(20, 20);
    const auto draw = [&](ColorRef color) {
        VScreenPainter painter(window.GetDC());
        painter.BeginBuffer({0, 0, 20, 20});
        DrawALittleOfEverything(painter, color);
        VComputingPainter().GetStringWidth(L"Text");
        painter.SaveClip();
        // Even colors end with the buffer still open, and no color restores the saved clip, so the
        // rest is left to the destructor.
        if (color % 2) painter.FlushOffscreen(AfterFlush::kEndBuffer);
    };
    // Six colors pair each of the three font sizes with both endings, so whatever is cached exists
    // before the count is taken.
    for (ColorRef color = 0; color < 6; ++color) draw(color);
    const int32_t before = CountGdiObjects();
    for (ColorRef round = 0; round < 300; ++round) draw(round % 6);
    EXPECT_EQ(CountGdiObjects(), before);

    const VRegion one_more;
    EXPECT_EQ(CountGdiObjects(), before + 1) << "the count is to be trusted";
}

TEST(GdiObjects, StayBoundedAndThoseInUseOutliveTheCache) {
    Canvas holder(8, 1);
    holder.SetFillColorRGB(kRedRGB);
    holder.PaintRect({0, 0, 1, 1});
    const int32_t before = CountGdiObjects();
    Canvas other(8, 1);
    for (ColorRef color = 0x100000; color < 0x100000 + 5000; ++color) {
        other.SetFillColorRGB(color);
        other.PaintRect({0, 0, 1, 1});
    }
    EXPECT_LT(CountGdiObjects() - before, 600);
    // The red was set before 5000 other colors went by, and must still paint.
    holder.PaintRect({0, 0, 8, 1});
    EXPECT_EQ(holder.Count(kRedRGB), 8);
}

TEST(OffscreenPainter, WithoutABitmapDrawsNothingSafely) {
    VOffscreenPainter painter(10, 10, 7);
    EXPECT_EQ(painter.GetDC(), nullptr);
    DrawALittleOfEverything(painter, kRedRGB);
    EXPECT_EQ(painter.GetLineHeight(), 0);
}

}  // namespace
}  // namespace oldpack
