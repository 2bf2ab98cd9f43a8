/*
 * Tests the two layers that read and write resource forks. VMacRsrcFork handles a single file and
 * returns an error with each lookup; VMacResMgr numbers the open forks, searches them as a chain
 * from the current one, and keeps its last error for a separate query. Converters set on a fork
 * translate the data between file and memory. The first tests use one fork directly, through
 * lookups, round trips and damage. The rest go through the shared manager, whose list of forks and
 * current fork outlast a single call.
 */
#include "files/files_fixture.h"
#include "files/resources/fork_res_file.h"
#include "files/resources/swap_resource.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

using namespace std::string_literals;

constexpr OSType kPlain = FourCC("DOCK");
constexpr OSType kNumber = FourCC("xVER");

// The type 'odd!' is one that SwapRsrcProc does not convert, which the lookup tests use to provoke
// an error. The number is stored as ABCD and reads as DCBA.
constexpr std::string_view kSource = R"(
    resource 'DOCK' 1 name="One" { text "first" }
    resource 'DOCK' 2 { text "second" }
    resource 'odd!' 1 { u8 1 }
    resource 'xVER' 3 name="Three" { u32 'ABCD' })";

// The file is opened before the fork takes it over, and the converter is set before a caller can
// fetch anything.
VRef<VMacRsrcFork> OpenFork(const std::wstring& path, VFile::Access access = VFile::Access::kReadWrite) {
    auto file = std::make_unique<VFile>(path);
    file->Open(access);
    VRef<VMacRsrcFork> fork = MakeRef<VMacRsrcFork>(std::move(file), 2);
    fork->SetConverter(SwapRsrcProc);
    return fork;
}

// Drops the lookup's error, so a failure shows up only as the wrong text.
std::string Read(VMacRsrcFork& fork, OSType type, int16_t id) {
    return TextOfBytes(VHandleLock(fork.GetResource(type, id).value).Bytes());
}

TEST(ResourceFork, TellsWhyALookupFails) {
    const ScratchFolder scratch;
    const VRef<VMacRsrcFork> fork = OpenFork(scratch.WriteResources(L"a.rsr", kSource));
    EXPECT_EQ(Read(*fork, kNumber, 3), "DCBA");
    EXPECT_EQ(fork->GetNamedResource(kNumber, L"Three").value, fork->GetResource(kNumber, 3).value);
    EXPECT_EQ(fork->GetResource(FourCC("none"), 1).error, kErrorResTypeMissing);
    EXPECT_EQ(fork->GetResource(kPlain, 3).error, kErrorResIDMissing);
    // Names are compared with regard to case: the resource is called "One".
    EXPECT_EQ(fork->GetNamedResource(kPlain, L"one").error, kErrorResNameMissing);
    EXPECT_EQ(fork->GetIndResource(kPlain, 3).error, kErrorResIndexOutside);
    EXPECT_EQ(fork->ReleaseResource(nullptr), kErrorResHandleUnknown);
    // Tries twice, because a first failure must not leave unconverted data behind for the next
    // lookup to return.
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_EQ(fork->GetResource(FourCC("odd!"), 1).error, kErrorResNotConverted);
    // Accepts the data as they are, so the resource that was refused above can now be read.
    fork->SetSecondConverter([](uint8_t, OSType, int32_t, void*) { return true; });
    EXPECT_EQ(Read(*fork, FourCC("odd!"), 1), "\1");
    // A file too short to be a fork still yields an object, and its lookups report that it is not
    // open.
    EXPECT_EQ(OpenFork(scratch.Write(L"b.rsr", "short"))->GetResource(kPlain, 1).error, kErrorResFileNotOpen);
}

TEST(ResourceFork, ANewFileIsTheEmptyFork) {
    const ScratchFolder scratch;
    ASSERT_EQ(VFile(scratch.Path(L"a.rsr")).CreateResourceFile(VFile::IfExists::kFail, false), kNoError);
    // Four numbers, high byte first: data at 256, map at 256, no data, and a map of 30 bytes.
    const std::string header =
        "\0\0\1\0"
        "\0\0\1\0"
        "\0\0\0\0"
        "\0\0\0\x1E"s;
    EXPECT_EQ(scratch.Read(L"a.rsr"),
              header + std::string(240, 0) + header + std::string(8, 0) + "\0\x1C\0\x1E\xFF\xFF\0\0"s);
    EXPECT_EQ(OpenFork(scratch.Path(L"a.rsr"))->GetResource(kPlain, 1).error, kErrorResTypeMissing);
}

