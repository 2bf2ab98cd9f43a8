#pragma once

#include <cstdint>
#include <optional>

#include "core/ref_countable.h"
#include "host/plugin_strings.h"
#include "sheet/undo/line_book.h"

class tsTessera;
class tsUndoMgr;

/// Names a step in the Undo and Redo menu items: an item of their string list.
enum class tsUndoAction : uint8_t {
    kNone = 0,
    kDelete,
    kInsert,
    kMove,
    kCellValue,
    kStyle,
    kStyleSheets,
    kBorders,
    kColumnWidth,
    kRowHeight,
    kSelection,
    kCellName,
    kHide,
    kShow,
    kColumnPageBreak,
    kRowPageBreak,
    kFill,
    kMovedCells,
    kDeadReferences,
    kPrintArea,
};

/// One change to a sheet, or several of one kind, and what takes it back.
class tsUndo {
public:
    explicit tsUndo(tsUndoAction action) : action_(action) {}
    tsUndo(const tsUndo&) = delete;
    tsUndo& operator=(const tsUndo&) = delete;
    virtual ~tsUndo() = default;

    [[nodiscard]] tsUndoAction GetActionId() const { return action_; }
    /// Takes the change back by making another one, which is recorded like any other: so it can come again.
    /// Where the sheet does not hold what the change has left, it keeps what it has. What cannot be taken
    /// back now waits in it, and the answer tells why. Without an answer it is done with.
    [[nodiscard]] virtual std::optional<tsMessage> Run(tsTessera& sheet) = 0;

    /// The highest content number among the contents entered by a person that the change has replaced; 0 for
    /// none. If there is one, a program's step is for persons too.
    [[nodiscard]] virtual uint32_t GetNewestReplacedWork() const { return 0; }
    /// The cells whose contents or names `Run` puts back, or gives their former places, as the lines were
    /// then.
    [[nodiscard]] virtual VCellRangeList GetCells() const { return {}; }
    /// How many cells `Run` may change.
    [[nodiscard]] virtual size_t GetSize() const { return 1; }
    /// Whether the change has moved cells. Earlier changes of its step then go by the places from before
    /// that.
    [[nodiscard]] virtual bool MovesCells() const { return false; }
    /// Whether somebody would choose to undo just this. False for a change that only goes with the others of
    /// its step.
    [[nodiscard]] virtual bool IsWorthAStep() const { return true; }
    /// Joins the next change to this one if the two are one change that is made bit by bit: this one then
    /// takes back both. False if they are not. Each is the only change of its step.
    virtual bool TakeOver(tsUndo& /*next*/) { return false; }

    /// Whether the host's program has made the change, and not a person.
    [[nodiscard]] bool IsPrograms() const { return is_programs_; }
    /// The lines that the sheet had at the time of the change.
    [[nodiscard]] const VRef<tsLineBook>& GetBook() const { return book_; }

private:
    friend class tsUndoMgr;

    VRef<tsLineBook> book_;
    tsUndoAction action_;
    bool is_programs_ = false;
};
