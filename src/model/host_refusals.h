// What the host refuses is told where an operation ends, whoever has asked the host on its way.
#pragma once

#include <cstdint>
#include <utility>

/// Tells whether anything was noted in this scope. An outer scope does not hear of it.
template <typename What>
class StNoted {
public:
    StNoted() : outer_(std::exchange(current_, this)) {}
    StNoted(const StNoted&) = delete;
    StNoted& operator=(const StNoted&) = delete;
    ~StNoted() { current_ = outer_; }

    [[nodiscard]] bool Any() const { return any_; }
    /// Has the outer scope hear of it after all.
    void PassOn() const {
        if (any_ && outer_) outer_->any_ = true;
    }
    static void Note() {
        ++count_;
        if (current_) current_->any_ = true;
    }
    /// How many notes there have been, in whatever scope.
    [[nodiscard]] static uint64_t Count() { return count_; }

private:
    inline static StNoted* current_ = nullptr;
    inline static uint64_t count_ = 0;
    StNoted* outer_;
    bool any_ = false;
};

/// Of data that the host was to get, and still has as they were. A language command that ends with such a
/// note fails, and a person is told at the end of the area's event.
using StHostRefusals = StNoted<struct tsDataLeftAlone>;

/// Of data that the host did not give, so that their cells read as empty.
using StUnreadData = StNoted<struct tsDataNotGiven>;
