#include "metafile/player.h"

#include <cstdlib>
#include <vector>

#include "metafile/record.h"

namespace metafile {
namespace {

/// Judges what a record would draw by its size on the device, under the mapping that holds at that moment.
class SizeCheck {
public:
    explicit SizeCheck(HDC dc)
        : dc_(dc),
          thickest_(2 *
                    std::max({::GetDeviceCaps(dc, HORZRES), ::GetDeviceCaps(dc, VERTRES), kSmallestDevice})),
          farthest_(kDevicesInReach * thickest_) {}

    [[nodiscard]] bool Allows(Record record) const {
        const uint64_t count = record.At(offsetof(EMRPOLYLINE, cptl));
        switch (record.Type()) {
            case EMR_MOVETOEX: return AreNear<POINTL>(record.From(sizeof(EMR)), 1);
            case EMR_LINETO: return AllowsFigure<POINTL>(record.From(sizeof(EMR)), 1);
            case EMR_RECTANGLE:
            case EMR_ROUNDRECT:
            case EMR_ELLIPSE:
            case EMR_ARC:
            case EMR_ARCTO:
            case EMR_CHORD:
            case EMR_PIE: return AllowsFigure<POINTL>(record.From(sizeof(EMR)), 2);
            case EMR_ANGLEARC:
                return AllowsFigure<POINTL>(record.From(sizeof(EMR)), 1) &&
                       Length(record.At(offsetof(EMRANGLEARC, nRadius))) <= farthest_;
            case EMR_POLYBEZIER:
            case EMR_POLYGON:
            case EMR_POLYLINE:
            case EMR_POLYBEZIERTO:
            case EMR_POLYLINETO:
            case EMR_POLYDRAW: return AllowsFigure<POINTL>(record.From(offsetof(EMRPOLYLINE, aptl)), count);
            case EMR_POLYBEZIER16:
            case EMR_POLYGON16:
            case EMR_POLYLINE16:
            case EMR_POLYBEZIERTO16:
            case EMR_POLYLINETO16:
            case EMR_POLYDRAW16: return AllowsFigure<POINTS>(record.From(offsetof(EMRPOLYLINE, aptl)), count);
            case EMR_POLYPOLYLINE:
            case EMR_POLYPOLYGON: return AllowsPolygons<POINTL>(record);
            case EMR_POLYPOLYLINE16:
            case EMR_POLYPOLYGON16: return AllowsPolygons<POINTS>(record);
            case EMR_STROKEPATH:
            case EMR_STROKEANDFILLPATH:
            case EMR_WIDENPATH: return AllowsPen();
            case EMR_POLYTEXTOUTA:
            case EMR_POLYTEXTOUTW:
            case EMR_EXTTEXTOUTA:
            case EMR_EXTTEXTOUTW: return AllowsFont();
            case EMR_STRETCHBLT:
            case EMR_ALPHABLEND:
            case EMR_TRANSPARENTBLT: return AllowsStretch<EMRSTRETCHBLT>(record);
            case EMR_STRETCHDIBITS: return AllowsStretch<EMRSTRETCHDIBITS>(record);
            case EMR_SETDIBITSTODEVICE: return AllowsCopy<EMRSETDIBITSTODEVICE>(record);
            default: return true;
        }
    }

private:
    static constexpr int kSmallestDevice = 2048;
    static constexpr int kDevicesInReach = 16;
    static constexpr int64_t kBeyondReach = INT64_MAX;

    /// On the device, the larger coordinate of the way from one point to another.
    [[nodiscard]] int64_t Distance(POINT from, POINT to) const {
        POINT ends[] = {from, to};
        if (!::LPtoDP(dc_, ends, 2) || ends[1].x == INT32_MIN || ends[1].y == INT32_MIN) return kBeyondReach;
        return std::max(std::abs(int64_t{ends[1].x} - ends[0].x), std::abs(int64_t{ends[1].y} - ends[0].y));
    }

    [[nodiscard]] int64_t Length(LONG length) const {
        return std::max(Distance({}, {length, 0}), Distance({}, {0, length}));
    }

    template <class Point>
    [[nodiscard]] bool AreNear(Record points, uint64_t count) const {
        if (!points.Holds(0, count * sizeof(Point))) return false;
        for (uint64_t index = 0; index < count; ++index) {
            Point point;
            std::memcpy(&point, &points.bytes[index * sizeof point], sizeof point);
            POINT mapped = {point.x, point.y};
            if (!::LPtoDP(dc_, &mapped, 1)) return false;
            if (std::max(std::abs(int64_t{mapped.x}), std::abs(int64_t{mapped.y})) > farthest_) return false;
        }
        return true;
    }

