#include "core/memory/reserved_block.h"

#include "abi/win32.h"

namespace oldpack {
namespace {

/// A whole number of pages.
constexpr size_t kStep = 0x10000;

size_t InWholeSteps(size_t size) {
    return (size + kStep - 1) / kStep * kStep;
}

}  // namespace

VReservedBlock::VReservedBlock(size_t largest_size)
    : data_(static_cast<uint8_t*>(
          ::VirtualAlloc(nullptr, InWholeSteps(largest_size), MEM_RESERVE, PAGE_NOACCESS))),
      reserved_(data_ ? InWholeSteps(largest_size) : 0) {}

VReservedBlock::~VReservedBlock() {
    if (data_) ::VirtualFree(data_, 0, MEM_RELEASE);
}

bool VReservedBlock::SetSize(size_t size) {
    if (size > reserved_) return false;
    const size_t wanted = InWholeSteps(size);
    if (wanted > committed_ &&
        !::VirtualAlloc(data_ + committed_, wanted - committed_, MEM_COMMIT, PAGE_READWRITE))
        return false;
    if (wanted < committed_) ::VirtualFree(data_ + wanted, committed_ - wanted, MEM_DECOMMIT);
    committed_ = wanted;
    return true;
}

}  // namespace oldpack
