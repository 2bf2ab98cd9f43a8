/*
 * Tests the cell border dialog and its two views, the chooser of line styles and the viewer that
 * previews the borders. The dialog tests queue user actions with Expect, and Run then opens the
 * dialog on a range and plays them. Results are read from the sheet's edges, where neighboring
 * cells share a line, and through undo. The view tests draw on a canvas and count red pixels.
 */
#include "dialogs/borders/border_chooser.h"
#include "dialogs/borders/border_viewer.h"
#include "model/borders/edge_list.h"
#include "support/area_dialog_test.h"
#include "support/canvas_view.h"
#include "views/scrolling/view_scroller.h"

namespace {

using CellBorderDialog = AreaDialogTest;
using area_command::kCellBorders;

/// A point in the chooser's cell for a style from 1 to 12.
POINT CellOfStyle(int style) {
    // Cells are 80 by 22 in two columns, with odd styles on the left, and the first pair lies in
    // the third row. Style 1 gives (40, 55), style 2 gives (120, 55) and style 3 gives (40, 77).
    return {(style + 1) % 2 * 80 + 40, (style + 3) / 2 * 22 + 11};
}

TEST_F(CellBorderDialog, PresetsAndBoxesPutTheChosenLine) {
    // The outer border gets the red line first. The thin line then goes to the inside through
    // bAll, and the click on chkHInner takes the horizontal inner lines away again.
    Expect(L"TSCellBorder")
        .ClickArea(L"vChooser", CellOfStyle(kBorderThickThin))
        .Choose(L"arColors", L"Red")
        .Click(L"bBorder")
        .ClickArea(L"vChooser", CellOfStyle(kBorderThinnest))
        .Click(L"bAll")
        .Click(L"chkHInner")
        .Screenshot()
        .Click(L"bOK");
    Run(L"B2:D4", kCellBorders);
    const auto line_at = [&](std::wstring_view cell, tsBorderSide side) {
        return sheet_.Edges().CollectBorders(std::array{Block(cell)})[side];
    };
    EXPECT_EQ(line_at(L"C2", kBorderTop), (tsBorderLine{kBorderThickThin, 255, 0, 0}));
    // The left edge of E3 is the right edge of the range. There the double line is mirrored, so
    // thick-thin becomes thin-thick.
    EXPECT_EQ(line_at(L"E3", kBorderLeft).style, kBorderThinThick);
    EXPECT_EQ(line_at(L"C3", kBorderLeft).style, kBorderThinnest);
    EXPECT_EQ(line_at(L"C3", kBorderTop).style, kBorderNone);

    Expect(L"TSCellBorder")
        .PressKeyInArea(L"vChooser", VK_DOWN)
        .PressKeyInArea(L"vChooser", VK_DOWN)
        .PressKeyInArea(L"vChooser", VK_RIGHT)
        .Click(L"bBottom")
        .Click(L"bOK");
    // The keys lead to style 3, which is put in black because no color was chosen this time.
    Run(kCellBorders);
    // The top of C5 is the bottom of the range. The preset leaves this line only, so the one above
    // C2 goes.
    EXPECT_EQ(line_at(L"C5", kBorderTop), (tsBorderLine{3, 0, 0, 0}));
    EXPECT_EQ(line_at(L"C2", kBorderTop).style, kBorderNone);
    // The whole dialog is one step to undo, which brings the earlier border back.
    sheet_.UndoMgr().Undo();
    EXPECT_EQ(line_at(L"C2", kBorderTop).style, kBorderThickThin);
}

TEST_F(CellBorderDialog, WithoutAChangeNothingIsApplied) {
    Expect(L"TSCellBorder")
        .Then(IsDisabled(L"bAll"))
        .Then(IsDisabled(L"chkHInner"))
        .ClickArea(L"vChooser", CellOfStyle(2))
        .Click(L"bColumn")
        .Screenshot(L"TSCellBorderRow")
        .Click(L"bRestore")
        .Click(L"bOK");
    // A single row has no horizontal inner lines, so the controls for them are disabled. The
    // preset is taken back by bRestore before bOK, which leaves nothing to apply.
    Run(L"B2:D2", kCellBorders);
    // Here a border is put, but the dialog is cancelled.
    Expect(L"TSCellBorder").ClickArea(L"vChooser", CellOfStyle(2)).Click(L"bBorder").Escape();
    Run(kCellBorders);
    EXPECT_FALSE(sheet_.UndoMgr().CanUndo());
}

TEST(BorderViews, TheViewerShowsTheInnerLinesThatTheRangeHas) {
    CanvasView top(100, 60);
    tsBorders borders;
    borders[kBorderInnerVertical] = borders[kBorderInnerHorizontal] = {kBorderThinnest, 255, 0, 0};
    // Both inner lines are set, but the range has only the vertical one. It shows as 41 pixels at
    // x = 50, the middle of the width.
    top.MakeSubFrame<tsBorderViewer>(PerAxis<bool>{true, false}).SetBorders(borders);
    EXPECT_EQ(top.Repaint().Count(kRedRGB), 41);
    EXPECT_EQ(top.GetCanvas().At(50, 20), kRedRGB);
}

TEST(BorderViews, TheViewerTakesOneLineAtATime) {
    // Pairs each setter with its side. Setting one line must show as many red pixels as passing
    // the whole set of borders, and since the lines add up, a setter that drops earlier ones fails
    // too.
    const std::pair<void (tsBorderViewer::*)(const tsBorderLine&), tsBorderSide> setters[] = {
        {&tsBorderViewer::SetLeftLine, kBorderLeft},
        {&tsBorderViewer::SetInnerVerticalLine, kBorderInnerVertical},
        {&tsBorderViewer::SetRightLine, kBorderRight},
        {&tsBorderViewer::SetTopLine, kBorderTop},
        {&tsBorderViewer::SetInnerHorizontalLine, kBorderInnerHorizontal},
        {&tsBorderViewer::SetBottomLine, kBorderBottom},
    };
    CanvasView by_line(100, 60);
    CanvasView at_once(100, 60);
    auto& viewer = by_line.MakeSubFrame<tsBorderViewer>(PerAxis<bool>{true, true});
    auto& model = at_once.MakeSubFrame<tsBorderViewer>(PerAxis<bool>{true, true});
    tsBorders borders;
    for (const auto& [setter, side] : setters) {
        borders[side] = {kBorderThinnest, 255, 0, 0};
        model.SetBorders(borders);
        (viewer.*setter)(borders[side]);
        EXPECT_EQ(by_line.Repaint().Count(kRedRGB), at_once.Repaint().Count(kRedRGB)) << int{side};
    }
}

TEST(BorderViews, TheChooserStandsATinyArea) {
    // The area is smaller than a single cell of the chooser.
    CanvasView top(1, 5);
    auto& scroller = top.MakeSubFrame<VViewScroller>(VScrollerOptions());
    auto& chooser = scroller.MakeSubFrame<tsBorderChooser>();
    scroller.SetScrolledView(&chooser, Relayout::kYes);
    EXPECT_EQ(chooser.GetLineStyle(), kBorderNotSet);
    // Resetting turns "not set" into "none", which are different states.
    chooser.Reset();
    top.Repaint();
    EXPECT_EQ(chooser.GetLineStyle(), kBorderNone);
}

}  // namespace
