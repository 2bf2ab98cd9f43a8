#pragma once

#include "sheet/printing/print_settings.h"
#include "sheet/undo/undo.h"

/// What has been chosen by position for printing and for exports. It follows the lines.
struct tsChosenRanges {
    [[nodiscard]] static tsChosenRanges Of(tsTessera& sheet);
    /// Each of them by itself, as long as the one `found` is the `former` one. Else it has been chosen anew.
    void Choose(tsTessera& sheet, const tsChosenRanges& former, const tsChosenRanges& found) const;
    /// For a change of lines.
    void Follow(const tsSheetChange& change);

    tsRangeList print_area;
    PerAxis<tsTitleSpan> titles;
    tsRangeList saved_selection;
};

/// What deleted lines take from the print area, the titles and the saved selection, which exports go by. It
/// comes back unless these have been set anew since: a choice about printing must not keep a deletion from
/// being undone.
class tsUndoPrintArea final : public tsUndo {
public:
    tsUndoPrintArea(tsTessera& sheet, const tsLineSpan& deleted);

    tsReach GetReach() const override { return {}; }
    bool IsWorthAStep() const override { return false; }
    void Follow(tsTessera&, const tsSheetChange& change) override;
    /// The lines are there again.
    void Undo(tsTessera& sheet) override;
    /// The lines go afterwards.
    void Redo(tsTessera& sheet) override { Remember(sheet); }

private:
    void Remember(tsTessera& sheet);

    tsLineSpan deleted_;
    tsChosenRanges whole_;
    tsChosenRanges left_;  ///< Once the lines have gone and come back.
};
