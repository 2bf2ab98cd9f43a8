/*
 * Brings up the open, export and folder dialogs and checks what they hand back. A DialogUser is
 * set up before the call that shows a dialog, since that call returns only once the dialog has
 * closed. Its steps are used up in order, and one list can serve several dialogs in a row. The
 * last tests look at which windows are enabled or active during and after a modal dialog.
 */
#include "files/dialogs/file_dialogs.h"

#include <gtest/gtest.h>

#include "files/resources/resource_file.h"
#include "host/system/modal_scope.h"
#include "host/system/system.h"
#include "support/dialog_user.h"
#include "support/scratch_folder.h"
// After Win32 itself.
#include <shlobj.h>

namespace oldpack {
namespace {

constexpr int16_t kOpenList = 12256;
constexpr int16_t kExportList = 12260;

class FileDialogTest : public testing::Test {
protected:
    VSystem::ChosenFile Export() {
        return VSystem::PutFile(L"report", *gResourceChainFile, kExportList, &folder_);
    }

    const ScratchFolder scratch_;
    // It is built from scratch_ and so must be declared after it.
    VFolder folder_{scratch_.Path()};
};

TEST_F(FileDialogTest, OpeningAnswersTheFileAndTheEntry) {
    const std::wstring path = scratch_.Write(L"表.v2.slk");
    // The first two steps answer the first dialog. The cancel is for the second call below, which
    // must report a kind of 0.
    const DialogUser user = {Pick(3), Enter(L"表.v2.slk"), Press(IDCANCEL)};
    const auto [file, kind] = VSystem::GetFile(*gResourceChainFile, kOpenList, &folder_);
    ASSERT_TRUE(file);
    EXPECT_EQ(file->GetSystemPath(), path);
    EXPECT_EQ(file->GetType(), FourCC("SYLK"));
    EXPECT_EQ(kind, FourCC("SYLK"));
    EXPECT_EQ(VSystem::GetFile(*gResourceChainFile, kOpenList).kind, 0u);
}

TEST_F(FileDialogTest, TheNameFollowsTheChosenEntry) {
    const DialogUser user = {Pick(3), Press(IDOK)};
    const auto [file, kind] = Export();
    ASSERT_TRUE(file);
    // The suggested name has no extension and gets that of the third entry.
    EXPECT_EQ(file->GetSystemPath(), scratch_.Path(L"report.TXT"));
    EXPECT_EQ(kind, FourCC("TEXT"));
}

TEST_F(FileDialogTest, TheUserIsAskedAboutTheFileThatWillBeReplaced) {
    scratch_.Write(L"a.HTM");
    scratch_.Write(L"a.txt.HTM");
    // "a" stands for a.HTM, which exists, and No returns to the dialog. "a.txt" gets .HTM added as
    // well, so the question must be about a.txt.HTM.
    const DialogUser user = {Enter(L"a"), Press(IDNO), Enter(L"a.txt"), Press(IDOK), Press(IDYES)};
    const std::unique_ptr<VFile> file = Export().file;
    ASSERT_TRUE(file);
    EXPECT_EQ(file->GetSystemPath(), scratch_.Path(L"a.txt.HTM"));
}

TEST_F(FileDialogTest, TheExtraButtonCancelsAndIsReported) {
    constexpr int kExtraButton = 6702;
    VGetFileDialogFilter filter(*gResourceChainFile, kOpenList);
    filter.Options().extra_button = L"Skip";
    const DialogUser user = {[](HWND dialog) {
        // The extra button sits in a child dialog, not among the dialog's own buttons.
        const HWND extension = ::FindWindowExW(dialog, nullptr, WC_DIALOG, nullptr);
        const HWND button = ::FindWindowExW(extension, nullptr, nullptr, L"Skip");
        // If the button is missing, the dialog is cancelled, so that the test fails instead of
        // waiting forever.
        Press(button ? kExtraButton : IDCANCEL)(button ? extension : dialog);
    }};
    EXPECT_FALSE(ShowOpenFileDialog(filter));
    EXPECT_TRUE(filter.GetExtraButtonResult());
}

TEST_F(FileDialogTest, SeveralFilesCanBeChosen) {
    const std::wstring paths[] = {scratch_.Write(L"a.slk"), scratch_.Write(L"b.txt")};
    VGetFileDialogFilter filter(*gResourceChainFile, kOpenList);
    filter.Options().initial_folder = &folder_;
    filter.Options().multiple_selection = true;
    // Several names are typed in quotes with spaces between them.
    const DialogUser user = {Enter(LR"("a.slk" "b.txt")")};
    std::vector<std::unique_ptr<VFile>> files;
    // The list receives all the files, the first included, which is also the return value.
    const std::unique_ptr<VFile> first = ShowOpenFileDialog(filter, &files);
    ASSERT_EQ(files.size(), 2u);
    EXPECT_EQ(first->GetSystemPath(), paths[0]);
    EXPECT_EQ(files[1]->GetSystemPath(), paths[1]);
}

HWND MakePopup() {
    // It has no owner, so it stands for a window unrelated to the dialog. The caller destroys it.
    return ::CreateWindowW(L"STATIC", L"", WS_POPUP | WS_VISIBLE, 0, 0, 10, 10, nullptr, nullptr, nullptr,
                           nullptr);
}

// What is typed there while the dialog shows would come into the sheet that has the keyboard afterwards.
TEST_F(FileDialogTest, NoOtherWindowTakesInputMeanwhile) {
    const HWND other = MakePopup();
    const DialogUser user = {[&](HWND dialog) {
        // This can only be checked from within a step, while the dialog is open.
        EXPECT_FALSE(::IsWindowEnabled(other));
        Press(IDCANCEL)(dialog);
    }};
    EXPECT_FALSE(Export().file);
    EXPECT_TRUE(::IsWindowEnabled(other));
    ::DestroyWindow(other);
}

// The print dialog of the preview belongs to the sheet. That must not come before the preview, where it
// takes no input.
TEST_F(FileDialogTest, TheWindowInUseGetsTheKeyboardBack) {
    const HWND owner = MakePopup();
    const HWND in_use = MakePopup();
    ::SetActiveWindow(in_use);
    {
        // The other window is active when the scope begins, and must be so again when it ends,
        // though the owner was activated in between.
        const StModalScope modal(owner);
        ::SetActiveWindow(owner);
    }
    EXPECT_EQ(::GetActiveWindow(), in_use);
    ::DestroyWindow(in_use);
    ::DestroyWindow(owner);
}

TEST_F(FileDialogTest, TheFolderDialogAnswersTheSelectedFolder) {
    const VFileDialogFilter filter;
    // One step for each of the two dialogs: the first is cancelled, the second accepted as it
    // comes up.
    const DialogUser user = {Press(IDCANCEL), Press(IDOK)};
    EXPECT_FALSE(ShowFolderDialog(filter));
    const std::unique_ptr<VFolder> folder = ShowFolderDialog(filter);
    ASSERT_TRUE(folder);
    wchar_t desktop[MAX_PATH];
    ASSERT_TRUE(::SHGetSpecialFolderPathW(nullptr, desktop, CSIDL_DESKTOPDIRECTORY, false));
    // Without any choice the desktop is selected, and the folder's path ends in a backslash.
    EXPECT_EQ(folder->GetPathString(), std::wstring(desktop) + L'\\');
}

}  // namespace
}  // namespace oldpack
