/*
 * Serves memory blocks out of larger chunks taken from operator new. Allocate takes the smallest
 * free block that fits, splits off what is left over, and may add a chunk when none fits; Free
 * joins a block with its free neighbours. Headers lead from block to block by their sizes, and
 * `free_blocks_` maps a size to the chain of free blocks of that size, so a block must leave its
 * chain before its size changes. CheckPointer and Measure read the same headers to classify an
 * address or add up sizes.
 */
#include "core/memory/block_pool.h"

#include <algorithm>
#include <functional>
#include <new>
#include <utility>

namespace oldpack {
namespace {

constexpr uint32_t kHeaderSize = 16;
constexpr uint32_t kAlignment = 8;
// The data of a free block must have room for its Links.
constexpr uint32_t kMinBlockSize = 32;
// Leaves room to round a size up and add a header within 32 bits.
constexpr uint32_t kMaxBlockSize = INT32_MAX - kAlignment;
constexpr uint32_t kMinChunkArea = 65535;

}  // namespace

VBlockPool* gBlockPool = nullptr;

/// Stands in front of a block's data. The blocks of a chunk lie side by side, and no two free ones touch.
struct VBlockPool::Header {
    /// A free block lends its data to the chain of the free blocks of its size.
    struct Links {
        Header* previous;
        Header* next;
    };

    uint32_t size;
    uint32_t previous_size;  ///< 0 in the first block of a chunk.
    uint32_t asked_size;
    State state;
    bool is_last;

    static Header* Of(const void* data) { return static_cast<Header*>(const_cast<void*>(data)) - 1; }

    uint8_t* Data() { return reinterpret_cast<uint8_t*>(this + 1); }
    Links& Chain() { return *reinterpret_cast<Links*>(Data()); }
    Header* Next() { return is_last ? nullptr : reinterpret_cast<Header*>(Data() + size); }
    Header* Previous() {
        return previous_size == 0 ? nullptr : Of(reinterpret_cast<uint8_t*>(this) - previous_size);
    }

    void SetExtent(uint32_t new_size, bool last) {
        size = new_size;
        is_last = last;
        if (Header* next = Next()) next->previous_size = size;
    }

    /// Keeps `kept` bytes and answers the rest as a block of its own.
    Header* Split(uint32_t kept) {
        // The rest takes its extent while `size` and `is_last` still describe the whole block;
        // shrinking this block afterwards fills in the `previous_size` of the rest.
        auto* rest = new (Data() + kept) Header{};
        rest->SetExtent(size - kept - kHeaderSize, is_last);
        SetExtent(kept, false);
        return rest;
    }

    void AbsorbNext() { SetExtent(size + kHeaderSize + Next()->size, Next()->is_last); }
};

/// Followed by `area` bytes, which start as the data of its first block.
struct VBlockPool::Chunk {
    uint64_t area;
    Header first_block;

