#pragma once

#include "address_checks/call_stack.h"
#include "address_checks/shadow.h"

namespace address_checks {

/// What is known of a block of memory, and lies before it.
struct alignas(16) Block {
    [[nodiscard]] Address Data() const { return reinterpret_cast<Address>(this + 1); }

    size_t size;
    size_t room;  ///< With this record and the margin.
    Block* next;  ///< Among free ones.
    CallStack allocated;
    CallStack freed;
    bool is_free;
};

/// A heap whose blocks have margins that may not be touched. Released ones are not used again for a long
/// time.
namespace guarded_heap {

/// Reserves the heap's addresses.
void Open();

/// Null when there is no more room. The bytes of new and of released blocks are set to values that are seldom
/// right, for code that is not checked.
[[nodiscard]] void* Allocate(size_t size);
/// Releases a block. False if `data` is no block in use.
[[nodiscard]] bool Free(void* data);

[[nodiscard]] bool Owns(const void* data);
/// The block that holds `address`, or whose margin does. The heap must own the address.
[[nodiscard]] const Block& FindBlock(Address address);
[[nodiscard]] size_t CountAllocations();

}  // namespace guarded_heap
}  // namespace address_checks
