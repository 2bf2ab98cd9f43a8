#pragma once

#include <cstddef>
#include <cstdint>

namespace address_checks {

using Address = uintptr_t;

/// How many bytes share one byte of the shadow.
constexpr size_t kGrain = 8;

/// What a byte of the shadow tells of its grain: that all of it may be touched, that only its first 1 to 7
/// bytes may be, or one of these reasons why none may. The compiler writes others for what lies on the stack.
enum : uint8_t { kAllowed = 0, kBeyondScope = 0xf8, kMargin = 0xfa, kBlockStart, kBeyondVector, kFreed };

/// The shadow lies where the compiler's checks look for it.
[[nodiscard]] inline uint8_t& ShadowOf(Address address) {
    constexpr Address kShadowOffset = 0x100000000000;
    return *reinterpret_cast<uint8_t*>(address / kGrain + kShadowOffset);
}

/// Gives the grains between two addresses, which are multiples of the grain, a state.
void Mark(Address from, Address to, uint8_t state);
/// Allows `size` bytes from an address that is a multiple of the grain.
void Allow(Address from, size_t size);

/// Reserves the shadow. Each part of it appears when it is first touched, and allows everything.
void PrepareShadow();

}  // namespace address_checks
