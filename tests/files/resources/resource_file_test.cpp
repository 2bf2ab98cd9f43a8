// What every kind of resource file has in common.

#include "devhost/services/design_resources.h"
#include "files/files_fixture.h"
#include "files/resources/design_res_file.h"
#include "files/resources/fork_res_file.h"
#include "files/resources/mem_res_file.h"
#include "host/engine/engine.h"
#include "support/test_host.h"
#include "values/arrays/string_array.h"

namespace oldpack {
namespace {

using namespace std::string_literals;

constexpr OSType kData = FourCC("DOCK");

// Selects the class under test. kLayer and kFork open the compiled file directly; kMemory and
// kDesign start from the kLayer file and copy its resources.
enum class FileKind { kLayer, kMemory, kDesign, kFork };

/// Holds 'DOCK' 5 "Five" and 7 "Sève", 'STR ' 12, and 'STR#' 12 "Words".
class ResourceFileTest : public testing::TestWithParam<FileKind> {
protected:
    // Opens a source file for every kind, because the memory and design files have no compiled
    // form here and are filled from it.
    void SetUp() override {
        const std::wstring path = scratch_.WriteResources(L"a.RSR", R"(
            resource 'DOCK' 5 name="Five" { text "five" }
            resource 'DOCK' 7 name="Sève" { text "seven" }
            resource 'STR ' 12 "single"
            resource 'STR#' 12 name="Words" { "one"; ""; "très" })");
        if (GetParam() == FileKind::kFork) {
            owned_ = std::make_unique<VMacResFile_resmgr_rw>(path, false);
        } else {
            owned_ = std::make_unique<VMacResFile>(path, VMacResFile::IfMissing::kFail);
        }
        // Filled still reads from the source through File(). Only when it returns does the
        // assignment put the new file in place and destroy the source.
        if (GetParam() == FileKind::kMemory)
            owned_ = Filled(std::make_unique<VMemResFile>(block_.Get(), VMemResFile::Content::kStartEmpty));
        if (GetParam() == FileKind::kDesign)
            owned_ =
                Filled(std::make_unique<VDesignResFile>(devhost::DesignResources::kDesign, mac::kNoResFile));
    }

    // Scratch folder and block are made anew for each test, but the design is not part of the
    // fixture, so what was added to it has to be removed here.
    void TearDown() override {
        for (OSType type : kTypes) File().RemoveAllResources(type);
    }

    VResourceFile_rw& File() { return *owned_; }

private:
    // Filling and clearing both go by this list. A type that is added to the source in SetUp must
    // be added here too, or the memory and design files will lack it.
    static constexpr OSType kTypes[] = {kData, kStringResource, kStringListResource};

    std::unique_ptr<VResourceFile_rw> Filled(std::unique_ptr<VResourceFile_rw> target) {
        for (OSType type : kTypes) {
            for (int16_t id : File().GetResourceIDs(type)) {
                // The locked resource is a temporary that lasts until AddResource returns, so the
                // bytes stay valid throughout the call.
                target->AddResource(type, id, File().GetResourceName(type, id),
                                    VLockedResource(File(), type, id).Bytes());
            }
        }
        return target;
    }

