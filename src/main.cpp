// What only the DLL has: its own `new` and `delete`. A sheet is millions of small objects, for which the C
// heap is slow. Programs that link the plug-in's code, as the tests do, keep the heap and its checks,
// and so does the DLL itself under address checks.
#ifndef __SANITIZE_ADDRESS__

#include <new>

#include "core/memory/memory_reserve.h"
#include "core/memory/size_class_pool.h"

namespace {

/// The earliest priority, so that it outlives every other global.
[[gnu::init_priority(101)]] oldpack::VSizeClassPool gPool;

}  // namespace

void* operator new(size_t size) {
    if (void* block = gPool.Allocate(size)) return block;
    if (void* block = oldpack::AllocateMakingRoom([size] { return gPool.Allocate(size); })) return block;
    oldpack::VMemoryReserve::Fail();
}

void operator delete(void* block) noexcept {
    gPool.Free(block);
}

void operator delete(void* block, size_t /*size*/) noexcept {
    gPool.Free(block);
}

#endif
