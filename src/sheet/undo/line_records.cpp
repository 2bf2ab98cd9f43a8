#include "sheet/undo/line_records.h"

#include <algorithm>
#include <utility>

#include "core/is_between.h"
#include "sheet/content/resize_lines.h"
#include "sheet/events/area_command.h"
#include "sheet/input/user_actions.h"
#include "sheet/links/sheet_links.h"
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

/// What goes with the lines, but for their looks. Colours and heights are no reason to keep an inserted row,
/// and all that came before it, from being undone.
tsReach StakesInLines(const tsLineSpan& lines) {
    const tsRange cells = tsRange::OfLines(lines.axis, lines.first, lines.Last());
    tsReach stakes;
    for (const tsAspect aspect : {tsAspect::kContents, tsAspect::kNames, AspectOfLines(lines.axis)})
        stakes.Add(aspect, cells);
    return stakes;
}

/// The freezing of panes of which the lines push out the last titles as they come, or have done so.
std::optional<uint32_t> FindPartedTitles(const tsTessera& sheet, const tsLineSpan& lines) {
    const tsFrozenLines& frozen = sheet.Settings().frozen[lines.axis];
    if (!IsBetween(frozen.count, lines.first, lines.Last() + 1)) return std::nullopt;
    return frozen.freezing;
}

/// False when the change has come into the linked range or taken rows from it. Those that former ones have
/// left are like any others.
bool FollowInLists(const tsTessera& sheet, std::vector<tsListRows>& lists, const tsSheetChange& change) {
    return std::ranges::all_of(lists, [&](tsListRows& list) {
        const int32_t count = std::exchange(list.rows, SpanAfter(list.rows, change)).count;
        return list.rows.count == count || !sheet.Links().IsPresentList(list.number);
    });
}

}  // namespace

tsUndoLineSize::tsUndoLineSize(tsTessera& sheet, Axis axis, int32_t line)
    : tsUndoSwap(ResizeActionOf(axis)), axis_(axis), line_(line), size_(OwnSize(sheet, axis, line)) {}

void tsUndoLineSize::Swap(tsTessera& sheet) {
    sheet.ResizeLine(axis_, line_, std::exchange(size_, OwnSize(sheet, axis_, line_)));
    sheet.MarkChanged();
}

void tsLineResizer::Resize(int32_t line, int32_t size) {
    const VGridLines& lines = sheet_.Lines(axis_);
    // Measuring a line may run a method of the host, which may have made the grid smaller.
    if (line > lines.GetCount()) return;
    const bool is_default = size == kDefaultSize || size == lines.GetSize(0, Zoom::kUnzoomed);
    // The first is recorded in any case, so that there is a step to undo.
    if (std::exchange(has_recorded_, true) && is_default && line > 0 && !lines.GetRecord(line)) return;
    sheet_.UndoMgr().Add<tsUndoLineSize>(axis_, line);
    sheet_.ResizeLine(axis_, line, size, tsFrozenLayout::kLeave);
}

void SetHeaderSizes(tsTessera& sheet, VExtent sizes) {
    sheet.SetBandSize(PanePart::kRowHeader, sizes.width);
    sheet.SetBandSize(PanePart::kColumnHeader, sizes.height);
    for (const Axis axis : kBothAxes) sheet.UpdateFrozenArea(axis);
    sheet.LayoutPanes();
}

tsUndoHeaderSizes::tsUndoHeaderSizes(tsTessera& sheet)
    : tsUndoSwap(tsUndoAction::kNone), sizes_(HeaderSizesOf(sheet)), zoom_percent_(sheet.GetZoomPercent()) {}

tsReach tsUndoHeaderSizes::GetReach() const {
    tsReach reach;
    for (const Axis axis : kBothAxes) reach.Add(tsReach::OfLines(axis, 0, 0));
    return reach;
}

void tsUndoHeaderSizes::Swap(tsTessera& sheet) {
    const VExtent kept = std::exchange(sizes_, HeaderSizesOf(sheet));
    const int32_t kept_zoom = std::exchange(zoom_percent_, sheet.GetZoomPercent());
    SetHeaderSizes(sheet, {kept.width * zoom_percent_ / kept_zoom, kept.height * zoom_percent_ / kept_zoom});
    sheet.MarkChanged();
}

