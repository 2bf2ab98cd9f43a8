/*
 * Reads an image from the block of a statement: the legend first, then the rows of characters that
 * are looked up in it. Colours may therefore stand after the rows that use them.
 */
#include "resource_compiler/pixel_art.h"

namespace resource_compiler {
namespace {

constexpr uint32_t kBlack = 0x000000;
constexpr uint32_t kWhite = 0xFFFFFF;
constexpr size_t kMaxWidth = 1024;

std::map<char, PixelArt::Pixel> ReadLegend(const Statement& image) {
    std::map<char, PixelArt::Pixel> legend = {{'.', std::nullopt}, {'#', kBlack}, {'o', kWhite}};
    for (const Statement& color : image.Block("color")) {
        // An assignment, so a color statement can replace one of the three built-in characters,
        // and the last one for a character counts.
        legend[color.Argument(0).Text(1)[0]] =
            static_cast<uint32_t>(color.Argument(1).Number(kBlack, kWhite));
    }
    return legend;
}

}  // namespace

PixelArt::PixelArt(const Statement& image) {
    const std::map<char, Pixel> legend = ReadLegend(image);
    for (const Statement& line : image.Block("")) {
        std::vector<Pixel>& row = rows.emplace_back();
        for (char character : line.Argument(0).Text(kMaxWidth)) {
            if (!legend.contains(character)) line.Fail(std::string("no colour is given for ") + character);
            row.push_back(legend.at(character));
        }
        // The first row sets the width and is compared with itself.
        if (row.size() != rows.front().size()) line.Fail("this row is not as long as the first");
    }
    // The rows have one length by now, so looking at the first is enough.
    if (rows.empty() || rows.front().empty()) image.Fail("the image has no pixels");
}

}  // namespace resource_compiler
