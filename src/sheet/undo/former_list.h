#pragma once

#include <memory>
#include <vector>

#include "sheet/pictures/picture_anchors.h"
#include "sheet/undo/line_records.h"

class tsLinkedRange;

/// Gives the linked list the rows that it had when an undo step was made or last ran, so that the step finds
/// everything where it left it. Afterwards the rows that have come since come back, and those that have gone
/// go again, unless the step has put something there.
class tsFormerList {
public:
    /// `growth` is how many rows the list has gained since.
    tsFormerList(tsTessera& sheet, int32_t growth);

    /// False, and nothing is changed, when one of the rows that have come since holds something.
    [[nodiscard]] bool Enter();
    /// Answers how many rows the list has gained now.
    int32_t Leave();

private:
    [[nodiscard]] int32_t CountPresentRows() const;

    tsTessera& sheet_;
    int32_t growth_;
    std::shared_ptr<tsLinkedRange> range_;
    int32_t row_count_ = 0;     // Those of the present,
    int32_t filled_count_ = 0;  // and how many of them have had a record.
    tsCellPosition current_cell_;
    tsPictureAnchors pictures_;
    tsLostReferences references_;
    std::vector<std::unique_ptr<tsUndoDeleteLine>> lines_;
};
