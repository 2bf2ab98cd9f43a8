#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "abi/four_cc.h"

namespace oldpack {

class VResourceFile_base;
class VResourceFile_rw;

/// A stamp, then a counted list of ranges.
inline constexpr OSType kResourceListType = FourCC("XPRF");

struct ResourceRange {
    static constexpr int16_t kWholeType = -1;

    OSType type;
    int16_t first_id;
    int16_t last_id;
};

/// The ranges that the list holds in full.
[[nodiscard]] std::vector<ResourceRange> ReadResourceRanges(std::span<const uint8_t> list);
/// The copies take the place of the target's own resources.
void CopyResourceRange(VResourceFile_base& source, VResourceFile_rw& target, const ResourceRange& range);

/// Copies the 'XPRF' resource of that name, and the resources that it lists, from `source` into
/// `preferences`, unless those hold a list with the same stamp already. Nothing else is touched.
void SeedPreferences(VResourceFile_base& source, VResourceFile_rw& preferences, std::wstring_view name);

}  // namespace oldpack
