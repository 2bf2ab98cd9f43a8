// What undo keeps of formulas whose references a deletion or a move kills or narrows.
#pragma once

#include <functional>
#include <vector>

#include "model/formula/reference_adjustment.h"
#include "sheet/undo/undo.h"

/// The references that the change of an undo record has killed, first or when it last ran. They may be in
/// formulas that left no record.
class tsLostReferences {
public:
    tsLostReferences() = default;
    tsLostReferences(const tsLostReferences&) = delete;
    tsLostReferences& operator=(const tsLostReferences&) = delete;
    ~tsLostReferences() {
        if (awaiting_ == this) EndAwaiting();
    }

    /// Calls `make` for the record's change. If that is the reverse of the last one, it restores what that
    /// one killed.
    void Run(tsTessera& sheet, const tsSheetChange& change, const std::function<void()>& make);
    /// Cells have moved since without a record. `beyond` is what that would have been before the record's
    /// own change.
    void Follow(tsTessera& sheet, const tsSheetChange& change, const tsSheetChanges& beyond);
    /// For a record that is to bring lines back into ranges: others beside them are being deleted without
    /// one. Where the lines are the first or last ones of a range then, they still belong to it. Comes after
    /// `Follow`.
    void KeepRanges(tsTessera& sheet, const tsLineSpan& lines, const tsLineSpan& lines_after,
                    const tsDeletion& deletion, const tsSheetChanges& beyond);

    /// For a record that is to take back a deletion which leaves none itself: keeps what that is about to
    /// kill, until the next change.
    void AwaitDeletion() { awaiting_ = this; }
    static void EndAwaiting() { awaiting_ = nullptr; }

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
    static inline tsLostReferences* awaiting_ = nullptr;

    std::vector<Formula> formulas_;
};
