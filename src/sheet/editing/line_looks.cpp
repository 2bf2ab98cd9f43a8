/*
 * Changes the size, visibility and page breaks of columns and rows, and pairs these changes with
 * undo records. A record's Run first takes its line through the sheet changes made since, where
 * LineAfter gives 0 for a line that is gone, and then restores the former state. In doing so it
 * adds a record of the opposite change, so the same classes serve both undo and redo. Records of
 * sizes and page breaks read the present state in their constructors and so must be added before
 * the sheet is changed.
 */
#include "sheet/editing/line_looks.h"

#include <algorithm>

#include "sheet/area_command.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/header.h"
#include "sheet/content/resize_lines.h"
#include "sheet/gate/user_actions.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// The size as it was set: also while the line is hidden, and `kDefaultSize` when it follows the default.
int32_t OwnSize(const tsTessera& sheet, Axis axis, int32_t line) {
    if (line == 0) return sheet.Lines(axis).GetSize(0, Zoom::kUnzoomed);
    const VCellLine* stored = sheet.Lines(axis).GetStoredLine(line);
    return stored ? stored->GetSize() : kDefaultSize;
}

bool IsHidden(const tsTessera& sheet, Axis axis, int32_t line) {
    const VCellLine* stored = sheet.Lines(axis).GetStoredLine(line);
    return stored && !stored->IsShown();
}

}  // namespace

// `left` is cut to the largest size, so that Run does not wait for a size beyond the limit.
tsUndoLineSize::tsUndoLineSize(tsTessera& sheet, Axis axis, int32_t line, int32_t left)
    : tsUndo(ResizeActionOf(axis)),
      axis_(axis),
      line_(line),
      former_(OwnSize(sheet, axis, line)),
      left_(std::min(left, kLargestLineSize)) {}

std::optional<tsMessage> tsUndoLineSize::Run(tsTessera& sheet) {
    const int32_t line = LineAfter(axis_, line_, sheet.UndoMgr().ChangesSince(*this));
    if (line == 0 && line_ != 0) return {};
    // Rows may have grown with their contents since.
    const bool grows = axis_ == Axis::kRows && sheet.LineOptions(axis_).auto_fit;
    // If the size is no longer the one that this step left, something later has set it, and it
    // stays.
    if (!grows && OwnSize(sheet, axis_, line) != left_) return {};
    // Must come before ResizeLine, as the new record reads the present size. After a change from
    // 80 to 120, Run records 120 as the former size and 80 as the one left, then sets 80.
    sheet.UndoMgr().Add<tsUndoLineSize>(axis_, line, former_);
    sheet.ResizeLine(axis_, line, former_);
    sheet.MarkChanged();
    return {};
}

void tsLineResizer::Resize(int32_t line, int32_t size) {
    const VGridLines& lines = sheet_.Lines(axis_);
    // Measuring a line may run a method of the host, which may have made the grid smaller.
    if (line > lines.GetCount()) return;
    const bool is_default = size == kDefaultSize || size == lines.GetSize(0, Zoom::kUnzoomed);
    // The first is recorded in any case, so that there is a step to undo.
    if (std::exchange(has_recorded_, true) && is_default && line > 0 && !lines.GetStoredLine(line)) return;
    sheet_.UndoMgr().Add<tsUndoLineSize>(axis_, line, size);
    sheet_.ResizeLine(axis_, line, size, tsFrozenLayout::kLeave);
}

void FitRows(tsTessera& sheet, const std::set<int32_t>& rows) {
    if (rows.empty()) return;
    const StResizeLines batch(sheet, Axis::kRows);
    // One resizer serves all the rows, because it remembers whether a step has been recorded yet.
    tsLineResizer resizer(sheet, Axis::kRows);
    for (const int32_t row : rows) {
        if (!sheet.HasNoHeight(row)) resizer.Resize(row, sheet.GetDefaultRowHeight(row, 1, kEndOfSheet));
    }
}

void SetHeaderSizes(tsTessera& sheet, VExtent sizes) {
    sheet.SetBandSize(PanePart::kRowHeader, sizes.width);
    sheet.SetBandSize(PanePart::kColumnHeader, sizes.height);
    for (const Axis axis : kBothAxes) sheet.UpdateFrozenArea(axis);
    sheet.LayoutPanes();
}