TEST(ResourceFork, ChangesSurviveReopening) {
    const ScratchFolder scratch;
    const std::wstring path = scratch.WriteResources(L"a.rsr", kSource);
    {
        const VRef<VMacRsrcFork> fork = OpenFork(path);
        EXPECT_EQ(fork->AddResourceData(BytesOf("4321"), FourCC("XDVE"), 9, L"Nine"), kNoError);
        // A null handle adds an empty resource. Adding under the same ID again is refused here,
        // not treated as a replacement.
        EXPECT_EQ(fork->AddResource(nullptr, kPlain, 4), kNoError);
        EXPECT_EQ(fork->AddResource(nullptr, kPlain, 4), kErrorResIDTaken);
        EXPECT_EQ(fork->RemoveIndResource(FourCC("odd!"), 1), kNoError);
        EXPECT_EQ(fork->SetResourceName(kPlain, 2, L"Dos"), kNoError);
        EXPECT_EQ(fork->SetResourceName(kPlain, 9, L"Nueve"), kErrorResIDMissing);

        // Data that outgrow their place must not run into the next resource's.
        const VHandle first = fork->GetResource(kPlain, 1).value;
        gMemoryMgr->SetHandleSizeClear(first, 12);
        // Without this mark the fork would not know that the handle's data have grown from 5 to 12
        // bytes.
        fork->MarkResourceChanged(first);
        EXPECT_EQ(fork->SetResourceInfo(first, 2, L"Uno"), kErrorResIDTaken);
        // The ID changes from 1 to 3, but the resource keeps its place, so the list below reads 3,
        // 2, 4. No write is requested; the changes must reach the file when the fork is let go at
        // the end of the scope.
        EXPECT_EQ(fork->SetResourceInfo(first, 3, L"Uno"), kNoError);
        EXPECT_EQ(fork->ReleaseResource(first), kNoError);
    }
    const VRef<VMacRsrcFork> fork = OpenFork(path, VFile::Access::kRead);
    // 'odd!' is gone because its only resource was removed, and the new type comes last.
    EXPECT_EQ(fork->GetTypes(), (std::vector{kPlain, kNumber, FourCC("XDVE")}));
    EXPECT_EQ(fork->GetResourceIDs(kPlain), (std::vector<int16_t>{3, 2, 4}));
    EXPECT_EQ(fork->GetResourceNames(kPlain), (Names{L"Uno", L"Dos", L""}));
    EXPECT_EQ(Read(*fork, kPlain, 3), "first\0\0\0\0\0\0\0"s);
    EXPECT_EQ(Read(*fork, kPlain, 2), "second");
    EXPECT_EQ(fork->GetIndResourceID(kPlain, 3).value, 4);
    EXPECT_EQ(fork->GetResourceSizeByID(kPlain, 4).error, kNoError);
    EXPECT_EQ(Read(*fork, FourCC("XDVE"), 9), "4321");
    EXPECT_EQ(fork->WriteResource(fork->GetResource(kPlain, 2).value), kErrorNotOpenForWriting);
    // The bytes added as 4321 must lie reversed in the file, which shows that the converter also
    // runs on writing.
    EXPECT_NE(scratch.Read(L"a.rsr").find("1234"), std::string::npos);
}

// Overwrites one byte at a time and reads whatever the fork still offers. Errors are allowed; a
// leaked handle is not.
TEST(ResourceFork, DamageGivesErrorsAndLeavesNoHandleBehind) {
    const ScratchFolder scratch;
    const std::vector<uint8_t> sound = CompileResources(kSource);
    const uint32_t handles = gMemoryMgr->CountLiveHandles();
    int refused = 0, unreadable = 0;
    // Jumps from byte 15 to 256, past the gap between the header and the data.
    for (size_t position = 0; position < sound.size(); position = position == 15 ? 256 : position + 1) {
        std::vector<uint8_t> damaged = sound;
        damaged[position] = 0x7F;
        const VRef<VMacRsrcFork> fork = OpenFork(scratch.Write(L"a.rsr", damaged), VFile::Access::kRead);
        refused += !fork->IsOpen();
        const bool whole = fork_format::DecodeFile(damaged).has_value();
        // A file that decodes as a whole must open. The reverse is not required: a fork may open
        // although part of its file is unusable.
        EXPECT_TRUE(fork->IsOpen() || !whole);
        for (OSType type : fork->GetTypes()) {
            for (int16_t id : fork->GetResourceIDs(type)) {
                const auto [error, handle] = fork->GetResource(type, id);
                unreadable += error == kErrorEndOfStream;
                if (handle) fork->ReleaseResource(handle);
            }
        }
        // Checked while the fork is still open, so the handles must be freed by their release and
        // not by closing. The position names the damaged byte.
        ASSERT_EQ(gMemoryMgr->CountLiveHandles(), handles) << position;
    }
    // These two make sure that the loop met both kinds of damage, a refused file and data that end
    // too early.
    EXPECT_GT(refused, 0);
    EXPECT_GT(unreadable, 0);
}