tsUndoShowHideLines::tsUndoShowHideLines(tsTessera& sheet, const tsLineSpan& span, bool shown)
    : tsUndo(shown ? tsUndoAction::kShow : tsUndoAction::kHide), axis_(span.axis), shown_(shown) {
    const int32_t last = std::min(span.Last(), sheet.Lines(axis_).GetCount());
    if (shown) {
        for (const auto [line, record] : sheet.Lines(axis_).GetRecords().Between(span.first, last)) {
            if (!record->IsShown()) lines_.push_back(line);
        }
    } else {
        for (int32_t line = span.first; line <= last; ++line) {
            if (!IsHidden(sheet, axis_, line)) lines_.push_back(line);
        }
    }
}

bool tsUndoShowHideLines::IsForbidden(const tsTessera& sheet, tsWay way) const {
    using namespace area_command;
    // Nor does Undo hide what a person has shown, as no Redo could show that again.
    const bool takes_command = IsPrograms() ? !shown_ && way == tsWay::kUndo : shown_;
    return takes_command && !sheet.IsAreaCommandAllowed(axis_ == Axis::kColumns ? kShowColumns : kShowRows);
}

// A program may size one of them.
bool tsUndoShowHideLines::Spares(const tsChangedPlaces& changes) {
    if (tsUndo::Spares(changes)) return true;
    std::erase_if(lines_, [&](int32_t line) { return changes.Meet(tsReach::OfSizes(axis_, line, line)); });
    return !lines_.empty();
}

void tsUndoShowHideLines::Show(tsTessera& sheet, bool shown) const {
    {
        const StResizeLines batch(sheet, axis_);
        for (const int32_t line : lines_) sheet.ShowLine(axis_, line, shown, tsFrozenLayout::kLeave);
    }
    if (!shown) LeaveHiddenLine(sheet, axis_);
    sheet.MarkChanged();
}

tsUndoPageBreak::tsUndoPageBreak(tsTessera&, Axis axis, int32_t line)
    : tsUndoSwap(axis == Axis::kColumns ? tsUndoAction::kColumnPageBreak : tsUndoAction::kRowPageBreak),
      axis_(axis),
      line_(line) {}

void tsUndoPageBreak::Swap(tsTessera& sheet) {
    tsHeaderSettings header = sheet.GetHeaderSettings(axis_, line_);
    header.page_break = !header.page_break;
    sheet.SetHeaderSettings(axis_, line_, std::move(header));
    sheet.MarkChanged();
}

tsUndoLines::tsUndoLines(tsTessera& sheet, const tsLineSpan& span, tsUndoAction action, tsWay taking,
                         AdjustSelection adjust)
    : tsUndoMove(action), span_(span), taking_(taking), adjust_(adjust), lists_(sheet.Links().GetLists()) {}

tsChangedPlaces tsUndoLines::Carry(const tsChangedPlaces& changes, tsWay way) const {
    return way == taking_ ? changes.After(tsDeletion{span_}) : changes.After(tsInsertion{span_});
}

bool tsUndoLines::TakesAway(tsCellPosition& cell, tsWay way) const {
    int32_t& line = cell[span_.axis];
    if (line < span_.first) return false;
    if (way == taking_ && line <= span_.Last()) return true;
    line = MovedBound(line, way == taking_ ? -span_.count : span_.count);
    return false;
}

tsSheetChanges tsUndoLines::GetReverse(const tsTessera&, tsWay way) const {
    if (way == taking_) return {tsInsertion{span_}};
    return {tsDeletion{span_}};
}

std::optional<tsSheetChanges> tsUndoLines::FollowThrough(tsTessera& sheet, const tsSheetChange& change,
                                                         tsWay way) {
    const std::optional<tsSheetChanges> beyond =
        way == taking_ ? WithoutLines(change, span_) : WithLines(change, span_);
    if (!beyond) return std::nullopt;
    for (const tsSheetChange& former : *beyond) {
        if (!FollowInLists(sheet, lists_, former)) return std::nullopt;
    }
    references_.Follow(sheet, change, *beyond);
    const int32_t former_first = span_.first;
    for (const tsSheetChange& with_lines : way == taking_ ? tsSheetChanges{change} : *beyond)
        span_ = SpanAfter(span_, with_lines);
    pictures_.Shift(span_.first - former_first);
    return beyond;
}

