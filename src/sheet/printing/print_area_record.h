#pragma once

#include <vector>

#include "model/cells/sheet_change.h"
#include "sheet/printing/print_settings.h"

class tsTessera;

/// What has been chosen by position for printing and for exports. It follows the lines.
struct tsChosenRanges {
    [[nodiscard]] static tsChosenRanges Of(tsTessera& sheet);
    void Follow(const tsSheetChange& change);

    tsRangeList print_area;
    PerAxis<tsTitleSpan> titles;
    tsRangeList saved_selection;
};

/// What deleted lines take from the print area, the titles and the saved selection, which exports go by. It
/// comes back unless these have been set anew since.
class tsDeletedChoices {
public:
    /// The lines are about to go.
    tsDeletedChoices(tsTessera& sheet, const tsLineSpan& lines);
    /// They are there again, after these changes of lines.
    void PutBack(tsTessera& sheet, const std::vector<tsSheetChange>& changes);

private:
    tsChosenRanges whole_;
    tsChosenRanges left_;  ///< Once the lines have gone and come back.
};
