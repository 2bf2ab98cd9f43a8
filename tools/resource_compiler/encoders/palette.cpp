/*
 * Writes a palette as a colour count with a padded head, then 16 bytes for each colour: 4 zeros,
 * three 16-bit channels and 6 zeros.
 */
#include "resource_compiler/encoders/encoders.h"

namespace resource_compiler {

void EncodePalette(const Statement& resource, Output& output) {
    constexpr size_t kUnusedHeadSize = 14;
    constexpr size_t kUnusedBeforeColor = 4;
    constexpr size_t kUnusedAfterColor = 6;
    constexpr int64_t kChannelScale = 257;

    // The count comes first in the data, so the rows are flattened beforehand. How the colours are
    // split into rows has no effect.
    std::vector<int64_t> colors;
    for (const Statement& row : resource.Block("")) {
        for (size_t i = 0; i < row.CountArguments(); ++i)
            colors.push_back(row.Argument(i).Number(0, 0xFFFFFF));
    }
    output.U16(colors.size());
    output.Zeros(kUnusedHeadSize);
    for (const int64_t color : colors) {
        output.Zeros(kUnusedBeforeColor);
        // Red, green and blue in turn; 0x80 * 257 gives 0x8080.
        for (const int shift : {16, 8, 0}) output.U16((color >> shift & 0xFF) * kChannelScale);
        output.Zeros(kUnusedAfterColor);
    }
}

}  // namespace resource_compiler
