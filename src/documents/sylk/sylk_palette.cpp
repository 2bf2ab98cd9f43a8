/*
 * Turns the colour numbers of records into colours and back, from two separate tables: one counts
 * from 1 and serves fonts and shading, the other counts from 0 and serves grid lines and zeros. A
 * number outside its table gives a fixed colour instead of an error, so callers can pass on
 * whatever a record holds.
 */
#include "documents/sylk/sylk_palette.h"

#include <algorithm>
#include <cstdlib>

#include "core/color_components.h"
#include "core/framework.h"
#include "core/is_between.h"
#include "graphics/looks/look_table.h"

namespace sylk {
namespace {

// A colour's number is its position plus 1, so the entries must keep their places, the repeated
// ones included.
constexpr VColorComponents kPalette[] = {
    {0, 0, 0},       {255, 255, 255}, {255, 0, 0},     {0, 255, 0},     {0, 0, 255},     {255, 255, 0},
    {255, 0, 255},   {0, 255, 255},   {0, 0, 0},       {255, 255, 255}, {255, 0, 0},     {0, 255, 0},
    {0, 0, 255},     {255, 255, 0},   {255, 0, 255},   {0, 255, 255},   {132, 0, 0},     {0, 132, 0},
    {0, 0, 132},     {132, 132, 0},   {132, 0, 132},   {0, 132, 0},     {198, 198, 198}, {132, 132, 132},
    {155, 155, 255}, {155, 48, 99},   {255, 255, 206}, {206, 255, 255}, {99, 0, 99},     {255, 132, 132},
    {0, 101, 206},   {206, 206, 255}, {0, 0, 132},     {255, 0, 255},   {255, 255, 0},   {0, 255, 255},
    {132, 0, 132},   {132, 0, 0},     {0, 132, 0},     {0, 0, 255},     {0, 206, 255},   {206, 255, 255},
    {206, 255, 206}, {255, 255, 156}, {156, 206, 255}, {255, 155, 206}, {206, 155, 255}, {255, 206, 155},
    {50, 100, 255},  {50, 206, 206},  {155, 206, 0},   {255, 206, 0},   {255, 155, 0},   {255, 100, 0},
    {100, 100, 155}, {150, 150, 150}, {0, 50, 100},    {50, 155, 100},  {0, 50, 0},      {50, 50, 0},
    {155, 50, 0},    {155, 50, 100},  {50, 50, 155},   {50, 50, 50},
};

}  // namespace

uint32_t GetPaletteColor(int32_t index) {
    if (!IsBetween(index, 1, std::ssize(kPalette))) return kBlackRGB;
    const auto [red, green, blue] = kPalette[index - 1];
    return MakeRGB(red, green, blue);
}

// Nearest means the smallest sum of the three differences: 0x000000FE is 1 away from {255, 0, 0}
// and gives 3. `min_element` keeps the first of equals, so 9 to 16, which repeat 1 to 8, are not
// returned.
int32_t FindNearestPaletteIndex(uint32_t color) {
    const auto distance = [wanted = SplitRGB(color)](VColorComponents entry) {
        return std::abs(entry.red - wanted.red) + std::abs(entry.green - wanted.green) +
               std::abs(entry.blue - wanted.blue);
    };
    return static_cast<int32_t>(std::ranges::min_element(kPalette, {}, distance) - kPalette) + 1;
}

uint32_t GetCodedColor(int32_t code) {
    using enum LookColor;
    // This order is not that of `kPalette`: 9 is red here and black there.
    constexpr LookColor kColors[] = {kBlack,   kWhite, kRed,   kGreen, kBlue,  kYellow,
                                     kMagenta, kCyan,  kBlack, kRed,   kGreen, kBlue};
    return GetLookColor(IsBetween(code, 0, std::ssize(kColors) - 1) ? kColors[code] : kWhite);
}

}  // namespace sylk