void tsUndoLines::LeaveCells(tsTessera& sheet, tsWay way) const {
    const int32_t line = sheet.GetCurrentCell()[span_.axis];
    if (way == taking_ && adjust_ == AdjustSelection::kYes && IsBetween(line, span_.first, span_.Last()))
        LoseCurrentCell(sheet, span_.axis, span_.first);
}

void tsUndoLines::PushLists() {
    for (tsListRows& list : lists_) list.rows = SpanAfter(list.rows, tsInsertion{span_});
}

void tsUndoLines::NoteWhatStays(const tsTessera& sheet) {
    title_count_ = std::clamp(sheet.Settings().frozen[span_.axis].count - span_.first + 1, 0, span_.count);
    pictures_.Remember(sheet, span_);
    if (span_.axis == Axis::kColumns) row_looks_ = sheet.Links().GetRowLooks(span_);
}

void tsUndoLines::TakeAway(tsTessera& sheet) {
    NoteWhatStays(sheet);
    std::vector<tsListRows> with_lines = sheet.Links().GetLists();
    references_.Run(sheet, tsDeletion{span_}, [&] {
        sheet.DeleteLines(span_.axis, span_.first, span_.count, adjust_);
        sheet.Links().PutBack(std::exchange(lists_, std::move(with_lines)));
    });
}

void tsUndoLines::BringBack(tsTessera& sheet) {
    std::vector<tsListRows> without_lines = sheet.Links().GetLists();
    references_.Run(sheet, tsInsertion{span_}, [&] {
        sheet.InsertLines(span_.axis, span_.first, span_.count, adjust_);
        // Rows that were the linked range's own have pushed it too far.
        sheet.Links().PutBack(std::exchange(lists_, std::move(without_lines)));
    });
    pictures_.Restore(sheet);
    sheet.Links().PutBackRowLooks(row_looks_, span_);
}

tsUndoInsertLines::tsUndoInsertLines(tsTessera& sheet, const tsLineSpan& span, AdjustSelection adjust)
    : tsUndoLines(sheet, span, tsUndoAction::kInsert, tsWay::kUndo, adjust),
      parted_titles_(FindPartedTitles(sheet, span)) {}

// Undo lets the borders on both sides of the lines meet, and Redo parts them again.
tsReach tsUndoInsertLines::GetReach() const {
    const tsLineSpan& lines = GetSpan();
    tsReach reach = tsReach::OfShift(lines);
    reach.Add(tsAspect::kBorders, tsRange::OfLines(lines.axis, lines.first, MovedBound(lines.Last(), 1)));
    return reach;
}

tsReach tsUndoInsertLines::GetStakes(tsWay way) const {
    tsReach stakes = way == tsWay::kUndo ? StakesInLines(GetSpan()) : tsReach();
    stakes.Add(tsAspect::kBorders, GetReach()[tsAspect::kBorders]);
    return stakes;
}

void tsUndoInsertLines::Undo(tsTessera& sheet) {
    const tsLineSpan& lines = GetSpan();
    print_area_.emplace(sheet, lines);
    if (are_restyled_) {
        looks_.emplace(sheet, VCellRangeList{tsRange::OfLines(lines.axis, lines.first, lines.Last())});
        looks_->ForgetOthers();
    }
    borders_.emplace(sheet, VCellRangeList{tsRange::OfLines(lines.axis, lines.first, lines.Last())});
    // A program may have hidden or sized some of them.
    for (const auto [line, record] : sheet.Lines(lines.axis).GetRecords().Between(lines.first, lines.Last()))
        sizes_.push_back(std::make_unique<tsUndoDeleteLine>(sheet, lines.axis, line));
    // As many titles as before come back to their places, unless panes have been frozen anew.
    if (parted_titles_ && parted_titles_ == FindPartedTitles(sheet, lines))
        sheet.Settings().frozen[lines.axis].count += lines.count;
    TakeAway(sheet);
}

