#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace oldpack {

/// An allocator for many small blocks, carved from large chunks that are kept until the pool dies.
///
/// A request takes the smallest free block that holds it, and a freed block merges with its free neighbours
/// at once. Blocks are aligned to 8 bytes.
class VBlockPool {
public:
    /// Asked to release memory when a request fails; answers whether another attempt is worth making.
    using PurgeProc = bool (*)(uint32_t wanted_size);

    enum class PointerKind : int16_t {
        kOutside = 100,
        kChunkStart = 101,
        kInChunkHeader = 102,
        kHeaderStart = 103,
        kInHeader = 104,
        kUsedBlock = 105,  ///< The only kind that may be freed.
        kFreeBlock = 106,
        kInUsedBlock = 107,
        kInFreeBlock = 108,
    };

    struct PointerInfo {
        PointerKind kind;
        const void* start;  ///< Of the chunk, header or data that the pointer lies in.
    };

    VBlockPool();
    VBlockPool(const VBlockPool&) = delete;
    VBlockPool& operator=(const VBlockPool&) = delete;
    ~VBlockPool() { FreeAllChunks(); }

    /// Null when the request cannot be served.
    [[nodiscard]] void* Allocate(uint32_t size);
    /// Takes null, or a block of this pool that is in use.
    void Free(void* block);
    /// The size that was asked for.
    [[nodiscard]] static uint32_t GetBlockSize(const void* block);
    /// Blocks that are still in use become invalid.
    void FreeAllChunks();

    /// Answers the former procedure.
    PurgeProc SetPurgeProc(PurgeProc purge);
    void SetGrowable(bool growable) { growable_ = growable; }
    [[nodiscard]] bool IsGrowable() const { return growable_; }

    // Diagnostics. Each of them walks over the blocks, and leaves headers out of the sizes.
    [[nodiscard]] PointerInfo CheckPointer(const void* pointer) const;
    [[nodiscard]] uint64_t GetTotalBytes() const;
    [[nodiscard]] uint64_t GetUsedBytes() const { return Measure(State::kUsed).total; }
    [[nodiscard]] uint64_t GetFreeBytes() const { return Measure(State::kFree).total; }
    [[nodiscard]] uint32_t GetLargestUsedBlock() const { return Measure(State::kUsed).largest; }
    [[nodiscard]] uint32_t GetLargestFreeBlock() const { return Measure(State::kFree).largest; }

private:
    enum class State : uint8_t { kFree, kUsed };
    struct Header;
    struct Chunk;

    struct Sizes {
        uint64_t total = 0;
        uint32_t largest = 0;
    };

    [[nodiscard]] void* TryAllocate(uint32_t size);
    bool AddChunk(uint32_t area);
    [[nodiscard]] static PointerInfo Classify(Chunk& chunk, const uint8_t* pointer);
    void AddFree(Header* block);
    void RemoveFree(Header* block);
    [[nodiscard]] Sizes Measure(State state) const;

    std::vector<Chunk*> chunks_;
    /// For each size that has free blocks, the first of their chain.
    std::map<uint32_t, Header*> free_blocks_;
    PurgeProc purge_ = nullptr;
    bool growable_ = true;
};

/// The program's pool; it lives as long as gMemoryMgr.
extern VBlockPool* gBlockPool;

}  // namespace oldpack
