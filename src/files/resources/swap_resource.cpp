#include "files/resources/swap_resource.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "core/ascii.h"
#include "core/byte_order.h"
#include "host/package/package.h"

namespace oldpack {
namespace {

/// Walks over a resource, reversing each field that lies wholly within it.
class Swapper {
public:
    Swapper(std::span<uint8_t> data, bool to_native) : data_(data), to_native_(to_native) {}

    [[nodiscard]] bool AtEnd() const { return position_ >= data_.size(); }
    void Skip(size_t count) { position_ += count; }

    /// Each answers the field's native value; 0 for one that is not there.
    uint8_t Byte() { return Field<uint8_t>(); }
    uint16_t Word() { return Field<uint16_t>(); }
    uint32_t Long() { return Field<uint32_t>(); }

    /// Fields in the notation of the layout table.
    void Fields(std::string_view layout) {
        size_t untouched = 0;
        for (char code : layout) {
            if (IsAsciiDigit(code)) {
                untouched = untouched * 10 + (code - '0');
                continue;
            }
            Skip(std::exchange(untouched, 0));
            if (code == 'w') Word();
            if (code == 'l') Long();
            if (code == 's') Skip(Byte());
        }
        Skip(untouched);
    }

    void Repeat(size_t count, std::string_view layout) {
        for (; count > 0 && !AtEnd(); --count) Fields(layout);
    }

    /// A 16-bit count, then `item` that many times.
    template <class Item>
    void Counted(Item item) {
        for (uint16_t count = Word(); count > 0 && !AtEnd(); --count) item();
    }

private:
    template <class T>
    T Field() {
        const size_t start = std::exchange(position_, position_ + sizeof(T));
        if (position_ > data_.size()) return 0;
        const T before = LoadScalar<T>(&data_[start]);
        StoreScalar(&data_[start], ByteSwapped(before));
        return to_native_ ? ByteSwapped(before) : before;
    }

    std::span<uint8_t> data_;
    size_t position_ = 0;
    bool to_native_;
};

constexpr size_t kAllThatRemain = SIZE_MAX;

void SwapRemainingWords(Swapper& swapper) {
    swapper.Repeat(kAllThatRemain, "w");
}

void SwapCategories(Swapper& swapper) {
    swapper.Counted([&] {
        swapper.Fields("32");
        swapper.Repeat(swapper.Word(), "l w");
    });
}

void SwapOpenDialogEntries(Swapper& swapper) {
    swapper.Counted([&] {
        swapper.Fields("32 l");
        swapper.Repeat(swapper.Word(), "l");
    });
}

void SwapPalette(Swapper& swapper) {
    const uint16_t count = swapper.Word();
    swapper.Fields("l w l l");
    swapper.Repeat(count, "w w w w w w l");
}

/// A character table of two-byte codes has UINT16_MAX words; any other has `kSingleByteWords`.
template <size_t kSingleByteWords>
void SwapCharacterTable(Swapper& swapper) {
    constexpr uint16_t kDoubleByteKind = 2;
    swapper.Fields("l 2 w");
    const uint16_t kind = swapper.Word();
    swapper.Word();
    swapper.Repeat(kind == kDoubleByteKind ? UINT16_MAX : kSingleByteWords, "w");
}

size_t RoundedUpToEven(size_t width) {
    return width + width % 2;
}

void SwapPackedToUnicode(Swapper& swapper) {
    constexpr size_t kByteValues = 256;
    const uint16_t width = swapper.Word();
    if (width == 1) return swapper.Repeat(kByteValues, "w");
    swapper.Counted([&] {
        swapper.Word();
        swapper.Skip(RoundedUpToEven(width));
    });
}

void SwapPackedFromUnicode(Swapper& swapper) {
    const size_t width = RoundedUpToEven(swapper.Word());
    for (uint16_t count = swapper.Word(); count > 0 && !swapper.AtEnd(); --count) {
        const uint16_t first = swapper.Word();
        const uint16_t last = swapper.Word();
        if (last < first) return;
        swapper.Skip((last - first + 1) * width);
    }
}

struct BitMapSize {
    size_t row_bytes;
    int16_t height;
};

BitMapSize SwapBitMap(Swapper& swapper) {
    constexpr uint16_t kRowBytesMask = 0x0FFF;
    swapper.Long();
    const uint16_t row_bytes = swapper.Word() & kRowBytesMask;
    const uint16_t top = swapper.Word();
    swapper.Word();
    const uint16_t bottom = swapper.Word();
    swapper.Word();
    return {row_bytes, static_cast<int16_t>(bottom - top)};
}

void SwapColorIcon(Swapper& swapper) {
    const int16_t height = SwapBitMap(swapper).height;
    swapper.Fields("w w l l l w w w w l l l");  // The rest of the pixel map.
    const size_t mask_row_bytes = SwapBitMap(swapper).row_bytes;
    const size_t icon_row_bytes = SwapBitMap(swapper).row_bytes;
    if (height < 0) return;
    swapper.Skip(sizeof(uint32_t) + (mask_row_bytes + icon_row_bytes) * height);
    swapper.Fields("l w");  // The colour table's seed and flags.
    swapper.Repeat(swapper.Word() + 1, "w w w w");
}

/// How the fields of a type lie in its resource. In the notation, `w` is a 16-bit and `l` a 32-bit number,
/// `s` a counted string, and a number is that many bytes that stay as they are.
struct Layout {
    /// The types that share the layout, one space between them.
    std::string_view types;
    std::string_view fields;
    /// When given, a 16-bit count follows the fields, and then that many of these.
    std::string_view item = {};
    /// For what follows the fields and the notation cannot express.
    void (*rest)(Swapper&) = nullptr;

