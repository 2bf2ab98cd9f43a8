/*
 * Hands out blocks from one reserved range of addresses, each with a record before its data and a
 * margin after it, and keeps their shadow up to date. Allocate reuses a free block of the same
 * room or carves a new one at the top of the arena. Free puts a block at the end of a quarantine,
 * whose oldest blocks move to the free lists once it holds too much. Both change this shared state
 * under one mutex, and Open has to run before either.
 */
#include "address_checks/guarded_heap.h"

#include <windows.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <mutex>
#include <utility>

namespace address_checks::guarded_heap {
namespace {

constexpr size_t kArenaSize = size_t{48} << 30;
constexpr size_t kLargestSize = kArenaSize / 4;
constexpr size_t kCommitStep = 4 << 20;
constexpr size_t kMostQuarantined = 1 << 30;
constexpr size_t kLeastMargin = 16;
constexpr size_t kMostMargin = 1024;
constexpr size_t kLeastRoom = 128;
constexpr int kFreshByte = 0xbe;
constexpr int kStaleByte = 0xdd;

std::mutex gMutex;
Address gArena = 0;
Address gTop = 0;
Address gCommitted = 0;
size_t gAllocations = 0;

/// Free blocks of each room.
Block* gFree[64 * 8];
/// Blocks that were released lately, in that order.
Block* gOldest = nullptr;
Block* gNewest = nullptr;
size_t gQuarantined = 0;

Block* BlockOf(const void* data) {
    return static_cast<Block*>(const_cast<void*>(data)) - 1;
}

/// The room that a block of that size gets. There are eight sizes of room between two powers of 2.
size_t RoomFor(size_t size) {
    // With a record of 288 bytes, 4000 bytes need 288 + 4000 + 1000 = 5288. The step is 4096 / 8 =
    // 512, so the room is 11 steps, or 5632.
    const size_t least = sizeof(Block) + size + std::clamp(size / 4, kLeastMargin, kMostMargin);
    const size_t step = std::max(std::bit_floor(least) / 8, kLeastRoom);
    return (least + step - 1) / step * step;
}

Block*& FreeOf(size_t room) {
    const int bits = std::bit_width(room) - 1;
    // A room of 5632 has 12 as its highest bit, and 5632 >> 9 is 11, so its list is 12 * 8 + 3 =
    // 99. A list holds blocks of a single room, so Take needs no search.
    return gFree[bits * 8 + (room >> (bits - 3)) % 8];
}

Block* Carve(size_t room) {
    // A large block may need several steps. Steps committed before a failure stay counted, and
    // later blocks can use them.
    while (gTop + room > gCommitted) {
        if (gCommitted + kCommitStep > gArena + kArenaSize) return nullptr;
        if (!::VirtualAlloc(reinterpret_cast<void*>(gCommitted), kCommitStep, MEM_COMMIT, PAGE_READWRITE)) {
            return nullptr;
        }
        gCommitted += kCommitStep;
    }
    return reinterpret_cast<Block*>(std::exchange(gTop, gTop + room));
}

Block* Take(size_t room) {
    Block*& first = FreeOf(room);
    return first ? std::exchange(first, first->next) : Carve(room);
}

void Quarantine(Block& block) {
    (gNewest ? gNewest->next : gOldest) = &block;
    // Allocate set the block's next to null, which ends the list here.
    gNewest = &block;
    gQuarantined += block.room;
    // The newest block is never let out, so the list has an end.
    while (gQuarantined > kMostQuarantined && gOldest != gNewest) {
        // The list must move on before next is overwritten, since the free lists use the same
        // link.
        Block& released = *std::exchange(gOldest, gOldest->next);
        gQuarantined -= released.room;
        released.next = std::exchange(FreeOf(released.room), &released);
    }
}

}  // namespace

void Open() {
    gArena = reinterpret_cast<Address>(::VirtualAlloc(nullptr, kArenaSize, MEM_RESERVE, PAGE_NOACCESS));
    gTop = gCommitted = gArena;
}

void* Allocate(size_t size) {
    // The limit also keeps the sums in RoomFor from overflowing.
    if (size > kLargestSize) return nullptr;
    // The stack is walked before the lock is taken, so other threads need not wait for it.
    const CallStack caller = CallStack::Capture();
    const std::lock_guard lock(gMutex);
    const size_t room = RoomFor(size);
    Block* const block = Take(room);
    if (!block) return nullptr;
    *block = {
        .size = size, .room = room, .next = nullptr, .allocated = caller, .freed = {}, .is_free = false};
    ++gAllocations;

    const auto start = reinterpret_cast<Address>(block);
    // The order matters, as each mark overwrites part of the one before: the whole room, then its
    // first grain, then the data. What remains is the margin.
    Mark(start, start + room, kMargin);
    ShadowOf(start) = kBlockStart;
    Allow(block->Data(), size);
    return std::memset(reinterpret_cast<void*>(block->Data()), kFreshByte, size);
}

bool Free(void* data) {
    const CallStack caller = CallStack::Capture();
    const std::lock_guard lock(gMutex);
    Block& block = *BlockOf(data);
    // The shadow is asked first, so is_free is read only where a record begins. A pointer into the
    // middle of a block fails the first test, and a second release fails the other.
    if (ShadowOf(reinterpret_cast<Address>(&block)) != kBlockStart || block.is_free) return false;
    block.is_free = true;
    block.freed = caller;
    std::memset(data, kStaleByte, block.size);
    // The size is rounded up so that a partly used last grain is marked too: 13 bytes mark 16.
    Mark(block.Data(), block.Data() + (block.size + kGrain - 1) / kGrain * kGrain, kFreed);
    Quarantine(block);
    return true;
}

bool Owns(const void* data) {
    // An address below the arena wraps around to a huge number, so one comparison covers both
    // ends.
    return reinterpret_cast<Address>(data) - gArena < kArenaSize;
}

const Block& FindBlock(Address address) {
    // Walks back grain by grain to the nearest start of a block, so an address in a margin yields
    // the block before that margin.
    Address start = address / kGrain * kGrain;
    while (start > gArena && ShadowOf(start) != kBlockStart) start -= kGrain;
    return *reinterpret_cast<const Block*>(start);
}

size_t CountAllocations() {
    return gAllocations;
}

}  // namespace address_checks::guarded_heap
