// The host's list of keyboards, as `Service::kGetKeyboardSettingsData` hands it out in a handle.
#pragma once

#include <cstddef>
#include <cstdint>

#pragma pack(push, 2)

/// The texts end with a zero unit.
struct KeyboardRecord {
    static constexpr size_t kTextSize = 255;

    wchar_t name[kTextSize];
    int32_t first_number;
    int32_t second_number;
    wchar_t second_text[kTextSize];
    int16_t small_number;
    wchar_t third_text[kTextSize];
};
static_assert(offsetof(KeyboardRecord, first_number) == 510 &&
              offsetof(KeyboardRecord, small_number) == 1028);

struct KeyboardBlock {
    int32_t version;  ///< Below 1, the block holds nothing.
    int32_t second_value;
    int32_t third_value;
    int32_t record_count;
    int32_t record_size;  ///< The distance between records, which may end anywhere in their third text.
    const void* records;
};
static_assert(offsetof(KeyboardBlock, records) == 20);

#pragma pack(pop)
