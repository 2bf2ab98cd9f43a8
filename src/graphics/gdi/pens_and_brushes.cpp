/*
 * Turns descriptions of pens and brushes into shared GDI objects, and takes them from two caches
 * when the same description was used lately. A fill brush is looked for among the system's
 * hatches, then on a scaled device among the stock greys, and is otherwise made from the pattern's
 * own bits. Cached objects are deleted when their last holder lets go, while stock objects are
 * handed out without a deleter.
 */
#include "graphics/gdi/pens_and_brushes.h"

#include <algorithm>
#include <optional>
#include <span>

#include "graphics/gdi/object_cache.h"

namespace oldpack {
namespace {

// ObjectCache keeps up to twice this number, so each of the two caches holds at most 512 GDI
// objects.
constexpr size_t kCacheCapacity = 256;

struct BrushKey {
    PatternBits pattern;
    ColorRef color;
    // Keeps a system hatch from being answered for an exact brush, should both have the same
    // pattern and colour.
    bool hatched;

    auto operator<=>(const BrushKey&) const = default;
};

ObjectCache<PenDescription, void> gPens(kCacheCapacity);
ObjectCache<BrushKey, void> gBrushes(kCacheCapacity);

/// A pattern, row 0 in the highest byte, and the system's number for what stands in for it.
struct Substitute {
    uint64_t rows;
    int number;
};

// Shifted copies of a pattern share one hatch: 0xFF000000FF000000 and 0x00FF000000FF0000 differ by
// a row, and both become HS_HORIZONTAL.
constexpr Substitute kHatches[] = {
    {0xFF000000FF000000, HS_HORIZONTAL}, {0x00FF000000FF0000, HS_HORIZONTAL},
    {0x0000FF000000FF00, HS_HORIZONTAL}, {0x000000FF000000FF, HS_HORIZONTAL},
    {0x1111111111111111, HS_VERTICAL},   {0x2222222222222222, HS_VERTICAL},
    {0x4444444444444444, HS_VERTICAL},   {0x8888888888888888, HS_VERTICAL},
    {0x8040201008040201, HS_FDIAGONAL},  {0x0102040810204080, HS_BDIAGONAL},
    {0x88FF888888FF8888, HS_CROSS},      {0xFF888888FF888888, HS_CROSS},
    {0x8888FF888888FF88, HS_CROSS},      {0x888888FF888888FF, HS_CROSS},
    {0x0182442810284482, HS_DIAGCROSS},
};

constexpr Substitute kStockGrays[] = {
    {0x2288228822882288, LTGRAY_BRUSH}, {0x8822882288228822, LTGRAY_BRUSH},
    {0x55AA55AA55AA55AA, GRAY_BRUSH},   {0xAA55AA55AA55AA55, GRAY_BRUSH},
    {0x77DD77DD77DD77DD, DKGRAY_BRUSH}, {0xDD77DD77DD77DD77, DKGRAY_BRUSH},
};

std::optional<int> FindSubstitute(std::span<const Substitute> table, const PatternBits& pattern) {
    uint64_t rows = 0;
    // The rows 88 FF 88 88 88 FF 88 88 become 0x88FF888888FF8888, which the table of hatches lists
    // as HS_CROSS.
    for (const uint8_t row : pattern) rows = rows << 8 | row;
    const auto found =
        std::find_if(table.begin(), table.end(), [&](const auto& entry) { return entry.rows == rows; });
    return found == table.end() ? std::nullopt : std::optional(found->number);
}

SharedGdiObject Share(HGDIOBJ object) {
    return object ? SharedGdiObject(object, GdiObjectDeleter()) : nullptr;
}

SharedGdiObject StockObject(int number) {
    // The empty owner gives a pointer that tests as non-null but has no deleter, so dropping it
    // leaves the stock object alone.
    return SharedGdiObject(SharedGdiObject(), ::GetStockObject(number));
}

/// GDI paints the 0 bits of a one-bit bitmap in the text colour, so the rows are inverted.
OwnedGdiObject<HBITMAP> NewPatternBitmap(const PatternBits& pattern) {
    // CreateBitmap wants each row aligned to 16 bits, so a row of eight pixels takes a whole word.
    std::array<uint16_t, std::tuple_size_v<PatternBits>> rows;
    // The cast drops the high bits that `~` sets after promotion to int: 0x88 becomes 0x0077.
    std::transform(pattern.begin(), pattern.end(), rows.begin(), [](uint8_t row) { return uint8_t(~row); });
    return OwnedGdiObject<HBITMAP>(::CreateBitmap(rows.size(), rows.size(), 1, 1, rows.data()));
}

/// Windows copies a pattern's bitmap into a brush, but not into a pen: that keeps it alive.
SharedGdiObject NewPen(const PenDescription& description) {
    LOGBRUSH brush = {BS_SOLID, description.color, 0};
    std::shared_ptr<void> bitmap;
    if (description.pattern != kSolidPatternBits) {
        bitmap = NewPatternBitmap(description.pattern);
        brush = {BS_PATTERN, 0, reinterpret_cast<ULONG_PTR>(bitmap.get())};
    }
    // Only a geometric pen can take a pattern brush, joins and end caps. PS_ENDCAP_ROUND is 0, so
    // without `flat_ends` the ends are round.
    const DWORD style =
        PS_GEOMETRIC | PS_SOLID | PS_JOIN_MITER | (description.flat_ends ? PS_ENDCAP_FLAT : 0);
    const HPEN pen = ::ExtCreatePen(style, std::max(description.width, 0), &brush, 0, nullptr);
    if (!pen) return nullptr;
    // The deleter holds a copy of `bitmap`, so the pen goes first and its bitmap after it.
    return SharedGdiObject(pen, [bitmap](HGDIOBJ object) { ::DeleteObject(object); });
}

}  // namespace

SharedGdiObject GetPen(const PenDescription& description) {
    if (description.pattern == kEmptyPatternBits) return StockObject(NULL_PEN);
    return gPens.Get(description, [&] { return NewPen(description); });
}

SharedGdiObject GetFillBrush(const PatternBits& pattern, ColorRef color, bool scaled_device) {
    if (pattern == kEmptyPatternBits) return StockObject(WHITE_BRUSH);
    if (const std::optional<int> hatch = FindSubstitute(kHatches, pattern)) {
        return gBrushes.Get({pattern, color, true}, [&] { return Share(::CreateHatchBrush(*hatch, color)); });
    }
    if (const std::optional<int> gray = scaled_device ? FindSubstitute(kStockGrays, pattern) : std::nullopt) {
        return StockObject(*gray);
    }
    return GetExactBrush(pattern, color);
}

SharedGdiObject GetExactBrush(const PatternBits& pattern, ColorRef color) {
    if (pattern == kSolidPatternBits) {
        return gBrushes.Get({pattern, color, false}, [&] { return Share(::CreateSolidBrush(color)); });
    }
    // A pattern brush gets its colours from the device while painting. The key therefore leaves
    // `color` out, and one brush serves all colours.
    return gBrushes.Get({pattern, kUndefinedColor, false},
                        [&] { return Share(::CreatePatternBrush(NewPatternBitmap(pattern).get())); });
}

void ClearPenAndBrushCaches() {
    gPens.Clear();
    gBrushes.Clear();
}

}  // namespace oldpack
