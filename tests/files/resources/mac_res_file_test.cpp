/*
 * Exercises VMacResFile on real files in a scratch folder, using the mac layer beneath it to check
 * its side effects. The tests follow a file from the choice of its name through creation, storing
 * and searching to closing. They also fix what must stay untouched: the current resource file, the
 * number of live handles, a borrowed reference and the bytes of a damaged file. The scratch folder
 * is declared first, so it outlives the files opened in it.
 */
#include "files/files_fixture.h"

namespace oldpack {
namespace {

using namespace std::string_literals;
using enum VMacResFile::IfMissing;

constexpr OSType kVersion = FourCC("xVER");

TEST(MacResFile, NamesItsFileWithTheResourceExtension) {
    // The extension of Data.txt is replaced, and so is the bare dot of "Data.", while .html is
    // kept and followed by the new one. A dot in a folder's name does not count as the start of an
    // extension, as the last case shows.
    const std::pair<std::wstring_view, std::wstring_view> cases[] = {
        {L"Data.txt", L"Data.RSR"},           {L"Data.", L"Data.RSR"},
        {L"Name Prefs", L"Name Prefs.RSR"},   {L"Report.html", L"Report.html.RSR"},
        {LR"(C:\d.\ab)", LR"(C:\d.\ab.RSR)"},
    };
    for (const auto& [path, expected] : cases) EXPECT_EQ(VMacResFile::GetResourceFilePath(path), expected);
}

TEST(MacResFile, CreatesItsFileOnlyWhenAskedAndStoresBigEndian) {
    const ScratchFolder scratch;
    const std::wstring path = scratch.Path(L"設定");
    const mac::ResFileRef current = mac::CurResFile();
    const uint32_t handles = mac::CountLiveHandles();
    {
        // With kFail a missing file leaves the object closed, and its calls then fail quietly. The
        // folder listing below confirms that this attempt left no file behind.
        VMacResFile missing(path, kFail);
        EXPECT_FALSE(missing.IsOpen());
        EXPECT_EQ(missing.UpdateFile(), kErrorNoResFile);
        EXPECT_EQ(missing.AddResource(kVersion, 1, {}, BytesOf("DCBA")), 0);

        VMacResFile file(path, kCreate);
        file.AddResource(kVersion, 1, {}, BytesOf("old!"));
        // Adding under an ID that is taken replaces the data and keeps the ID, so the count at the
        // end is 1.
        EXPECT_EQ(file.AddResource(kVersion, 1, {}, BytesOf("DCBA")), 1);
        EXPECT_EQ(mac::CurResFile(), current);
    }
    EXPECT_EQ(mac::CountLiveHandles(), handles);
    EXPECT_EQ(scratch.Names(), Names{L"設定.RSR"});
    // The data area starts at byte 256 with a four-byte length, high byte first. The value DCBA in
    // memory is stored as ABCD, because this type holds a number whose bytes are reversed on the
    // way out and again on the way in.
    EXPECT_EQ(scratch.Read(L"設定.RSR").substr(256, 8), "\0\0\0\4ABCD"s);
    VMacResFile file(path, kFail);
    EXPECT_EQ(ReadResource(file, kVersion, 1), "DCBA");
    EXPECT_EQ(file.CountResources(kVersion), 1);
}

TEST(MacResFile, ASearchReachesTheSystemsResourcesButNoOtherFile) {
    const ScratchFolder scratch;
    VMacResFile older(scratch.WriteResources(L"older.RSR", "resource 'xVER' 1 { u32 1 }"), kFail);
    VMacResFile newer(scratch.Path(L"newer"), kCreate);
    // The older file is open and does hold this resource, so a search that went on to other open
    // files would find it.
    EXPECT_FALSE(newer.ResourceExists(kVersion, 1));
    EXPECT_GT(newer.CountResources(FourCC("uprn")), 0);
    newer.SetOneFileOnly(true);
    EXPECT_EQ(newer.CountResources(FourCC("uprn")), 0);
}

TEST(MacResFile, ABorrowedReadOnlyFileRefusesChangesAndStaysOpen) {
    const ScratchFolder scratch;
    const StResFileSetter keep_current(mac::kNoResFile);
    const std::wstring path = scratch.WriteResources(L"a.RSR", "resource 'DOCK' 1 { u8 1 }");
    const mac::ResFileRef ref = mac::OpenResFile(path.c_str(), mac::ResAccess::kReadOnly);
    {
        // The object is given a reference that was opened elsewhere. Read-only access makes both
        // the addition and the removal fail.
        VMacResFile file(ref);
        EXPECT_EQ(file.AddResource(kVersion, 1, {}, BytesOf("abcd")), kNoResourceID);
        EXPECT_FALSE(file.RemoveAllResources(FourCC("DOCK")));
        file.SetRefNum(mac::kNoResFile);
        EXPECT_FALSE(file.IsOpen());
    }
    // Closing without an error shows that neither SetRefNum nor the destructor had closed the
    // borrowed reference.
    mac::CloseResFile(ref);
    EXPECT_EQ(mac::ResError(), mac::kResNoError);
}

TEST(MacResFile, ADamagedFileIsNeitherOpenedNorOverwritten) {
    const ScratchFolder scratch;
    // kCreate applies to a missing file only. One that exists but cannot be read is refused, and
    // its text must survive.
    EXPECT_FALSE(VMacResFile(scratch.Write(L"a.RSR", "not a resource file at all"), kCreate).IsOpen());
    EXPECT_EQ(scratch.Read(L"a.RSR"), "not a resource file at all");
}

}  // namespace
}  // namespace oldpack
