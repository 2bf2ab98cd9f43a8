#pragma once

#include <map>
#include <utility>
#include <vector>

#include "model/cells/cell_data.h"
#include "model/styles/styled_text.h"
#include "views/grid/axis.h"

/// The room that contents take outside of their cells, in one drawing: nothing lies over anything else.
/// Figures have it first, as one that lacks digits reads as another. A text ends where something else begins.
///
/// Cells are drawn row by row, and what has free cells after it comes after what follows those.
class tsSpilledTexts {
public:
    /// Whether this text has to wait for what is before it in the row, or for one that does: of two texts
    /// that meet, the first one loses its end, and not the other one its beginning.
    [[nodiscard]] bool PutOff(const tsCellDrawing& drawing, const tsTextOverflow& overflow);
    /// Has `draw` called for those that wait in a row.
    template <typename Draw>
    void DrawWaiting(Draw draw) {
        texts_wait_ = false;
        for (const Waiting& text : waiting_) draw(text.cell, text.rect);
        waiting_.clear();
        texts_wait_ = true;
    }

    /// What is left along the axis of the part that shows.
    [[nodiscard]] VRect GetFreePart(const tsCellDrawing& drawing, Axis axis) const;
    void Take(const tsCellDrawing& drawing, Axis axis, const VRect& shown);

private:
    struct Waiting {
        tsCellPosition cell;
        VRect rect;
    };

    bool texts_wait_ = true;
    std::vector<Waiting> waiting_;
    /// By the row, or the column, in which they lie.
    std::map<std::pair<Axis, int32_t>, std::vector<VRect>> taken_;
};
