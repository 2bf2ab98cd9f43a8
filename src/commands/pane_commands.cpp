// Splitting, freezing, sizing and scrolling the panes.

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "commands/line_sizes.h"
#include "views/scrolling/axis_geometry.h"

namespace {

/// What a resized pane leaves to the next one at least.
constexpr int32_t kLeastPaneSize = 15;

// Programs pass these as plain numbers, counted from 0 in the order written here, so 4 means
// kFirstLine. A new entry belongs at the end, because one in the middle would renumber those after
// it.
enum class PaneProperty : int32_t {
    kScrollLocked,
    kBarLocked,
    kSplitArea,
    kSize,
    kFirstLine,
    kLineCount,
    kScrollPosition,
    kScrollBy,  ///< Cannot be read.
};

/// A pane column or a pane row as programs see it: without the headers that the first one includes.
class PaneStrip {
public:
    /// Raises an error when there is none with that index.
    PaneStrip(const tsAreaLocker& sheet, Axis axis, int32_t index)
        : sheet_(sheet), axis_(axis), index_(index) {
        // Indexes count from 1, and the last valid one equals the pane count. Checking here means
        // the methods below can use index_ without testing it again.
        sheet.Require(IsBetween(index, 1, sheet->GetPaneCount(axis)),
                      axis == Axis::kColumns ? kErrorBadPaneColumn : kErrorBadPaneRow);
    }

    // The position counts from where the cells begin, so the headers of strip 1 are added before
    // it is compared with Size(), which includes them. With a header of 20, a position of 100 is
    // tested as 120.
    void Split(int32_t position, bool locked) const {
        if (sheet_->IsBandShown(HeaderOf(Across(axis_)))) position += HeaderSize();
        const VSplitInsets insets = sheet_->GetPaneInsets(axis_, index_);
        // The range test comes first, so CreateSplit runs only for a position that leaves both
        // insets free. A refusal by CreateSplit raises the same error as a position out of range.
        sheet_.Require(IsBetween(position, insets.start, Size() - insets.end) &&
                           sheet_->CreateSplit(axis_, index_, position, {.fixed = locked}),
                       axis_ == Axis::kColumns ? kErrorBadColumnSplit : kErrorBadRowSplit);
    }

    // The constructor accepts index 1 on an unsplit sheet, so the count is tested here: the last
    // remaining strip cannot be removed.
    void Remove() const {
        sheet_.Require(sheet_->GetPaneCount(axis_) > 1, kErrorNoSplit);
        sheet_->RemoveSplit(axis_, index_);
    }

    void Set(PaneProperty property, int32_t value) const {
        switch (property) {
            case PaneProperty::kScrollLocked: return sheet_->LockPaneScrolling(axis_, index_, value != 0);
            case PaneProperty::kBarLocked: return sheet_->SetPaneFixed(axis_, index_, value != 0);
            case PaneProperty::kSplitArea: return ShowSplitArea(value != 0);
            case PaneProperty::kSize: return Resize(value);
            case PaneProperty::kFirstLine: return ScrollToLine(value);
            case PaneProperty::kLineCount: return FitToLines(value);
            // An absolute position becomes a step from the present one: asking for 300 while at
            // 120 scrolls by 180.
            case PaneProperty::kScrollPosition: return ScrollBy(SubtractPixels(value, ScrollPosition()));
            case PaneProperty::kScrollBy: return ScrollBy(value);
        }
        // Reached only by a number that matches no enumerator, since each case above returns. The
        // callers cast the program's number without testing it.
        sheet_->RaiseError(kErrorBadSelector);
    }

