#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <utility>

namespace oldpack {

/// An allocator for any size that serves small blocks several times faster than the C heap, and without a
/// byte between them. Larger ones come from that heap.
///
/// Small blocks of one size share a chunk of memory. All chunks lie in one region of addresses, so a block's
/// address tells its chunk, or that it is from the heap. Blocks are aligned as the heap's are. It takes no
/// lock: like all of the plug-in, it is used by one thread at a time.
class VSizeClassPool {
public:
    constexpr VSizeClassPool() = default;
    VSizeClassPool(const VSizeClassPool&) = delete;
    VSizeClassPool& operator=(const VSizeClassPool&) = delete;
    /// Gives all its memory back, unless a small block is still in use.
    ~VSizeClassPool();

    /// Null when the memory is exhausted.
    [[nodiscard]] void* Allocate(size_t size) {
        Chunk* const chunk = size <= kLargestSmallSize ? open_chunks_[ClassOf(size)] : nullptr;
        if (!chunk) return AllocateFromNewChunkOrHeap(size);
        void* const block = chunk->first_free;
        chunk->first_free = NextFreeOf(block);
        ++chunk->used_count;
        if (!chunk->first_free && !Carve(*chunk)) Close(*chunk);
        return block;
    }

    /// `block` may be null.
    void Free(void* block) {
        // Only small blocks lie in the region.
        const size_t offset = reinterpret_cast<uintptr_t>(block) - reinterpret_cast<uintptr_t>(region_);
        if (offset >= region_size_) return std::free(block);
        Chunk& chunk = Chunks()[offset / kChunkSize];
        if (!chunk.first_free) Open(chunk);
        NextFreeOf(block) = std::exchange(chunk.first_free, block);
        if (--chunk.used_count == 0) Retire(chunk);
    }

    /// How many chunks it has from the system.
    [[nodiscard]] size_t GetChunkCount() const { return chunk_count_; }

private:
    static constexpr size_t kAlignment = 16;
    static constexpr size_t kClassCount = 64;
    static constexpr size_t kLargestSmallSize = kClassCount * kAlignment;
    static constexpr size_t kChunkSize = 64 * 1024;

    /// What is known of a chunk; `MemoryOf` has its blocks. It is open, and listed with others of its size,
    /// while it has free blocks. When none is in use it is empty: it is kept for any size, or its memory is
    /// returned to the system.
    struct Chunk {
        Chunk* previous;
        Chunk* next;
        void* first_free;
        uint16_t size_class;
        uint16_t used_count;
        uint16_t carved_count;  ///< The blocks behind these have never been used.
    };

    [[nodiscard]] static size_t ClassOf(size_t size) { return (std::max<size_t>(size, 1) - 1) / kAlignment; }
    /// A free block holds the address of the next.
    [[nodiscard]] static void*& NextFreeOf(void* block) { return *static_cast<void**>(block); }

    /// The region begins with the descriptions of its chunks, which take the place of the first ones.
    [[nodiscard]] Chunk* Chunks() const { return reinterpret_cast<Chunk*>(region_); }
    [[nodiscard]] std::byte* MemoryOf(const Chunk& chunk) const {
        return region_ + (&chunk - Chunks()) * kChunkSize;
    }

    [[nodiscard]] void* AllocateFromNewChunkOrHeap(size_t size);
    [[nodiscard]] bool AddChunk(size_t size_class);
    /// Null when there is no more memory, or no region.
    [[nodiscard]] Chunk* TakeEmptyChunk();
    /// Takes the memory of the next fresh chunks from the system.
    [[nodiscard]] bool CommitFreshChunks();
    /// Reserves the region's addresses, unless that has been tried before.
    [[nodiscard]] bool ReserveRegion();
    /// Makes free blocks of the chunk's next page, as many sizes need no more than one. False at the chunk's
    /// end.
    [[nodiscard]] bool Carve(Chunk& chunk);
    void Open(Chunk& chunk);
    void Close(Chunk& chunk);
    /// Puts aside an open chunk of which no block is in use, unless it is the last open one of its size.
    void Retire(Chunk& chunk);

    std::byte* region_ = nullptr;
    size_t region_size_ = 0;
    std::array<Chunk*, kClassCount> open_chunks_{};  ///< The first of a list for each size.
    Chunk* empty_chunks_ = nullptr;
    Chunk* returned_chunks_ = nullptr;  ///< Chunks whose memory went back to the system.
    size_t empty_count_ = 0;
    size_t fresh_chunk_ = 0;  ///< From here on, none was ever used.
    size_t chunk_count_ = 0;
    bool has_tried_to_reserve_ = false;
};

}  // namespace oldpack