class ResourceManagerTest : public testing::Test {
protected:
    // Runs before the members are destroyed, so the folder still exists. The list can hold numbers
    // that a test has already closed, and kNoFork as well.
    ~ResourceManagerTest() override {
        for (int16_t ref_num : opened_) manager_.CloseFork(ref_num);
    }

    /// A fork whose 'DOCK' 1 holds the letter, as does the one whose id is the letter's code.
    int16_t Open(char letter) {
        // For 'A' the data are the single byte 65, stored under the IDs 1 and 65. ID 1 is thus in
        // every such fork and tells which was searched first, while 65 is found in this one alone.
        const std::string data = " { u8 " + std::to_string(letter) + " }\n";
        const std::string source =
            "resource 'DOCK' 1" + data + "resource 'DOCK' " + std::to_string(letter) + data;
        opened_.push_back(manager_.OpenFork(scratch_.WriteResources(std::wstring(1, letter), source),
                                            VFile::Access::kRead));
        manager_.SetForkConverter(opened_.back(), SwapRsrcProc);
        return opened_.back();
    }

    std::string Find(int16_t id) {
        return TextOfBytes(VHandleLock(manager_.GetResource(kPlain, id)).Bytes());
    }

    const ScratchFolder scratch_;
    const StResForkSetter keep_current_{VMacResMgr::kNoFork};
    // The manager is shared by all tests, so forks left open would shift the numbers and searches
    // of later ones.
    VMacResMgr& manager_ = VMacResMgr::Get();
    std::vector<int16_t> opened_;
};

TEST_F(ResourceManagerTest, SearchesFromTheCurrentForkToTheOldestAndCountsAll) {
    Open('A');
    const int16_t middle = Open('B');
    Open('C');
    EXPECT_EQ(Find(1), "C");
    manager_.SetCurrentFork(middle);
    EXPECT_EQ(Find(1), "B");
    // Fork B lacks this ID, so the search goes on to the older A. The newer C is not searched, and
    // its own ID is missing in the next line.
    EXPECT_EQ(Find('A'), "A");
    EXPECT_EQ(Find('C'), "");
    EXPECT_EQ(manager_.GetMacError(), -192);
    // This call looks in the current fork alone, without going on to A.
    EXPECT_EQ(manager_.GetCurrentResource(kPlain, 'A'), nullptr);

    EXPECT_EQ(manager_.CountResources(kPlain), 6);
    // Three forks with two resources each make six. The fourth is the second one of B although B
    // is current, so the index does not start with the current fork.
    const VHandle fourth = manager_.GetIndResource(kPlain, 4);
    EXPECT_EQ(manager_.GetResourceInfo(fourth).id, 'B');
    EXPECT_EQ(manager_.GetRefNumOfHandle(fourth), middle);
    manager_.ReleaseResource(fourth);
    // The second release finds the handle no longer known.
    manager_.ReleaseResource(fourth);
    EXPECT_EQ(manager_.GetError(), kErrorResHandleUnknown);
}

TEST_F(ResourceManagerTest, AFileMakesItsForkCurrentAndLetsGoOfIt) {
    const int16_t older = Open('A'), newer = Open('B');
    VMacResFile_resmgr file(older);
    // Holding a fork does not make it current: the search begins with B, the last one opened,
    // until the push puts A in front.
    EXPECT_EQ(ReadResource(file, kPlain, 1), "B");
    file.PushCurrentFile();
    EXPECT_EQ(ReadResource(file, kPlain, 1), "A");
    file.PopCurrentFile();
    EXPECT_EQ(ReadResource(file, kPlain, 1), "B");

    // Moving on to the newer fork gives up the older one, which the manager can then close.
    file.SetRefNum(newer);
    manager_.CloseFork(older);
    EXPECT_FALSE(manager_.GetFork(older));
    EXPECT_TRUE(file.IsOpen());
}

TEST_F(ResourceManagerTest, ClosingMovesTheCurrentForkAndWaitsForHolders) {
    const int16_t a = Open('A'), b = Open('B'), c = Open('C');
    manager_.SetCurrentFork(a);
    manager_.CloseFork(a);
    // A was the oldest, so the current place passes to the next newer fork. When C closes below,
    // it passes to the older B.
    EXPECT_EQ(manager_.GetCurrentRefNum(), b);
    manager_.SetCurrentFork(a);
    EXPECT_EQ(manager_.GetError(), kErrorNoResFile);

    manager_.SetCurrentFork(c);
    VRef<VMacRsrcFork> held = manager_.GetFork(c);
    // Has no effect while the reference is held; the close must be repeated after the reference is
    // reset.
    manager_.CloseFork(c);
    EXPECT_EQ(manager_.GetCurrentRefNum(), c);
    held.Reset();
    manager_.CloseFork(c);
    EXPECT_EQ(manager_.GetCurrentRefNum(), b);
    // A closed fork's number is used again, here that of A although C's is free too.
    EXPECT_EQ(Open('D'), a);
}

