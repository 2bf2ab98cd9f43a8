// What undo keeps of formulas whose references a deletion or a move kills or narrows.
#pragma once

#include <functional>
#include <map>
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

/// A formula that loses references as lines go without a record.
struct tsLosingFormula {
    tsPlacedReferences before;
    tsPlacedReferences after;
};

/// By where they were before that.
using tsLosingFormulas = std::map<tsCellPosition, tsLosingFormula>;

/// Whether it refers to cells in lines that the changes delete, or to ranges that begin or end there.
[[nodiscard]] bool LosesReferences(tsTessera& sheet, tsPlacedReferences formula,
                                   const tsSheetChanges& changes);

/// Those that do. The cells have just followed the deletion, but not yet what they refer to.
[[nodiscard]] tsLosingFormulas FindLosingFormulas(tsTessera& sheet, const tsDeletion& deletion);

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
    /// own change. A step may keep thousands of formulas, which follow many changes at once.
    void Follow(tsTessera& sheet, const tsSheetChange& change, const tsSheetChanges& beyond);
    /// What the formula was before the record's own change, which `reverse` takes back.
    [[nodiscard]] tsPlacedReferences GetFormer(tsTessera& sheet, const tsPlacedReferences& formula,
                                               const tsSheetChanges& reverse);

    /// For a formula that has lost references without a record: the reverse of the record's change, which is
    /// `killer`, is to make `former` of it.
    void Keep(tsTessera& sheet, const tsPlacedReferences& formula, const tsPlacedReferences& former,
              const tsSheetChange& killer);

    /// Keeps the references of the formula at `cell` with the record that runs, or is being made.
    static void Record(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals);

private:
    struct Running {
        const tsTessera* sheet = nullptr;
        tsLostReferences* lost = nullptr;
    };
    static Running running_;

    void CatchUp(tsTessera& sheet);

    std::map<tsCellPosition, tsRevivalList> formulas_;  ///< By where they were before `late_changes_`,
    tsSheetChanges late_changes_;                       ///< which they have yet to follow.
    tsSheetChanges late_beyond_;                        ///< What these would have been.
};