void tsUndoInsertLines::Redo(tsTessera& sheet) {
    parted_titles_ = FindPartedTitles(sheet, GetSpan());
    BringBack(sheet);
    const auto give_back = [&sheet](auto& record) {
        if (record) record->Undo(sheet);
        record.reset();
    };
    give_back(print_area_);
    // A program may have locked blank cells there, which were no reason to keep the lines.
    give_back(looks_);
    give_back(borders_);
    if (sizes_.empty()) return;
    const StResizeLines batch(sheet, GetSpan().axis);
    for (const auto& line : std::exchange(sizes_, {})) line->Undo(sheet);
}

void tsUndoInsertLines::Heed(const tsChangedPlaces& changes, tsWay way) {
    const tsLineSpan& lines = GetSpan();
    if (way == tsWay::kUndo) {
        const tsRange cells = tsRange::OfLines(lines.axis, lines.first, MovedBound(lines.Last(), 1));
        are_restyled_ |= changes.Meet(tsAspect::kStyles, cells);
        return;
    }
    // Who locks or opens the cells on both sides of the lines means these as well.
    if (!looks_) return;
    Carry(changes, way).ForEach([&](tsAspect aspect, const tsRange& range) {
        if (aspect == tsAspect::kLockChanges) looks_->LeaveOut(range);
    });
}

std::optional<tsSheetChanges> tsUndoInsertLines::FollowThrough(tsTessera& sheet, const tsSheetChange& change,
                                                               tsWay way) {
    std::optional<tsSheetChanges> beyond = tsUndoLines::FollowThrough(sheet, change, way);
    if (!beyond) return beyond;
    for (const tsSheetChange& with_lines : *beyond) {
        if (print_area_) print_area_->Follow(sheet, with_lines);
        if (looks_) looks_->Follow(sheet, with_lines);
        if (borders_) borders_->Follow(sheet, with_lines);
        for (const auto& line : sizes_) line->Follow(sheet, with_lines);
    }
    return beyond;
}

tsUndoDeleteLines::tsUndoDeleteLines(tsTessera& sheet, const tsLineSpan& span)
    : tsUndoLines(sheet, span, tsUndoAction::kNone, tsWay::kRedo, AdjustSelection::kYes) {
    NoteWhatStays(sheet);
}

tsUndoDeleteLines::tsUndoDeleteLines(tsTessera& sheet, const tsDeletion& deletion,
                                     const std::vector<tsPlacedReferences>& formulas)
    : tsUndoLines(sheet, deletion.lines, tsUndoAction::kNone, tsWay::kRedo, AdjustSelection::kNo) {
    PushLists();
    for (const tsPlacedReferences& formula : formulas)
        LostReferences()->Keep(sheet, formula.After(sheet, {deletion}), formula, deletion);
}

tsReach tsUndoDeleteLines::GetStakes(tsWay way) const {
    if (way == tsWay::kUndo) return {};
    tsReach stakes = StakesInLines(GetSpan());
    // Inserted lines may go with their locks, which guard nothing there that the step itself has not brought.
    stakes.Add(tsAspect::kNewLocks, stakes[tsAspect::kContents]);
    return stakes;
}

void tsUndoDeleteLines::Undo(tsTessera& sheet) {
    const tsLineSpan& lines = GetSpan();
    const int32_t titles = sheet.Settings().frozen[lines.axis].count;
    BringBack(sheet);
    // Panes may have been frozen anew, and the last title may have taken the split with it.
    const bool can_be_titles = sheet.IsFrozen() && sheet.GetPaneCount(lines.axis) > 1;
    if (!can_be_titles || lines.first > titles + 1) return;
    // Those that come among titles push none out.
    sheet.Settings().frozen[lines.axis].count =
        titles + (lines.first <= titles ? lines.count : GetTitleCount());
    sheet.UpdateFrozenArea(lines.axis);
}

tsUndoDeleteLine::tsUndoDeleteLine(tsTessera& sheet, Axis axis, int32_t line)
    : tsUndo(tsUndoAction::kNone),
      axis_(axis),
      line_(line),
      size_(OwnSize(sheet, axis, line)),
      shown_(!IsHidden(sheet, axis, line)),
      header_(sheet.GetHeaderSettings(axis, line)) {}

void tsUndoDeleteLine::Undo(tsTessera& sheet) {
    sheet.ResizeLine(axis_, line_, size_, tsFrozenLayout::kLeave);
    sheet.ShowLine(axis_, line_, shown_);
    sheet.SetHeaderSettings(axis_, line_, header_);
}
