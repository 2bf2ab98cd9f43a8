#pragma once

#include <optional>

#include "core/may_run_host.h"
#include "sheet/content/written_cells.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

/// Before a command goes by the cells: stores what is being typed, and has a current cell again if that was
/// lost. False if a method that hears of it has opened another document or closed the sheet.
[[nodiscard]] MAY_RUN_HOST inline bool PrepareForCommand(tsTessera& sheet) {
    const tsOpenDocument document(sheet);
    sheet.StoreEntry();
    if (!document.IsStillOpen()) return false;
    ReplaceLostCurrentCell(sheet);
    return document.IsStillOpen();
}

/// One edit of a sheet, from the look at its cells to their last change. It begins with storing what is being
/// typed: methods that hear of that may move the cells that are meant, or open another document.
class StEdit : public StWrittenCells {
public:
    MAY_RUN_HOST explicit StEdit(tsTessera& sheet, tsReport report = tsReport::kYes,
                                 tsFitRows fit_rows = tsFitRows::kYes)
        : StWrittenCells(sheet, report, fit_rows), moves_(sheet) {
        static_cast<void>(PrepareForCommand(sheet));
    }

    /// False once a method has opened another document, or closed the sheet.
    [[nodiscard]] bool IsStillOpen() const { return moves_.IsStillOpen(); }
    /// Where the cells or lines are by now that were at `meant` as the edit began.
    template <typename Place>
    [[nodiscard]] auto Follow(const Place& meant) const {
        return moves_.Follow(meant);
    }
    /// Opens the step of Undo to which all that follows in the scope belongs: call this before the first
    /// change. False if the document has gone, or something stands in the way: see `MayEdit`.
    [[nodiscard]] MAY_RUN_HOST bool Begin(tsObstacle obstacle, tsUndoAction action = tsUndoAction::kNone) {
        if (!IsStillOpen() || !MayEdit(GetSheet(), obstacle)) return false;
        step_.emplace(GetSheet().UndoMgr(), action);
        return true;
    }

private:
    const StCellMoves moves_;
    std::optional<StUndoGroup> step_;
};
