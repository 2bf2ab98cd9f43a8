#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <vector>

namespace oldpack {

/// Maps characters to their upper or lower case. Characters that it does not know stay as they are.
class CaseMapping {
public:
    /// From the 16-bit words of a case resource: a count, then ascending ranges, each its first unit, its
    /// last unit and one replacement a unit. None when they do not add up.
    [[nodiscard]] static std::optional<CaseMapping> Parse(std::span<const uint8_t> resource);
    /// Maps `first` to `last` onto the run that starts at `first_replacement`.
    [[nodiscard]] static CaseMapping Shift(wchar_t first, wchar_t last, wchar_t first_replacement);

    [[nodiscard]] wchar_t Map(wchar_t unit) const;

private:
    struct Range {
        wchar_t first;
        wchar_t last;
        uint32_t offset;  // Into `replacements_`.
    };

    std::vector<Range> ranges_;
    std::vector<wchar_t> replacements_;
};

/// A set of characters.
class CharRanges {
public:
    struct Range {
        wchar_t first;
        wchar_t last;
    };

    CharRanges() = default;
    CharRanges(std::initializer_list<Range> ascending_ranges) : CharRanges(std::vector(ascending_ranges)) {}
    /// From the 16-bit words of a class resource: a count, then ascending pairs of a first and a last unit.
    [[nodiscard]] static std::optional<CharRanges> Parse(std::span<const uint8_t> resource);

    [[nodiscard]] bool Contains(wchar_t unit) const {
        return unit < ascii_.size() ? ascii_[unit] : Search(unit);
    }

private:
    static constexpr size_t kAsciiCount = 128;

    explicit CharRanges(std::vector<Range> ascending_ranges);
    [[nodiscard]] bool Search(wchar_t unit) const;

    std::vector<Range> ranges_;
    std::array<bool, kAsciiCount> ascii_{};  // The answers that are asked for most.
};

}  // namespace oldpack
