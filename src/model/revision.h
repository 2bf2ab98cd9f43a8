#pragma once

#include <cstdint>

/// Tells whoever remembers something about an object that the object has changed. Each change, and each
/// assignment, gives it a number that is higher than any before.
class tsRevision {
public:
    tsRevision() = default;
    tsRevision(const tsRevision&) noexcept {}
    tsRevision& operator=(const tsRevision&) noexcept {
        Advance();
        return *this;
    }

    void Advance() { number_ = ++highest_; }
    [[nodiscard]] uint64_t Get() const { return number_; }

private:
    static inline uint64_t highest_ = 0;

    uint64_t number_ = ++highest_;
};
