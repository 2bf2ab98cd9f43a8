#pragma once

#include <cstddef>
#include <new>

namespace oldpack {

/// Memory that is kept so that what has begun also comes to its end: an allocation that fails gets it, and is
/// tried again. No edit begins without it.
class VMemoryReserve {
public:
    /// Until it is needed it fills no memory, but Windows counts it as taken, and many people may share a
    /// server.
    static constexpr size_t kLeast = size_t{32} << 20;
    static constexpr size_t kMost = size_t{256} << 20;

    /// For each call of the host: makes it whole again. False if there is no memory for that.
    static bool Renew() noexcept;
    /// Whether it lasts for an edit that takes so much. What the present call has already got counts, as an
    /// edit may have begun with that.
    [[nodiscard]] static bool LastsFor(size_t needed = kLeast) noexcept;
    /// How much nobody has got yet.
    [[nodiscard]] static size_t GetSize();
    /// Throws `std::bad_alloc`. Even that takes a little of the C heap, which is kept for it.
    [[noreturn]] static void Fail();

private:
    /// Throws when there is none left.
    static void GiveBack();
};

/// Calls `allocate` until it answers a block, or nobody makes room for one: for what does not come from
/// `new`. Without a block, the answer is null or false.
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
