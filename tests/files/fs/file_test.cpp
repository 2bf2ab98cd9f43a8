/*
 * Covers a VFile through its whole life: opening by mode, creating, renaming, copying, following
 * links and replacing contents. Operations answer with a VError, and the tests then read the
 * scratch folder directly to see what really happened on disk. Create leaves the file open, so
 * tests close it before they delete or rename. The replacement tests also list the folder, since a
 * leftover temporary file would show there.
 */
#include "files/fs/file.h"

#include "abi/win32.h"
#include "files/files_fixture.h"
#include "files/fs/file_replacement.h"
#include "files/fs/shell_link.h"
#include "values/streams/stream.h"

namespace oldpack {
namespace {

using FileTest = FilesFixture;
using enum VFile::Access;

TEST_F(FileTest, ReadsAndWritesAsItsModeAllows) {
    VFile file(scratch_.Write(L"a.txt", "0123456789"));
    char buffer[100] = {};
    uint32_t count = sizeof buffer;
    EXPECT_EQ(file.Read(buffer, count), kErrorFileNotOpen);
    EXPECT_EQ(file.Close(true), kErrorFileNotOpen);
    EXPECT_EQ(VFile(scratch_.Path(L"b.txt")).Open(kRead), kErrorFileNotFound);

    ASSERT_EQ(file.Open(kRead), kNoError);
    EXPECT_EQ(file.Open(kRead), kErrorFileAlreadyOpen);
    EXPECT_EQ(file.Write("x", 1), kErrorNotOpenForWriting);
    // The count is both the room in the buffer and the number of bytes read, so it is set anew
    // here. From offset 7 of ten bytes, three are left: the read delivers them and still reports
    // the end.
    EXPECT_EQ(file.ReadAt(buffer, count = sizeof buffer, 7), kErrorEndOfStream);
    EXPECT_EQ(std::string_view(buffer, count), "789");
    file.Close();

    ASSERT_EQ(file.Open(kReadWrite), kNoError);
    // Turns the contents into 0ab3456789 and leaves the position at 3. Cutting to five bytes gives
    // 0ab34 without moving the position, and going back by four would lead to -1, which is
    // refused.
    EXPECT_EQ(file.WriteAt("ab", 2, 1), kNoError);
    EXPECT_EQ(file.SetSize(5), kNoError);
    EXPECT_EQ(file.GetPosition(), 3);
    EXPECT_EQ(file.MovePosition(-4), kErrorSystemFailure);
    // A companion that returns false makes Close report an unconfirmed file, but the changes
    // already written stay on disk.
    file.SetCompanion([] { return false; });
    EXPECT_EQ(file.Close(), kErrorFileNotConfirmed);
    EXPECT_EQ(file.GetSize(), 5);
    EXPECT_EQ(scratch_.Read(L"a.txt"), "0ab34");
}

TEST_F(FileTest, TheBestModeRecordsEachOneThatFails) {
    VFile reader(scratch_.Write(L"a.txt"));
    // Has to stay open during the test, as its hold on the file is what makes the stronger modes
    // fail. kBest then settles for reading and keeps an error for the three attempts before it.
    ASSERT_EQ(reader.Open(kRead), kNoError);
    VFile file(reader);
    EXPECT_EQ(file.Open(kBest), kNoError);
    EXPECT_EQ(file.GetState(), VPath::State::kOpenForReading);
    ASSERT_EQ(file.GetErrors().GetCount(), 3);
    const VFileError& error = *file.GetErrors().GetError(1);
    EXPECT_EQ(error.system_error, DWORD{ERROR_SHARING_VIOLATION});
    EXPECT_EQ(error.path, scratch_.Path(L"a.txt"));
    EXPECT_FALSE(error.message.empty());
}

TEST_F(FileTest, CreatesRenamesAndDeletes) {
    scratch_.Write(L"a.TES", "old");
    // The kind adds its extension, so this names the existing a.TES and not a file called a.
    VFile file(scratch_.Path(L"a"), kSheetKind);
    EXPECT_EQ(file.Create(VFile::IfExists::kFail), kErrorFileExists);
    EXPECT_EQ(scratch_.Read(L"a.TES"), "old");
    ASSERT_EQ(file.Create(VFile::IfExists::kReplace), kNoError);
    EXPECT_EQ(file.GetSize(), 0);
    // Create left the file open, and an open file is not deleted.
    EXPECT_EQ(file.Delete(), kErrorFileAlreadyOpen);
    file.Close();
    EXPECT_GE(file.GetModificationDate().year, 2020);

    // A new name must not lead into another folder.
    EXPECT_EQ(file.Rename(L"..\\b"), kErrorBadFileName);
    // The given extension is used as it stands, although the kind has its own. The object follows
    // the rename, so the Delete below removes b.bak.
    EXPECT_EQ(file.Rename(L"b.bak"), kNoError);
    EXPECT_EQ(scratch_.Names(), Names{L"b.bak"});
    EXPECT_EQ(file.Delete(), kNoError);
    EXPECT_EQ(scratch_.Names(), Names{});
    EXPECT_EQ(file.GetModificationDate().file_time, 0u);
}

TEST_F(FileTest, TellsItsTimesAndTheRoomOnItsVolume) {
    VFile file(scratch_.Write(L"a.csv"));
    // The kind found through .csv carries the flag in the fixture's table.
    EXPECT_TRUE(file.IsTypeFlagged());
    EXPECT_EQ(file.GetTimeStamp(VFile::Stamp::kLastWrite).file_time, file.GetModificationDate().file_time);
    EXPECT_GE(file.GetCreationDate().year, 2020);
    VFile::DiskSpace space;
    EXPECT_EQ(file.GetVolumeSpace(space), kNoError);
    EXPECT_GT(space.total_bytes, 0u);
    EXPECT_LE(space.free_bytes, space.total_bytes);
}

TEST_F(FileTest, ATypeAndCreatorLeaveNoOtherFileBehind) {
    VFile file(scratch_.Path(L"a"), kSheetKind, FourCC("TSDC"));
    ASSERT_EQ(file.Create(VFile::IfExists::kFail), kNoError);
    // The type and creator are not written to a companion file.
    EXPECT_EQ(scratch_.Names(), Names{L"a.TES"});
}

TEST_F(FileTest, CopiesAndNeverEmptiesItsOwnSource) {
    std::string contents(100'000, 'x');
    // A different last byte reveals a copy that loses its end or repeats a block.
    contents.back() = 'y';
    VFile source(scratch_.Write(L"a.bin", contents));
    // Twice as long as the source, so the copy must also cut off the old tail.
    scratch_.Write(L"b.bin", std::string(200'000, 'z'));
    EXPECT_EQ(source.CopyTo(scratch_.Path(L"b.bin"), VFile::CopyTarget::kNew), kErrorFileExists);
    EXPECT_EQ(source.CopyTo(scratch_.Path(L"b.bin"), VFile::CopyTarget::kExisting), kNoError);
    // Compared inside EXPECT_TRUE so that a mismatch does not print 100,000 characters.
    EXPECT_TRUE(scratch_.Read(L"b.bin") == contents);

    VFile copy(scratch_.Path(L"c.bin"));
    EXPECT_EQ(copy.CopyFrom(source, VFile::IfExists::kFail), kNoError);
    EXPECT_EQ(copy.GetSize(), source.GetSize());

    // The copy must be refused before the target is emptied, because here the target is the
    // source.
    EXPECT_NE(source.CopyTo(scratch_.Path(L"a.bin"), VFile::CopyTarget::kReplace), kNoError);
    EXPECT_TRUE(scratch_.Read(L"a.bin") == contents);
}

TEST_F(FileTest, FollowsAChainOfLinksAndEndsACycle) {
    VFile target(scratch_.Write(L"target.txt", "text"));
    VFile first(scratch_.Path(L"first.lnk")), second(scratch_.Path(L"second.lnk"));
    ASSERT_EQ(first.MakeAlias(target), kNoError);
    ASSERT_EQ(second.MakeAlias(first), kNoError);
    EXPECT_EQ(VFile(scratch_.Path(L"target.txt")).MakeAlias(first), kErrorFileExists);
    EXPECT_TRUE(second.IsAlias());
    EXPECT_FALSE(target.IsAlias());
    EXPECT_EQ(second.ResolveAlias()->GetSystemPath(), target.GetSystemPath());

    // Points first back at second, so the two links now form a cycle. Resolving must come to an
    // end, and what it returns is still a link.
    ASSERT_TRUE(CreateShellLink(first.GetSystemPath(), second.GetSystemPath()));
    EXPECT_TRUE(IsShellLinkName(second.ResolveAlias()->GetSystemPath()));
}

TEST_F(FileTest, ReplacingCreatesOrSwapsTheWholeFile) {
    VFile file(scratch_.Path(L"a"), kSheetKind);
    // The first round creates the file and the second replaces it. The second text is shorter, so
    // any rest of the first would show.
    for (const char* contents : {"the first version", "second"}) {
        SCOPED_TRACE(contents);
        EXPECT_EQ(ReplaceFileContents(file, [&](VStream& stream) { return stream.PutCString(contents); }),
                  kNoError);
        EXPECT_EQ(scratch_.Read(L"a.TES"), contents);
        EXPECT_EQ(scratch_.Names(), Names{L"a.TES"});
        EXPECT_TRUE(file.Exists());
    }
}

TEST_F(FileTest, AFailedReplacementLeavesTheFileAsItWas) {
    VFile file(scratch_.Write(L"a.txt", "precious"));
    const auto write = [](VStream& stream) { return stream.PutCString("new"); };
    // The comma runs the write and then returns the error, so new contents exist by the time the
    // replacement is given up.
    EXPECT_EQ(ReplaceFileContents(file, [&](VStream& stream) { return write(stream), kErrorNoMemory; }),
              kErrorNoMemory);
    EXPECT_EQ(
        ReplaceFileContents(file, [](VStream& stream) { return stream.Fail(kErrorDiskFull), kNoError; }),
        kErrorDiskFull);
    // An exception passes through to the caller, and the old contents must survive it as well.
    EXPECT_THROW(ReplaceFileContents(file, [](VStream&) -> VError { throw 1; }), int);

    VFile reader(file);
    // An open reader keeps the old file from being replaced, even though the new contents were
    // written without an error.
    ASSERT_EQ(reader.Open(kRead), kNoError);
    EXPECT_EQ(ReplaceFileContents(file, write), kErrorNotDeleted);
    EXPECT_EQ(scratch_.Read(L"a.txt"), "precious");
    EXPECT_EQ(scratch_.Names(), Names{L"a.txt"});
}

TEST_F(FileTest, AReadOnlyFileIsNotReplaced) {
    VFile file(scratch_.Write(L"a.txt", "precious"));
    ASSERT_TRUE(::SetFileAttributesW(file.GetSystemPath().c_str(), FILE_ATTRIBUTE_READONLY));
    // The attribute blocks the replacement with the same error as an open reader. It is taken off
    // afterwards, as Windows does not delete a file that carries it.
    EXPECT_EQ(ReplaceFileContents(file, [](VStream& stream) { return stream.PutCString("new"); }),
              kErrorNotDeleted);
    ::SetFileAttributesW(file.GetSystemPath().c_str(), FILE_ATTRIBUTE_NORMAL);
    EXPECT_EQ(scratch_.Read(L"a.txt"), "precious");
    EXPECT_EQ(scratch_.Names(), Names{L"a.txt"});
}

}  // namespace
}  // namespace oldpack
