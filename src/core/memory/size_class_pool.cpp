#include "core/memory/size_class_pool.h"

#include "abi/win32.h"

namespace oldpack {
namespace {

/// The small blocks beyond this come from the heap.
constexpr size_t kRegionSize = size_t{2} << 30;
/// Empty chunks that are kept, because touching new memory is slow.
constexpr size_t kMostEmptyChunks = 1024;
/// How many new chunks are taken from the system at a time.
constexpr size_t kChunksInStep = 16;

}  // namespace

VSizeClassPool::~VSizeClassPool() {
    size_t unused_count = empty_count_;
    for (const Chunk* chunk : open_chunks_) unused_count += chunk && chunk->used_count == 0;
    if (unused_count == chunk_count_ && region_) ::VirtualFree(region_, 0, MEM_RELEASE);
}

void* VSizeClassPool::AllocateFromNewChunkOrHeap(size_t size) {
    return size <= kLargestSmallSize && AddChunk(ClassOf(size)) ? Allocate(size) : std::malloc(size);
}

bool VSizeClassPool::AddChunk(size_t size_class) {
    Chunk* chunk = TakeEmptyChunk();
    if (!chunk) return false;
    *chunk = {.size_class = static_cast<uint16_t>(size_class)};
    if (Carve(*chunk)) Open(*chunk);
    return true;
}

VSizeClassPool::Chunk* VSizeClassPool::TakeEmptyChunk() {
    if (empty_chunks_) {
        --empty_count_;
        return std::exchange(empty_chunks_, empty_chunks_->next);
    }
    if (!region_ && !ReserveRegion()) return nullptr;
    Chunk* chunk = returned_chunks_;
    if (chunk) {
        if (!::VirtualAlloc(MemoryOf(*chunk), kChunkSize, MEM_COMMIT, PAGE_READWRITE)) return nullptr;
        returned_chunks_ = chunk->next;
    } else {
        if (fresh_chunk_ % kChunksInStep == 0 && !CommitFreshChunks()) return nullptr;
        chunk = &Chunks()[fresh_chunk_++];
    }
    ++chunk_count_;
    return chunk;
}

bool VSizeClassPool::CommitFreshChunks() {
    constexpr size_t kSize = kChunksInStep * kChunkSize;
    if (fresh_chunk_ == kRegionSize / kChunkSize) return false;
    void* const memory = MemoryOf(Chunks()[fresh_chunk_]);
    if (!::VirtualAlloc(memory, kSize, MEM_COMMIT, PAGE_READWRITE)) return false;
    // Locking touches all pages at once, which is faster than one by one. The system may refuse it.
    if (::VirtualLock(memory, kSize)) ::VirtualUnlock(memory, kSize);
    return true;
}

bool VSizeClassPool::ReserveRegion() {
    // Tried once: where the region is refused, each small block would ask for it again, and slowly.
    if (std::exchange(has_tried_to_reserve_, true)) return false;
    constexpr size_t kSizeOfChunks = kRegionSize / kChunkSize * sizeof(Chunk);
    static_assert(kSizeOfChunks % (kChunksInStep * kChunkSize) == 0);
    void* const region = ::VirtualAlloc(nullptr, kRegionSize, MEM_RESERVE, PAGE_NOACCESS);
    if (!region) return false;
    if (!::VirtualAlloc(region, kSizeOfChunks, MEM_COMMIT, PAGE_READWRITE)) {
        ::VirtualFree(region, 0, MEM_RELEASE);
        return false;
    }
    region_ = static_cast<std::byte*>(region);
    region_size_ = kRegionSize;
    fresh_chunk_ = kSizeOfChunks / kChunkSize;
    return true;
}

bool VSizeClassPool::Carve(Chunk& chunk) {
    constexpr size_t kPageSize = 4096;
    const size_t stride = (chunk.size_class + 1) * kAlignment;
    const size_t begin = chunk.carved_count;
    const size_t end = std::min(begin + kPageSize / stride, kChunkSize / stride);
    for (size_t index = end; index-- > begin;) {
        std::byte* const block = MemoryOf(chunk) + index * stride;
        NextFreeOf(block) = std::exchange(chunk.first_free, block);
    }
    chunk.carved_count = static_cast<uint16_t>(end);
    return end > begin;
}

void VSizeClassPool::Open(Chunk& chunk) {
    Chunk*& first = open_chunks_[chunk.size_class];
    chunk.next = first;
    if (first) first->previous = &chunk;
    first = &chunk;
}

void VSizeClassPool::Close(Chunk& chunk) {
    (chunk.previous ? chunk.previous->next : open_chunks_[chunk.size_class]) = chunk.next;
    if (chunk.next) chunk.next->previous = chunk.previous;
    chunk.previous = chunk.next = nullptr;
}

void VSizeClassPool::Retire(Chunk& chunk) {
    // The last open chunk of its size stays, as it is likely to be needed again.
    if (!chunk.previous && !chunk.next) return;
    Close(chunk);
    if (empty_count_ < kMostEmptyChunks) {
        ++empty_count_;
        chunk.next = std::exchange(empty_chunks_, &chunk);
    } else {
        ::VirtualFree(MemoryOf(chunk), kChunkSize, MEM_DECOMMIT);
        --chunk_count_;
        chunk.next = std::exchange(returned_chunks_, &chunk);
    }
}

}  // namespace oldpack
