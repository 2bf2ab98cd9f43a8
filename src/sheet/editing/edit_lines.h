// The edits of whole columns and rows, with the records that take them back.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "graphics/geometry/point.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "sheet/content/header.h"
#include "sheet/printing/print_settings.h"
#include "sheet/sheet_types.h"
#include "sheet/undo/undo.h"
#include "views/grid/grid_types.h"

/// Each of these two is one undo step. Without adjusting the selection, Undo brings it back.
void InsertLinesWithUndo(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust);
void DeleteLinesWithUndo(tsTessera& sheet, tsLineSpan lines);

[[nodiscard]] constexpr tsUndoAction ResizeActionOf(Axis axis) {
    return axis == Axis::kColumns ? tsUndoAction::kColumnWidth : tsUndoAction::kRowHeight;
}

/// The width of a column or the height of a row, which is about to change. Line 0 is the default size.
class tsUndoLineSize final : public tsUndo {
public:
    tsUndoLineSize(tsTessera& sheet, Axis axis, int32_t line, int32_t left);
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    Axis axis_;
    int32_t line_;
    int32_t former_;
    int32_t left_;
};

/// Sizes the lines of an undo group, and records only those that can change: millions may be selected.
class tsLineResizer {
public:
    tsLineResizer(tsTessera& sheet, Axis axis) : sheet_(sheet), axis_(axis) {}

    /// Leaves the layout to the caller. Line 0 is the default size.
    void Resize(int32_t line, int32_t size);

private:
    tsTessera& sheet_;
    Axis axis_;
    bool has_recorded_ = false;
};

/// The width of the row headers and the height of the column headers, at the present zoom.
void SetHeaderSizes(tsTessera& sheet, VExtent sizes);

class tsUndoHeaderSizes final : public tsUndo {
public:
    explicit tsUndoHeaderSizes(tsTessera& sheet);
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    VExtent sizes_;
    int32_t zoom_percent_;
};

/// Shows or hides the lines of a span as one step.
void ShowLines(tsTessera& sheet, const tsLineSpan& span, bool shown);

/// Lines that have just been shown or hidden.
class tsUndoShowHideLines final : public tsUndo {
public:
    tsUndoShowHideLines(tsTessera&, Axis axis, std::vector<int32_t> lines, bool shown)
        : tsUndo(shown ? tsUndoAction::kShow : tsUndoAction::kHide),
          axis_(axis),
          shown_(shown),
          lines_(std::move(lines)) {}
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    Axis axis_;
    bool shown_;
    std::vector<int32_t> lines_;
};

/// Forces a page to start with the line, or no longer, without a redraw. 0 or less stands for the current
/// cell's line.
void TogglePageBreak(tsTessera& sheet, Axis axis, int32_t line);

/// The page break before a line, which is about to be toggled.
class tsUndoPageBreak final : public tsUndo {
public:
    tsUndoPageBreak(tsTessera& sheet, Axis axis, int32_t line);
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    Axis axis_;
    int32_t line_;
    bool had_break_;
};

/// How many lines are frozen as titles. They come back as long as nobody has frozen others since.
class tsFormerTitles {
public:
    tsFormerTitles(const tsTessera& sheet, Axis axis);
    void NoteAfter(const tsTessera& sheet);
    /// Whether the sheet has as many as the change has left.
    [[nodiscard]] bool AreLeft(const tsTessera& sheet) const;
    void PutBack(tsTessera& sheet) const;

private:
    Axis axis_;
    int32_t former_;
    int32_t left_ = 0;
    uint32_t freezing_;
};

/// Lines that are about to be inserted. They go again as far as they hold nothing.
class tsUndoInsertLines final : public tsUndo {
public:
    tsUndoInsertLines(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust);
    void NoteAfter(tsTessera& sheet);
    bool MovesCells() const override { return true; }
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    tsLineSpan inserted_;
    AdjustSelection adjust_;
    std::vector<tsNumberedLines> lines_;
    tsFormerTitles titles_;
};

/// Lines that are about to go. They come back to their place, bare, and with them what had been chosen for
/// printing and exports, unless somebody has chosen anew.
class tsUndoDeleteLines final : public tsUndo {
public:
    tsUndoDeleteLines(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust);
    void NoteAfter(tsTessera& sheet) { titles_.NoteAfter(sheet); }
    bool MovesCells() const override { return true; }
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    Axis axis_;
    AdjustSelection adjust_;
    std::vector<tsNumberedLines> lines_;
    tsFormerTitles titles_;
    tsPrintSettings printing_;
    tsRangeList saved_selection_;
    std::optional<tsLineSpan> list_;  ///< The rows of the linked range.
    uint32_t links_revision_;
};

/// All that is theirs but their contents, which come back before it: the looks may lock the cells.
class tsUndoDeletedLooks final : public tsUndo {
public:
    tsUndoDeletedLooks(tsTessera& sheet, const tsLineSpan& lines);
    bool IsWorthAStep() const override { return false; }
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    struct Header {
        int32_t line;
        int32_t size;
        bool shown;
        tsHeaderSettings settings;
    };

    tsLineSpan deleted_;
    std::vector<Header> headers_;
    std::vector<tsCellName> names_;
    tsEdgeList borders_;  ///< These two are those of the whole sheet, which cost nothing to keep.
    tsRangeStyleList styles_;
    std::vector<tsStyleCell> own_styles_;
};