    static_assert(sizeof(Header) == kHeaderSize);
};

VBlockPool::VBlockPool() {
    AddChunk(kMinChunkArea);
}

// Whenever `purge_` answers true, the allocation is tried again; the result is null once `purge_`
// is unset or answers false.
void* VBlockPool::Allocate(uint32_t size) {
    void* block = TryAllocate(size);
    while (!block && purge_ && purge_(size)) block = TryAllocate(size);
    return block;
}

void* VBlockPool::TryAllocate(uint32_t size) {
    if (size > kMaxBlockSize || chunks_.empty()) return nullptr;
    // 20 bytes become 32, and 100 become 104.
    const uint32_t rounded = std::max((size + kAlignment - 1) / kAlignment * kAlignment, kMinBlockSize);

    auto fit = free_blocks_.lower_bound(rounded);
    if (fit == free_blocks_.end()) {
        if (!growable_ || !AddChunk(std::max(rounded, kMinChunkArea))) return nullptr;
        fit = free_blocks_.lower_bound(rounded);
    }

    Header* block = fit->second;
    RemoveFree(block);
    // A rest too small for a header and 32 bytes stays with the block. Asking for 100 bytes of a
    // fresh area of 65535 leaves a free block of 65535 - 104 - 16 = 65415.
    if (block->size >= rounded + kHeaderSize + kMinBlockSize) AddFree(block->Split(rounded));
    block->state = State::kUsed;
    block->asked_size = size;
    return block->Data();
}

void VBlockPool::Free(void* data) {
    if (!data) return;
    Header* block = Header::Of(data);
    // Joining on both sides keeps free blocks from touching. Freeing 32 bytes between free blocks
    // of 64 and 48 gives 32 + 16 + 48 = 96, then 64 + 16 + 96 = 176.
    if (Header* next = block->Next(); next && next->state == State::kFree) {
        RemoveFree(next);
        block->AbsorbNext();
    }
    if (Header* previous = block->Previous(); previous && previous->state == State::kFree) {
        RemoveFree(previous);
        previous->AbsorbNext();
        block = previous;
    }
    AddFree(block);
}

uint32_t VBlockPool::GetBlockSize(const void* block) {
    return Header::Of(block)->asked_size;
}

// Blocks still handed out become invalid, and with no chunk left TryAllocate answers null.
void VBlockPool::FreeAllChunks() {
    for (Chunk* chunk : chunks_) ::operator delete(chunk);
    chunks_.clear();
    free_blocks_.clear();
}

VBlockPool::PurgeProc VBlockPool::SetPurgeProc(PurgeProc purge) {
    return std::exchange(purge_, purge);
}

bool VBlockPool::AddChunk(uint32_t area) {
    // Without an exception, a failure becomes false here and null in TryAllocate.
    void* memory = ::operator new(sizeof(Chunk) + area, std::nothrow);
    if (!memory) return false;
    Chunk* chunk = chunks_.emplace_back(new (memory) Chunk{area, {}});
    chunk->first_block.SetExtent(area, true);
    AddFree(&chunk->first_block);
    return true;
}

void VBlockPool::AddFree(Header* block) {
    Header*& first = free_blocks_[block->size];
    block->state = State::kFree;
    block->Chain() = {nullptr, first};
    if (first) first->Chain().previous = block;
    first = block;
}

void VBlockPool::RemoveFree(Header* block) {
    const auto [previous, next] = block->Chain();
    if (next) next->Chain().previous = previous;
    if (previous) {
        previous->Chain().next = next;
    } else if (next) {
        free_blocks_[block->size] = next;
    } else {
        // An emptied chain must leave the map, or lower_bound would find a null block.
        free_blocks_.erase(block->size);
    }
}

VBlockPool::PointerInfo VBlockPool::CheckPointer(const void* pointer) const {
    // Orders pointers into different chunks, for which a plain `<` gives no specified result.
    const std::less<const void*> before;
    for (Chunk* chunk : chunks_) {
        if (!before(pointer, chunk) && before(pointer, chunk->first_block.Data() + chunk->area)) {
            return Classify(*chunk, static_cast<const uint8_t*>(pointer));
        }
    }
    return {PointerKind::kOutside, nullptr};
}

VBlockPool::PointerInfo VBlockPool::Classify(Chunk& chunk, const uint8_t* pointer) {
    const auto classify = [pointer](const void* start, PointerKind at_start, PointerKind inside) {
        return PointerInfo{pointer == start ? at_start : inside, start};
    };
    // The walk from block to block needs a pointer inside the chunk, which CheckPointer has made
    // sure of; otherwise Next would run out.
    Header* block = &chunk.first_block;
    if (pointer < block->Data() - kHeaderSize) {
        return classify(&chunk, PointerKind::kChunkStart, PointerKind::kInChunkHeader);
    }
    while (pointer >= block->Data() + block->size) block = block->Next();
    if (pointer < block->Data()) return classify(block, PointerKind::kHeaderStart, PointerKind::kInHeader);
    return block->state == State::kUsed
               ? classify(block->Data(), PointerKind::kUsedBlock, PointerKind::kInUsedBlock)
               : classify(block->Data(), PointerKind::kFreeBlock, PointerKind::kInFreeBlock);
}

uint64_t VBlockPool::GetTotalBytes() const {
    uint64_t total = 0;
    for (const Chunk* chunk : chunks_) total += chunk->area;
    return total;
}

// Adds up rounded data sizes without headers. After 100 bytes from a fresh chunk, 104 are used and
// 65415 free, 16 less than GetTotalBytes because of the second block's header.
VBlockPool::Sizes VBlockPool::Measure(State state) const {
    Sizes sizes;
    for (Chunk* chunk : chunks_) {
        for (Header* block = &chunk->first_block; block; block = block->Next()) {
            if (block->state != state) continue;
            sizes.total += block->size;
            sizes.largest = std::max(sizes.largest, block->size);
        }
    }
    return sizes;
}

}  // namespace oldpack
