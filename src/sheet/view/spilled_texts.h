#pragma once

#include <map>
#include <utility>
#include <vector>

#include "model/cells/cell_data.h"
#include "views/grid/axis.h"

/// The room that contents take outside of their cells, in one drawing: nothing lies over anything else.
/// Figures come first, as one that lacks digits reads as another. A text ends where something else begins.
class tsSpilledTexts {
public:
    struct Waiting {
        tsCellPosition cell;
        VRect rect;
    };

    /// Whether this text has to wait until every figure is drawn.
    [[nodiscard]] bool PutOff(const tsCellDrawing& drawing);
    /// Those that wait, from the last one on: of two texts that meet, the first one loses its end, and not
    /// the other one its beginning. No more will wait.
    [[nodiscard]] std::vector<Waiting> TakeWaiting();

    /// What is left along the axis of the part that shows.
    [[nodiscard]] VRect GetFreePart(const tsCellDrawing& drawing, Axis axis) const;
    void Take(const tsCellDrawing& drawing, Axis axis, const VRect& shown);

private:
    bool texts_wait_ = true;
    std::vector<Waiting> waiting_;
    /// By the row, or the column, in which they lie.
    std::map<std::pair<Axis, int32_t>, std::vector<VRect>> taken_;
};
