#pragma once

#include <array>
#include <cstddef>

namespace oldpack {

/// An allocator for any size that serves small blocks several times faster than the C heap, on which it
/// stands.
///
/// Small blocks of one size share a chunk, which goes back to the heap with the last of them; only one empty
/// chunk of each size is kept. Blocks are aligned as the heap's are. It takes no lock: like all of the
/// plug-in, it is used by one thread at a time.
class VSizeClassPool {
public:
    constexpr VSizeClassPool() = default;
    VSizeClassPool(const VSizeClassPool&) = delete;
    VSizeClassPool& operator=(const VSizeClassPool&) = delete;
    /// Gives the empty chunks back.
    ~VSizeClassPool();

    /// Null when the heap is exhausted.
    [[nodiscard]] void* Allocate(size_t size);
    /// `block` may be null.
    void Free(void* block);

    /// How many chunks it has from the heap.
    [[nodiscard]] size_t GetChunkCount() const { return chunk_count_; }

private:
    struct Chunk;

    static constexpr size_t kAlignment = 16;
    static constexpr size_t kClassCount = 64;

    [[nodiscard]] static void* AllocateLarge(size_t size);
    [[nodiscard]] Chunk* AddChunk(size_t size_class);
    void Link(Chunk& chunk);
    void Unlink(Chunk& chunk);
    void Retire(Chunk& chunk);

    // For each size: a list of the chunks that are partly used, and an empty one.
    std::array<Chunk*, kClassCount> open_chunks_{};
    std::array<Chunk*, kClassCount> spare_chunks_{};
    size_t chunk_count_ = 0;
};

}  // namespace oldpack
