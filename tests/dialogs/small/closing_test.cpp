// Closing the window of a changed sheet.

#include "devhost/services/alerts.h"
#include "documents/document_file.h"
#include "support/dialog_test.h"
#include "support/scratch_folder.h"
#include "support/test_area.h"

namespace {

// Each test starts with a modified sheet whose file holds "old", so closing has something to ask
// about and a save shows in the file.
class Closing : public DialogTest {
protected:
    Closing() {
        AdoptDocumentFile(window_.Sheet(), std::make_unique<VFile>(folder_.Write(L"Stock.tes", "old")));
        window_.Sheet().SetModified();
    }

    // The answer is queued first because the dialog runs inside Close; the result tells whether
    // the window closed.
    bool CloseWith(const wchar_t* button) {
        Expect(L"TSDirtyDocument").Click(button);
        return window_.Area().Close();
    }
    [[nodiscard]] bool IsSaved() const { return folder_.Read(L"Stock.tes") != "old"; }

    // Declared before the window, so it is destroyed after it and the sheet's file keeps its
    // folder until then.
    ScratchFolder folder_;
    SheetWindow window_;
};

TEST_F(Closing, CancelKeepsTheWindowAndDontSaveLeavesTheFile) {
    Expect(L"TSDirtyDocument")
        .Then([](devhost::Form& form) { EXPECT_NE(form.At(L"vPrompt").text.find(L"\"Stock"), std::wstring::npos); })
        .Screenshot()
        .Escape();
    EXPECT_FALSE(window_.Area().Close());
    EXPECT_FALSE(CloseWith(L"b1"));
    EXPECT_TRUE(window_.Sheet().IsModified());
    EXPECT_TRUE(CloseWith(L"b2"));
    EXPECT_FALSE(IsSaved());
}

TEST_F(Closing, AFailedSaveKeepsTheWindowAndAGoodOneClosesIt) {
    // Sharing for reading alone makes any attempt to open the file for writing fail while this
    // handle is open, so the first save through b0 cannot succeed.
    const HANDLE holder = ::CreateFileW(folder_.Path(L"Stock.tes").c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr,
                                        OPEN_EXISTING, 0, nullptr);
    ASSERT_NE(holder, INVALID_HANDLE_VALUE);
    TestHost().Get<devhost::Alerts>().TakeShown();
    EXPECT_FALSE(CloseWith(L"b0"));
    EXPECT_EQ(TestHost().Get<devhost::Alerts>().TakeShown().size(), 1u);
    ::CloseHandle(holder);
    EXPECT_FALSE(IsSaved());

    EXPECT_TRUE(CloseWith(L"b0"));
    EXPECT_TRUE(IsSaved());
}

TEST_F(Closing, AForcedCloseCannotBeCancelled) {
    // Escape has to leave the dialog open here, as the click on b0 belongs to the same visit.
    Expect(L"TSDirtyDocument").Then(IsDisabled(L"b1")).Escape().Click(L"b0");
    EXPECT_TRUE(window_.Area().Close(true));
    EXPECT_TRUE(IsSaved());
}

TEST_F(Closing, WithNobodyToAskAForcedCloseSavesNothing) {
    EXPECT_TRUE(window_.Area().Close(true));
    EXPECT_FALSE(IsSaved());
    EXPECT_EQ(forms_.TakeReports().size(), 1u);
}

TEST_F(Closing, AnUnchangedSheetAsksNothing) {
    window_.Sheet().SetModified(false);
    EXPECT_TRUE(window_.Area().Close());
}

}  // namespace
