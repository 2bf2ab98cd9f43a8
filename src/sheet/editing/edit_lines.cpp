#include "sheet/editing/edit_lines.h"

#include <algorithm>

#include "sheet/area_command.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/resize_lines.h"
#include "sheet/editing/content_records.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/grid_size.h"
#include "sheet/editing/look_records.h"
#include "sheet/gate/user_actions.h"
#include "sheet/links/sheet_links.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// The size as it was set: also while the line is hidden, and `kDefaultSize` when it follows the default.
int32_t OwnSize(const tsTessera& sheet, Axis axis, int32_t line) {
    if (line == 0) return sheet.Lines(axis).GetSize(0, Zoom::kUnzoomed);
    const VCellLine* record = sheet.Lines(axis).GetRecord(line);
    return record ? record->GetSize() : kDefaultSize;
}

bool IsHidden(const tsTessera& sheet, Axis axis, int32_t line) {
    const VCellLine* record = sheet.Lines(axis).GetRecord(line);
    return record && !record->IsShown();
}

VExtent HeaderSizesOf(const tsTessera& sheet) {
    return {sheet.GetBandSize(PanePart::kRowHeader, Zoom::kUnzoomed),
            sheet.GetBandSize(PanePart::kColumnHeader, Zoom::kUnzoomed)};
}

/// Where a line is now; 0 for one that has gone.
int32_t FindLine(const tsTessera& sheet, const tsUndo& record, Axis axis, int32_t line) {
    for (const tsSheetChange& change : sheet.UndoMgr().ChangesSince(record)) {
        if (line == 0) return 0;
        line = LineAfter(axis, line, change);
    }
    return line;
}

tsRange CellsOf(const tsLineSpan& lines) {
    return tsRange::OfLines(lines.axis, lines.first, lines.Last());
}

/// Those of the lines in which nothing is stored, from the last to the first.
std::vector<tsLineSpan> FindBlankLines(const tsTessera& sheet, const tsLineSpan& lines) {
    std::vector<int32_t> filled;
    for (const auto [position, cell] : sheet.CellsIn(CellsOf(lines))) {
        if (cell->IsFilled(sheet)) filled.push_back(position[lines.axis]);
    }
    for (const tsCellName& name : sheet.CellNames().GetNamesIn({CellsOf(lines)}))
        filled.push_back(name.cell[lines.axis]);
    if (const auto& list = sheet.Links().GetRange(); list && lines.axis == Axis::kColumns) {
        for (const auto& link : list->GetColumns()) {
            const int32_t column = link->GetColumn();
            if (lines.first <= column && column <= lines.Last()) filled.push_back(column);
        }
    }
    filled.push_back(lines.first - 1);
    std::ranges::sort(filled, std::greater());
    std::vector<tsLineSpan> blank;
    int32_t end = lines.Last() + 1;
    for (const int32_t line : filled) {
        if (line + 1 < end) blank.push_back({lines.axis, line + 1, end - line - 1});
        end = line;
    }
    return blank;
}

}  // namespace

void InsertLinesWithUndo(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust) {
    StEdit edit(sheet);
    lines.first = edit.Follow(tsLineSpan{lines.axis, lines.first, 1}).first;
    if (!edit.Begin(tsEditGate(sheet).WhyNotInsert(lines))) return;
    if (adjust == AdjustSelection::kNo) sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kInsert);
    const StRecorded<tsUndoInsertLines> recorded(sheet.UndoMgr(), lines, adjust);
    sheet.InsertLines(lines.axis, lines.first, lines.count, adjust);
    sheet.MarkChanged();
}

void DeleteLinesWithUndo(tsTessera& sheet, tsLineSpan lines) {
    StEdit edit(sheet);
    lines = edit.Follow(lines);
    if (!edit.Begin(tsEditGate(sheet).WhyNotDelete(lines), tsUndoAction::kDelete)) return;
    sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kSelection);
    sheet.DeleteLines(lines.axis, lines.first, lines.count, AdjustSelection::kYes);
    sheet.MarkChanged();
}

tsUndoLineSize::tsUndoLineSize(tsTessera& sheet, Axis axis, int32_t line, int32_t left)
    : tsUndo(ResizeActionOf(axis)),
      axis_(axis),
      line_(line),
      former_(OwnSize(sheet, axis, line)),
      left_(std::min(left, kLargestLineSize)) {}

std::optional<tsMessage> tsUndoLineSize::Run(tsTessera& sheet) {
    const int32_t line = FindLine(sheet, *this, axis_, line_);
    if (line == 0 && line_ != 0) return {};
    // Rows may have grown with their contents since.
    const bool grows = axis_ == Axis::kRows && sheet.LineOptions(axis_).auto_fit;
    if (!grows && OwnSize(sheet, axis_, line) != left_) return {};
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
    if (std::exchange(has_recorded_, true) && is_default && line > 0 && !lines.GetRecord(line)) return;
    sheet_.UndoMgr().Add<tsUndoLineSize>(axis_, line, size);
    sheet_.ResizeLine(axis_, line, size, tsFrozenLayout::kLeave);
}

