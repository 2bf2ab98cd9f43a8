// The area commands that ask before they change the sheet.

#include "devhost/services/processes.h"
#include "host/engine/engine.h"
#include "host/engine/incoming_call.h"
#include "model/host_refusals.h"
#include "sheet/content/sheet_document.h"
#include "sheet/editing/paste_text.h"
#include "sheet/printing/sheet_printing.h"
#include "support/area_dialog_test.h"

namespace {

// Checks that the sheet changes only as far as the user's answer in a command's dialog allows. A
// test queues the answer with Expect before it runs the command, because the dialog is answered
// while the command is still running. It then reads the sheet or its document to see what was
// kept. The last test interleaves two dialogs in two host processes, so there the order of the
// yields matters as well.
class DialogCommands : public AreaDialogTest {
protected:
    // Goes by the cell's text alone, so formatting without text does not count as filled.
    [[nodiscard]] bool IsFilled(std::wstring_view cell) const {
        return sheet_.GetCellText(At(cell)).GetLength() > 0;
    }
};

TEST_F(DialogCommands, SizesChangeOnlyWhenConfirmed) {
    const std::pair<Axis, CommandID> commands[] = {{Axis::kColumns, area_command::kColumnWidth},
                                                   {Axis::kRows, area_command::kRowHeight}};
    for (const auto& [axis, command] : commands) {
        SCOPED_TRACE(command);
        const int32_t standard = sheet_.Lines(axis).GetSize(2, Zoom::kUnzoomed);
        Expect(L"TSColRowSize")
            .Then(ShowsText(L"vValue", std::to_wstring(standard)))
            .Type(L"vValue", L"44")
            .Escape();
        Run(L"B2:C3", command);
        // An empty field can be confirmed: the dialog closes and the sizes stay as they are.
        Expect(L"TSColRowSize").Type(L"vValue", L"").Click(L"bOK");
        Run(L"B2:C3", command);
        // The dialog stays open over what gives no size.
        Expect(L"TSColRowSize")
            .Type(L"vValue", L"0")
            .Click(L"bOK")
            .Type(L"vValue", L"wide")
            .Click(L"bOK")
            .Escape();
        Run(L"B2:C3", command);
        EXPECT_EQ(sheet_.Lines(axis).GetSize(2, Zoom::kUnzoomed), standard);

        Expect(L"TSColRowSize").Type(L"vValue", L"44").Click(L"bOK");
        Run(L"B2:C3", command);
        EXPECT_EQ(sheet_.Lines(axis).GetSize(3, Zoom::kUnzoomed), 44);
        Expect(L"TSColRowSize").Then(ShowsText(L"vValue", L"")).Escape();
        Run(L"A1:B2", command);
    }
}

// The dialog shows whole pixels at the sheet's zoom.
TEST_F(DialogCommands, ASizeOutlastsTheRoundingOfTheZoom) {
    const auto height_of_first = [&] {
        Run(L"A1", area_command::kRowHeight);
        return sheet_.Rows().GetSize(1, Zoom::kUnzoomed);
    };
    // At 25 percent, 19 comes to 4.75 pixels. Reading back a shown 5 would give 20, and 4 would
    // give 16, so an untouched field must not be converted back.
    sheet_.ResizeLine(Axis::kRows, 1, 19);
    sheet_.SetZoom(25);
    Expect(L"TSColRowSize").Click(L"bOK");
    EXPECT_EQ(height_of_first(), 19);
    sheet_.ResizeLine(Axis::kRows, 1, 60);
    Expect(L"TSColRowSize").Click(L"bStandard").Click(L"bOK");
    EXPECT_EQ(height_of_first(), sheet_.Rows().GetSize(0, Zoom::kUnzoomed));
    sheet_.SetZoom(300);
    // One pixel at 300 percent is a third of a unit, which would round to 0. The size has to stop
    // at 1.
    Expect(L"TSColRowSize").Type(L"vValue", L"1").Click(L"bOK");
    EXPECT_EQ(height_of_first(), 1) << "a row without any would be gone for good";
}

TEST_F(DialogCommands, PastingAndClearingTakeOnlyWhatIsConfirmed) {
    Select(L"A1");
    PasteText(sheet_, L"7");
    Run(L"A1", command_id::kCopy);

    // Pasting must turn the empty B1 into a filled cell, and clearing must empty the filled A1, so
    // one comparison with the earlier state serves both.
    for (const auto& [command, cell] :
         {std::pair(area_command::kPasteSpecial, L"B1"), std::pair(area_command::kClearSpecial, L"A1")}) {
        SCOPED_TRACE(command);
        const bool was_filled = IsFilled(cell);
        Expect(L"TSClipBoard").Click(L"bCancel");
        Run(cell, command);
        // The click takes the values out of the choice, so confirming leaves the cell's text
        // alone. The next round confirms the untouched dialog and does change it.
        Expect(L"TSClipBoard").Click(L"chkValues").Click(L"bOK");
        Run(cell, command);
        EXPECT_EQ(IsFilled(cell), was_filled);
        Expect(L"TSClipBoard").Click(L"bOK");
        Run(cell, command);
        EXPECT_NE(IsFilled(cell), was_filled);
    }
    Expect(L"TSClipBoard").Click(L"bOK");
    // B1 still holds the 7 pasted in the loop, so there is something to clear.
    Select(L"B1");
    sheet_.Notify(nullptr, command_id::kClear);
    EXPECT_FALSE(IsFilled(L"B1"));
}

TEST_F(DialogCommands, TheInformationAndThePageTextsAreEdited) {
    Expect(L"TSDocInfo").Type(L"vTitle", L"Stock").Click(L"bOK");
    Run(L"A1", area_command::kDocumentInfo);
    EXPECT_EQ(sheet_.Document().info.GetTitle().View(), L"Stock");
    Expect(L"TSPrintSettings").Type(L"vTopLeft", L"Draft").Click(L"bOK");
    Run(L"A1", area_command::kPrintSettings);
    EXPECT_EQ(sheet_.Printing().Settings().GetText(tsPageTextPosition::kTopLeft).value().View(), L"Draft");
}

// The entry function given to NewProcess captures nothing, so it reaches the test's locals through
// this global.
std::function<void()> gSecondProcess;

// The host's processes take turns, each with a window of its own. The dialog that has opened first is the
// first to close.
TEST_F(DialogCommands, TwoProcessesMayHaveADialogEach) {
    const OffScreenArea second;
    StartNewDocument(second.Sheet());
    bool is_over = false;
    gSecondProcess = [&] {
        const StHostCall call;
        second.Sheet().SetSelection(Block(L"B2"), SelectionChange::kReplace, At(L"B2"), RedrawMode::kNone);
        const StHostRefusals refusals;
        second->ExecuteAreaCommand(nullptr, area_command::kColumnWidth, 0);
        EXPECT_FALSE(refusals.Any());
    };
    const auto size_of_b = [](const tsTessera& sheet) {
        return sheet.Lines(Axis::kColumns).GetSize(2, Zoom::kUnzoomed);
    };
    {
        const StHostCall call;
        // Runs while the first dialog is open. The yield lets the second process open its own
        // dialog before the first one is answered.
        const auto start = [](devhost::Form&) {
            gEngine->NewProcess(
                [] {
                    gSecondProcess();
                    gEngine->FinishProcess();
                },
                L"Second", 0, true);
            gEngine->Yield();
        };
        Expect(L"TSColRowSize").Then(start).Type(L"vValue", L"44").Click(L"bOK");
        // Answers the second process's dialog, which keeps yielding until is_over is set. Control
        // thus returns to the first dialog, which closes with 44.
        Expect(L"TSColRowSize")
            .Then([&](devhost::Form&) {
                while (!is_over) gEngine->Yield();
            })
            .Type(L"vValue", L"55")
            .Click(L"bOK");
        const StHostRefusals refusals;
        Run(L"B2", area_command::kColumnWidth);
        // Noted while the second process is still waiting in its dialog. Only the first process
        // may see it; the second checks that its own refusals are empty.
        StHostRefusals::Note();
        EXPECT_TRUE(refusals.Any());
    }
    // Set only after the first host call has ended. The yield then lets the second process enter
    // 55 and finish before the sizes are compared.
    is_over = true;
    gEngine->Yield();
    EXPECT_EQ(size_of_b(sheet_), 44);
    EXPECT_EQ(size_of_b(second.Sheet()), 55);
    EXPECT_EQ(StHostCall::GetCurrent(), 0u);
}

}  // namespace
