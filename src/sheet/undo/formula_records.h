// The undo record of what a change does to formulas.
#pragma once

#include "model/formula/reference_adjustment.h"
#include "sheet/undo/undo.h"

/// The references of a formula before a deletion or a move killed or narrowed some. It is made after that
/// change, so that its undo comes first and leaves the references for the reverse change to restore.
class tsUndoInvalidateRefsInFormula final : public tsUndo {
public:
    /// `cell` is the formula's place after the change.
    tsUndoInvalidateRefsInFormula(tsTessera&, tsCellPosition cell, tsRevivalList revivals)
        : tsUndo(tsUndoAction::kDeadReferences), cell_(cell), revivals_(std::move(revivals)) {}

    void Undo(tsTessera& sheet) override;
    void Redo(tsTessera&) override {}
    tsReach GetReach() const override { return {}; }

private:
    tsCellPosition cell_;
    tsRevivalList revivals_;
};