MAY_RUN_HOST void ShowLines(tsTessera& sheet, Axis axis, std::vector<int32_t> lines, bool shown) {
    // Keeps only lines in the grid whose state will change, so that undoing a hide does not show
    // lines that were hidden before it.
    std::erase_if(lines, [&](int32_t line) {
        return line < 1 || line > sheet.Lines(axis).GetCount() || IsHidden(sheet, axis, line) != shown;
    });
    if (lines.empty()) return;
    sheet.UndoMgr().Add<tsUndoShowHideLines>(axis, lines, shown);
    {
        const StResizeLines batch(sheet, axis);
        for (const int32_t line : lines) sheet.ShowLine(axis, line, shown, tsFrozenLayout::kLeave);
    }
    if (!shown) LeaveHiddenLine(sheet, axis);
    sheet.MarkChanged();
}

void ShowLines(tsTessera& sheet, const std::vector<tsLineSpan>& spans, bool shown) {
    if (spans.empty()) return;
    const Axis axis = spans.front().axis;
    std::vector<int32_t> lines;
    for (const tsLineSpan& span : spans) {
        if (shown) {
            // A line without a stored entry counts as shown, so only stored ones can need showing.
            // Hiding has to name every line.
            for (const auto [line, stored] :
                 sheet.Lines(axis).GetStoredLines().Between(span.first, span.Last()))
                lines.push_back(line);
        } else {
            for (int32_t line = span.first; line <= span.Last(); ++line) lines.push_back(line);
        }
    }
    // The spans may overlap.
    std::ranges::sort(lines);
    lines.erase(std::ranges::unique(lines).begin(), lines.end());
    ShowLines(sheet, axis, std::move(lines), shown);
}

std::optional<tsMessage> tsUndoShowHideLines::Run(tsTessera& sheet) {
    // What a person has hidden they may always bring back.
    const bool takes_command = IsPrograms() ? !shown_ : shown_;
    const CommandID opener = axis_ == Axis::kColumns ? area_command::kShowColumns : area_command::kShowRows;
    if (takes_command && sheet.Turn().DoLocksHold() && !sheet.IsAreaCommandAllowed(opener))
        return tsMessage::kCellsAreLocked;
    // Comes after the lock check, so that a refusal leaves `lines_` as it was. Lines that are gone
    // become 0, which ShowLines drops.
    for (int32_t& line : lines_) line = LineAfter(axis_, line, sheet.UndoMgr().ChangesSince(*this));
    ShowLines(sheet, axis_, std::move(lines_), !shown_);
    return {};
}

void TogglePageBreak(tsTessera& sheet, Axis axis, int32_t line) {
    if (sheet.Options().selection_mode == SelectionKind::kNothing) return;
    if (line <= 0) line = sheet.GetCurrentCell()[axis];
    if (line < 1 || line > sheet.Lines(axis).GetCount()) return;
    sheet.UndoMgr().Add<tsUndoPageBreak>(axis, line);
    tsHeaderSettings header = sheet.GetHeaderSettings(axis, line);
    header.page_break = !header.page_break;
    sheet.SetHeaderSettings(axis, line, std::move(header));
}

tsUndoPageBreak::tsUndoPageBreak(tsTessera& sheet, Axis axis, int32_t line)
    : tsUndo(axis == Axis::kColumns ? tsUndoAction::kColumnPageBreak : tsUndoAction::kRowPageBreak),
      axis_(axis),
      line_(line),
      had_break_(sheet.GetHeaderSettings(axis, line).page_break) {}

std::optional<tsMessage> tsUndoPageBreak::Run(tsTessera& sheet) {
    const int32_t line = LineAfter(axis_, line_, sheet.UndoMgr().ChangesSince(*this));
    // A line that is gone must stop here, since TogglePageBreak would take 0 for the current
    // cell's line.
    if (line == 0 || sheet.GetHeaderSettings(axis_, line).page_break == had_break_) return {};
    TogglePageBreak(sheet, axis_, line);
    sheet.MarkChanged();
    return {};
}
