#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>

#include "abi/win32.h"

namespace metafile {

/// One record's 32-bit words; 0 beyond its end.
struct Words {
    std::span<const uint8_t> bytes;

    uint64_t operator[](size_t index) const {
        uint32_t word = 0;
        if (index < bytes.size() / sizeof word) std::memcpy(&word, &bytes[index * sizeof word], sizeof word);
        return word;
    }
};

/// Whether the object that a record names is in the table, or is one of the system's where that may be.
inline bool NamesKnownObject(Words record, uint64_t objects) {
    const uint64_t index = record[2];
    switch (record[0]) {
        case EMR_SELECTOBJECT:
        case EMR_SELECTPALETTE: return index < objects || (index & ENHMETA_STOCK_OBJECT) != 0;
        case EMR_CREATEPEN:
        case EMR_CREATEBRUSHINDIRECT:
        case EMR_DELETEOBJECT:
        case EMR_CREATEPALETTE:
        case EMR_SETPALETTEENTRIES:
        case EMR_RESIZEPALETTE:
        case EMR_EXTCREATEFONTINDIRECTW:
        case EMR_CREATEMONOBRUSH:
        case EMR_CREATEDIBPATTERNBRUSHPT:
        case EMR_EXTCREATEPEN:
        case EMR_CREATECOLORSPACE:
        case EMR_SETCOLORSPACE:
        case EMR_DELETECOLORSPACE:
        case EMR_CREATECOLORSPACEW: return index < objects;
        default: return true;
    }
}

/// The bytes that a record of points says it has; 0 for other records.
inline uint64_t AnnouncedSize(Words record) {
    const uint64_t type = record[0];
    const uint64_t point = type >= EMR_POLYBEZIER16 ? sizeof(POINTS) : sizeof(POINTL);
    if ((type >= EMR_POLYBEZIER && type <= EMR_POLYLINETO) ||
        (type >= EMR_POLYBEZIER16 && type <= EMR_POLYLINETO16)) {
        return offsetof(EMRPOLYLINE, aptl) + record[6] * point;
    }
    switch (type) {
        case EMR_POLYDRAW:
        case EMR_POLYDRAW16: return offsetof(EMRPOLYDRAW, aptl) + record[6] * (point + 1);
        case EMR_POLYPOLYLINE:
        case EMR_POLYPOLYGON:
        case EMR_POLYPOLYLINE16:
        case EMR_POLYPOLYGON16:
            return offsetof(EMRPOLYPOLYLINE, aPolyCounts) + record[6] * sizeof(DWORD) + record[7] * point;
        default: return 0;
    }
}

/// Whether the bytes hold an enhanced metafile's header and all that it announces, in records that follow one
/// another, hold their points and name objects that can exist. GDI may trust all of these when it plays one;
/// what else a record holds is left to it.
inline bool IsSound(std::span<const uint8_t> bytes) {
    constexpr size_t kShortestHeader = offsetof(ENHMETAHEADER, cbPixelFormat);
    const Words header{bytes};
    const uint64_t size = header[offsetof(ENHMETAHEADER, nBytes) / sizeof(DWORD)];
    const auto objects = static_cast<uint16_t>(header[offsetof(ENHMETAHEADER, nHandles) / sizeof(DWORD)]);
    if (size < kShortestHeader || size > bytes.size() || objects == 0) return false;

    for (std::span<const uint8_t> rest = bytes.first(size); !rest.empty();) {
        const uint64_t length = Words{rest}[1];
        if (length < sizeof(EMR) || length > rest.size()) return false;
        const Words record{rest.first(length)};
        if (!NamesKnownObject(record, objects) || AnnouncedSize(record) > length) return false;
        rest = rest.subspan(length);
    }
    return true;
}

}  // namespace metafile
