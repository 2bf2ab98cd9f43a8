/*
 * Decides whether GDI may be given a metafile. IsSound walks the bytes record by record and puts
 * each through two tests: NamesKnownObject compares its object index with the header's handle
 * count, and HoldsContent picks, by record type, the function that measures its variable part.
 * Those functions compute sizes in 64 bits and ask Record::Holds whether they fit. A number beyond
 * the record's end reads as INT32_MAX, so a missing count asks for far more than an ordinary
 * record has.
 */
#include "metafile/validation.h"

#include <cstdlib>

#include "metafile/record.h"

namespace metafile {
namespace {

/// Whether the object that a record names is in the table, or is one of the system's where that may be.
bool NamesKnownObject(Record record, uint64_t objects) {
    // A stock object has the high bit set and no place in the table. A missing index reads as
    // 0x7FFFFFFF, which lacks that bit and exceeds a 16-bit handle count, so it is refused.
    const auto can_be_used = [&](uint64_t index) {
        return index < objects || (index & ENHMETA_STOCK_OBJECT);
    };
    // The index comes right after the EMR header in all the records below except the two region
    // ones, so one layout serves them.
    const uint64_t index = record.At(offsetof(EMRSELECTOBJECT, ihObject));
    switch (record.Type()) {
        case EMR_SELECTOBJECT:
        case EMR_SELECTPALETTE: return can_be_used(index);
        case EMR_FILLRGN:
        case EMR_FRAMERGN: return can_be_used(record.At(offsetof(EMRFILLRGN, ihBrush)));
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

// The 16-bit records keep their count and points at the same offsets, so only the point size
// differs. Three POINTL need 24 bytes from aptl on.
bool HoldsPoints(Record record, uint64_t point_size) {
    return record.Holds(offsetof(EMRPOLYLINE, aptl), record.At(offsetof(EMRPOLYLINE, cptl)) * point_size);
}

// The points follow the array of counts directly. Two polygons of 3 and 4 POINTS need 2 * 4 + 7 *
// 4 = 36 bytes from aPolyCounts on.
bool HoldsPolygons(Record record, uint64_t point_size) {
    constexpr size_t kCounts = offsetof(EMRPOLYPOLYLINE, aPolyCounts);
    const uint64_t counts_size = record.At(offsetof(EMRPOLYPOLYLINE, nPolys)) * sizeof(DWORD);
    const uint64_t points = record.At(offsetof(EMRPOLYPOLYLINE, cptl));
    // This must precede the loop: it limits the number of passes to what the record holds, and
    // makes each count read there a real one.
    if (!record.Holds(kCounts, counts_size + points * point_size)) return false;
    uint64_t used = 0;
    for (uint64_t offset = 0; offset < counts_size; offset += sizeof(DWORD))
        used += record.At(kCounts + offset);
    // The polygons may use fewer points than cptl announces, but more would reach past those
    // measured above.
    return used <= points;
}

/// `place` is that of the text's `EMRTEXT`.
bool HoldsText(Record record, uint64_t place, uint64_t character_size) {
    // The fields are read relative to the EMRTEXT, but offString and offDx count from the start of
    // the record, hence the two Records.
    const Record text = record.From(place);
    const uint64_t count = text.At(offsetof(EMRTEXT, nChars));
    const uint64_t advances = text.At(offsetof(EMRTEXT, offDx));
    // With ETO_PDY each character has a horizontal and a vertical advance: five characters take 40
    // bytes instead of 20.
    const uint64_t advance_size =
        text.At(offsetof(EMRTEXT, fOptions)) & ETO_PDY ? sizeof(POINTL) : sizeof(LONG);
    return record.Holds(text.At(offsetof(EMRTEXT, offString)), count * character_size) &&
           (advances == 0 || record.Holds(advances, count * advance_size));
}

bool HoldsTexts(Record record, uint64_t character_size) {
    // A huge cStrings does not make this loop long: the first EMRTEXT that starts beyond the
    // record reads as missing and fails.
    for (uint64_t index = 0; index < record.At(offsetof(EMRPOLYTEXTOUTW, cStrings)); ++index) {
        if (!HoldsText(record, offsetof(EMRPOLYTEXTOUTW, aemrtext) + index * sizeof(EMRTEXT), character_size))
            return false;
    }
    return true;
}

// Two rectangles need 32 bytes of header and 2 * 16 more, so 64 from the offset on.
bool HoldsRegion(Record record, size_t offset) {
    const uint64_t rects = record.At(offset + offsetof(RGNDATAHEADER, nCount));
    return record.Holds(offset, sizeof(RGNDATAHEADER) + rects * sizeof(RECT));
}

bool HoldsGradient(Record record) {
    // The meshes follow the vertices, and the mode decides their size: four vertices and two
    // triangles take 4 * 16 + 2 * 12 = 88 bytes.
    const bool triangles = record.At(offsetof(EMRGRADIENTFILL, ulMode)) == GRADIENT_FILL_TRIANGLE;
    return record.Holds(offsetof(EMRGRADIENTFILL, Ver),
                        record.At(offsetof(EMRGRADIENTFILL, nVer)) * sizeof(TRIVERTEX) +
                            record.At(offsetof(EMRGRADIENTFILL, nTri)) *
                                (triangles ? sizeof(GRADIENT_TRIANGLE) : sizeof(GRADIENT_RECT)));
}

/// A bitmap's header, from either of its forms; one of no size when it is missing.
BITMAPINFOHEADER BitmapHeaderOf(Record info) {
    // The header stays zeroed unless its announced size is present in full; HoldsBitmap then
    // refuses it for its width of 0.
    BITMAPINFOHEADER header = {};
    if (BITMAPCOREHEADER core; info.At(0) == sizeof core && info.Holds(0, sizeof core)) {
        std::memcpy(&core, info.bytes.data(), sizeof core);
        header = {
            core.bcSize, core.bcWidth, core.bcHeight, core.bcPlanes, core.bcBitCount, BI_RGB, 0, 0, 0, 0, 0};
    } else if (info.At(0) >= sizeof header && info.Holds(0, info.At(0))) {
        // Longer headers begin with these same fields. biSize keeps the announced length, which is
        // where the colours start.
        std::memcpy(&header, info.bytes.data(), sizeof header);
    }
    return header;
}

/// The colours, or the masks, that follow the header.
uint64_t ColorTableSize(const BITMAPINFOHEADER& header, uint64_t usage) {
    constexpr int kDeepestIndexed = 8;
    // Three masks follow only the 40-byte header; longer ones have them inside.
    if (header.biCompression == BI_BITFIELDS) return header.biSize == sizeof header ? 3 * sizeof(DWORD) : 0;
    if (header.biBitCount == 0 || header.biBitCount > kDeepestIndexed || usage > DIB_PAL_COLORS) return 0;
    // Zero means the full table: at 8 bits, 256 colours, so 1024 bytes as RGBQUAD or 512 as
    // palette indices. The limit on the depth above also keeps the shift in range.
    const uint64_t colors = header.biClrUsed != 0 ? header.biClrUsed : 1u << header.biBitCount;
    if (usage == DIB_PAL_COLORS) return colors * sizeof(WORD);
    return colors * (header.biSize < sizeof header ? sizeof(RGBTRIPLE) : sizeof(RGBQUAD));
}

/// The record has, at `place`, the offset and the size of a bitmap's header and then those of its bits; and
/// at `usage` the kind of its colours.
bool HoldsBitmap(Record record, size_t place, size_t usage) {
    constexpr uint64_t kMostPackedPixels = 8192 * 8192;
    // An offset of zero means no bitmap, as in a blit that only uses a brush.
    if (record.At(place) == 0) return true;
    const Record info = record.From(record.At(place));
    const Record bits = record.From(record.At(place + 2 * sizeof(DWORD)));
    const BITMAPINFOHEADER header = BitmapHeaderOf(info);
    if (header.biWidth <= 0 || !info.Holds(header.biSize, ColorTableSize(header, record.At(usage))))
        return false;

    const uint64_t width = header.biWidth;
    // A negative height means rows from the top down. Widening first lets even INT32_MIN have an
    // absolute value.
    uint64_t rows = std::abs(int64_t{header.biHeight});
    // The size of packed bits does not show how many pixels they unfold to, so those are limited
    // separately.
    if (header.biCompression != BI_RGB && header.biCompression != BI_BITFIELDS)
        return bits.Holds(0, header.biSizeImage) && width * rows <= kMostPackedPixels;
    // This record may bring only a part of the bitmap's rows, and cScans tells how many.
    if (record.Type() == EMR_SETDIBITSTODEVICE) rows = record.At(offsetof(EMRSETDIBITSTODEVICE, cScans));
    // Rows are padded to whole DWORDs: 10 pixels of 24 bits are 240 bits, which round up to 8
    // DWORDs, or 32 bytes.
    const uint64_t row_size = (width * header.biBitCount + 31) / 32 * sizeof(DWORD);
    // Dividing avoids the overflow that rows * row_size could have. A depth of 0 gives a row size
    // of 0, which must be refused before the division.
    return row_size != 0 && rows <= bits.bytes.size() / row_size;
}

template <class Layout>
bool HoldsSource(Record record) {
    return HoldsBitmap(record, offsetof(Layout, offBmiSrc), offsetof(Layout, iUsageSrc));
}

template <class Layout>
bool HoldsSourceAndMask(Record record) {
    return HoldsSource<Layout>(record) &&
           HoldsBitmap(record, offsetof(Layout, offBmiMask), offsetof(Layout, iUsageMask));
}

/// Whether a brush has no pattern of its own. Other styles take its hatch for a handle or an address.
bool IsPlainBrush(uint64_t style) {
    return style <= BS_HATCHED;
}

bool HoldsPen(Record record) {
    // The pen's description starts right after cbBits.
    const Record pen = record.From(offsetof(EMREXTCREATEPEN, cbBits) + sizeof(DWORD));
    const bool has_pattern = record.At(offsetof(EMREXTCREATEPEN, cbBmi)) != 0;
    // Each style entry is a DWORD, so four need 16 bytes from elpStyleEntry on.
    return (has_pattern || IsPlainBrush(pen.At(offsetof(EXTLOGPEN32, elpBrushStyle)))) &&
           pen.Holds(offsetof(EXTLOGPEN32, elpStyleEntry),
                     pen.At(offsetof(EXTLOGPEN32, elpNumEntries)) * sizeof(DWORD));
}

/// Whether a record holds all that its counts and offsets announce.
bool HoldsContent(Record record) {
    // Records with the same layout up to the fields in question share a case and a structure. A
    // type without a case passes, so a new check takes effect only once it is listed here.
    switch (record.Type()) {
        case EMR_POLYBEZIER:
        case EMR_POLYGON:
        case EMR_POLYLINE:
        case EMR_POLYBEZIERTO:
        case EMR_POLYLINETO: return HoldsPoints(record, sizeof(POINTL));
        case EMR_POLYBEZIER16:
        case EMR_POLYGON16:
        case EMR_POLYLINE16:
        case EMR_POLYBEZIERTO16:
        case EMR_POLYLINETO16: return HoldsPoints(record, sizeof(POINTS));
        // One type byte for each point follows the points, which makes 9 bytes a point here and 5
        // in the 16-bit form.
        case EMR_POLYDRAW: return HoldsPoints(record, sizeof(POINTL) + sizeof(BYTE));
        case EMR_POLYDRAW16: return HoldsPoints(record, sizeof(POINTS) + sizeof(BYTE));
        case EMR_POLYPOLYLINE:
        case EMR_POLYPOLYGON: return HoldsPolygons(record, sizeof(POINTL));
        case EMR_POLYPOLYLINE16:
        case EMR_POLYPOLYGON16: return HoldsPolygons(record, sizeof(POINTS));
        case EMR_GRADIENTFILL: return HoldsGradient(record);

        case EMR_EXTTEXTOUTA: return HoldsText(record, offsetof(EMREXTTEXTOUTA, emrtext), sizeof(char));
        case EMR_EXTTEXTOUTW: return HoldsText(record, offsetof(EMREXTTEXTOUTW, emrtext), sizeof(wchar_t));
        case EMR_POLYTEXTOUTA: return HoldsTexts(record, sizeof(char));
        case EMR_POLYTEXTOUTW: return HoldsTexts(record, sizeof(wchar_t));

        case EMR_FILLRGN: return HoldsRegion(record, offsetof(EMRFILLRGN, RgnData));
        case EMR_FRAMERGN: return HoldsRegion(record, offsetof(EMRFRAMERGN, RgnData));
        case EMR_INVERTRGN:
        case EMR_PAINTRGN: return HoldsRegion(record, offsetof(EMRPAINTRGN, RgnData));
        case EMR_EXTSELECTCLIPRGN:
            // Without region data there is no header to read a count from.
            return record.At(offsetof(EMREXTSELECTCLIPRGN, cbRgnData)) == 0 ||
                   HoldsRegion(record, offsetof(EMREXTSELECTCLIPRGN, RgnData));

        case EMR_BITBLT:
        case EMR_STRETCHBLT:
        case EMR_ALPHABLEND:
        case EMR_TRANSPARENTBLT: return HoldsSource<EMRBITBLT>(record);
        case EMR_SETDIBITSTODEVICE:
        case EMR_STRETCHDIBITS: return HoldsSource<EMRSTRETCHDIBITS>(record);
        case EMR_MASKBLT: return HoldsSourceAndMask<EMRMASKBLT>(record);
        case EMR_PLGBLT: return HoldsSourceAndMask<EMRPLGBLT>(record);

        case EMR_CREATEMONOBRUSH:
        case EMR_CREATEDIBPATTERNBRUSHPT:
            return HoldsBitmap(record, offsetof(EMRCREATEMONOBRUSH, offBmi),
                               offsetof(EMRCREATEMONOBRUSH, iUsage));
        case EMR_CREATEBRUSHINDIRECT:
            return IsPlainBrush(record.At(offsetof(EMRCREATEBRUSHINDIRECT, lb.lbStyle)));
        case EMR_EXTCREATEPEN: return HoldsPen(record);
        case EMR_CREATEPALETTE:
            // The DWORD at lgpl has the version in its low word and the number of entries in its
            // high one: 0x01000300 means 256 entries, or 1024 bytes.
            return record.Holds(offsetof(EMRCREATEPALETTE, lgpl.palPalEntry),
                                HIWORD(record.At(offsetof(EMRCREATEPALETTE, lgpl))) * sizeof(PALETTEENTRY));
        case EMR_SETPALETTEENTRIES:
            return record.Holds(offsetof(EMRSETPALETTEENTRIES, aPalEntries),
                                record.At(offsetof(EMRSETPALETTEENTRIES, cEntries)) * sizeof(PALETTEENTRY));
        case EMR_GDICOMMENT:
            return record.Holds(offsetof(EMRGDICOMMENT, Data), record.At(offsetof(EMRGDICOMMENT, cbData)));
        default: return true;
    }
}

}  // namespace

bool IsSound(std::span<const uint8_t> bytes) {
    // Headers that end before the later, optional fields are accepted.
    constexpr size_t kShortestHeader = offsetof(ENHMETAHEADER, cbPixelFormat);
    const Record header{bytes};
    const uint64_t size = header.At(offsetof(ENHMETAHEADER, nBytes));
    // nHandles has 16 bits, and At reads 32; the cast drops the field that follows.
    const auto objects = static_cast<uint16_t>(header.At(offsetof(ENHMETAHEADER, nHandles)));
    if (size < kShortestHeader || size > bytes.size() || objects == 0) return false;

    for (Record rest{bytes.first(size)}; !rest.bytes.empty();) {
        const uint64_t length = rest.At(offsetof(EMR, nSize));
        // A length of 0 would keep the loop in place for ever. Since leftover bytes fail here too,
        // the records have to fill the announced size exactly.
        if (length < sizeof(EMR) || length > rest.bytes.size()) return false;
        // Cutting the record to its length keeps its offsets from reaching into the next one.
        const Record record{rest.bytes.first(length)};
        if (!NamesKnownObject(record, objects) || !HoldsContent(record)) return false;
        rest = rest.From(length);
    }
    return true;
}

}  // namespace metafile
