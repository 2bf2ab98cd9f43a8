/*
 * Checks VMemResFile, which keeps its resources as records in one block of memory. Over a handle
 * it can be changed and writes the records back; over plain bytes it refuses changes. MakeBlock
 * builds such blocks independently of the class, both as input and as the expected result, and
 * ContentsOf copies the handle's bytes for the comparison. The tests cover record order, byte
 * order, handle counting, the choice of IDs and truncated input.
 */
#include "files/resources/mem_res_file.h"

#include "core/byte_writer.h"
#include "files/files_fixture.h"

namespace oldpack {
namespace {

using namespace std::string_literals;
using enum VMemResFile::Content;

constexpr OSType kPlain = FourCC("DOCK");
constexpr OSType kNumber = FourCC("XDVE");

struct Stored {
    OSType type;
    int16_t id;
    std::string data;
};

// The header takes 12 bytes: tag, version and record count. Each record adds 48 bytes before its
// data, which are padded to a multiple of four. The 32 zeros match a resource that was added
// without a name. Only the numbers follow the given byte order; the data are copied as they are.
std::string MakeBlock(std::initializer_list<Stored> records, ByteOrder order = ByteOrder::kNative) {
    VByteWriter block(order);
    block.U32(FourCC("VRES"));
    block.U32(FourCC("0100"));
    block.U32(records.size());
    for (const Stored& record : records) {
        block.U32(0x8E8EA1A1);
        block.U32(record.type);
        block.Zeros(32);
        block.U32(record.data.size());
        block.I16(record.id);
        block.U16(0);
        block.Chars(record.data);
        block.Align(4);
    }
    return TextOfBytes(block.View());
}

std::string ContentsOf(const VOwnedHandle& block) {
    return TextOfBytes(VHandleLock(block).Bytes());
}

TEST(MemResFile, WritesItsBlockInDescendingOrder) {
    const VOwnedHandle block = VOwnedHandle::FromBytes(BytesOf("anything"));
    // The temporary is destroyed at the end of this statement. The old text must be gone by then,
    // leaving a bare header with a count of zero.
    VMemResFile{block.Get(), kStartEmpty};
    EXPECT_EQ(ContentsOf(block), "SERV0010\0\0\0\0"s);
    {
        VMemResFile file(block.Get(), kRead);
        // kNoResourceID asks the file to choose a number, and the first one it gives is 1.
        EXPECT_EQ(file.AddResource(kPlain, kNoResourceID, {}, BytesOf("a")), 1);
        file.AddResource(kPlain, -3, {}, BytesOf("bcdef"));
        file.AddResource(kNumber, 2, {}, {});
    }
    // Types descend first and IDs within a type second, whatever the order of adding: XDVE before
    // DOCK, then 1 before -3. No update was requested, so the block must be complete once the file
    // is gone.
    EXPECT_EQ(ContentsOf(block), MakeBlock({{kNumber, 2, ""}, {kPlain, 1, "a"}, {kPlain, -3, "bcdef"}}));
}

TEST(MemResFile, ConvertsABlockOfTheOtherByteOrderOnce) {
    const VOwnedHandle block =
        VOwnedHandle::FromBytes(BytesOf(MakeBlock({{kNumber, 258, "ABCD"}}, ByteOrder::kBigEndian)));
    VMemResFile file(block.Get(), kRead);
    EXPECT_EQ(ReadResource(file, kNumber, 258), "DCBA");
    EXPECT_EQ(file.UpdateFile(), kNoError);
    EXPECT_EQ(ContentsOf(block), MakeBlock({{kNumber, 258, "DCBA"}}));
    // Reading once more after the update shows that the data are not reversed a second time.
    EXPECT_EQ(ReadResource(file, kNumber, 258), "DCBA");
}

TEST(MemResFile, AResourceThatWasLoadedDuringAnUpdateIsFoundAtItsNewPlace) {
    const VOwnedHandle block =
        VOwnedHandle::FromBytes(BytesOf(MakeBlock({{kPlain, 1, "first"}, {kPlain, 2, "second"}})));
    VMemResFile file(block.Get(), kRead);
    const VResourceHandle loaded = file.GetResource(kPlain, 1);
    // Writing in descending order puts ID 2 first, so the record of ID 1 moves from byte 12 to
    // byte 68 while its handle is still held.
    EXPECT_EQ(file.UpdateFile(), kNoError);
    file.ReleaseResource(loaded);
    EXPECT_EQ(ReadResource(file, kPlain, 1), "first");
}

TEST(MemResFile, CountsItsHandles) {
    const std::string block = MakeBlock({{kPlain, 1, "a"}});
    VMemResFile file(BytesOf(block));
    const VResourceHandle resource = file.GetResource(kPlain, 1);
    // A second fetch returns the same handle and counts as another use. The handle stays known
    // after one release and is forgotten after the second.
    EXPECT_EQ(file.GetResource(kPlain, 1), resource);
    file.ReleaseResource(resource);
    EXPECT_EQ(file.GetResourceIDOfHandle(resource), 1);
    file.ReleaseResourceByID(kPlain, 1);
    EXPECT_EQ(file.GetResourceIDOfHandle(resource), kNoResourceID);

    // A file over plain bytes refuses to add or remove, yet an update of it is not an error.
    EXPECT_EQ(file.AddResource(kPlain, 2, {}, {}), kNoResourceID);
    EXPECT_FALSE(file.RemoveResourceByID(kPlain, 1));
    EXPECT_EQ(file.UpdateFile(), kNoError);
}

TEST(MemResFile, ReplacesATakenIDUntilNoneIsLeftAndCutsNames) {
    const VOwnedHandle block(gMemoryMgr->NewEmptyHandle());
    VMemResFile file(block.Get(), kStartEmpty);
    // Takes 2 to 31999, which leaves 1 as the only number the file can still give out. A taken ID
    // is swapped for a free one here instead of replacing the resource, so the next addition gets
    // 1 and the one after it fails.
    for (int16_t id = 2; id < 32000; ++id) file.AddResource(kPlain, id, {}, {});
    EXPECT_EQ(file.AddResource(kPlain, 2, std::wstring(40, L'n'), {}), 1);
    EXPECT_EQ(file.GetResourceName(kPlain, 1), std::wstring(31, L'n'));
    EXPECT_EQ(file.AddResource(kPlain, 2, {}, {}), kNoResourceID);
}

TEST(MemResFile, KeepsTheWholeRecordsOfADamagedBlock) {
    const std::string block = MakeBlock({{kPlain, 1, "abcd"}, {kPlain, 2, "efgh"}});
    for (size_t size = 0; size < block.size(); ++size) {
        VMemResFile file(BytesOf(block).first(size));
        // Below 12 bytes the header is incomplete and the file does not open. The first record
        // ends at 12 + 48 + 4 = 64, and the loop stops short of the full size, so the second is
        // never whole.
        EXPECT_EQ(file.UpdateFile(), size < 12 ? kErrorResFileNotOpen : kNoError);
        EXPECT_EQ(file.CountResources(kPlain), size < 64 ? 0 : 1);
    }
    // A bad marker uses up one count.
    const std::string shifted = std::string(block).insert(12, "junk");
    // The header promises two records. The junk spends one of them, the record with ID 1 the
    // other, and ID 2 is not reached.
    EXPECT_EQ(VMemResFile(BytesOf(shifted)).GetResourceIDs(kPlain), std::vector<int16_t>{1});
}

}  // namespace
}  // namespace oldpack
