#pragma once

#include "area/sheet_area.h"
#include "commands/command_call.h"
#include "core/is_between.h"
#include "sheet/tessera.h"

/// Gives a command the sheet of its area. For as long as it lives, the area knows that a language command is
/// running: it asks the user nothing, calls no command call-back, and is not deleted.
class tsAreaLocker {
public:
    /// Clears the sheet's language error. Throws `kErrorNoSuchArea`.
    explicit tsAreaLocker(uint32_t reference);
    explicit tsAreaLocker(const tsCommandCall& call) : tsAreaLocker(call.Area()) {}
    tsAreaLocker(const tsAreaLocker&) = delete;
    tsAreaLocker& operator=(const tsAreaLocker&) = delete;

    [[nodiscard]] tsPlugIn& Area() const { return area_; }
    tsTessera& operator*() const { return sheet_; }
    tsTessera* operator->() const { return &sheet_; }

    /// Raises the error through the sheet unless the condition holds.
    void Require(bool condition, TSLanguageErrorKind error) const {
        if (!condition) sheet_.RaiseError(error);
    }

    // The checks answer their argument, or raise `kErrorColumnOutside` or `kErrorRowOutside` through the
    // sheet.

    int32_t CheckedLine(Axis axis, int32_t line) const;
    /// Checks `count` cells in a column or a row.
    tsCellPosition CheckedRun(tsCellPosition start, Axis along, int32_t count) const;
    /// Checks a cell that is read: `kEndOfSheet` passes as a column or a row, in which nothing is found.
    tsCellPosition CheckedCellOrEnd(tsCellPosition cell) const;
    /// Checks a cell that is written, and also raises `kErrorCellIsLinked`.
    tsCellPosition CheckedUnlinkedCell(tsCellPosition cell) const;

    /// Has the states of the area's menus and tool bars worked out again when they are next needed.
    void UpdateCommands() const { area_.UpdateCommands(); }
    /// Updates the commands and requests a redraw: how most commands that change the sheet end.
    void Refresh() const;

private:
    tsPlugIn& area_;
    tsTessera& sheet_;
    StTurn turn_;
};

/// Whether `count` columns or rows from `first` on all lie in the grid.
[[nodiscard]] inline bool AreLinesInGrid(const tsTessera& sheet, Axis axis, int32_t first, int32_t count) {
    return first >= 1 && int64_t{first} + count - 1 <= sheet.Lines(axis).GetCount();
}