TEST_F(ResourceManagerTest, WritesWhatTheCurrentForkWasGiven) {
    // One length byte and up to 255 characters.
    uint8_t path[UINT8_MAX + 1];
    VText(scratch_.Path(L"new.rsr")).ToPString(path);
    manager_.CreateForkP(path);
    ASSERT_EQ(manager_.GetError(), kNoError);
    const int16_t fork = manager_.OpenForkP(path, VFile::Access::kReadWrite);
    manager_.SetForkConverter(fork, SwapRsrcProc);

    // Detached because the manager takes the handle over; the lookups below return this very
    // handle, not a copy.
    const VHandle data = VOwnedHandle::FromBytes(BytesOf("data")).Detach();
    manager_.AddResource(data, kPlain, manager_.NewCurrentUniqueID(kPlain), L"Name");
    EXPECT_EQ(manager_.GetCurrentNamedResource(kPlain, L"Name"), data);
    EXPECT_EQ(manager_.GetCurrentIndResource(kPlain, 1), data);
    manager_.SetResourceInfo(data, 7, L"Sève");
    manager_.SetResourceAttributes(data, 0x4000);
    // The attributes are given in the high byte, so 0x4000 comes back as 0x40. Setting them also
    // marks the resource as changed, and writing clears that mark.
    EXPECT_EQ(manager_.GetResourceAttributes(data), 0x40 | VMacRsrcFork::kChanged);
    manager_.WriteResource(data);
    EXPECT_EQ(manager_.GetResourceAttributes(data), 0x40);
    manager_.MarkResourceChanged(data);
    // Cuts "data" to "da", which is what the reopened file must contain.
    EXPECT_TRUE(VMacResFile_resmgr(fork).SetResourceSize(reinterpret_cast<VResourceHandle>(data), 2));
    EXPECT_EQ(manager_.GetResourceSize(data), 2u);
    manager_.AddResource(nullptr, kPlain, 8);
    manager_.RemoveResource(manager_.GetCurrentResource(kPlain, 8));
    EXPECT_EQ(manager_.GetError(), kNoError);

    constexpr uint16_t kOtherAttribute = 0x8000;
    // Keeps the attributes already set and adds one, which has to survive the write and the
    // reopening.
    manager_.SetForkAttributes(fork, manager_.GetForkAttributes(fork) | kOtherAttribute);
    manager_.WriteFork(fork);
    EXPECT_EQ(manager_.GetError(), kNoError);
    manager_.CloseFork(fork);

    opened_.push_back(manager_.OpenForkP(path, VFile::Access::kRead));
    manager_.SetForkConverter(opened_.back(), SwapRsrcProc);
    EXPECT_EQ(Find(7), "da");
    const uint8_t name[] = {4, 'S', 0x8F, 'v', 'e'};
    EXPECT_EQ(manager_.GetFork(opened_.back())->GetResourceIDByPName(kPlain, name).value, 7);
    EXPECT_EQ(manager_.GetNamedResource(kPlain, L"Sève"), manager_.GetCurrentResource(kPlain, 7));
    EXPECT_EQ(manager_.GetForkAttributes(opened_.back()) & kOtherAttribute, kOtherAttribute);
    EXPECT_EQ(manager_.CountCurrentTypes(), 1);
    EXPECT_EQ(manager_.GetCurrentIndType(1), kPlain);
    EXPECT_EQ(manager_.CountCurrentResources(kPlain), 1);
}

TEST_F(ResourceManagerTest, RunsOutOfNumbersAndNeverCreatesOverAFile) {
    const std::wstring path = scratch_.Write(L"taken", "text");
    // An existing file makes the creation fail, and its text must stay as it was.
    EXPECT_EQ(manager_.CreateFork(path, true), VMacResMgr::kNoFork);
    EXPECT_EQ(manager_.GetError(), kErrorNoResFile);
    EXPECT_EQ(scratch_.Read(L"taken"), "text");

    // Opens the same file until no number is left. The last entry is then kNoFork, and the one
    // before it holds the highest number, 128.
    while (opened_.empty() || opened_.back() != VMacResMgr::kNoFork)
        opened_.push_back(manager_.OpenFork(path, VFile::Access::kRead));
    EXPECT_EQ(opened_.end()[-2], 128);
    EXPECT_EQ(manager_.GetMacError(), -193);
    // With no number to give, the manager must not leave a new file behind, as the listing
    // confirms.
    EXPECT_EQ(manager_.CreateFork(scratch_.Path(L"new"), true), VMacResMgr::kNoFork);
    EXPECT_EQ(scratch_.Names(), Names{L"taken"});
}

}  // namespace
}  // namespace oldpack