    [[nodiscard]] bool Covers(OSType type) const {
        for (size_t start = 0; start < types.size(); start += sizeof type + 1) {
            if (LoadScalar<OSType>(&types[start], ByteOrder::kBigEndian) == type) return true;
        }
        return false;
    }
};

constexpr Layout kLayouts[] = {
    {"DOCK ICN# STR  UchA", ""},
    {"XDOK XTH# XIC# char diac lowr lwra lwrn sort uppr upra uprn uset", "", "", SwapRemainingWords},
    {"xVER XDVE", "l"},
    {"PAT# STR#", "w"},
    {"OSAM", "w w"},
    {"vers", "4 w"},
    {"CURS", "64 w w"},
    {"Styl", "32 w w"},
    {"XDRE", "l l w"},
    {"XEBT XEST", "l l"},
    {"XKLI", "l l l l l w"},
    {"XTXT", "l l l l l w w"},
    {"XCCH", "l l l l l w w w"},
    {"XCHK XRAD", "l l l l l 32 w"},
    {"XBUT", "l l l l l 32 w w"},
    {"XEDT", "l l l l l 32 w w w"},
    {"XMBU", "l l l l l 32 w w l w"},
    {"XICO", "l l l l l 32", "", SwapRemainingWords},
    {"XMBR", "64", "", SwapRemainingWords},
    {"TIPS", "", "w w"},
    {"OBNX", "", "l w w"},
    {"FMAP", "", "l l l 2"},
    {"BLFI", "", "2 l"},
    {"XCOM", "", "l 32"},
    {"XKEY", "", "l 2"},
    {"XPRF", "l", "l w w"},
    {"XBAR", "2 l l 32", "l w"},
    {"XMBA", "2 l l 96", "l w"},
    {"XDRP", "l l l l l 32 w w w l 2", "w 64"},
    {"XMNU", "32 l", "32 w w l l 2 w"},
    {"XTHM", "32 w w", "l l w"},
    {"XPRO", "32", "l"},
    {"XDLN", "", "l s"},
    {"XDLC", "", "l w w w w w l l"},
    {"XCAT", "", "", SwapCategories},
    {"FPUT", "2 w w 32 w", "32 l l l"},
    {"FGET", "2 w w 32 w", "", SwapOpenDialogEntries},
    {"pltt", "", "", SwapPalette},
    {"MACU WINU", "", "", SwapCharacterTable<UINT8_MAX>},
    {"UMAC UWIN", "", "", SwapCharacterTable<0>},
    {"macu winu", "", "", SwapPackedToUnicode},
    {"umac uwin", "", "", SwapPackedFromUnicode},
    {"cicn", "", "", SwapColorIcon},
};

}  // namespace
}  // namespace oldpack

bool SwapRsrcProc(uint8_t to_native, OSType type, int32_t size, void* data) {
    using namespace oldpack;
    const auto* layout =
        std::ranges::find_if(kLayouts, [&](const Layout& entry) { return entry.Covers(type); });
    if (layout == std::end(kLayouts)) return gPackage && gPackage->SwapResource(to_native, type, size, data);

    Swapper swapper({static_cast<uint8_t*>(data), static_cast<size_t>(data && size > 0 ? size : 0)},
                    to_native != 0);
    swapper.Fields(layout->fields);
    if (!layout->item.empty()) swapper.Repeat(swapper.Word(), layout->item);
    if (layout->rest) layout->rest(swapper);
    return true;
}