    [[nodiscard]] int32_t Get(PaneProperty property) const {
        switch (property) {
            case PaneProperty::kScrollLocked: return sheet_->IsPaneScrollLocked(axis_, index_);
            case PaneProperty::kBarLocked: return sheet_->IsPaneFixed(axis_, index_);
            case PaneProperty::kSplitArea: return sheet_->HasSplitArea(axis_, index_);
            // The counterpart of Resize, which adds the headers back, so a size that was read can
            // be set again unchanged.
            case PaneProperty::kSize: return Size() - HeaderSize();
            case PaneProperty::kFirstLine: return Lines().LineAt(ScrollPosition(), Zoom::kZoomed);
            case PaneProperty::kLineCount: return CountVisibleLines();
            case PaneProperty::kScrollPosition: return ScrollPosition();
            // Takes kScrollBy as well as numbers that match no enumerator.
            default: sheet_->RaiseError(kErrorBadSelector);
        }
    }

private:
    [[nodiscard]] const VGridLines& Lines() const { return sheet_->Lines(axis_); }
    // The strip's first pane stands for the whole strip when its scroll position is read or
    // changed.
    [[nodiscard]] VPaneIndex FirstPane() const { return VPaneIndex::Along(axis_, index_, 1); }
    [[nodiscard]] VRect VisibleContent() const {
        return sheet_->FindPane(FirstPane())->GetScrolledView()->GetVisibleContent();
    }
    // In zoomed pixels, which is why the line lookups that use it ask for Zoom::kZoomed.
    [[nodiscard]] int32_t ScrollPosition() const { return StartOf(VisibleContent(), axis_); }
    [[nodiscard]] int32_t Size() const { return sheet_->GetPaneSize(axis_, index_); }
    // Only strip 1 includes headers. For a pane column it is the band measured across the other
    // axis that takes up room, hence Across.
    [[nodiscard]] int32_t HeaderSize() const {
        return index_ == 1 ? sheet_->GetBandSize(HeaderOf(Across(axis_)), Zoom::kUnzoomed) : 0;
    }

    // Only the last of the strip's panes shows it, but each may become the last, or the one that is stored.
    void ShowSplitArea(bool show) const {
        for (VSplittedPane* pane : sheet_->GetPanesAt(axis_, index_))
            pane->SetSplitArea(axis_, show, Relayout::kYes);
    }

    // Takes a size without headers, and the next strip pays for the growth. If the strip grows
    // from 90 to 120 and the next one has 50, that one keeps 20 and the change is allowed; growth
    // to 130 would leave it 10, below kLeastPaneSize, and is refused.
    void Resize(int32_t size) const {
        sheet_.Require(IsBetween(size, 0, kLargestLineSize), SizeErrorOf(axis_));
        size += HeaderSize();
        const int32_t left_to_next = sheet_->GetPaneSize(axis_, index_ + 1) - (size - Size());
        // A single strip has no neighbour to shrink, so the minimum does not apply to it.
        sheet_.Require(sheet_->GetPaneCount(axis_) == 1 || left_to_next >= kLeastPaneSize,
                       SizeErrorOf(axis_));
        sheet_->SetPaneSize(axis_, index_, size);
    }

    // PointAlong puts the step on this strip's axis only. A negative step scrolls back towards the
    // first line.
    void ScrollBy(int32_t step) const {
        sheet_->ScrollPanes(PointAlong(axis_, step), FirstPane(), RedrawMode::kInvalidate);
    }

    // Any row can be brought to the top, even if nothing is left to show below it.
    void ScrollToLine(int32_t line) const {
        // The step is the distance from the present position to the start of the line: a line
        // starting at 400 seen from 250 gives 150, and a line further up gives a negative step.
        // CheckedLine raises its error before anything scrolls.
        const int32_t step =
            Lines().GetStart(sheet_.CheckedLine(axis_, line), Zoom::kZoomed) - ScrollPosition();
        // Columns take the ordinary scroll. Rows need the call below, whose last argument switches
        // the vertical flag off.
        if (axis_ == Axis::kColumns) return ScrollBy(step);
        sheet_->ScrollPanes({0, step}, FirstPane(), RedrawMode::kNow,
                            {.horizontal = true, .vertical = false});
    }

