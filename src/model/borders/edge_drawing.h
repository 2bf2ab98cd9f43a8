#pragma once

#include "graphics/geometry/rect.h"
#include "model/borders/edge_list.h"
#include "views/grid/grid_geometry.h"

namespace oldpack {
class VPainter;
class VShape;
}  // namespace oldpack

/// The part of a grid whose borders are to be drawn, in the grid's coordinates.
struct tsBorderArea {
    VRect rect;
    Zoom zoom;
    /// The rectangle lies on cell boundaries, as a printed page does.
    bool whole_cells = false;
    /// Only sides near this shape are drawn; without it, those near the painter's clip.
    const VShape* update = nullptr;
};

/// Draws the horizontal lines, then the vertical ones.
void DrawBorders(const tsEdgeList& edges, const VGridGeometry& grid, VPainter& painter,
                 const tsBorderArea& area);
