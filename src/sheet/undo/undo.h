#pragma once

#include <memory>
#include <vector>

#include "sheet/undo/reach.h"

class tsTessera;

/// Names a step in the Undo and Redo menu items: an item of their string list.
enum class tsUndoAction : uint32_t {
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

/// One change to a sheet, described well enough to take it back and to make it again.
/// A record is made before its change, and takes what it needs from the sheet then.
class tsUndo {
public:
    explicit tsUndo(tsUndoAction action) : action_(action) {}
    tsUndo(const tsUndo&) = delete;
    tsUndo& operator=(const tsUndo&) = delete;
    virtual ~tsUndo() = default;

    [[nodiscard]] virtual tsUndoAction GetActionId() const { return action_; }
    /// What `Undo` and `Redo` may overwrite. The less it is, the more unrecorded changes the step outlives.
    [[nodiscard]] virtual tsReach GetReach() const { return tsReach::Everything(); }
    /// Adds the cells whose contents it may overwrite, those of each record by themselves.
    virtual void ListContents(std::vector<tsRange>& cells) const {
        cells.push_back(GetReach()[tsAspect::kContents]);
    }
    /// Whether it would change or take away a picture that has been locked since.
    [[nodiscard]] virtual bool MeetsLockedPicture() const { return false; }
    virtual void Undo(tsTessera& sheet) = 0;
    virtual void Redo(tsTessera& sheet) = 0;

private:
    tsUndoAction action_;
};

/// A record that keeps a part of the sheet's state, and both ways exchanges it with the present one.
class tsUndoSwap : public tsUndo {
public:
    using tsUndo::tsUndo;

    void Undo(tsTessera& sheet) final { Swap(sheet); }
    void Redo(tsTessera& sheet) final { Swap(sheet); }

private:
    virtual void Swap(tsTessera& sheet) = 0;
};

/// Records that are undone, from the last to the first, and redone as one step.
class tsUndoGroup final : public tsUndo {
public:
    using tsUndo::tsUndo;

    void Add(std::unique_ptr<tsUndo> record) { records_.push_back(std::move(record)); }
    [[nodiscard]] bool IsEmpty() const { return records_.empty(); }

    /// Without an action of its own, that of its first record.
    tsUndoAction GetActionId() const override;
    tsReach GetReach() const override;
    void ListContents(std::vector<tsRange>& cells) const override;
    bool MeetsLockedPicture() const override;
    void Undo(tsTessera& sheet) override;
    void Redo(tsTessera& sheet) override;

private:
    std::vector<std::unique_ptr<tsUndo>> records_;
};
