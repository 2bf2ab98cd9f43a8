#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace oldpack {

/// Maps characters to their upper or lower case. Characters that it does not know stay as they are.
class CaseMapping {
public:
    /// From the words of a case resource: a count, then ascending ranges, each its first unit, its last unit
    /// and one replacement a unit. None when they do not add up.
    [[nodiscard]] static std::optional<CaseMapping> Parse(std::span<const uint16_t> words);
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
class CharClass {
public:
    struct Range {
        wchar_t first;
        wchar_t last;
    };

    CharClass() = default;
    explicit CharClass(std::vector<Range> ascending_ranges) : ranges_(std::move(ascending_ranges)) {}
    /// From the words of a class resource: a count, then ascending pairs of a first and a last unit.
    [[nodiscard]] static std::optional<CharClass> Parse(std::span<const uint16_t> words);

    [[nodiscard]] bool Contains(wchar_t unit) const;

private:
    std::vector<Range> ranges_;
};

}  // namespace oldpack
