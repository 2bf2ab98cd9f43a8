#include "core/memory/size_class_pool.h"

#include <cstdint>
#include <cstdlib>
#include <new>
#include <utility>

namespace oldpack {
namespace {

constexpr size_t kChunkSize = 64 * 1024;
/// In front of every block stands the address of its chunk, or null for a block of the heap's own.
constexpr size_t kHeaderSize = sizeof(void*);

void*& OwnerOf(void* block) {
    return static_cast<void**>(block)[-1];
}

/// A free block holds the address of the next.
void*& NextFreeOf(void* block) {
    return *static_cast<void**>(block);
}

}  // namespace

/// The start of a chunk. Its blocks follow, and are not touched before they are needed.
struct VSizeClassPool::Chunk {
    Chunk* previous = nullptr;
    Chunk* next = nullptr;
    void* first_free = nullptr;
    uint32_t size_class;
    uint32_t carved_bytes = sizeof(Chunk);
    uint32_t used_count = 0;

    [[nodiscard]] uint32_t Stride() const { return (size_class + 1) * kAlignment; }
    [[nodiscard]] bool IsFull() const { return !first_free && carved_bytes + Stride() > kChunkSize; }

    void* Take() {
        static_assert((sizeof(Chunk) + kHeaderSize) % kAlignment == 0);
        ++used_count;
        if (first_free) return std::exchange(first_free, NextFreeOf(first_free));

        void* block = reinterpret_cast<std::byte*>(this) + carved_bytes + kHeaderSize;
        carved_bytes += Stride();
        OwnerOf(block) = this;
        return block;
    }

    void Put(void* block) {
        --used_count;
        NextFreeOf(block) = std::exchange(first_free, block);
    }
};

VSizeClassPool::~VSizeClassPool() {
    for (Chunk*& spare : spare_chunks_) std::free(std::exchange(spare, nullptr));
}

void* VSizeClassPool::Allocate(size_t size) {
    if (size > kClassCount * kAlignment - kHeaderSize) return AllocateLarge(size);

    const size_t size_class = (size + kHeaderSize - 1) / kAlignment;
    Chunk* chunk = open_chunks_[size_class] ? open_chunks_[size_class] : AddChunk(size_class);
    if (!chunk) return nullptr;
    void* block = chunk->Take();
    if (chunk->IsFull()) Unlink(*chunk);
    return block;
}

void VSizeClassPool::Free(void* block) {
    if (!block) return;
    auto* chunk = static_cast<Chunk*>(OwnerOf(block));
    if (!chunk) return std::free(static_cast<std::byte*>(block) - kAlignment);

    if (chunk->IsFull()) Link(*chunk);
    chunk->Put(block);
    if (chunk->used_count == 0) Retire(*chunk);
}

void* VSizeClassPool::AllocateLarge(size_t size) {
    if (size > SIZE_MAX - kAlignment) return nullptr;
    auto* start = static_cast<std::byte*>(std::malloc(size + kAlignment));
    if (!start) return nullptr;
    OwnerOf(start + kAlignment) = nullptr;
    return start + kAlignment;
}

VSizeClassPool::Chunk* VSizeClassPool::AddChunk(size_t size_class) {
    Chunk* chunk = std::exchange(spare_chunks_[size_class], nullptr);
    if (!chunk) {
        void* memory = std::malloc(kChunkSize);
        if (!memory) return nullptr;
        chunk = new (memory) Chunk{.size_class = static_cast<uint32_t>(size_class)};
        ++chunk_count_;
    }
    Link(*chunk);
    return chunk;
}

void VSizeClassPool::Link(Chunk& chunk) {
    Chunk*& first = open_chunks_[chunk.size_class];
    chunk.next = first;
    if (first) first->previous = &chunk;
    first = &chunk;
}

void VSizeClassPool::Unlink(Chunk& chunk) {
    (chunk.previous ? chunk.previous->next : open_chunks_[chunk.size_class]) = chunk.next;
    if (chunk.next) chunk.next->previous = chunk.previous;
    chunk.previous = chunk.next = nullptr;
}

void VSizeClassPool::Retire(Chunk& chunk) {
    Unlink(chunk);
    if (Chunk* older = std::exchange(spare_chunks_[chunk.size_class], &chunk)) {
        std::free(older);
        --chunk_count_;
    }
}

}  // namespace oldpack
