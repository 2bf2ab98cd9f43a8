/*
 * Checks folders on disk: creating, renaming and deleting them, and listing their contents with
 * VFileIterator and the VFolder list methods. Shell links are the hard part, as a listing may
 * follow them out of the folder or back to an ancestor, while deletion must stop at the link
 * itself. Results are sorted before they are compared, because the file system promises no order.
 */
#include "files/fs/folder.h"

#include "files/files_fixture.h"
#include "files/fs/file_iterator.h"
#include "files/fs/shell_link.h"

namespace oldpack {
namespace {

using FolderTest = FilesFixture;

Names Sorted(Names names) {
    std::ranges::sort(names);
    return names;
}

// Takes a temporary iterator and walks it to the end, where the position must equal the number of
// items delivered. GetName leaves out the extension, so a.txt is listed as a.
Names List(VFileIterator&& items) {
    Names names;
    for (auto item = items.First(); item; item = items.Next()) names.push_back(item->GetName());
    EXPECT_TRUE(items.IsDone());
    EXPECT_EQ(items.GetPosition(), names.size());
    return Sorted(names);
}

TEST_F(FolderTest, CreatesRenamesAndDeletes) {
    VFolder folder(scratch_.Path(L"old"));
    // The full path stays empty until the folder exists.
    EXPECT_EQ(folder.GetFullPath(), L"");
    EXPECT_EQ(folder.Delete(), kErrorFileNotFound);
    ASSERT_EQ(folder.Create(VFolder::IfExists::kFail), kNoError);
    EXPECT_EQ(folder.GetFullPath(), scratch_.Path(L"old"));
    EXPECT_EQ(folder.Create(VFolder::IfExists::kFail), kErrorFileExists);
    // Replacing accepts a folder that is there but empty; one with contents is refused further
    // down.
    EXPECT_EQ(folder.Create(VFolder::IfExists::kReplace), kNoError);

    scratch_.Write(L"old\\inner\\a.txt");
    EXPECT_EQ(folder.Create(VFolder::IfExists::kReplace), kErrorFolderNotEmpty);
    EXPECT_EQ(folder.Rename(L"new"), kNoError);
    EXPECT_EQ(folder.GetPathString(), scratch_.Path(L"new\\"));
    // Top-level deletion does not go into inner, which still holds a.txt and so cannot be removed.
    EXPECT_EQ(folder.DeleteContents(VFolder::Depth::kTopLevel), kErrorFolderNotEmpty);
    EXPECT_EQ(folder.DeleteAll(), kNoError);
    EXPECT_EQ(scratch_.Names(), Names{});
}

TEST_F(FolderTest, TheUserHasAFolderForApplicationData) {
    EXPECT_TRUE(VFolder(VFolder::Special::kApplicationData).Exists());
}

TEST_F(FolderTest, APathIsNotCreatedThroughAFile) {
    scratch_.Write(L"a");
    // The file a stands where a folder is needed, so the result is empty. The next call creates
    // both missing levels, d and then e.
    EXPECT_FALSE(VFolder::CreatePath(scratch_.Path(L"a\\b\\c")));
    EXPECT_TRUE(VFolder::CreatePath(scratch_.Path(L"d\\e"))->Exists());
}

TEST_F(FolderTest, ListsWhatTheOptionsAskFor) {
    for (const wchar_t* name : {L"a.txt", L"b.tes", L".dot", L"sub\\c.txt"}) scratch_.Write(name);
    ASSERT_TRUE(CreateShellLink(scratch_.Path(L"link.lnk"), scratch_.Path(L"sub\\c.txt")));
    const VFolder folder(scratch_.Path());

    // Next gives nothing until First has started the walk.
    EXPECT_FALSE(VFileIterator(folder, {}).Next());
    // The name .dot is left out even when hidden items are asked for.
    EXPECT_EQ(List({folder, {.hidden = true}}), (Names{L"a", L"b", L"link", L"sub"}));
    EXPECT_EQ(List({folder, {.files = false}}), Names{L"sub"});
    // The link is replaced by its target before the kind is compared, so link.lnk appears as c.
    EXPECT_EQ(List({folder, {.folders = false, .resolve_links = true}, kTextKind}), (Names{L"a", L"c"}));
    // The kind restricts the files but not the folders, which are marked by a trailing separator.
    EXPECT_EQ(Sorted(folder.ListNames(VFolder::Items::kAll, std::span(&kSheetKind, 1))),
              (Names{L"b", L"sub\\"}));
}

TEST_F(FolderTest, ARecursiveListingEndsAtALinkToAnAncestor) {
    const std::wstring file = scratch_.Write(L"top\\sub\\a.txt");
    const std::wstring outside = scratch_.Write(L"outside\\b.txt");
    // Following this link would lead into top again without end. The listing must give a.txt once
    // and still follow out.lnk to the folder outside.
    ASSERT_TRUE(CreateShellLink(scratch_.Path(L"top\\sub\\up.lnk"), scratch_.Path(L"top")));
    ASSERT_TRUE(CreateShellLink(scratch_.Path(L"top\\out.lnk"), scratch_.Path(L"outside")));
    VFolder top(scratch_.Path(L"top"));
    EXPECT_EQ(Sorted(top.ListFiles(VFolder::Depth::kRecursive)), (Names{outside, file}));
    EXPECT_EQ(top.ListFiles(VFolder::Depth::kTopLevel, scratch_.Path(L"outside/")), Names{outside});

    Names located;
    for (const auto& listed : top.ListFilesWithPaths({.resolve_links = true}, VFolder::Depth::kRecursive)) {
        located.push_back(listed.located_path);
    }
    // The located path shows where an item appears below the listed folder. It uses the name of
    // the link's target, outside, and not the link's own name, out.
    EXPECT_EQ(Sorted(located), (Names{scratch_.Path(L"top\\outside\\b.txt"), file}));

    EXPECT_EQ(top.DeleteAll(), kNoError);
    // Deleting top removes the link to this folder but not the folder's contents.
    EXPECT_FALSE(VFolder(scratch_.Path(L"outside")).IsEmpty());
}

}  // namespace
}  // namespace oldpack
