#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "abi/win32.h"

/// The blocks in use in all heaps of the process.
inline int32_t CountHeapBlocks() {
    std::array<HANDLE, 64> heaps;
    const DWORD heap_count = ::GetProcessHeaps(heaps.size(), heaps.data());
    int32_t blocks = 0;
    for (const HANDLE heap : std::span(heaps).first(heap_count)) {
        // A heap that checks itself holds on to the blocks that were freed last: make them as many every
        // time.
        for (int freed = 0; freed < 2000; ++freed) ::HeapFree(heap, 0, ::HeapAlloc(heap, 0, 1));
        for (PROCESS_HEAP_ENTRY entry = {}; ::HeapWalk(heap, &entry);)
            blocks += (entry.wFlags & PROCESS_HEAP_ENTRY_BUSY) != 0;
    }
    return blocks;
}