    // Members are destroyed in reverse order, so the file under test goes first, while its block,
    // the fork setting and the folder still exist.
    const ScratchFolder scratch_;
    const StResForkSetter keep_current_fork_{VMacResMgr::kNoFork};
    VOwnedHandle block_{gMemoryMgr->NewEmptyHandle()};
    std::unique_ptr<VResourceFile_rw> owned_;
};

using WritableResourceFileTest = ResourceFileTest;

INSTANTIATE_TEST_SUITE_P(AllKinds, ResourceFileTest,
                         testing::Values(FileKind::kLayer, FileKind::kMemory, FileKind::kDesign,
                                         FileKind::kFork));
// The alias gives the same fixture a second suite name, which lets the tests that change resources
// run without kFork.
INSTANTIATE_TEST_SUITE_P(AllKinds, WritableResourceFileTest,
                         testing::Values(FileKind::kLayer, FileKind::kMemory, FileKind::kDesign));

TEST_P(ResourceFileTest, FindsResourcesByIDNameAndIndex) {
    EXPECT_EQ(ReadResource(File(), kData, 7), "seven");
    // The IDs are 5 and 7, so 6 lies in the gap and a search for the nearest ID would show up.
    EXPECT_EQ(File().GetResource(kData, 6), nullptr);
    EXPECT_EQ(TextOfBytes(VLockedResource(File(), File().GetNamedResource(kData, L"Sève")).Bytes()), "seven");
    EXPECT_EQ(File().GetNamedResource(kData, L"Six"), nullptr);
    // Indexes start at 1; with two resources, 3 is past the end.
    EXPECT_EQ(TextOfBytes(VLockedResource(File(), File().GetIndResource(kData, 1)).Bytes()), "five");
    EXPECT_EQ(File().GetIndResource(kData, 3), nullptr);
    // A Pascal string: the length byte 4, then the name in Mac Roman, where 0x8F is è.
    const uint8_t name[] = {4, 'S', 0x8F, 'v', 'e'};
    EXPECT_EQ(File().GetResourceIDP(kData, name), 7);
    EXPECT_TRUE(VLockedResource(File(), File().GetNamedResourceP(kData, name)));
    if (GetParam() == FileKind::kDesign) return;
    // No resource is named 5, so the text is taken as an ID. Written as 05 it matches neither a
    // name nor an ID.
    EXPECT_TRUE(VLockedResource(File(), File().GetResourceByNameOrID(kData, L"5")));
    EXPECT_FALSE(VLockedResource(File(), File().GetResourceByNameOrID(kData, L"05")));
}

TEST_P(ResourceFileTest, QueriesLeaveAHeldResourceAlone) {
    // Held through all the queries. One that released more than it had fetched would spoil the
    // handle checks at the end.
    const VLockedResource held(File(), kData, 5);
    EXPECT_TRUE(File().ResourceExists(kData, 5));
    EXPECT_FALSE(File().ResourceExists(kData, 6));
    EXPECT_EQ(File().CountResources(kData), 2);
    EXPECT_EQ(File().GetResourceIDs(kData), (std::vector<int16_t>{5, 7}));
    EXPECT_EQ(File().GetResourceNames(kData), (Names{L"Five", L"Sève"}));
    EXPECT_EQ(File().GetResourceName(kData, 7), L"Sève");
    EXPECT_EQ(File().GetResourceID(kData, "Five"), 5);
    EXPECT_EQ(File().GetResourceID(kData, "Six"), kNoResourceID);
    EXPECT_EQ(File().GetIndResourceID(kData, 1), 5);
    EXPECT_EQ(File().GetResourceSizeByID(kData, 5), 4);
    // Two resources share this type, but it may be listed only once. Other types are left
    // unchecked.
    EXPECT_EQ(std::ranges::count(File().GetResourceTypes(), kData), 1);
    EXPECT_FALSE(File().ResourceExists(kData, File().UniqueResourceID(kData)));

    EXPECT_EQ(File().GetResourceIDOfHandle(held.GetHandle()), 5);
    EXPECT_EQ(File().GetResourceNameOfHandle(held.GetHandle()), L"Five");
    EXPECT_EQ(TextOfBytes(held.Bytes()), "five");
}

TEST_P(ResourceFileTest, IsReadAgainAfterAReleaseAndWhileItIsCurrent) {
    File().GetResource(kData, 5);
    File().ReleaseResourceByID(kData, 5);
    File().PushCurrentFile();
    // A failed expectation does not leave the test, so the pop that balances the push is still
    // reached.
    EXPECT_EQ(ReadResource(File(), kData, 5), "five");
    File().PopCurrentFile();
}

TEST_P(ResourceFileTest, DetachedDataBelongToTheCaller) {
    const VOwnedHandle data(File().DetachResource(File().GetResource(kData, 5)));
    ASSERT_EQ(TextOfBytes(VHandleLock(data).Bytes()), "five");
    // Turns the detached copy into "hive". The file must go on giving "five", which shows that the
    // two no longer share their data.
    VHandleLock(data).Bytes()[0] = 'h';
    EXPECT_EQ(ReadResource(File(), kData, 5), "five");
}

TEST_P(ResourceFileTest, ReadsStringsAndLists) {
    // Keeps the list loaded while the array is filled from it, to show below that reading strings
    // does not release somebody else's handle.
    const VResourceHandle held = File().GetResource(kStringListResource, 12);
    VArrayString array = {L"first"};
    File().AppendStringList(12, array);
    // Appending keeps what was there: one entry plus the three of the list, with the empty string
    // counted. GetStringList below replaces the contents instead, leaving three.
    EXPECT_EQ(array.GetCount(), 4);
    EXPECT_EQ(array.GetText(4), L"très");
    EXPECT_EQ(File().GetResourceIDOfHandle(held), 12);

    EXPECT_EQ(File().GetString(12, 3), L"très");
    EXPECT_EQ(File().GetString(12, 4), L"");
    // Index 0 turns from the list to the single string resource with the same ID. An index past
    // the end, as in the line before, gives empty text.
    EXPECT_EQ(File().GetString(12, 0), L"single");
    EXPECT_EQ(File().GetNamedString(L"Words", 1), L"one");
    VText text;
    File().GetString(text, 12, 1);
    EXPECT_EQ(text, L"one");
    File().GetStringList(12, array);
    EXPECT_EQ(array.GetCount(), 3);
    EXPECT_FALSE(File().NewStringList(13));
    EXPECT_EQ(File().NewNamedStringList(L"Words")->GetCount(), 3);
    // A name that is not found empties the array instead of leaving the old entries in it.
    File().GetNamedStringList(L"Numbers", array);
    EXPECT_EQ(array.GetCount(), 0);
}

TEST_P(ResourceFileTest, ResolvesTextReferences) {
    // The first byte is the length. A colon and a number refer to a string, with the item of a
    // list after the comma; other text stands for itself. Length 0 gives nothing even though a
    // colon follows, and length 64 is cut to the three bytes present. The literal is split there
    // because the c would otherwise be read as part of the hex escape.
    const std::pair<std::string, std::wstring> cases[] = {
        {"\5:12,3", L"très"},
        {"\3:12", L"single"},
        {"\5plain", L"plain"},
        {"\0:"s, L""},
        {"\x40"
         "cut",
         L"cut"},
        {"\x08:xliff:K", L":xliff:K"},
    };
    for (const auto& [field, text] : cases) EXPECT_EQ(File().ResolveStringRef(BytesOf(field)), text);
}

TEST(TextReference, AKeyIsLookedUpByTheHost) {
    // Declared first, so it is destroyed last, after the spy.
    const HostLeakCheck leaks;
    const WideServiceSpy host(Service::kGetLocalizedText, [](WideServiceRecord& record) {
        record.host_text = *gEngine->NewHostText(L"text of " + std::wstring(record.first_text));
    });
    // Only the part after the second colon reaches the host as the key, and the host's answer
    // replaces the whole reference.
    EXPECT_EQ(gResourceChainFile->ResolveStringRef(BytesOf("\x08:xliff:K")), L"text of K");
}

TEST_P(WritableResourceFileTest, AddsChangesAndRemoves) {
    VHandle data = VOwnedHandle::FromBytes(BytesOf("new")).Detach();
    const int16_t id = File().AddResourceFromHandle(data, kData, kNoResourceID, L"Added");
    // The file has taken over the handle and cleared the caller's variable, so it cannot be used
    // or freed twice.
    EXPECT_EQ(data, nullptr);
    EXPECT_EQ(File().CountResources(kData), 3);

    const VResourceHandle added = File().GetResource(kData, id);
    // Shrinks "new" to two bytes. The change is written, released and updated before the read
    // below, which must find "ne".
    EXPECT_TRUE(File().SetResourceSize(added, 2));
    File().WriteResource(added);
    File().ReleaseResource(added);
    EXPECT_EQ(File().UpdateFile(), kNoError);
    EXPECT_EQ(ReadResource(File(), kData, id), "ne");

    File().SetResourceName(kData, id, L"Renamed");
    // The old name must stop working as soon as the resource is renamed.
    EXPECT_FALSE(File().RemoveNamedResource(kData, L"Added"));
    EXPECT_TRUE(File().RemoveResource(File().GetResource(kData, 7)));
    EXPECT_FALSE(File().ResourceExists(kData, 7));
    EXPECT_TRUE(File().RemoveNamedResource(kData, L"Renamed"));
    EXPECT_TRUE(File().RemoveAllResources(kData));
    EXPECT_EQ(File().CountResources(kData), 0);
    // Removing from a type that has nothing left still counts as success.
    EXPECT_TRUE(File().RemoveAllResources(kData));
}

TEST_P(WritableResourceFileTest, AReplacedListIsReadAnew) {
    // Reads the list once before replacing it, so that a copy kept from this read would be noticed
    // afterwards.
    EXPECT_EQ(File().GetString(12, 1), L"one");
    EXPECT_EQ(File().PutStringList({L"eins", std::wstring(300, L'x')}, 12), 12);
    EXPECT_EQ(File().GetString(12, 1), L"eins");
    // An item's length is stored in one byte, so 300 characters are cut to 255.
    EXPECT_EQ(File().GetString(12, 2).size(), 255u);
}

TEST_P(WritableResourceFileTest, AListThatPromisesTooMuchEndsWithItsData) {
    // The count says 9, low byte first. The first item is "a"; the second claims 127 bytes but has
    // one. It comes out empty and ends the list, which therefore has two entries.
    File().AddResource(kStringListResource, 20, {},
                       BytesOf("\x09\0\1a\x7F"
                               "b"s));
    EXPECT_EQ(File().GetString(20, 1), L"a");
    EXPECT_EQ(File().GetString(20, 9), L"");
    EXPECT_EQ(File().GetStringList(20), (Names{L"a", L""}));
}

}  // namespace
}  // namespace oldpack
