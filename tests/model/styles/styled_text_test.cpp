/*
 * Draws text into a cell on a canvas and judges the layout by the rectangle of the ink, not by
 * single pixels. InkOf does this for most tests: it clears the canvas, sets the font, lays the
 * text out and draws it. The tests then ask in which third of the cell the ink lies, whether it
 * stays inside, and how far it runs into free room beside the cell.
 */
#include "model/styles/styled_text.h"

#include <gtest/gtest.h>

#include "graphics/painter/computing_painter.h"
#include "model/styles/document_styles.h"
#include "support/canvas.h"

namespace {

// Ninety pixels divide into thirds of 30, and the canvas leaves 100 or more on every side, so ink
// outside the cell is seen.
constexpr VRect kCell(100, 100, 90, 90);

class StyledText : public testing::Test {
protected:
    VRect InkOf(const tsTextPlacement& placement, const wchar_t* text, ValueKind kind = ValueKind::kString,
                const tsRoomBeside& beside = {}, bool wrap = false, const VRect& cell = kCell) {
        tsDocumentStyles styles;
        const tsCellStyle style = styles.MakeDefaultCellStyle(L"Arial", 10);
        canvas_.Clear();
        // The font must be set before the layout is made, since the layout is given this canvas.
        // It stays set afterwards.
        SetPainterFromStyle(style.font, styles.fonts, canvas_);
        tsTextLayout(placement, wrap, text, kind, cell, canvas_).Draw(beside);
        return canvas_.Ink();
    }

    Canvas canvas_{300, 300};
};

/// The third of the cell that the middle of the ink lies in, from 1.
VPoint ThirdOf(const VRect& ink) {
    // Ink centred 45 pixels into the cell gives 45 / 30 + 1 = 2, the middle third.
    return {(ink.left + ink.width / 2 - kCell.left) / 30 + 1,
            (ink.top + ink.height / 2 - kCell.top) / 30 + 1};
}

TEST_F(StyledText, AKeptLineHeightIsWhatTheSystemMeasures) {
    // Each document gives its font the same id.
    for (const uint16_t size : {6, 10, 72}) {
        for (const wchar_t* name : {L"Arial", L"Courier New", L"Tahoma", L"Arial"}) {
            tsDocumentStyles styles;
            const tsStyleFont font = styles.MakeDefaultCellStyle(name, size).font;
            VComputingPainter painter;
            SetPainterFromStyle(font, styles.fonts, painter);
            EXPECT_EQ(GetLineHeightOf(font, styles.fonts), painter.GetTextSize(L"Hg").height) << size;
        }
    }
}

TEST_F(StyledText, EveryAlignmentHoldsUnderEveryRotation) {
    // One counter covers 3 x 3 alignments under 4 rotations: 14 gives horizontal 3, vertical 2 and
    // rotation 1.
    for (uint8_t i = 0; i < 4 * 9; ++i) {
        const uint8_t horizontal = 1 + i % 3;
        const uint8_t vertical = 1 + i / 3 % 3;
        const VRect ink = InkOf(
            {tsHorizontalAlignment{horizontal}, tsVerticalAlignment{vertical}, tsRotation(i / 9)}, L"Hg");
        EXPECT_EQ(ThirdOf(ink), (VPoint{horizontal, vertical})) << "rotation " << i / 9;
        // The union equals the cell just when no ink lies outside it.
        EXPECT_EQ(VRect(kCell).Union(ink), kCell);
    }
    EXPECT_EQ(ThirdOf(InkOf({}, L"Hg")), (VPoint{1, 3}));
    EXPECT_EQ(ThirdOf(InkOf({}, L"12", ValueKind::kReal)), (VPoint{3, 3}));
}

TEST_F(StyledText, ALongTextIsClippedToTheRoomItIsGiven) {
    const wchar_t* text = L"WWWWWWWWWWWWWWWWWWWW";
    EXPECT_LE(InkOf({}, text).Right(), kCell.Right());

    const tsTextOverflow overflow =
        tsTextLayout({}, false, text, ValueKind::kString, kCell, canvas_).GetOverflow();
    EXPECT_TRUE(overflow.after && !overflow.before && overflow.excess > 50);
    // The last pixel of 50 more lies 49 past the cell's last one, give or take one for the
    // letter's edge.
    EXPECT_NEAR(InkOf({}, text, ValueKind::kString, {.after = 50}).Right(), kCell.Right() + 49, 1);
}

// A person may drag a row lower than its font, or a column narrower than a turned text.
TEST_F(StyledText, AShortTextStaysInALowCell) {
    for (const tsRotation rotation : {tsRotation::kNone, tsRotation::kDownwards}) {
        // The cell is six pixels across the line of text: low for a level text, narrow for a
        // turned one.
        const VRect cell = rotation == tsRotation::kNone ? VRect(100, 100, 90, 6) : VRect(100, 100, 6, 90);
        for (const uint8_t anchor : {1, 2, 3}) {
            const VRect ink = InkOf({tsHorizontalAlignment{anchor}, tsVerticalAlignment{anchor}, rotation},
                                    L"Hg", ValueKind::kString, {}, false, cell);
            EXPECT_FALSE(ink.IsEmpty());
            EXPECT_EQ(VRect(cell).Union(ink), cell) << "anchor " << int{anchor};
        }
    }
}

TEST_F(StyledText, ALineShowsUnlessTheCellCutsMoreThanItsLowestPixel) {
    // Drawn for its side effect: it leaves the font on the canvas, so the next line measures the
    // right one.
    InkOf({}, L"H");
    const int32_t line = canvas_.GetTextSize(L"H").height;
    const auto height_of = [&](uint8_t anchor, int32_t height) {
        const tsTextPlacement placement{.vertical = tsVerticalAlignment{anchor}};
        return InkOf(placement, L"H\rH\rH", ValueKind::kString, {}, false, {100, 100, 90, height}).height;
    };
    const int32_t letter = height_of(1, line);
    // Two pixels short of two lines, the second is dropped; one pixel short, it is drawn.
    EXPECT_EQ(height_of(1, 2 * line - 2), letter);
    EXPECT_EQ(height_of(1, 2 * line - 1), line + letter);
    // The middle one of three.
    EXPECT_EQ(height_of(2, line - 1), letter);
}

// A turned text does not wrap, and runs into free cells like any other.
TEST_F(StyledText, WrappingLeavesATurnedTextAsItIs) {
    const tsRoomBeside beside{.before = 100, .after = 100};
    const wchar_t* text = L"words that need more than the height of the cell";
    for (const tsRotation rotation : {tsRotation::kDownwards, tsRotation::kUpwards}) {
        const tsTextPlacement placement{.rotation = rotation};
        const VRect ink = InkOf(placement, text, ValueKind::kString, beside, true);
        // Ink longer than the cell proves that the text really ran out, so the comparison below is
        // not between two clipped texts.
        EXPECT_GT(ink.height, kCell.height);
        EXPECT_EQ(ink, InkOf(placement, text, ValueKind::kString, beside));
    }
}

}  // namespace
