#include "core/memory/size_class_pool.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <algorithm>
#include <random>
#include <span>
#include <vector>

namespace oldpack {
namespace {

size_t HeapBytesInUse() {
    size_t bytes = 0;
    for (_HEAPINFO block = {}; ::_heapwalk(&block) == _HEAPOK;) {
        if (block._useflag == _USEDENTRY) bytes += block._size;
    }
    return bytes;
}

TEST(SizeClassPool, BlocksOfAnySizeAreAlignedAndKeepTheirBytes) {
    struct Block {
        std::span<uint8_t> bytes;
        uint8_t mark;
    };
    std::mt19937 random(1);
    VSizeClassPool pool;
    std::vector<Block> blocks;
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
        if (step % 3 == 0) free_one();
    }
    while (!blocks.empty()) free_one();
    EXPECT_EQ(pool.Allocate(SIZE_MAX - 3), nullptr);
}

TEST(SizeClassPool, GivesItsMemoryBack) {
    constexpr size_t kSize = 500;
    std::vector<void*> blocks(20000);
    const size_t before = HeapBytesInUse();
    {
        VSizeClassPool pool;
        for (void*& block : blocks) block = pool.Allocate(kSize);
        EXPECT_GT(HeapBytesInUse(), before + kSize * blocks.size());
        for (void* block : blocks) pool.Free(block);
        EXPECT_LT(HeapBytesInUse(), before + kSize * blocks.size() / 20);
    }
    EXPECT_EQ(HeapBytesInUse(), before);
}

}  // namespace
}  // namespace oldpack
