/*
 * Runs the clip board, size and information dialogs against a test sheet and checks what each one
 * hands back. A test queues the user's steps with Expect before it calls Run, which plays them and
 * returns whether the dialog was confirmed. The outcome is then read from the dialog object or,
 * for the document information, from the sheet.
 */
#include "devhost/forms/form_window.h"
#include "devhost/services/variables.h"
#include "dialogs/documents/doc_info_dialog.h"
#include "dialogs/editing/clip_board_dialog.h"
#include "dialogs/lines/col_row_size_dialog.h"
#include "sheet/content/sheet_document.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "support/dialog_test.h"
#include "support/test_sheet.h"

namespace {

class SmallDialogs : public DialogTest {
protected:
    TestSheet sheet_;
};

TEST_F(SmallDialogs, TheClipBoardDialogAnswersTheTickedKinds) {
    tsClipBoardDialog dialog(*sheet_, tsMessage::kChooseWhatToClear);
    Expect(L"TSClipBoard")
        .Then(ShowsText(L"vPrompt", L"Choose what to clear:"))
        .Click(L"chkFormats")
        .Screenshot()
        .Click(L"bOK");
    ASSERT_TRUE(dialog.Run());
    const tsContentFlags& choices = dialog.GetChoices();
    // These kinds start out ticked, so the one click on chkFormats takes the styles out and leaves
    // the borders in.
    EXPECT_TRUE(choices.values && choices.other_contents && choices.borders);
    EXPECT_FALSE(choices.styles);
}

TEST_F(SmallDialogs, TheValuesOfSeveralLinkedCellsCannotBeChosen) {
    // Two values fill A1 and A2, so the selection below holds more than one linked cell.
    TestHost().Get<devhost::Variables>().Set(L"sizes", devhost::Value::RealArray({7, 8}));
    sheet_->Links().AttachColumns(1, 0, {std::make_shared<tsLinkedArrayColumn>(1, L"sizes")});
    sheet_.Select(L"A1:A2");
    tsClipBoardDialog dialog(*sheet_, tsMessage::kChooseWhatToCut);
    Expect(L"TSClipBoard").Then(IsDisabled(L"chkValues")).Click(L"bOK");
    ASSERT_TRUE(dialog.Run());
    EXPECT_FALSE(dialog.GetChoices().values);
}

TEST_F(SmallDialogs, TheSizeDialogOffersTheGivenAndTheStandardSize) {
    tsColRowSizeDialog width(40, 75, true);
    Expect(L"TSColRowSize")
        .Then(ShowsText(L"vMessage", L"Column width:"))
        .Screenshot()
        .Click(L"bStandard")
        .Then(ShowsText(L"vValue", L"75"))
        .Click(L"bRestore")
        .Then(ShowsText(L"vValue", L"40"))
        .Type(L"vValue", L"120")
        .Click(L"bOK");
    EXPECT_TRUE(width.Run());
    EXPECT_EQ(width.GetValue(), 120);

    // Without a given size the field starts empty. The standard 18 is put in and then taken back
    // by bRestore, so confirming an empty field has to return kNoSize, not 18 or 0.
    tsColRowSizeDialog height(tsColRowSizeDialog::kNoSize, 18, false);
    Expect(L"TSColRowSize")
        .Then(ShowsText(L"vMessage", L"Row height:"))
        .Then(ShowsText(L"vValue", L""))
        .Click(L"bStandard")
        .Click(L"bRestore")
        .Click(L"bOK");
    EXPECT_TRUE(height.Run());
    EXPECT_EQ(height.GetValue(), tsColRowSizeDialog::kNoSize);
}

TEST_F(SmallDialogs, TheInformationChangesOnlyWhenConfirmed) {
    tsDocInfo& info = sheet_->Document().info;
    const std::wstring long_note = L"First line\r" + std::wstring(400, L'n');
    info.SetTitle(L"Stock report");
    info.SetNote(long_note);
    // Setting up the title and the note must not count, so that IsModified below tells what the
    // dialog did.
    sheet_->SetModified(false);

    Expect(L"TSDocInfo").Type(L"vAuthor", L"Ada").Screenshot().Escape();
    EXPECT_FALSE(tsDocInfoDialog(*sheet_).Run());
    EXPECT_EQ(info.GetAuthor().View(), L"");
    EXPECT_FALSE(sheet_->IsModified());

    Expect(L"TSDocInfo").Type(L"vAuthor", L"Ada").Click(L"bOK");
    EXPECT_TRUE(tsDocInfoDialog(*sheet_).Run());
    EXPECT_EQ(info.GetTitle().View(), L"Stock report");
    EXPECT_EQ(info.GetAuthor().View(), L"Ada");
    EXPECT_EQ(info.GetNote().View(), long_note);
    EXPECT_TRUE(sheet_->IsModified());
}

TEST_F(SmallDialogs, EveryKindOfLineEndSurvivesEditing) {
    sheet_->Document().info.SetNote(L"a\rb\nc\r\nd");
    Expect(L"TSDocInfo")
        .Then([](devhost::Form& form) {
            ::SendMessageW(form.Window()->ControlOf(form.At(L"vNote")), WM_CHAR, L'!', 0);
        })
        .Click(L"bOK");
    EXPECT_TRUE(tsDocInfoDialog(*sheet_).Run());
    // The character sent to the control lands at the start and makes the note an edited one. Each
    // line end comes back as a single \r, and the pair \r\n counts as one end, not two.
    EXPECT_EQ(sheet_->Document().info.GetNote().View(), L"!a\rb\rc\rd");
}

}  // namespace
