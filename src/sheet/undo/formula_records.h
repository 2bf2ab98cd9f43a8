// What undo keeps of formulas whose references a deletion or a move kills or narrows.
#pragma once

#include <functional>
#include <vector>

#include "model/formula/reference_adjustment.h"
#include "sheet/undo/undo.h"

/// The references of one formula before such a change. It is made after that change, so that its undo comes
/// first and leaves the references for the reverse change to restore.
class tsUndoInvalidateRefsInFormula final : public tsUndo {
public:
    /// `cell` is the formula's place after the change.
    tsUndoInvalidateRefsInFormula(tsTessera&, tsCellPosition cell, tsRevivalList revivals)
        : tsUndo(tsUndoAction::kDeadReferences), cell_(cell), revivals_(std::move(revivals)) {}

    void Follow(tsTessera& sheet, const tsSheetChange& change) override;
    void Undo(tsTessera& sheet) override;
    void Redo(tsTessera&) override {}
    tsReach GetReach() const override { return {}; }
    bool IsWorthAStep() const override { return false; }

private:
    tsCellPosition cell_;
    tsRevivalList revivals_;
};

/// The references that an undo record killed when it last ran. They may be in formulas that left no record.
class tsLostReferences {
public:
    tsLostReferences() = default;
    tsLostReferences(const tsLostReferences&) = delete;
    tsLostReferences& operator=(const tsLostReferences&) = delete;

    /// Calls `make` for the record's change. If that is the reverse of the last one, it restores what that
    /// one killed.
    void Run(tsTessera& sheet, const tsSheetChange& change, const std::function<void()>& make);
    /// Lines have come or gone since the record last ran.
    void Follow(tsTessera& sheet, const tsSheetChange& change);

    /// Keeps the references of the formula at `cell` with the record that runs, or else in the history.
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
