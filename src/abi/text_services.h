#pragma once

// The records through which the host lends the plug-in its formatters and its conversion tables.

#include <cstddef>
#include <cstdint>

#include "abi/counted_text.h"
#include "abi/date_record.h"

/// Filled by `Service::kGetTextRoutines`, whose first parameter is its address.
struct TextRoutines {
    /// Replaces `text` by its shape under a display format.
    using ApplyFormat = void (*)(CountedText255* text, const CountedText255* format);

    const void* present = nullptr;  ///< Stays null when the host offers no routines.
    void (*format_date)(const DateRecord* date, CountedText255* text, int16_t format) = nullptr;
    void (*format_time)(int32_t seconds, CountedText255* text, int16_t format) = nullptr;
    const void* reserved = nullptr;
    ApplyFormat format_number = nullptr;
    ApplyFormat format_text = nullptr;
};
static_assert(sizeof(TextRoutines) == 48);

#pragma pack(push, 2)

/// Filled by `Service::kGetConversionTables`, whose handle is its address and whose first parameter is the
/// script group.
///
/// A packed table is big-endian: a header, then one entry a byte or a unit. An entry is a byte only in the
/// UTF-16 table of a single-byte set, and 0 there means "no such character". The byte table of a double-byte
/// set is indexed by lead × 256 + trail, and has 256 lead-byte and 256 trail-byte flags before its entries.
///
/// A record table is in native order and starts with the 16-bit maximum size of a character; a "code" is that
/// many bytes, padded with zeros to an even number. Towards UTF-16 follow 256 units (single-byte), or a count
/// and records of a unit and its code, sorted by code. From UTF-16 follow a count and ascending runs of a
/// first unit, a last unit and a code for each.
struct ConversionTables {
    static constexpr size_t kPackedHeaderSize = 12;
    static constexpr size_t kPackedCharSizeOffset = 8;  ///< Of a 16-bit word in the header.
    static constexpr size_t kByteCount = 256;
    static constexpr size_t kUnitCount = 65536;

    uint8_t packed = 0;
    uint8_t reserved = 0;
    const uint8_t* mac_to_uni = nullptr;
    const uint8_t* uni_to_mac = nullptr;
    const uint8_t* uni_to_ansi = nullptr;
    const uint8_t* ansi_to_uni = nullptr;
};
static_assert(offsetof(ConversionTables, mac_to_uni) == 2 && offsetof(ConversionTables, ansi_to_uni) == 26);

#pragma pack(pop)
