// The undo records of what cells hold and how they look.
#pragma once

#include "model/borders/edge_list.h"
#include "model/cells/cell_data.h"
#include "model/cells/cell_names.h"
#include "model/styles/document_styles.h"
#include "sheet/content/sheet_types.h"
#include "sheet/undo/undo.h"
#include "views/commands/command_id.h"

/// Whether Undo and Redo make a cell current and scroll to it. Of the many cells of one step only the first
/// and the last need that, on which Undo and Redo end.
enum class tsMakeCurrent : bool { kNo, kYes };

/// Leads the person to a cell that a running step is about to write. False when the host, which hears of it,
/// has opened another document.
[[nodiscard]] bool MakeCurrent(tsTessera& sheet, tsCellPosition cell);

/// False for a cell that carries only a style, of which a `tsUndoCellValue` keeps nothing.
[[nodiscard]] bool IsWorthRecording(const tsTessera& sheet, const tsCellData& cell);

/// Puts content into a cell, for an edit that fills many of them, and records that. It leaves out what an
/// Undo has just brought back: see `StPutBackCells`.
void StoreInSheet(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<tsCellData> content,
                  tsMakeCurrent make_current);

/// The content of one position, kept as the cell itself. The style is not part of it.
class tsUndoCellValue final : public tsUndoSwap {
public:
    /// `report` tells whether the host hears of the cell whenever the record has run.
    tsUndoCellValue(tsTessera& sheet, tsCellPosition cell, tsMakeCurrent make_current,
                    tsReport report = tsReport::kYes);
    /// For a step from before the cell has moved.
    void SetPlace(tsCellPosition cell) { cell_ = cell; }
    tsReach GetReach() const override { return tsReach(tsAspect::kContents, tsRange::OfCell(cell_)); }
    /// The row may grow with the content. A current cell is scrolled into view.
    std::optional<Axis> GetSizedAxis() const override {
        return make_current_ == tsMakeCurrent::kYes ? std::nullopt : std::optional(Axis::kRows);
    }
    void Follow(tsTessera& sheet, const tsSheetChange& change) override;
    const tsCellFormula* GetFormula() const override;
    tsCellPosition* GetPlainCell() override;
    bool Spares(const tsChangedPlaces& changes) override { return seeks_cell_ || tsUndo::Spares(changes); }
    bool OutlastCell() override;
    bool SeeksCell() const override { return seeks_cell_; }
    bool AwaitsHost() const override { return seeks_cell_; }

private:
    void Swap(tsTessera& sheet) override;

    tsCellPosition cell_;  ///< Near which it seeks one, if it does.
    tsMakeCurrent make_current_;
    tsReport report_;
    std::unique_ptr<tsCellData> content_;
    bool seeks_cell_ = false;
};

class tsUndoSelection final : public tsUndoSwap {
public:
    tsUndoSelection(tsTessera& sheet, tsUndoAction action);
    tsReach GetReach() const override { return {}; }
    bool IsWorthAStep() const override { return false; }
    void Follow(tsTessera& sheet, const tsSheetChange& change) override;

private:
    void Swap(tsTessera& sheet) override;

    VCellRangeList ranges_;
    tsCellPosition current_;
};

/// The names of the cells in some ranges. Those of others stay where they are.
class tsUndoCellName final : public tsUndoSwap {
public:
    tsUndoCellName(tsTessera& sheet, VCellRangeList ranges);
    tsUndoCellName(tsTessera& sheet, tsCellPosition cell)
        : tsUndoCellName(sheet, VCellRangeList{tsRange::OfCell(cell)}) {}
    tsReach GetReach() const override;
    void Follow(tsTessera& sheet, const tsSheetChange& change) override;

private:
    void Swap(tsTessera& sheet) override;

    VCellRangeList ranges_;
    std::vector<tsCellName> names_;
};

/// The lines around and between the cells of some ranges.
class tsUndoBorder final : public tsUndoSwap {
public:
    tsUndoBorder(tsTessera& sheet, VCellRangeList ranges);
    tsReach GetReach() const override;
    bool Spares(const tsChangedPlaces& changes) override;
    void Follow(tsTessera& sheet, const tsSheetChange& change) override;

private:
    void Swap(tsTessera& sheet) override;

    VCellRangeList ranges_;
    tsEdgeList edges_;  ///< Those of the whole sheet, which cost nothing to keep.
};

/// The range styles, and the cells' own styles, in the selection or in some ranges.
class tsUndoStyle final : public tsUndoSwap {
public:
    explicit tsUndoStyle(tsTessera& sheet);
    tsUndoStyle(tsTessera& sheet, VCellRangeList ranges);
    /// For a command that gives the selection this style, and so may lock or open it.
    tsUndoStyle(tsTessera& sheet, CommandID command, const tsCellStyle& given);
    tsReach GetReach() const override;
    bool Spares(const tsChangedPlaces& changes) override;
    /// Keeps only the styles in the ranges. Those around them stay as they are by then, though nobody tells
    /// of their changes.
    void ForgetOthers();
    /// These cells keep the styles that they have by then.
    void LeaveOut(const tsRange& cells);
    bool IsForbidden(const tsTessera& sheet, tsWay way) const override;
    bool ChangesLocks(const tsTessera& sheet) const override;
    void Follow(tsTessera& sheet, const tsSheetChange& change) override;

private:
    void Swap(tsTessera& sheet) override;
    [[nodiscard]] bool MayOpen(const tsTessera& sheet, CommandID opener) const;
    /// Whether some cells would be locked, or hidden, that are not so now, or the other way round.
    [[nodiscard]] bool WouldChange(const tsTessera& sheet, tsFlag tsCellStyle::*lock) const;

    CommandID command_ = command_id::kNone;
    tsFlag locked_ = tsFlag::kNotSet;  ///< As the command has set it.
    tsFlag hidden_ = tsFlag::kNotSet;
    bool guards_locks_;   ///< Whether whoever made the change could also have opened the cells.
    bool guards_hidden_;  ///< The same for hidden contents.
    VCellRangeList ranges_;
    tsRangeStyleList range_styles_;  ///< Those of the whole sheet, which cost nothing to keep.
    bool others_changed_ = false;    ///< Outside the ranges, without a record.
    std::vector<tsStyleCell> cell_styles_;
};

class tsUndoFontName final : public tsUndoSwap {
public:
    explicit tsUndoFontName(tsTessera& sheet);
    tsReach GetReach() const override { return tsReach(tsAspect::kFontNames); }

private:
    void Swap(tsTessera& sheet) override;

    tsFontNameList fonts_;
};

class tsUndoCustomFormat final : public tsUndoSwap {
public:
    explicit tsUndoCustomFormat(tsTessera& sheet);
    tsReach GetReach() const override { return tsReach(tsAspect::kStyleLists); }

private:
    void Swap(tsTessera& sheet) override;

    tsCustomFormatList formats_;
};

/// The three default styles and the four lists that styles refer to.
class tsUndoStyleSheet final : public tsUndoSwap {
public:
    explicit tsUndoStyleSheet(tsTessera& sheet);
    tsReach GetReach() const override;
    bool IsForbidden(const tsTessera& sheet, tsWay way) const override;

private:
    void Swap(tsTessera& sheet) override;

    std::map<uint16_t, tsCellStyle> default_styles_;
    tsCustomFormatList formats_;
    tsFontNameList fonts_;
    tsInputFilterList filters_;
    tsStyleSheetList style_sheets_;
};
