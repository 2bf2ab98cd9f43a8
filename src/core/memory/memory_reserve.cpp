#include "core/memory/memory_reserve.h"

#include <algorithm>
#include <bit>
#include <memory>

namespace oldpack {
namespace {

std::unique_ptr<std::byte[]> gReserve;
size_t gSize = 0;

}  // namespace

size_t VMemoryReserve::Refill(size_t needed) noexcept {
    const size_t whole = std::bit_ceil(std::clamp(needed, kUsual, kMost));
    if (gSize >= whole) return gSize;
    const std::new_handler handler = std::set_new_handler(nullptr);
    gReserve.reset();
    for (gSize = whole; gSize >= kLeast; gSize /= 2) {
        gReserve.reset(new (std::nothrow) std::byte[gSize]);
        if (gReserve) break;
    }
    if (!gReserve) gSize = 0;
    std::set_new_handler(handler);
    return gSize;
}

size_t VMemoryReserve::GetSize() {
    return gSize;
}

void VMemoryReserve::GiveBack() {
    if (!gReserve) throw std::bad_alloc();
    gReserve.reset();
    gSize = 0;
}

}  // namespace oldpack
