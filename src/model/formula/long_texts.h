#pragma once

#include <cstddef>

/// Limits the memory that formulas fill, and the time that they take for it, between two changes that they
/// have not made themselves: forty cells, each of which doubles the text before, would need all there is.
///
/// What counts is what formulas join, and what they keep as their results; that fails beyond the limit.
/// Reading a text is free, or the lengths of many long ones would come to a total that lacks some.
class tsLongTexts {
public:
    /// Begins anew, for a change that formulas have not made themselves.
    static void BeginAnew() { long_ = kept_ = 0; }
    /// Whether a formula may have one more text of that length. Of short ones, there may be any number.
    [[nodiscard]] static bool Allow(size_t length) {
        if (length <= kLongestShort) return true;
        long_ += length;
        return length <= kLongest && long_ <= kMostInLong;
    }
    /// Whether a formula may keep a text of that length as its result. Short ones count as well.
    [[nodiscard]] static bool AllowKept(size_t length) {
        kept_ += length;
        return Allow(length) && kept_ <= kMostKept;
    }

private:
    static constexpr size_t kLongestShort = size_t{1} << 12;
    static constexpr size_t kLongest = size_t{1} << 20;
    static constexpr size_t kMostInLong = size_t{1} << 26;
    static constexpr size_t kMostKept = size_t{1} << 27;

    static inline size_t long_ = 0;
    static inline size_t kept_ = 0;
};
