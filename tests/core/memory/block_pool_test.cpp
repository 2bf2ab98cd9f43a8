/*
 * Checks a pool that cuts blocks out of larger chunks and merges them again when freed. The tests
 * follow exact sizes through splitting and merging, growth and its purge callback, and the sorting
 * of addresses into kinds. A random run then fills blocks with marks to reveal overlaps.
 */
#include "core/memory/block_pool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <span>
#include <vector>

namespace oldpack {
namespace {

constexpr uint32_t kChunkArea = 65535;
constexpr uint32_t kHeader = 16;

TEST(BlockPool, SplitsTheBestFitAndMergesNeighbours) {
    VBlockPool pool;
    void* first = pool.Allocate(1);
    EXPECT_EQ(pool.GetBlockSize(first), 1u);
    // A request for one byte still takes 32, and the free rest needs a header of its own.
    EXPECT_EQ(pool.GetFreeBytes(), kChunkArea - 32 - kHeader);

    void* second = pool.Allocate(40);
    void* third = pool.Allocate(80);
    // Keeps the third block from merging with the free space behind it.
    void* fence = pool.Allocate(1);
    pool.Free(first);
    pool.Free(third);
    // Too little would be left over to be worth a block.
    EXPECT_EQ(pool.Allocate(40), third);
    EXPECT_EQ(pool.GetLargestUsedBlock(), 80u);

    pool.Free(third);
    pool.Free(second);
    // Fits at the first address only if all three blocks merged and the two headers between them
    // became usable space.
    EXPECT_EQ(pool.Allocate(32 + 40 + 80 + 2 * kHeader), first);
    pool.Free(first);
    pool.Free(fence);
    pool.Free(nullptr);
    EXPECT_EQ(pool.GetLargestFreeBlock(), kChunkArea);
}

TEST(BlockPool, GrowsOnlyWhenAllowedAndAsksThePurgeProcedure) {
    // Static, so that the purge procedure can reach it without a capture.
    static VBlockPool pool;
    // Adding a header to the largest of these would wrap round to a small size.
    for (const uint32_t huge : {0x7FFFFFFDu, 0x80000000u, 0xFFFFFFFFu})
        EXPECT_EQ(pool.Allocate(huge), nullptr);

    pool.SetGrowable(false);
    EXPECT_EQ(pool.Allocate(70000), nullptr);
    // Called when a request can't be met; returning true has the pool try again, now with growth
    // allowed.
    pool.SetPurgeProc([](uint32_t) {
        pool.SetGrowable(true);
        return true;
    });
    EXPECT_NE(pool.Allocate(70000), nullptr);
    EXPECT_EQ(pool.GetTotalBytes(), kChunkArea + 70000);
}

TEST(BlockPool, ClassifiesPointers) {
    using Kind = VBlockPool::PointerKind;
    VBlockPool pool;
    const auto* block = static_cast<uint8_t*>(pool.Allocate(32));
    // Offsets count from the first block: 16 bytes of block header lie before it and 8 of chunk
    // header before those. After its 32 bytes comes the next header, so the free block starts at
    // 48.
    const std::pair<int, Kind> cases[] = {
        {-24, Kind::kChunkStart}, {-17, Kind::kInChunkHeader}, {-16, Kind::kHeaderStart},
        {-1, Kind::kInHeader},    {0, Kind::kUsedBlock},       {31, Kind::kInUsedBlock},
        {48, Kind::kFreeBlock},   {49, Kind::kInFreeBlock},    {kChunkArea, Kind::kOutside},
    };
    for (const auto& [offset, kind] : cases)
        EXPECT_EQ(pool.CheckPointer(block + offset).kind, kind) << offset;
    EXPECT_EQ(pool.CheckPointer(block + 5).start, block);
}

TEST(BlockPool, BlocksNeverOverlapUnderRandomUse) {
    VBlockPool pool;
    std::mt19937 random(1);
    std::vector<std::span<uint8_t>> blocks(500);
    for (int step = 0; step < 20000; ++step) {
        const size_t slot = random() % blocks.size();
        const auto mark = static_cast<uint8_t>(slot);
        std::span<uint8_t>& block = blocks[slot];
        // The mark was written when the block was handed out, so a changed byte means that another
        // block or a header overlapped it. An untouched slot is empty and passes.
        ASSERT_EQ(std::count(block.begin(), block.end(), mark), std::ssize(block));
        pool.Free(block.data());
        const uint32_t size = random() % 600;
        block = {static_cast<uint8_t*>(pool.Allocate(size)), size};
        std::fill(block.begin(), block.end(), mark);
    }
    for (const auto block : blocks) pool.Free(block.data());
    // Headers between blocks don't count as free, so the two agree only if each chunk has merged
    // back into a single block.
    EXPECT_EQ(pool.GetFreeBytes(), pool.GetTotalBytes());
}

}  // namespace
}  // namespace oldpack
