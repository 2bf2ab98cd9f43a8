#pragma once

#include <cstddef>
#include <cstdint>

#include "abi/four_cc.h"

/// The stored form of a VMemResFile: a header, then records of a marker, a descriptor and the data, each
/// padded to a multiple of four bytes. Numbers are in the byte order of the machine that wrote the block.
namespace oldpack {

/// In memory, the bytes "SERV" and "0010".
inline constexpr uint32_t kResourceBlockMagic = FourCC("VRES");
inline constexpr uint32_t kResourceBlockVersion = FourCC("0100");
inline constexpr uint32_t kResourceRecordMarker = 0x8E8EA1A1;

struct VResourceBlockHeader {
    uint32_t magic = kResourceBlockMagic;
    uint32_t version = kResourceBlockVersion;
    uint32_t record_count = 0;
};
static_assert(sizeof(VResourceBlockHeader) == 12);

struct VResourceDescriptor {
    OSType type = 0;
    /// A counted string in Mac Roman.
    uint8_t name[32] = {};
    uint32_t length = 0;
    int16_t id = 0;
    uint8_t reserved[2] = {};
};
static_assert(sizeof(VResourceDescriptor) == 44);
static_assert(offsetof(VResourceDescriptor, length) == 36 && offsetof(VResourceDescriptor, id) == 40);

}  // namespace oldpack