    template <class Point>
    [[nodiscard]] bool AllowsFigure(Record points, uint64_t count) const {
        return AreNear<Point>(points, count) && AllowsPen();
    }

    template <class Point>
    [[nodiscard]] bool AllowsPolygons(Record record) const {
        const uint64_t counts_size = record.At(offsetof(EMRPOLYPOLYLINE, nPolys)) * sizeof(DWORD);
        return AllowsFigure<Point>(record.From(offsetof(EMRPOLYPOLYLINE, aPolyCounts) + counts_size),
                                   record.At(offsetof(EMRPOLYPOLYLINE, cptl)));
    }

    /// GDI's sums overflow for places and sizes far beyond any bitmap's.
    template <class Layout>
    [[nodiscard]] bool AllowsCopy(Record record) const {
        for (const size_t field : {offsetof(Layout, xSrc), offsetof(Layout, ySrc), offsetof(Layout, cxSrc),
                                   offsetof(Layout, cySrc)}) {
            if (std::abs(int64_t{static_cast<LONG>(record.At(field))}) > farthest_) return false;
        }
        return AreNear<POINTL>(record.From(offsetof(Layout, xDest)), 1);
    }

    template <class Layout>
    [[nodiscard]] bool AllowsStretch(Record record) const {
        const POINT size = {static_cast<LONG>(record.At(offsetof(Layout, cxDest))),
                            static_cast<LONG>(record.At(offsetof(Layout, cyDest)))};
        return AllowsCopy<Layout>(record) && Distance({}, size) <= farthest_;
    }

    /// Whether the selected pen is thin enough for the device. Both kinds of pen begin with their style and
    /// their width.
    [[nodiscard]] bool AllowsPen() const {
        constexpr size_t kMostDashes = 16;
        struct {
            EXTLOGPEN pen;
            DWORD dashes[kMostDashes];
        } description = {};
        ::GetObjectW(::GetCurrentObject(dc_, OBJ_PEN), sizeof description, &description);
        return description.pen.elpWidth == 0 || Length(description.pen.elpWidth) <= thickest_;
    }

    [[nodiscard]] bool AllowsFont() const {
        constexpr LONG kUsualHeight = 16;
        LOGFONTW font = {};
        ::GetObjectW(::GetCurrentObject(dc_, OBJ_FONT), sizeof font, &font);
        return Length(font.lfHeight != 0 ? font.lfHeight : kUsualHeight) <= thickest_ &&
               Length(font.lfWidth) <= thickest_;
    }

    HDC dc_;
    int64_t thickest_;  ///< For pens and letters.
    int64_t farthest_;  ///< From the device's origin.
};

/// Wine looks for a region's brush among the metafile's own objects only, and ends the process with one of
/// the system's. That takes the place of the first object here, which is the metafile itself.
void PlayRecord(HDC dc, HANDLETABLE* objects, Record record, int count) {
    std::vector<uint8_t> copy;
    const auto brush = static_cast<DWORD>(record.At(offsetof(EMRFILLRGN, ihBrush)));
    const bool fills_region = record.Type() == EMR_FILLRGN || record.Type() == EMR_FRAMERGN;
    const HGDIOBJ first = objects->objectHandle[0];
    if (fills_region && (brush & ENHMETA_STOCK_OBJECT)) {
        copy.assign(record.bytes.begin(), record.bytes.end());
        record.bytes = copy;
        std::memset(&copy[offsetof(EMRFILLRGN, ihBrush)], 0, sizeof brush);
        objects->objectHandle[0] = ::GetStockObject(static_cast<int>(brush & ~ENHMETA_STOCK_OBJECT));
    }
    ::PlayEnhMetaFileRecord(dc, objects, reinterpret_cast<const ENHMETARECORD*>(record.bytes.data()), count);
    objects->objectHandle[0] = first;
}

}  // namespace

void Play(HDC dc, HENHMETAFILE metafile, const RECT& place) {
    const auto play = [](HDC target, HANDLETABLE* objects, const ENHMETARECORD* record, int count,
                         LPARAM check) {
        const Record bytes{{reinterpret_cast<const uint8_t*>(record), record->nSize}};
        if (reinterpret_cast<SizeCheck*>(check)->Allows(bytes)) PlayRecord(target, objects, bytes, count);
        return 1;
    };
    SizeCheck check(dc);
    // A record that sets a clip would replace the caller's; a meta region is beyond its reach.
    const int saved = ::SaveDC(dc);
    ::SetMetaRgn(dc);
    ::EnumEnhMetaFile(dc, metafile, play, &check, &place);
    ::RestoreDC(dc, saved);
}

}  // namespace metafile
