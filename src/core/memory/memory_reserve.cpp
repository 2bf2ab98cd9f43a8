#include "core/memory/memory_reserve.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <memory>
#include <utility>

namespace oldpack {
namespace {

std::unique_ptr<std::byte[]> gReserve;
size_t gSize = 0;

/// The runtime has memory of its own for exceptions, but makes the mutex of that only when there is no other.
/// Without room for it, the first exception would end the host.
constexpr size_t kRoomToThrow = 160;
void* gRoomToThrow = std::malloc(kRoomToThrow);

void MakeRoomToThrow() {
    std::free(std::exchange(gRoomToThrow, nullptr));
}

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
    if (!gReserve) {
        gSize = 0;
        MakeRoomToThrow();
    } else if (!gRoomToThrow) {
        gRoomToThrow = std::malloc(kRoomToThrow);
    }
    std::set_new_handler(handler);
    return gSize;
}

size_t VMemoryReserve::GetSize() {
    return gSize;
}

void VMemoryReserve::Fail() {
    MakeRoomToThrow();
    throw std::bad_alloc();
}

void VMemoryReserve::GiveBack() {
    if (!gReserve) Fail();
    gReserve.reset();
    gSize = 0;
}

}  // namespace oldpack
