#pragma once

#include <optional>

#include "resource_compiler/statement.h"

namespace resource_compiler {

/// An image drawn as text: each `color` statement of a block gives a character its colour, and each
/// bare text is a row of pixels.
struct PixelArt {
    /// 0xRRGGBB; nothing where the image is transparent.
    using Pixel = std::optional<uint32_t>;

    explicit PixelArt(const Statement& image);

    [[nodiscard]] int Width() const { return static_cast<int>(rows.front().size()); }
    [[nodiscard]] int Height() const { return static_cast<int>(rows.size()); }

    /// The rows of pixels: at least one, and all of one length.
    std::vector<std::vector<Pixel>> rows;
};

}  // namespace resource_compiler
