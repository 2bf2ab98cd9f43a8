/*
 * Draws borders onto small canvases and compares the pixels with pictures, ink bounds or counts.
 * The two frame tests go the whole way: they size the lines of a sheet, apply borders to a cell
 * and draw the edges the sheet then holds. The others draw a single line or a sample directly.
 */
#include "graphics/painter/painter_guards.h"
#include "model/borders/border_drawing.h"
#include "model/borders/edge_drawing.h"
#include "model/borders/edge_list.h"
#include "support/canvas.h"
#include "support/test_sheet.h"

namespace {

TEST(BorderDrawing, DoubleLinesJoinAtTheCornersOfTheLastCell) {
    const TestSheet sheet;
    for (const Axis axis : kBothAxes) {
        sheet->SetLineCount(axis, 2);
        sheet->ResizeLine(axis, 0, 5);
    }
    tsBorders box;
    for (const tsBorderSide side : {kBorderLeft, kBorderTop, kBorderRight, kBorderBottom}) {
        box[side] = {kBorderFirstDouble, 0, 0, 0};
    }
    sheet->ApplyBordersToRange(Block(L"B2"), box);

    Canvas canvas(10, 10);
    // Cells are 5 pixels in size, so the edges of B2 fall on pixels 4 and 9. A double line takes
    // the pixel on either side: 3 and 5, 8 and 10. Less the origin of 2, these are 1, 3, 6 and 8
    // on the canvas.
    const StOrigin origin(canvas, -2, -2);
    DrawBorders(sheet->Edges(), *sheet, canvas, {{0, 0, 12, 12}, Zoom::kUnzoomed});
    // clang-format off
    EXPECT_EQ(canvas.Rows(), Drawing({"..........",
                                      ".########.",
                                      ".#......#.",
                                      ".#.####.#.",
                                      ".#.#..#.#.",
                                      ".#.#..#.#.",
                                      ".#.####.#.",
                                      ".#......#.",
                                      ".########.",
                                      ".........."}));
    // clang-format on
}

TEST(BorderDrawing, AFrameAroundTheFirstCellsIsClosedBesideTheHeaders) {
    const TestSheet sheet;
    for (const Axis axis : kBothAxes) sheet->ResizeLine(axis, 0, 5);
    tsBorders box;
    for (const tsBorderSide side : {kBorderLeft, kBorderTop, kBorderRight, kBorderBottom})
        box[side] = {1, 0, 0, 0};
    sheet->ApplyBordersToRange(Block(L"A1"), box);

    Canvas canvas(7, 7);
    DrawBorders(sheet->Edges(), *sheet, canvas, {{0, 0, 7, 7}, Zoom::kUnzoomed});
    // clang-format off
    EXPECT_EQ(canvas.Rows(), Drawing({"#####..",
                                      "#...#..",
                                      "#...#..",
                                      "#...#..",
                                      "#####..",
                                      ".......",
                                      "......."}));
    // clang-format on
}

TEST(BorderDrawing, ALineReachesOverASolidCrossingAndStopsAtADoubleOne) {
    Canvas canvas(30, 30);
    DrawBorderLine({1, 255, 0, 0}, canvas, Axis::kVertical, {5, 10}, {5, 20}, {.after = 4},
                   {.before = kBorderFirstDouble, .after = kBorderFirstDouble});
    DrawBorderLine({200, 0, 0, 0}, canvas, Axis::kHorizontal, {0, 0}, {20, 0});
    // The red line was asked for from 10 to 20 but covers 8 to 19: it goes 2 pixels further over
    // the solid crossing and ends before the double one. Style 200 added no ink.
    EXPECT_EQ(canvas.Ink(), VRect(5, 8, 1, 12));
    EXPECT_EQ(canvas.Count(kRedRGB), 12);
}

// On a screen of 175 %, the menu's rows cut the label off.
TEST(BorderDrawing, TheLabelOfASampleIsNoHigherThanItsBox) {
    Canvas canvas(60, 20);
    for (const uint8_t style : {kBorderNone, kBorderQuarterPoint}) {
        DrawBorderSample({style, 0, 0, 0}, canvas, {0, 0, 60, 8});
        // Reads the font that drawing the sample left set in the canvas.
        EXPECT_LE(canvas.GetFontHeight(), 8) << int{style};
    }
}

}  // namespace
