#include "sheet/undo/line_records.h"

#include <utility>

#include "sheet/content/resize_lines.h"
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

/// For a record whose own lines come and go.
bool FollowAcross(tsTessera& sheet, tsLostReferences& references, const tsLineSpan& own,
                  const tsSheetChange& change) {
    if (!IsAcross(change, own.axis)) return false;
    references.Follow(sheet, change);
    return true;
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

tsUndoInsertLines::tsUndoInsertLines(tsTessera& sheet, const tsLineSpan& span, AdjustSelection adjust)
    : tsUndoMove(tsUndoAction::kInsert), span_(span), adjust_(adjust), lists_(sheet.Links().GetLists()) {}

// Undo lets the borders on both sides of the lines meet, and Redo parts them by a rule.
tsReach tsUndoInsertLines::GetReach() const {
    tsReach reach = tsReach::OfShift(span_);
    reach.Add(tsAspect::kBorders,
              tsRange::OfLines(span_.axis, std::max(span_.first - 1, 1), MovedBound(span_.Last(), 1)));
    return reach;
}

tsReach tsUndoInsertLines::GetStakes(tsWay way) const {
    tsReach stakes = way == tsWay::kUndo ? StakesInLines(span_) : tsReach();
    stakes.Add(tsAspect::kBorders, GetReach()[tsAspect::kBorders]);
    return stakes;
}

tsChangedPlaces tsUndoInsertLines::Carry(const tsChangedPlaces& changes, tsWay way) const {
    return way == tsWay::kRedo ? changes.After(tsInsertion{span_}) : changes.After(tsDeletion{span_});
}

bool tsUndoInsertLines::Follow(tsTessera& sheet, const tsSheetChange& change) {
    return FollowAcross(sheet, references_, span_, change);
}

void tsUndoInsertLines::Undo(tsTessera& sheet) {
    pictures_.Remember(sheet, span_);
    std::vector<tsListRows> with_lines = sheet.Links().GetLists();
    references_.Run(sheet, tsDeletion{span_},
                    [&] { sheet.DeleteLines(span_.axis, span_.first, span_.count, adjust_); });
    sheet.Links().PutBack(std::exchange(lists_, std::move(with_lines)));
}

void tsUndoInsertLines::Redo(tsTessera& sheet) {
    std::vector<tsListRows> without_lines = sheet.Links().GetLists();
    references_.Run(sheet, tsInsertion{span_},
                    [&] { sheet.InsertLines(span_.axis, span_.first, span_.count, adjust_); });
    pictures_.Restore(sheet);
    sheet.Links().PutBack(std::exchange(lists_, std::move(without_lines)));
}

tsUndoDeleteLines::tsUndoDeleteLines(tsTessera& sheet, const tsLineSpan& span)
    : tsUndoMove(tsUndoAction::kNone),
      span_(span),
      frozen_count_(sheet.Settings().frozen[span.axis].count),
      lists_(sheet.Links().GetLists()) {
    pictures_.Remember(sheet, span);
}

tsReach tsUndoDeleteLines::GetStakes(tsWay way) const {
    return way == tsWay::kRedo ? StakesInLines(span_) : tsReach();
}

tsChangedPlaces tsUndoDeleteLines::Carry(const tsChangedPlaces& changes, tsWay way) const {
    return way == tsWay::kUndo ? changes.After(tsInsertion{span_}) : changes.After(tsDeletion{span_});
}

bool tsUndoDeleteLines::Follow(tsTessera& sheet, const tsSheetChange& change) {
    return FollowAcross(sheet, references_, span_, change);
}

void tsUndoDeleteLines::Undo(tsTessera& sheet) {
    std::vector<tsListRows> without_lines = sheet.Links().GetLists();
    references_.Run(sheet, tsInsertion{span_},
                    [&] { sheet.InsertLines(span_.axis, span_.first, span_.count, AdjustSelection::kYes); });
    pictures_.Restore(sheet);
    // Rows that were the linked range's own have pushed it too far.
    sheet.Links().PutBack(std::exchange(lists_, std::move(without_lines)));
    sheet.Settings().frozen[span_.axis].count = frozen_count_;
    sheet.UpdateFrozenArea(span_.axis);
}

void tsUndoDeleteLines::Redo(tsTessera& sheet) {
    pictures_.Remember(sheet, span_);
    std::vector<tsListRows> with_lines = sheet.Links().GetLists();
    references_.Run(sheet, tsDeletion{span_},
                    [&] { sheet.DeleteLines(span_.axis, span_.first, span_.count, AdjustSelection::kYes); });
    sheet.Links().PutBack(std::exchange(lists_, std::move(with_lines)));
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
