#pragma once

#include <cstddef>
#include <new>

namespace oldpack {

/// Memory that is kept for edits, so that one which has begun also comes to its end.
///
/// An edit opens it before its first change. From then on, an allocation that fails gets the reserve and is
/// tried again, until the host's call ends. What a method of the host does meanwhile is no part of the edit:
/// it finds the reserve closed, and its own edits open it anew (`StHostCall`).
class VMemoryReserve {
public:
    /// Nobody touches it, so it costs the system no more than a promise. But Windows keeps its promises, and
    /// many people may share a server.
    static constexpr size_t kUsual = size_t{32} << 20;
    static constexpr size_t kMost = size_t{256} << 20;
    /// Where memory is short, a half, a quarter and so on may do, but nothing below this.
    static constexpr size_t kLeast = size_t{8} << 20;

    /// Makes it whole again, for an edit that takes so much, as far as there is memory for that. Answers its
    /// size, which may be 0.
    static size_t Refill(size_t needed = kUsual) noexcept;
    [[nodiscard]] static size_t GetSize();

    [[nodiscard]] static bool IsOpen() { return std::get_new_handler() == GiveBack; }
    static void Open() { std::set_new_handler(GiveBack); }
    /// Throws `std::bad_alloc`. Even that takes a little of the C heap, which is kept for it.
    [[noreturn]] static void Fail();

private:
    /// Throws when there is none left.
    static void GiveBack();
};

/// For what needs little, or has nothing to lose by failing: any reserve is open in this scope.
class StOpenReserve {
public:
    StOpenReserve() {
        if (!VMemoryReserve::IsOpen() && VMemoryReserve::Refill() > 0) VMemoryReserve::Open();
    }
    StOpenReserve(const StOpenReserve&) = delete;
    StOpenReserve& operator=(const StOpenReserve&) = delete;
    ~StOpenReserve() { std::set_new_handler(outer_); }

private:
    std::new_handler outer_ = std::get_new_handler();
};

/// Edits in this scope open the reserve for themselves, also amid another one.
class StClosedReserve {
public:
    StClosedReserve() = default;
    StClosedReserve(const StClosedReserve&) = delete;
    StClosedReserve& operator=(const StClosedReserve&) = delete;
    ~StClosedReserve() {
        std::set_new_handler(outer_);
        // An edit that goes on has yet to end, whatever others have taken.
        if (VMemoryReserve::IsOpen()) VMemoryReserve::Refill();
    }

    /// The edit outside has ended before this scope.
    void ForgetOuter() { outer_ = nullptr; }

private:
    std::new_handler outer_ = std::set_new_handler(nullptr);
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