void SetHeaderSizes(tsTessera& sheet, VExtent sizes) {
    sheet.SetBandSize(PanePart::kRowHeader, sizes.width);
    sheet.SetBandSize(PanePart::kColumnHeader, sizes.height);
    for (const Axis axis : kBothAxes) sheet.UpdateFrozenArea(axis);
    sheet.LayoutPanes();
}

tsUndoHeaderSizes::tsUndoHeaderSizes(tsTessera& sheet)
    : tsUndo(tsUndoAction::kNone), sizes_(HeaderSizesOf(sheet)), zoom_percent_(sheet.GetZoomPercent()) {}

std::optional<tsMessage> tsUndoHeaderSizes::Run(tsTessera& sheet) {
    sheet.UndoMgr().Add<tsUndoHeaderSizes>();
    const int32_t zoom = sheet.GetZoomPercent();
    SetHeaderSizes(sheet, {sizes_.width * zoom / zoom_percent_, sizes_.height * zoom / zoom_percent_});
    sheet.MarkChanged();
    return {};
}

void ShowLines(tsTessera& sheet, Axis axis, std::vector<int32_t> lines, bool shown) {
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

void ShowLines(tsTessera& sheet, const tsLineSpan& span, bool shown) {
    std::vector<int32_t> lines;
    if (shown) {
        for (const auto [line, record] : sheet.Lines(span.axis).GetRecords().Between(span.first, span.Last()))
            lines.push_back(line);
    } else {
        for (int32_t line = span.first; line <= span.Last(); ++line) lines.push_back(line);
    }
    ShowLines(sheet, span.axis, std::move(lines), shown);
}

std::optional<tsMessage> tsUndoShowHideLines::Run(tsTessera& sheet) {
    // What a person has hidden they may always bring back.
    const bool takes_command = IsPrograms() ? !shown_ : shown_;
    const CommandID opener = axis_ == Axis::kColumns ? area_command::kShowColumns : area_command::kShowRows;
    if (takes_command && !sheet.IsCommandRunning() && !sheet.IsAreaCommandAllowed(opener))
        return tsMessage::kCellsAreLocked;
    for (int32_t& line : lines_) line = FindLine(sheet, *this, axis_, line);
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
    const int32_t line = FindLine(sheet, *this, axis_, line_);
    if (line == 0 || sheet.GetHeaderSettings(axis_, line).page_break == had_break_) return {};
    sheet.UndoMgr().Add<tsUndoPageBreak>(axis_, line);
    tsHeaderSettings header = sheet.GetHeaderSettings(axis_, line);
    header.page_break = had_break_;
    sheet.SetHeaderSettings(axis_, line, std::move(header));
    sheet.MarkChanged();
    return {};
}

tsFormerTitles::tsFormerTitles(const tsTessera& sheet, Axis axis)
    : axis_(axis),
      former_(sheet.Settings().frozen[axis].count),
      freezing_(sheet.Settings().frozen[axis].freezing) {}

void tsFormerTitles::NoteAfter(const tsTessera& sheet) {
    left_ = sheet.Settings().frozen[axis_].count;
}

bool tsFormerTitles::AreLeft(const tsTessera& sheet) const {
    const tsFrozenLines& frozen = sheet.Settings().frozen[axis_];
    return frozen.count == left_ && frozen.freezing == freezing_;
}

void tsFormerTitles::PutBack(tsTessera& sheet) const {
    // The last title may have taken the split with it.
    if (!sheet.IsFrozen() || sheet.GetPaneCount(axis_) < 2) return;
    sheet.Settings().frozen[axis_].count = former_;
    sheet.UpdateFrozenArea(axis_);
}

tsUndoInsertLines::tsUndoInsertLines(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust)
    : tsUndo(tsUndoAction::kInsert), inserted_(lines), adjust_(adjust), titles_(sheet, lines.axis) {}

void tsUndoInsertLines::NoteAfter(tsTessera& sheet) {
    lines_ = sheet.UndoMgr().GetLines().GetNumbers(inserted_);
    titles_.NoteAfter(sheet);
}

std::optional<tsMessage> tsUndoInsertLines::Run(tsTessera& sheet) {
    const bool had_titles = titles_.AreLeft(sheet);
    std::vector<tsLineSpan> present = sheet.UndoMgr().GetLines().Find(inserted_.axis, lines_);
    std::ranges::reverse(present);
    bool has_blank = false;
    for (const tsLineSpan& lines : present) {
        for (const tsLineSpan& blank : FindBlankLines(sheet, lines)) {
            sheet.DeleteLines(blank.axis, blank.first, blank.count, adjust_);
            has_blank = true;
        }
    }
    if (!has_blank) return {};
    if (had_titles) titles_.PutBack(sheet);
    sheet.MarkChanged();
    return {};
}

tsUndoDeleteLines::tsUndoDeleteLines(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust)
    : tsUndo(tsUndoAction::kNone),
      axis_(lines.axis),
      adjust_(adjust),
      lines_(sheet.UndoMgr().GetLines().GetNumbers(lines)),
      titles_(sheet, lines.axis),
      printing_(sheet.Printing().Settings()),
      saved_selection_(sheet.SavedSelection()),
      list_(sheet.Links().GetRows()),
      links_revision_(sheet.Links().GetRevision()) {}

std::optional<tsMessage> tsUndoDeleteLines::Run(tsTessera& sheet) {
    tsUndoMgr& undo = sheet.UndoMgr();
    const bool had_titles = titles_.AreLeft(sheet);
    tsPrintSettings& printing = sheet.Printing().Settings();
    tsPrintSettings left = printing_;
    tsRangeList selection_left = saved_selection_;
    FollowLines(left, undo.ChangesSince(*this));
    FollowLines(selection_left, undo.ChangesSince(*this));
    // Somebody may have chosen only one of them anew.
    const bool had_print_area = printing.print_area == left.print_area;
    const bool had_page_titles = printing.titles[axis_] == left.titles[axis_];
    const bool had_selection = sheet.SavedSelection() == selection_left;
    undo.BringBack(axis_, lines_, [&](const tsLineSpan& lines) {
        if (lines.first > sheet.Lines(axis_).GetCount() + 1) sheet.SetLineCount(axis_, lines.first - 1);
        const StRecorded<tsUndoInsertLines> recorded(undo, lines, adjust_);
        sheet.InsertLines(axis_, lines.first, lines.count, adjust_);
    });
    if (had_titles) titles_.PutBack(sheet);
    FollowLines(printing_, undo.ChangesSince(*this));
    FollowLines(saved_selection_, undo.ChangesSince(*this));
    if (had_print_area) printing.print_area = printing_.print_area;
    if (had_page_titles) printing.titles[axis_] = printing_.titles[axis_];
    if (had_selection) sheet.SavedSelection() = saved_selection_;
    // Rows that were the linked range's own have pushed it too far.
    for (const tsSheetChange& change : undo.ChangesSince(*this)) {
        if (list_) list_ = SpanAfter(*list_, change);
    }
    if (list_ && sheet.Links().GetRevision() == links_revision_) sheet.Links().PutBackRows(*list_);
    sheet.MarkChanged();
    return {};
}

tsUndoDeletedLooks::tsUndoDeletedLooks(tsTessera& sheet, const tsLineSpan& lines)
    : tsUndo(tsUndoAction::kNone),
      deleted_(lines),
      names_(sheet.CellNames().GetNamesIn({CellsOf(lines)})),
      borders_(sheet.Edges()),
      styles_(sheet.Styles().range_styles),
      own_styles_(sheet.SaveCellStyles(CellsOf(lines))) {
    for (const auto [line, record] : sheet.Lines(lines.axis).GetRecords().Between(lines.first, lines.Last()))
        headers_.push_back(
            {line, record->GetSize(), record->IsShown(), sheet.GetHeaderSettings(lines.axis, line)});
}

std::optional<tsMessage> tsUndoDeletedLooks::Run(tsTessera& sheet) {
    const tsSheetChanges& changes = sheet.UndoMgr().ChangesSince(*this);
    const VCellRangeList cells = RangesAfter(VCellRangeList{CellsOf(deleted_)}, changes);
    FollowLines(borders_, changes);
    FollowLines(styles_, changes);
    if (cells.empty()) return {};
    const auto place_of = [&](tsCellPosition cell) { return PositionAfter(cell, changes).value_or(kNoCell); };
    // Redo takes the names and locks off again before it empties the cells.
    const StRecordedLooks looks(sheet.UndoMgr(), cells);
    const StRecorded<tsUndoCellName> names(sheet.UndoMgr(), cells);
    for (const tsRange& range : cells) {
        sheet.ClearStyles(range);
        sheet.Styles().range_styles.CopyFrom(styles_, range);
        sheet.Edges().CopyFrom(borders_, range);
    }
    for (const auto& [cell, style] : own_styles_) sheet.SetCellStyleObject(place_of(cell), style);
    for (const tsCellName& name : names_) {
        // A program may have given it to another cell since.
        if (!sheet.CellNames().FindCellByName(name.name))
            sheet.CellNames().Add({place_of(name.cell), name.name});
    }
    const Axis axis = deleted_.axis;
    {
        const StResizeLines batch(sheet, axis);
        for (const Header& header : headers_) {
            const int32_t line = FindLine(sheet, *this, axis, header.line);
            sheet.ResizeLine(axis, line, header.size, tsFrozenLayout::kLeave);
            sheet.ShowLine(axis, line, header.shown, tsFrozenLayout::kLeave);
            sheet.SetHeaderSettings(axis, line, header.settings);
        }
    }
    sheet.RecalcVolatileCells();
    return {};
}
