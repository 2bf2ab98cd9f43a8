#pragma once

// What the host and the plug-in agree on about tables, fields and links.

#include <cstdint>

/// Names a field. Tables and their fields are numbered from 1.
struct HostField {
    int16_t table = 0;
    int16_t field = 0;

    [[nodiscard]] constexpr bool IsSet() const { return table > 0 && field > 0; }

    /// The field in one number, with the table in the upper half.
    [[nodiscard]] constexpr int32_t Packed() const { return table << 16 | static_cast<uint16_t>(field); }
    [[nodiscard]] static constexpr HostField FromPacked(int32_t packed) {
        return {static_cast<int16_t>(packed >> 16), static_cast<int16_t>(packed)};
    }

    friend constexpr bool operator==(HostField, HostField) = default;
};
static_assert(sizeof(HostField) == 4);

// Bits of the `param4` that Service::kDescribeField answers.
constexpr int64_t kFieldInvisible = 0x100;
constexpr int64_t kFieldEnterable = 0x400;
constexpr int64_t kFieldAlwaysEnterable = 0x800;

/// The access mode in which cells may write the fields of a table.
constexpr int32_t kTableOpenForEntry = -3;

/// The `param1` of Service::kGetTableState.
enum class TableState : int64_t { kFirst = 1, kWritable = 2 };

/// The `param1` of Service::kComputeFieldValue.
enum class FieldAggregate : int64_t { kSum = 1, kLargest = 3, kSmallest = 4 };

/// Called by the host with the links of an area whose data have changed.
using LinkCallback = void (*)(uint32_t area, const uint32_t* link_ids, int32_t count);
