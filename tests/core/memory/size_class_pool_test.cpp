/*
 * Tests an allocator that carves blocks out of larger chunks. The first test mixes allocations and
 * frees at random and checks alignment and contents, which would reveal blocks that overlap. The
 * second watches the number of chunks while blocks are freed, allocated again and allocated in
 * another size.
 */
#include "core/memory/size_class_pool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <span>
#include <vector>

namespace oldpack {
namespace {

TEST(SizeClassPool, BlocksOfAnySizeAreAlignedAndKeepTheirBytes) {
    struct Block {
        std::span<uint8_t> bytes;
        uint8_t mark;
    };
    // The fixed seed makes each run take the same steps, so a failure can be repeated.
    std::mt19937 random(1);
    VSizeClassPool pool;
    std::vector<Block> blocks;
    // Swapping a random block to the end makes removing it cheap. If another block had overlapped
    // it, some of its bytes would no longer have its mark.
    const auto free_one = [&] {
        std::swap(blocks[random() % blocks.size()], blocks.back());
        const auto [bytes, mark] = blocks.back();
        ASSERT_EQ(std::ranges::count(bytes, mark), std::ssize(bytes));
        pool.Free(bytes.data());
        blocks.pop_back();
    };

    for (int step = 0; step < 6000; ++step) {
        // The sizes around the largest class fill their chunks soonest.
        const size_t size = step % 2 == 0 ? random() % 50 : 995 + random() % 30;
        auto* bytes = static_cast<uint8_t*>(pool.Allocate(size));
        ASSERT_EQ(reinterpret_cast<uintptr_t>(bytes) % 16, 0u);
        blocks.push_back({{bytes, size}, static_cast<uint8_t>(step)});
        std::ranges::fill(blocks.back().bytes, blocks.back().mark);
        // Two of three blocks stay for now, so about 4000 are live when the loop ends.
        if (step % 3 == 0) free_one();
    }
    while (!blocks.empty()) free_one();
    // Rounded up to a multiple of 16, this size would wrap round to 0.
    EXPECT_EQ(pool.Allocate(SIZE_MAX - 3), nullptr);
}

TEST(SizeClassPool, UsesFreedMemoryAgainAndGivesTheRestBack) {
    VSizeClassPool pool;
    std::vector<void*> blocks(75000);
    for (void*& block : blocks) block = pool.Allocate(1000);
    const size_t chunks = pool.GetChunkCount();

    // Every second block goes, so the chunks have gaps between live blocks. Filling these must
    // take no new chunk.
    for (size_t index = 0; index < blocks.size(); index += 2) pool.Free(blocks[index]);
    for (size_t index = 0; index < blocks.size(); index += 2) blocks[index] = pool.Allocate(1000);
    EXPECT_EQ(pool.GetChunkCount(), chunks);

    for (void* block : blocks) pool.Free(block);
    const size_t kept_chunks = pool.GetChunkCount();
    // Some chunks may be kept for later, so the count has to fall but need not reach 0.
    EXPECT_LT(kept_chunks, chunks);

    // What is kept serves other sizes, and what went back comes again.
    for (void*& block : blocks) block = pool.Allocate(100);
    EXPECT_EQ(pool.GetChunkCount(), kept_chunks);
    for (void* block : blocks) pool.Free(block);
    for (void*& block : blocks) block = pool.Allocate(1000);
    EXPECT_GE(pool.GetChunkCount(), chunks);
    for (void* block : blocks) pool.Free(block);
    pool.Free(nullptr);
}

}  // namespace
}  // namespace oldpack
