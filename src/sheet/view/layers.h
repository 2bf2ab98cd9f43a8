// The passes in which the grid has the sheet draw each part of a pane.
#pragma once

#include <cstdint>

/// Pictures behind the cells, back colours and the selection.
inline constexpr int32_t kBackgroundLayer = 1;
/// Grid lines, contents and titles.
inline constexpr int32_t kContentLayer = 2;
/// Page breaks, borders, pictures in front and the current cell's frame.
inline constexpr int32_t kOverlayLayer = 3;