    /// A line that shows only partly counts.
    [[nodiscard]] int32_t CountVisibleLines() const {
        // Capping at the extent of the lines keeps the empty area after the last line from being
        // counted.
        const int32_t room = std::min(SizeOf(VisibleContent(), axis_), Lines().GetExtent(Zoom::kZoomed));
        const int32_t first = Lines().LineAt(ScrollPosition(), Zoom::kZoomed);
        // LineAt gives 0 when there is no line at the position, and then there is nothing to count
        // from.
        if (room <= 0 || first == 0) return 0;
        const int32_t end = Lines().GetStart(first, Zoom::kZoomed) + room;
        return Lines().LineAtClamped(end - 1, Zoom::kZoomed) - first + 1;
    }

    // Makes the strip just large enough for `count` lines from the first visible one. A count of 0
    // is allowed and leaves no room for content.
    void FitToLines(int32_t count) const {
        sheet_.Require(IsBetween(count, 0, Lines().GetCount()), OutsideErrorOf(axis_));
        const int32_t first = Lines().LineAtClamped(ScrollPosition(), Zoom::kZoomed);
        const int32_t last = std::min(first + count - 1, Lines().GetShownCount());
        const int32_t content =
            last < first ? 0 : Lines().GetEnd(last, Zoom::kZoomed) - Lines().GetStart(first, Zoom::kZoomed);
        // Whatever the strip spends on things other than content is kept. With a size of 130, of
        // which 100 is content, fitting 60 of content gives 90.
        sheet_->SetPaneSize(axis_, index_, content + Size() - SizeOf(VisibleContent(), axis_));
    }

    // Held by reference, so a strip must not outlive the locker. The commands below build it as a
    // temporary after their locker.
    const tsAreaLocker& sheet_;
    Axis axis_;
    int32_t index_;
};

void FreezePanes(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // Without a split there is nothing to freeze, so the command ends quietly instead of raising
    // an error.
    if (sheet->GetPaneCount(Axis::kColumns) == 1 && sheet->GetPaneCount(Axis::kRows) == 1) return;
    sheet.Require(!sheet->HasMoreThanFourPanes(), kErrorCannotFreeze);
    // Only the value 1 passes true; other numbers, not just 0, pass false.
    sheet->FreezePanes(call.Long(2) == 1);
    sheet.UpdateCommands();
}

void UnfreezePanes(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet->UnfreezePanes();
    sheet.UpdateCommands();
}

template <Axis axis>
void SplitStrip(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // Frozen panes must be unfrozen before they can be split further. This is tested before the
    // index and the position, so its error comes first.
    sheet.Require(!sheet->IsFrozen(), kErrorPanesFrozen);
    PaneStrip(sheet, axis, call.Integer(2)).Split(call.Integer(3), call.Flag(4));
    sheet.UpdateCommands();
}

template <Axis axis>
void RemoveStrip(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    PaneStrip(sheet, axis, call.Integer(2)).Remove();
    sheet.UpdateCommands();
}

template <Axis axis>
void SetStripProperty(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // The cast accepts every number, and Set raises the error for one it does not know.
    PaneStrip(sheet, axis, call.Integer(2)).Set(PaneProperty{call.Long(3)}, call.Long(4));
}

template <Axis axis>
void GetStripProperty(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    call.ReturnLong(PaneStrip(sheet, axis, call.Integer(2)).Get(PaneProperty{call.Long(3)}));
}

}  // namespace

tsCommandGroup PaneCommands() {
    // Static storage keeps the table alive after the return, so a group that merely refers to it
    // stays valid. Column and row commands share one template each and differ only in the axis.
    static constexpr tsCommandHandler kHandlers[] = {
        {"FreezePanes", FreezePanes},
        {"UnfreezePanes", UnfreezePanes},
        {"SplitPaneColumn", SplitStrip<Axis::kColumns>},
        {"RemovePaneColumn", RemoveStrip<Axis::kColumns>},
        {"SetPaneColumnProperty", SetStripProperty<Axis::kColumns>},
        {"GetPaneColumnProperty", GetStripProperty<Axis::kColumns>},
        {"SplitPaneRow", SplitStrip<Axis::kRows>},
        {"RemovePaneRow", RemoveStrip<Axis::kRows>},
        {"SetPaneRowProperty", SetStripProperty<Axis::kRows>},
        {"GetPaneRowProperty", GetStripProperty<Axis::kRows>},
    };
    return kHandlers;
}
