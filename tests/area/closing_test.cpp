// Closing the window of a changed sheet.

#include "devhost/services/alerts.h"
#include "documents/document_file.h"
#include "sheet/events/host_hooks.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/input_editor.h"
#include "sheet/input/sheet_editor.h"
#include "support/dialog_test.h"
#include "support/scratch_folder.h"
#include "support/test_area.h"

namespace {

class Closing : public DialogTest {
protected:
    Closing() {
        // The three bytes of "old" are less than std::size("old"), which is 4 with the closing
        // zero. So IsSaved() is false for the untouched file and true once a larger one has been
        // written.
        AdoptDocumentFile(window_.Sheet(), std::make_unique<VFile>(folder_.Write(L"Stock.tes", "old")));
        window_.Sheet().SetModified();
    }

    // Announces the answer first, since Close() shows the form and returns after it. Button b0
    // saves, b1 cancels and b2 closes without saving. The result tells whether the window may
    // close.
    bool CloseWith(const wchar_t* button) {
        Expect(L"TSDirtyDocument").Click(button);
        return window_.Area().Close();
    }
    /// Once the window has let go of the file.
    [[nodiscard]] bool IsSaved() const { return folder_.Read(L"Stock.tes").size() > std::size("old"); }

    // Declared before the window and therefore destroyed after it, when the window has let go of
    // the file.
    ScratchFolder folder_;
    SheetWindow window_;
};

TEST_F(Closing, CancelKeepsTheWindowAndDontSaveLeavesTheFile) {
    Expect(L"TSDirtyDocument")
        .Then(ShowsText(L"vPrompt", L"Do you want to save the changes to \"Sheet\"?"))
        .Screenshot()
        .Escape();
    EXPECT_FALSE(window_.Area().Close());
    EXPECT_FALSE(CloseWith(L"b1"));
    EXPECT_TRUE(window_.Sheet().IsModified());
    EXPECT_TRUE(CloseWith(L"b2"));
    EXPECT_FALSE(IsSaved());
}

TEST_F(Closing, AFailedSaveKeepsTheWindowAndAGoodOneClosesIt) {
    // The folder "Later" does not exist yet, so the save has nowhere to write and fails.
    AdoptDocumentFile(window_.Sheet(), std::make_unique<VFile>(folder_.Path(L"Later\\Stock.tes")));
    window_.Sheet().SetModified();
    // Drops earlier alerts, so that the count below is that of the failed save.
    TestHost().Get<devhost::Alerts>().TakeShown();
    ASSERT_FALSE(CloseWith(L"b0"));
    EXPECT_EQ(TestHost().Get<devhost::Alerts>().TakeShown().size(), 1u);
    EXPECT_TRUE(window_.Sheet().IsModified());

    // Writing a neighbour creates the folder, and the same save succeeds.
    folder_.Write(L"Later\\Other.tes");
    EXPECT_TRUE(CloseWith(L"b0"));
    EXPECT_FALSE(folder_.Read(L"Later\\Stock.tes").empty());
}

// A method that stands in for the menu's Save need not know of the question.
TEST_F(Closing, ItsQuestionSavesUnlessThatIsForbidden) {
    window_.Sheet().SetAreaCommandAllowed(area_command::kSave, false);
    EXPECT_FALSE(CloseWith(L"b0"));
    window_.Sheet().SetAreaCommandAllowed(area_command::kSave, true);

    RecordingMethod save(L"SaveElsewhere");
    // The method takes the place of the menu's Save. The question saves by itself all the same, so
    // the file is written and no call is recorded.
    window_.Sheet().HostHooks().commands.Set(area_command::kSave, save.Name());
    EXPECT_TRUE(CloseWith(L"b0"));
    EXPECT_TRUE(IsSaved());
    EXPECT_TRUE(save.TakeCalls().empty());
}

TEST_F(Closing, AForcedCloseCannotBeCancelled) {
    // Escape must leave the form open here, or there would be nothing left for b0 to click.
    Expect(L"TSDirtyDocument").Then(IsDisabled(L"b1")).Escape().Click(L"b0");
    EXPECT_TRUE(window_.Area().Close(true));
    EXPECT_TRUE(IsSaved());
}

// The host is going to close the area whatever it answers.
TEST_F(Closing, AForcedCloseAsksAgainAfterASaveThatFailed) {
    AdoptDocumentFile(window_.Sheet(), std::make_unique<VFile>(folder_.Path(L"Later\\Stock.tes")));
    window_.Sheet().SetModified();
    Expect(L"TSDirtyDocument").Click(L"b0");
    // The first save fails for want of the folder. It is made while the second question stands
    // open, so that the second answer can succeed.
    Expect(L"TSDirtyDocument")
        .Then([this](devhost::Form&) { folder_.Write(L"Later\\Other.tes"); })
        .Click(L"b0");
    EXPECT_TRUE(window_.Area().Close(true));
    EXPECT_FALSE(folder_.Read(L"Later\\Stock.tes").empty());
}

TEST_F(Closing, WithNobodyToAskAForcedCloseSavesNothing) {
    EXPECT_TRUE(window_.Area().Close(true));
    EXPECT_FALSE(IsSaved());
    EXPECT_EQ(forms_.TakeReports().size(), 1u);
}

TEST_F(Closing, WhatIsStillBeingTypedIsSavedToo) {
    // With the sheet unchanged, the text in the edit box is the one reason left to ask.
    window_.Sheet().SetModified(false);
    window_.Show();
    window_.Settle();
    window_.Sheet().Editor().StartEditingCurrentCell(tsEditStart::kEmpty);
    window_.Sheet().Editor().GetEditBox()->ReplaceText(L"12", TextScope::kWholeText);
    // The entry is put into the cell before the question appears, so the 12 stays there though the
    // closing is cancelled.
    EXPECT_FALSE(CloseWith(L"b1"));
    EXPECT_EQ(window_.Sheet().GetCellNumber(window_.Sheet().GetCurrentCell()), 12);
    EXPECT_TRUE(CloseWith(L"b0"));
    EXPECT_TRUE(IsSaved());
}

TEST_F(Closing, TheEntryBarsTextCountsWhenTheHostLeavesTheFocusThere) {
    // Under the usual name, another test may have stored an arrangement without the bar.
    SheetWindow window(devhost::AreaSetup{.object_name = L"Closing"}, SIZE{800, 500});
    window.Show();
    window.Settle();
    tsTessera& sheet = window.Sheet();
    tsInputEditor* entry = sheet.Editor().GetEntryEditor();
    ASSERT_TRUE(entry && entry->RequestFocus());
    entry->ReplaceText(L"34", TextScope::kWholeText);
    // Here the host's close event is sent instead of calling Close(), with the focus still in the
    // entry bar. Its text must reach the cell before the form is answered.
    Expect(L"TSDirtyDocument").Click(L"b1");
    EXPECT_EQ(AnswerOf(window.Send(AreaEvent::kClose)), AreaAnswer::kStaysOpen);
    EXPECT_EQ(sheet.GetCellNumber(sheet.GetCurrentCell()), 34);
    sheet.SetModified(false);
    window_.Sheet().SetModified(false);
}

TEST_F(Closing, AnUnchangedSheetAsksNothing) {
    window_.Sheet().SetModified(false);
    EXPECT_TRUE(window_.Area().Close());
}

}  // namespace
