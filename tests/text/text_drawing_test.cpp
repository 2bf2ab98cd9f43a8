/*
 * Compares what the text code measures and paints with what a canvas of 300 by 120 measures and
 * shows. Text is drawn into the canvas, and the bounds of its ink or the count of a colour tell
 * where it went. Some tests go through the editor and others through the functions that take a
 * rectangle. Where no painter is given, the current port decides, so those tests set one on the
 * canvas first.
 */
#include <gtest/gtest.h>

#include "abi/mac_layer/ports.h"
#include "core/scope_exit.h"
#include "support/canvas.h"
#include "text/shared_text_edit.h"

namespace oldpack {
namespace {

using namespace text_option;

class TextDrawingTest : public testing::Test {
protected:
    TextDrawingTest() {
        canvas_.SetFontName(L"Arial");
        canvas_.SetFontSize(12);
    }

    VRect InkOf(const wchar_t* text, const VRect& rect, const TextInRectOptions& options) {
        // Clears what an earlier call drew, since the ink is measured over the whole canvas.
        canvas_.Clear();
        DrawTextInRect(&canvas_, text, rect, options);
        return canvas_.Ink();
    }

    Canvas canvas_{300, 120};
};

TEST_F(TextDrawingTest, MeasuresLikeThePainter) {
    VFrameTextEdit editor(nullptr, kMultiLine, VRect(0, 0, 60, 20));
    // The editor counts its size in pixels and the canvas in points: 12 points at 96 dpi are 12 *
    // 96 / 72 = 16 pixels.
    editor.SetFontSize(16);
    editor.SetText(L"Some words to measure");
    const VExtent line = editor.GetTextExtent();
    EXPECT_NEAR(line.width, canvas_.GetStringWidth(L"Some words to measure"), 3);
    EXPECT_NEAR(line.height, canvas_.GetLineHeight(), 1);

    // The inset widens the text by 2 and moves its first character by as much.
    editor.SetTextInsets({.left = 2});
    EXPECT_EQ(editor.GetTextExtent().width, line.width + 2);
    EXPECT_EQ(editor.GetCharPosition(0).x, 2);

    editor.SetSize(100, 20, RedrawMode::kNone);
    editor.SetOption(kWordWrap, true);
    EXPECT_EQ(editor.GetTextExtent().height, 2 * line.height);
    EXPECT_EQ(editor.GetLineCount(), 2);
}

TEST_F(TextDrawingTest, WithoutAPainterThePortsOwnFontCounts) {
    const mac::Port port = mac::NewDevicePort(canvas_.GetDC());
    const HFONT font = ::CreateFontW(-30, 0, 0, 0, FW_BOLD, 0, 0, 0, 0, 0, 0, 0, 0, L"Arial");
    const HGDIOBJ previous = ::SelectObject(canvas_.GetDC(), font);
    // The former font is selected again before the test's font is deleted, because a font can't be
    // deleted while a device context still uses it.
    const ScopeExit restore([&] {
        ::SelectObject(canvas_.GetDC(), previous);
        ::DeleteObject(font);
        mac::DisposePort(port);
    });
    mac::SetPort(port);
    SIZE size = {};
    ::GetTextExtentPoint32W(canvas_.GetDC(), L"HIH", 3, &size);
    const VExtent measured = MeasureTextInRect(nullptr, L"HIH", {0, 0, 200, 50});
    EXPECT_NEAR(measured.width, size.cx, 4);
    EXPECT_NEAR(measured.height, size.cy, 3);
}

TEST_F(TextDrawingTest, OnADeviceAPixelBecomesAPoint) {
    const mac::Port port = mac::NewDevicePort(canvas_.GetDC());
    const ScopeExit dispose([port] { mac::DisposePort(port); });
    mac::SetPort(port);
    VFrameTextEdit editor(nullptr, 0, VRect(0, 0, 200, 40));
    editor.SetFontSize(18);
    editor.SetText(L"HHHHHHHH");

    // Only heights are compared: Wine keeps the widths of letters when the zoom changes.
    const VExtent screen = editor.GetTextExtent();
    for (const bool through_metafile : {false, true}) {
        const VExtent device =
            editor.GetTextExtent({.for_device = true, .through_metafile = through_metafile});
        EXPECT_NEAR(device.height, screen.height, 2) << through_metafile;
    }
    editor.DrawInto(nullptr, {30, 30, 150, 40}, true);
    // On a device the rectangle is in points: 30 points are 30 * 96 / 72 = 40 pixels.
    EXPECT_NEAR(canvas_.Ink().left, 40, 3);
    EXPECT_NEAR(canvas_.Ink().Bottom(), 40 + 22, 2);
    // Measuring and drawing for the device must leave the editor set up for the screen.
    EXPECT_EQ(editor.GetTextExtent(), screen);
}

TEST_F(TextDrawingTest, OnAMirroredDeviceALineBeginsOnTheRight) {
    VFrameTextEdit editor(nullptr, 0, VRect(0, 0, 100, 20));
    editor.SetFontSize(16);
    editor.SetText(L"F");
    ::SetLayout(canvas_.GetDC(), LAYOUT_RTL);
    editor.DrawInto(&canvas_, {0, 0, 100, 20}, false);
    ::SetLayout(canvas_.GetDC(), 0);
    const VRect ink = canvas_.Ink();
    // A mirrored context counts x from the right edge, so a line that begins at 0 ends its ink
    // near 300. The letter itself is not turned: the stem of the F still fills the two leftmost
    // columns of the ink.
    EXPECT_NEAR(ink.Right(), 298, 3);
    EXPECT_LT(ink.width, 12);
    EXPECT_GT(canvas_.Count(kBlackRGB, {ink.left, ink.top, 2, ink.height}), ink.height - 2) << "not mirrored";
}

TEST_F(TextDrawingTest, PlacesTheTextInItsRectangle) {
    const VRect rect(20, 10, 200, 90);
    const VRect top_left = InkOf(L"HIH", rect, {});
    EXPECT_NEAR(top_left.left, 22, 2);
    EXPECT_NEAR(top_left.top, 13, 2);

    const VRect bottom_right =
        InkOf(L"HIH", rect, {.horizontal = HorizontalAlign::kRight, .vertical = VerticalAlign::kBottom});
    // The rectangle ends at 20 + 200 = 220 and 10 + 90 = 100, and the ink stops just short of
    // both. A space at the end counts as width and pushes the letters further left.
    EXPECT_NEAR(bottom_right.Right(), 218, 2);
    EXPECT_NEAR(bottom_right.Bottom(), 96, 2);
    EXPECT_LT(InkOf(L"HIH ", {20, 10, 200, 20}, {.horizontal = HorizontalAlign::kRight}).Right(),
              bottom_right.Right() - 1);

    const VRect middle = InkOf(L"HIH", rect, {.horizontal = HorizontalAlign::kCenter, .centre_line = true});
    // The centre is 20 + 200 / 2 = 120 across and 10 + 90 / 2 = 55 down.
    EXPECT_NEAR(middle.left + middle.width / 2, 120, 2);
    EXPECT_NEAR(middle.top + middle.height / 2, 55, 3);
}

TEST_F(TextDrawingTest, LeavesTheBackgroundAlone) {
    Canvas green(100, 20, kGreenRGB);
    green.SetFontSize(12);
    green.SetTextColorRGB(kRedRGB);
    DrawTextInRect(&green, L"HIH", {0, 0, 100, 20});
    EXPECT_GT(green.Count(kRedRGB), 0);
    // White would mean that the text had painted a background of its own over the green.
    EXPECT_EQ(green.Count(kWhiteRGB), 0);
}

TEST_F(TextDrawingTest, WrapsInAHighRectangleAndTruncatesInALowOne) {
    const wchar_t* text = L"Some words to measure";
    // The height decides: 20 has room for one line, which runs on past the width of 100, while 60
    // lets the same text wrap into two.
    const VExtent line = MeasureTextInRect(&canvas_, text, {0, 0, 100, 20});
    EXPECT_GT(line.width, 100);
    EXPECT_EQ(MeasureTextInRect(&canvas_, text, {0, 0, 100, 60}).height, 2 * line.height);

    const VExtent cut = MeasureTextInRect(&canvas_, text, {0, 0, 100, 20}, {.truncate = true});
    EXPECT_LE(cut.width, 100);
    EXPECT_GT(cut.width, 85);
    EXPECT_EQ(TruncateTextWithEllipsis(L"W", 14), L"...");
    EXPECT_EQ(TruncateTextWithEllipsis(L"Wide", 3), L"W...");
}

TEST_F(TextDrawingTest, StyleRunsChangeTheSize) {
    const VExtent plain = MeasureStyledText(&canvas_, L"ab cd", {0, 0, 200, 20}, {}, {});
    // The run covers cd, units 3 and 4. 32 pixels are twice the canvas's 12 points, so cd adds its
    // own width once more and the line doubles in height.
    const TextStyleRun runs[] = {{{3, 5}, {.size = 32}}};
    const VExtent styled = MeasureStyledText(&canvas_, L"ab cd", {0, 0, 200, 20}, {}, runs);
    EXPECT_NEAR(styled.width, plain.width + canvas_.GetStringWidth(L"cd"), 3);
    EXPECT_NEAR(styled.height, 2 * plain.height, 3);
}

}  // namespace
}  // namespace oldpack
