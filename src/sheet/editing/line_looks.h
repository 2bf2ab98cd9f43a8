// The edits of how columns and rows look, with what takes them back: their sizes, which of them
// show, and where pages begin.
#pragma once

#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "core/may_run_host.h"
#include "graphics/geometry/point.h"
#include "sheet/undo/undo.h"
#include "views/grid/grid_types.h"

[[nodiscard]] constexpr tsUndoAction ResizeActionOf(Axis axis) {
    return axis == Axis::kColumns ? tsUndoAction::kColumnWidth : tsUndoAction::kRowHeight;
}

/// The width of a column or the height of a row, which is about to change. Line 0 is the default size.
class tsUndoLineSize final : public tsUndo {
public:
    tsUndoLineSize(tsTessera& sheet, Axis axis, int32_t line, int32_t left);
    MAY_RUN_HOST std::optional<tsMessage> Run(tsTessera& sheet) override;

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

    /// Gives a line a size, or line 0 the default size. Leaves the layout to the caller.
    MAY_RUN_HOST void Resize(int32_t line, int32_t size);

private:
    tsTessera& sheet_;
    Axis axis_;
    bool has_recorded_ = false;
};

/// Gives rows the height that their contents need, in an undo group. Those without any stay hidden.
MAY_RUN_HOST void FitRows(tsTessera& sheet, const std::set<int32_t>& rows);

/// The width of the row headers and the height of the column headers, at the present zoom.
MAY_RUN_HOST void SetHeaderSizes(tsTessera& sheet, VExtent sizes);

/// Shows or hides the lines of all spans, which are of one axis, as one step.
MAY_RUN_HOST void ShowLines(tsTessera& sheet, const std::vector<tsLineSpan>& spans, bool shown);

/// Lines that have just been shown or hidden.
class tsUndoShowHideLines final : public tsUndo {
public:
    tsUndoShowHideLines(tsTessera&, Axis axis, std::vector<int32_t> lines, bool shown)
        : tsUndo(shown ? tsUndoAction::kShow : tsUndoAction::kHide),
          axis_(axis),
          shown_(shown),
          lines_(std::move(lines)) {}
    MAY_RUN_HOST std::optional<tsMessage> Run(tsTessera& sheet) override;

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
