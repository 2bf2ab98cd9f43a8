// With `WINEDEBUG=warn+heap`, Wine puts guard bytes after each block, but looks at them only when asked, and
// never for a block that has been freed. So the linker sends this suite's `free` and `realloc`, and with them
// its `delete`, through a look at the block.

#include <malloc.h>

#include "abi/win32.h"

namespace {

HANDLE Heap() {
    return reinterpret_cast<HANDLE>(_get_heap_handle());
}

void* Checked(void* block) {
    if (!::HeapValidate(Heap(), 0, block)) __builtin_trap();
    return block;
}

}  // namespace

// The replacements go to the heap itself: the linker also redirects the imports that `__real_free` would jump
// through.
extern "C" void __wrap_free(void* block) {
    if (block) ::HeapFree(Heap(), 0, Checked(block));
}

extern "C" void* __wrap_realloc(void* block, size_t size) {
    return block ? ::HeapReAlloc(Heap(), 0, Checked(block), size) : malloc(size);
}
