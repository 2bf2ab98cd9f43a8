/*
 * Draws small product pictures from text and hands them to the current host as bitmap files built
 * in memory. SamplePhoto finds the drawing by product name, BitmapFileOf enlarges its 12 by 12
 * characters to 48 by 48 pixels, and the host's Pictures service keeps the result. A current host
 * must therefore exist before a photo is asked for.
 */
#include "devhost/database/sample_photos.h"

#include <algorithm>
#include <cstring>

#include "devhost/host.h"
#include "devhost/services/pictures.h"

namespace devhost {
namespace {

constexpr int kDots = 12;
constexpr int kDotSize = 4;
constexpr int kSide = kDots * kDotSize;

struct Drawing {
    std::wstring_view product;
    std::string_view dots;
};

// The strings of a drawing join into one of 144 characters, top row first. BitmapFileOf relies on
// that length when it indexes them.
constexpr Drawing kDrawings[] = {
    {L"Lamp",
     "............"
     "....yyyy...."
     "...yyyyyy..."
     "...yyyyyy..."
     "..yyyyyyyy.."
     ".....gg....."
     ".....gg....."
     ".....gg....."
     ".....gg....."
     "....gggg...."
     "...gggggg..."
     "............"},
    {L"Desk",
     "............"
     "............"
     "............"
     "bbbbbbbbbbbb"
     ".b.....bbbb."
     ".b.....byyb."
     ".b.....bbbb."
     ".b.....byyb."
     ".b.....bbbb."
     ".b........b."
     ".b........b."
     "............"},
    {L"Chair",
     "............"
     "...b........"
     "...br......."
     "...br......."
     "...br......."
     "...br......."
     "...brrrrr..."
     "...bbbbbb..."
     "...b....b..."
     "...b....b..."
     "...b....b..."
     "............"},
    {L"Bulb",
     "............"
     "....yyyy...."
     "...yyyyyy..."
     "..yyyyyyyy.."
     "..yyyrryyy.."
     "..yyyrryyy.."
     "...yyyyyy..."
     "....yyyy...."
     "....gggg...."
     "....gggg...."
     ".....gg....."
     "............"},
};

// RGBTRIPLE lists blue, green, red, so 'r' is blue 48, green 48, red 200. A dot without a case
// gets the background colour.
RGBTRIPLE ColorOf(char dot) {
    switch (dot) {
        case 'b': return {43, 90, 139};
        case 'g': return {124, 108, 96};
        case 'r': return {48, 48, 200};
        case 'y': return {64, 200, 250};
        default: return {249, 242, 236};
    }
}

template <typename Part>
void Append(std::vector<uint8_t>& file, const Part& part) {
    // Grow first and take the address afterwards, since resizing may move the bytes.
    file.resize(file.size() + sizeof part);
    std::memcpy(&file[file.size() - sizeof part], &part, sizeof part);
}

std::vector<uint8_t> BitmapFileOf(const Drawing& drawing) {
    // Bitmap rows must fill whole groups of 4 bytes. Here a row takes 48 * 3 = 144 bytes, so no
    // padding is written.
    static_assert(kSide * sizeof(RGBTRIPLE) % 4 == 0, "rows are not padded");
    constexpr WORD kSignature = 'B' | 'M' << 8;
    constexpr DWORD kHeadSize = sizeof(BITMAPFILEHEADER) + sizeof(BITMAPINFOHEADER);
    std::vector<uint8_t> file;
    Append(file,
           BITMAPFILEHEADER{kSignature, kHeadSize + kSide * kSide * sizeof(RGBTRIPLE), 0, 0, kHeadSize});
    Append(file, BITMAPINFOHEADER{sizeof(BITMAPINFOHEADER), kSide, kSide, 1, 24, BI_RGB});
    // A positive height means that the bottom row is stored first. Pixel y = 47, x = 0 reads dot
    // 47 / 4 * 12 + 0 = 132, the start of the last row of dots.
    for (int y = kSide - 1; y >= 0; --y) {
        for (int x = 0; x < kSide; ++x)
            Append(file, ColorOf(drawing.dots[y / kDotSize * kDots + x / kDotSize]));
    }
    return file;
}

}  // namespace

Value SamplePhoto(std::wstring_view product) {
    const Drawing* drawing = std::ranges::find(kDrawings, product, &Drawing::product);
    if (drawing == std::end(kDrawings)) return {};
    return Value::Picture(Host::Current().Get<Pictures>().New(BitmapFileOf(*drawing)));
}

}  // namespace devhost
