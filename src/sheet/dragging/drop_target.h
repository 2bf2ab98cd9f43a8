#pragma once

#include <cstdint>

#include "core/framework.h"
#include "graphics/geometry/rect.h"
#include "model/cells/range.h"

class tsTessera;

/// How a drop falls. The host's programs read these numbers.
enum class tsDropPlace : int32_t {
    kNone = 0,
    kAboveCell = 2,
    kLeftOfCell = 3,
    kOntoCell = 4,
    kAboveRow = 5,
    kOntoRow = 6,
    kLeftOfColumn = 7,
    kOntoColumn = 8,
};

/// Where a drop would land. Points and rectangles are in the sheet's coordinates.
struct tsDropTarget {
    tsDropPlace place = tsDropPlace::kNone;
    /// The cell at which the drop falls, which may lie beyond the grid. Over a header, the other line is 0.
    tsCellPosition cell;
    /// What shows the place to the user.
    VRect mark;
    /// The top left corner of `cell`, in the pane under the pointer.
    VPoint corner;

    /// Whether there is a place, and `cell` names the lines that it needs.
    [[nodiscard]] bool TakesDrop() const;
};

// `actions` are bits of `drag_source`, or `kForeignDragAction`.

/// Whether the point is over a part that takes the drag. Cells take every drag, and a header those of its
/// kind of lines.
[[nodiscard]] bool IsOverDropZone(const tsTessera& sheet, VPoint point, uint32_t actions);
/// Where a drop at the point would land, for the highest of the actions and by the sheet's drop mode.
[[nodiscard]] tsDropTarget FindDropTarget(const tsTessera& sheet, VPoint point, uint32_t actions);
