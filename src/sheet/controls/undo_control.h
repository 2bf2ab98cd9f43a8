#pragma once

#include "sheet/controls/control_binding.h"
#include "sheet/undo/undo.h"

/// What somebody has chosen or typed in a cell control. Like a `tsUndoHostValue`, it is taken back and made
/// again only while the host still holds what the step left in the variable.
class tsUndoControl final : public tsUndo {
public:
    tsUndoControl(tsCellPosition cell, tsControlBinding::HostState before, tsControlBinding::HostState after);

    [[nodiscard]] bool ChangesAnything() const;

    void Follow(tsTessera&, const tsSheetChange& change) override {
        cell_ = PositionAfter(cell_, change).value_or(kNoCell);
    }
    bool AwaitsHost() const override { return awaits_host_; }
    void Undo(tsTessera& sheet) override { MoveTo(sheet, kBefore); }
    void Redo(tsTessera& sheet) override { MoveTo(sheet, kAfter); }
    tsReach GetReach() const override { return tsReach(tsAspect::kContents, tsRange::OfCell(cell_)); }

private:
    enum Side { kBefore, kAfter };

    void MoveTo(tsTessera& sheet, Side side);
    /// False if the host holds something else, or refuses.
    [[nodiscard]] bool PutBack(tsTessera& sheet, Side side);

    tsCellPosition cell_;
    tsControlBinding::HostState states_[2];  ///< By `Side`.
    Side held_ = kAfter;                     ///< What the step last left in the host.
    bool awaits_host_ = false;
};
