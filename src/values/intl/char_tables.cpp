/*
 * Looks UTF-16 units up in sorted range lists, to change their case or to test membership of a
 * set. Both parsers read a count and then the ranges through a reader whose state is checked at
 * the end, so a resource that is cut short gives no object at all. The lookups share one binary
 * search, which needs ranges that ascend and do not overlap.
 */
#include "values/intl/char_tables.h"

#include <algorithm>

#include "core/byte_reader.h"

namespace oldpack {
namespace {

/// The range that holds the unit, or null.
template <typename Range>
const Range* FindRange(const std::vector<Range>& ascending_ranges, wchar_t unit) {
    // Finds the first range that does not end before the unit. With 0x41–0x5A and 0x61–0x7A, unit
    // 0x5F lands on the second, whose start lies above it, so the answer is null.
    const auto range = std::ranges::lower_bound(ascending_ranges, unit, {}, &Range::last);
    return range != ascending_ranges.end() && range->first <= unit ? &*range : nullptr;
}

}  // namespace

std::optional<CaseMapping> CaseMapping::Parse(std::span<const uint8_t> resource) {
    VByteReader reader(resource, ByteOrder::kNative);
    CaseMapping mapping;
    for (uint16_t left = reader.U16(); left > 0 && reader.Ok(); --left) {
        const Range range = {reader.U16(), reader.U16(), static_cast<uint32_t>(mapping.replacements_.size())};
        mapping.ranges_.push_back(range);
        // The counter is wider than a unit: a 16-bit one would wrap after 0xFFFF, and a range that
        // ends there would never finish.
        for (int32_t unit = range.first; unit <= range.last && reader.Ok(); ++unit) {
            mapping.replacements_.push_back(reader.U16());
        }
    }
    return reader.Ok() ? std::optional(std::move(mapping)) : std::nullopt;
}

CaseMapping CaseMapping::Shift(wchar_t first, wchar_t last, wchar_t first_replacement) {
    CaseMapping mapping;
    mapping.ranges_.push_back({first, last, 0});
    for (int32_t step = 0; step <= last - first; ++step)
        mapping.replacements_.push_back(first_replacement + step);
    return mapping;
}

wchar_t CaseMapping::Map(wchar_t unit) const {
    const Range* range = FindRange(ranges_, unit);
    return range ? replacements_[range->offset + (unit - range->first)] : unit;
}

std::optional<CharRanges> CharRanges::Parse(std::span<const uint8_t> resource) {
    VByteReader reader(resource, ByteOrder::kNative);
    std::vector<Range> ranges;
    for (uint16_t left = reader.U16(); left > 0 && reader.Ok(); --left) {
        ranges.push_back({reader.U16(), reader.U16()});
    }
    return reader.Ok() ? std::optional(CharRanges(std::move(ranges))) : std::nullopt;
}

CharRanges::CharRanges(std::vector<Range> ascending_ranges) : ranges_(std::move(ascending_ranges)) {
    // Search reads the ranges, so they must be in place before this cache is filled.
    for (wchar_t unit = 0; unit < ascii_.size(); ++unit) ascii_[unit] = Search(unit);
}

bool CharRanges::Search(wchar_t unit) const {
    return FindRange(ranges_, unit) != nullptr;
}

}  // namespace oldpack
