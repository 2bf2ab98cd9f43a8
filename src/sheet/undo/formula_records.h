// What undo keeps of formulas whose references a deletion or a move kills or narrows.
#pragma once

#include <functional>
#include <vector>

#include "model/formula/reference_adjustment.h"
#include "sheet/undo/undo.h"

/// What a formula refers to, and where it is then.
struct tsPlacedReferences {
    tsCellPosition cell;
    tsReferenceList references;

    [[nodiscard]] tsPlacedReferences After(tsTessera& sheet, const tsSheetChanges& changes) const;
    friend bool operator==(const tsPlacedReferences&, const tsPlacedReferences&) = default;
};

/// The formulas that refer to cells in these lines, or to ranges that begin or end there, as they were with
/// the lines. The cells have just followed the deletion, but not yet what they refer to.
[[nodiscard]] std::vector<tsPlacedReferences> FindLosingFormulas(tsTessera& sheet,
                                                                 const tsDeletion& deletion);

/// The references that the change of an undo record has killed, first or when it last ran. They may be in
/// formulas that left no record.
class tsLostReferences {
public:
    tsLostReferences() = default;
    tsLostReferences(const tsLostReferences&) = delete;
    tsLostReferences& operator=(const tsLostReferences&) = delete;

    /// Calls `make` for the record's change. If that is the reverse of the last one, it restores what that
    /// one killed.
    void Run(tsTessera& sheet, const tsSheetChange& change, const std::function<void()>& make);
    /// Cells have moved since without a record. `beyond` is what that would have been before the record's
    /// own change.
    void Follow(tsTessera& sheet, const tsSheetChange& change, const tsSheetChanges& beyond);
    /// For a record that is to bring lines back into ranges: others beside them are being deleted without
    /// one, by which these formulas lose references. Where the lines are the first or last ones of a range
    /// then, they still belong to it. Comes after `Follow`.
    void KeepRanges(tsTessera& sheet, const std::vector<tsPlacedReferences>& formulas,
                    const tsLineSpan& lines, const tsLineSpan& lines_after, const tsSheetChanges& changes,
                    const tsSheetChanges& beyond);
    /// What the formula was before the record's own change, which `reverse` takes back.
    [[nodiscard]] tsPlacedReferences GetFormer(tsTessera& sheet, const tsPlacedReferences& formula,
                                               const tsSheetChanges& reverse) const;

    /// For a record that is to take back a deletion which leaves none itself, and by which these formulas
    /// lose references.
    void Keep(tsTessera& sheet, const std::vector<tsPlacedReferences>& formulas, const tsDeletion& deletion);

    /// Keeps the references of the formula at `cell` with the record that runs, or is being made.
    static void Record(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals);

private:
    struct Formula {
        tsCellPosition cell;
        tsRevivalList revivals;
    };
    struct Running {
        const tsTessera* sheet = nullptr;
        std::vector<Formula>* formulas = nullptr;
    };
    static Running running_;

    std::vector<Formula> formulas_;
};
