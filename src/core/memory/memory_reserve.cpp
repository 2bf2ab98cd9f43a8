#include "core/memory/memory_reserve.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <memory>
#include <utility>

namespace oldpack {
namespace {

std::unique_ptr<std::byte[]> gReserve;
size_t gSize = 0;  ///< Stays once an allocation has got the reserve.

/// Memory that the first exception needs. The runtime has some of its own for exceptions, but makes the mutex
/// for that only when there is no other memory left. Without room for the mutex, the exception would end the
/// host.
constexpr size_t kRoomToThrow = 160;
void* gRoomToThrow = std::malloc(kRoomToThrow);

void MakeRoomToThrow() {
    std::free(std::exchange(gRoomToThrow, nullptr));
}

}  // namespace

bool VMemoryReserve::Renew() noexcept {
    if (!gReserve) gSize = 0;
    return LastsFor();
}

bool VMemoryReserve::LastsFor(size_t needed) noexcept {
    const size_t size = std::bit_ceil(std::clamp(needed, kLeast, kMost));
    if (gSize >= size) return true;
    std::set_new_handler(nullptr);
    std::unique_ptr<std::byte[]> reserve(new (std::nothrow) std::byte[size]);
    std::set_new_handler(GiveBack);
    if (!reserve) return false;
    gReserve = std::move(reserve);
    gSize = size;
    if (!gRoomToThrow) gRoomToThrow = std::malloc(kRoomToThrow);
    return true;
}

size_t VMemoryReserve::GetSize() {
    return gReserve ? gSize : 0;
}

void VMemoryReserve::Fail() {
    MakeRoomToThrow();
    throw std::bad_alloc();
}

void VMemoryReserve::GiveBack() {
    if (!gReserve) Fail();
    gReserve.reset();
}

}  // namespace oldpack
