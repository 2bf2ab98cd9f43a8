#pragma once

#include <cstddef>
#include <new>

namespace oldpack {

/// Memory that is kept back so that an edit that has begun also comes to its end: the first allocation that
/// fails gets it, and is tried again. No edit begins without such a reserve.
class VMemoryReserve {
public:
    /// The least and the most bytes that are kept back. Unused, they fill no memory, but Windows counts them
    /// as taken, and many people may share a server.
    static constexpr size_t kLeast = size_t{32} << 20;
    static constexpr size_t kMost = size_t{256} << 20;

    /// Makes the reserve whole again, as each call of the host begins. False if there is no memory for that.
    static bool Renew() noexcept;
    /// Whether the reserve is enough for an edit that takes `needed` bytes. A reserve that the present call
    /// has already used up counts as still there, as the edit may have begun with it.
    [[nodiscard]] static bool LastsFor(size_t needed = kLeast) noexcept;
    /// The size of the reserve in bytes; 0 once an allocation has got it.
    [[nodiscard]] static size_t GetSize();
    /// Throws `std::bad_alloc`. The exception itself takes a little of the C heap, which is kept for it.
    [[noreturn]] static void Fail();

private:
    /// Frees the reserve for an allocation that has failed. Throws when it has gone already.
    static void GiveBack();
};

/// Calls `allocate`, for memory that does not come from `new`, until it answers a block or nobody makes room
/// for one. Without a block, the answer is null or false.
template <typename Allocate>
[[nodiscard]] auto AllocateMakingRoom(Allocate allocate) -> decltype(allocate()) {
    for (;;) {
        if (const auto block = allocate()) return block;
        const std::new_handler make_room = std::get_new_handler();
        if (!make_room) return {};
        try {
            make_room();
        } catch (const std::bad_alloc&) {
            return {};
        }
    }
}

}  // namespace oldpack
