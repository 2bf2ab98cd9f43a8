/*
 * Tests the print settings dialog, the print preview and the view that displays a page. Dialog
 * tests queue the user's actions with Expect, and the dialog's Run plays them on a test sheet. The
 * view is also tested without a dialog, where its page rectangle shows the effect of scrolling,
 * zooming and dragging. Page number texts are checked on their own.
 */
#include "devhost/forms/form_window.h"
#include "devhost/services/alerts.h"
#include "dialogs/printing/print_dialog.h"
#include "dialogs/printing/print_preview_dialog.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/picture.h"
#include "sheet/printing/sheet_printing.h"
#include "support/canvas.h"
#include "support/dialog_test.h"
#include "support/pointer_driver.h"
#include "support/test_sheet.h"
#include "support/test_window.h"

namespace {

class PrintDialogs : public DialogTest {
protected:
    TestSheet sheet_;
    // Must stay below sheet_: members are initialized in the order they are declared, and this one
    // refers into the sheet.
    tsPrintSettings& settings_ = sheet_->Printing().Settings();
};

TEST_F(PrintDialogs, SettingsAreStoredWithinBoundsWhenConfirmed) {
    settings_.titles[Axis::kColumns] = {1, 2};
    // Clears the mark, so that a cancelled dialog can be seen to leave the sheet unmodified.
    sheet_->SetModified(false);
    Expect(L"TSPrintSettings").Then(ShowsValue(L"chkCols", 1)).Type(L"vTopLeft", L"lost").Escape();
    EXPECT_FALSE(tsPrintDialog(*sheet_).Run());
    EXPECT_FALSE(sheet_->IsModified());

    Expect(L"TSPrintSettings")
        .Type(L"vBottomCenter", L"#p")
        .Type(L"vLeftMargin", L"70000")
        .Type(L"vTopMargin", L"-4")
        .Type(L"vRightMargin", L"wide")
        .Click(L"chkCols")
        .Click(L"chkRows")
        .Type(L"vFirstRow", L"5")
        .Type(L"vLastRow", L"3")
        .Click(L"chkCentered")
        .Screenshot()
        .Click(L"bOK");
    EXPECT_TRUE(tsPrintDialog(*sheet_).Run());
    EXPECT_FALSE(settings_.GetText(tsPageTextPosition::kTopLeft));
    EXPECT_EQ(settings_.GetText(tsPageTextPosition::kBottomCenter).value().View(), L"#p");
    // 70000 is cut to INT16_MAX and -4 is raised to 0. Text that is no number ends as 16.
    EXPECT_EQ(std::tuple(settings_.margins.left, settings_.margins.top, settings_.margins.right),
              std::tuple(INT16_MAX, 0, 16));
    // The click on chkCols switches the column titles off, which is stored as 0. Rows 5 to 3 are
    // out of order, so the last is raised to 5.
    EXPECT_EQ(std::tuple(settings_.titles.horizontal.first, settings_.titles.vertical.first,
                         settings_.titles.vertical.last),
              std::tuple(0, 5, 5));
    EXPECT_TRUE(settings_.centered && settings_.print_grid && sheet_->IsModified());
}

TEST_F(PrintDialogs, ThePreviewTurnsPagesInAnAreaThatFillsItsWindow) {
    sheet_.Enter(L"A1", L"first");
    sheet_.Enter(L"I2", L"second");
    // Checked before and after the window is resized, since the area has to grow along with it.
    const auto area_fills_window = [](devhost::Form& form) {
        RECT client;
        ::GetClientRect(form.Window()->Handle(), &client);
        EXPECT_EQ(form.At(L"vPreview").bounds.right, client.right);
        EXPECT_EQ(form.At(L"vPreview").bounds.bottom, client.bottom);
    };
    Expect(L"TSPrintPreview")
        .Then(ShowsText(L"pageholder", L"Page 1 of 2"))
        .Then(IsDisabled(L"bPrevious"))
        .Then(area_fills_window)
        .Screenshot()
        .Click(L"bNext")
        .Then(ShowsText(L"pageholder", L"Page 2 of 2"))
        .Then(IsDisabled(L"bNext"))
        .Choose(L"arZoom", L"50")
        .Then([](devhost::Form& form) {
            ::SetWindowPos(form.Window()->Handle(), nullptr, 0, 0, 700, 700, SWP_NOMOVE | SWP_NOZORDER);
        })
        .Then(area_fills_window)
        .Screenshot(L"TSPrintPreview-half")
        .Click(L"bPrevious")
        .Then(ShowsText(L"pageholder", L"Page 1 of 2"))
        .Escape();
    tsPrintPreviewDialog(*sheet_).Run();
}

// The preview's pages are those that would be printed by now.
TEST_F(PrintDialogs, ThePreviewFollowsAProgramThatChangesTheSheet) {
    sheet_.Enter(L"A1", L"first");
    // Far enough to the right of A1 to need a second page.
    sheet_.Enter(L"I2", L"second");
    Expect(L"TSPrintPreview")
        .Then(ShowsText(L"pageholder", L"Page 1 of 2"))
        .Then([&](devhost::Form&) { sheet_.Enter(L"Q3", L"third"); })
        .Click(L"bNext")
        .Then(ShowsText(L"pageholder", L"Page 2 of 3"))
        .Click(L"bNext")
        .Then(ShowsText(L"pageholder", L"Page 3 of 3"))
        .Then([&](devhost::Form&) { sheet_->DeleteLines(Axis::kRows, 2, 2, AdjustSelection::kYes); })
        .Click(L"bPrevious")
        .Then(ShowsText(L"pageholder", L"Page 1 of 1"))
        .Then(IsDisabled(L"bNext"))
        .Escape();
    // Q3 adds a third page while the preview is open. Deleting rows 2 and 3 then leaves only the
    // first, so going back from page 3 must end at page 1 of 1 and not at a page 2 that is gone.
    tsPrintPreviewDialog(*sheet_).Run();
}

TEST_F(PrintDialogs, ThePreviewOfAnEmptySheetOnlySaysSo) {
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    // Empties the list of messages, which the host shares between tests.
    alerts.TakeShown();
    // No dialog is announced with Expect, since none should open.
    EXPECT_FALSE(tsPrintPreviewDialog(*sheet_).Run());
    EXPECT_EQ(alerts.TakeShown(), std::vector<std::wstring>{L"There is nothing to print."});
}

TEST(PageNumber, FollowsItsPatternAsFarAsThatIsSound) {
    EXPECT_EQ(FormatPageNumber(L"This is page number %1 out of all %2!", 2, 5),
              L"This is page number 2 out of all 5");
    // A pattern that lacks the numbers, or has some other placeholder, gives way to the plain
    // "2/5". The last case keeps the text before its first number.
    EXPECT_EQ(FormatPageNumber(L"Page", 2, 5), L"2/5");
    EXPECT_EQ(FormatPageNumber(L"Page %1 %s %2", 2, 5), L"Page 2/5");
}

TEST(PageDisplayer, CentresASmallPageAndStopsALargeOneAtItsEdges) {
    const VOwnedFrame<tsPageDisplayer> view(new tsPageDisplayer(nullptr));
    view->SetSize(300, 300, RedrawMode::kNone);
    view->SetPicture(std::make_shared<VPicture>(Canvas(200, 400).GetPICTData()));
    view->ScrollBy(30, -500);
    // The page is narrower than the view, so it is centred at (300 - 200) / 2 = 50 and the
    // sideways scroll has no effect. It is taller, so -500 stops at 300 - 400 = -100, where the
    // bottom edges meet.
    EXPECT_EQ(view->GetPageRect(), VRect(50, -100, 200, 400));
    view->ScrollBy(0, 40);
    EXPECT_EQ(view->GetPageRect(), VRect(50, -60, 200, 400));
    EXPECT_EQ(view->GetCursorAt({}), cursor::kHand);
    view->SetZoom(50);
    // At half size the page is 100 by 200 and fits, so it is centred both ways. There is nothing
    // left to drag, and the hand cursor goes.
    EXPECT_EQ(view->GetPageRect(), VRect(100, 50, 100, 200));
    EXPECT_EQ(view->GetCursorAt({}), cursor::kDefault);
}

TEST(PageDisplayer, ALargePageFollowsTheMouse) {
    const TestWindow window(200, 200);
    auto& view = window.Area().MakeSubFrame<tsPageDisplayer>();
    view.SetBounds({0, 0, 200, 200}, RedrawMode::kNone);
    view.SetPicture(std::make_shared<VPicture>(Canvas(400, 400).GetPICTData()));
    PointerDriver().Drag(view, {150, 150}, {100, 120}).Run();
    // The page moves by as much as the mouse, 50 to the left and 30 up. Its limit would be 200 -
    // 400 = -200, so nothing is cut off.
    EXPECT_EQ(view.GetPageRect(), VRect(-50, -30, 400, 400));
}

TEST(PageDisplayer, AReducedPageKeepsItsThinStrokes) {
    Canvas page(120, 120);
    // One stroke is at an even and one at an odd place, so a reduction that merely skips pixels
    // would lose one of them.
    for (const int32_t x : {40, 81}) page.DrawLine(x, 0, x, 119);
    const VOwnedFrame<tsPageDisplayer> view(new tsPageDisplayer(nullptr));
    view->SetSize(120, 120, RedrawMode::kNone);
    view->SetPicture(std::make_shared<VPicture>(page.GetPICTData()));
    // The shrunken pixels are averages. At 50 percent, one black and one white pixel give 127; at
    // 25 percent, one black and three white give 191.
    for (const auto& [zoom, gray] : {std::pair<int32_t, uint8_t>{50, 127}, {25, 191}}) {
        view->SetZoom(zoom);
        Canvas shown(120, 120);
        view->Draw(shown);
        const VRect rect = view->GetPageRect();
        // One row of the page, one pixel high, must hold exactly one gray pixel for each stroke.
        EXPECT_EQ(shown.Count(MakeRGB(gray, gray, gray), {rect.left, 60, rect.width, 1}), 2) << zoom;
    }
}

}  // namespace
