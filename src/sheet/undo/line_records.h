// The undo records of columns and rows.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "graphics/geometry/rect.h"
#include "sheet/content/header.h"
#include "sheet/links/row_looks.h"
#include "sheet/pictures/picture_anchors.h"
#include "sheet/printing/print_area_record.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/follow_change.h"
#include "sheet/undo/formula_records.h"
#include "sheet/undo/list_growth.h"
#include "sheet/undo/undo.h"
#include "views/grid/grid_types.h"

[[nodiscard]] constexpr tsUndoAction ResizeActionOf(Axis axis) {
    return axis == Axis::kColumns ? tsUndoAction::kColumnWidth : tsUndoAction::kRowHeight;
}

/// The width of a column or the height of a row. Line 0 is the default size.
class tsUndoLineSize final : public tsUndoSwap {
public:
    tsUndoLineSize(tsTessera& sheet, Axis axis, int32_t line);
    tsReach GetReach() const override { return tsReach::OfSizes(axis_, line_, line_); }
    std::optional<Axis> GetSizedAxis() const override { return axis_; }
    void Follow(tsTessera&, const tsSheetChange& change) override { line_ = LineAfter(axis_, line_, change); }

private:
    void Swap(tsTessera& sheet) override;

    Axis axis_;
    int32_t line_;
    int32_t size_;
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

class tsUndoHeaderSizes final : public tsUndoSwap {
public:
    explicit tsUndoHeaderSizes(tsTessera& sheet);

    tsReach GetReach() const override;

private:
    void Swap(tsTessera& sheet) override;

    VExtent sizes_;
    int32_t zoom_percent_;
};

/// The lines of a span that are about to become `shown`, and are not so already.
class tsUndoShowHideLines final : public tsUndo {
public:
    tsUndoShowHideLines(tsTessera& sheet, const tsLineSpan& span, bool shown);

    void Undo(tsTessera& sheet) override { Show(sheet, !shown_); }
    void Redo(tsTessera& sheet) override { Show(sheet, shown_); }
    /// What persons have hidden themselves they may always bring back, and what a program has shown.
    bool IsForbidden(const tsTessera& sheet, tsWay way) const override;
    tsReach GetReach() const override {
        return lines_.empty() ? tsReach() : tsReach::OfSizes(axis_, lines_.front(), lines_.back());
    }
    bool Spares(const tsChangedPlaces& changes) override;
    void Follow(tsTessera&, const tsSheetChange& change) override {
        for (int32_t& line : lines_) line = LineAfter(axis_, line, change);
        std::erase(lines_, 0);
    }

private:
    void Show(tsTessera& sheet, bool shown) const;

    Axis axis_;
    bool shown_;
    std::vector<int32_t> lines_;
};

/// The page break before a line, which is about to be toggled.
class tsUndoPageBreak final : public tsUndoSwap {
public:
    tsUndoPageBreak(tsTessera& sheet, Axis axis, int32_t line);
    tsReach GetReach() const override { return tsReach::OfLines(axis_, line_, line_); }
    void Follow(tsTessera&, const tsSheetChange& change) override { line_ = LineAfter(axis_, line_, change); }

private:
    void Swap(tsTessera& sheet) override;

    Axis axis_;
    int32_t line_;
};

/// Lines that one way goes and the other way come back, bare.
class tsUndoLines : public tsUndoMove {
public:
    tsChangedPlaces Carry(const tsChangedPlaces& changes, tsWay way) const override;
    bool TakesAway(tsCellPosition& cell, tsWay way) const override;
    tsSheetChanges GetReverse(const tsTessera& sheet, tsWay way) const override;
    std::optional<tsSheetChanges> FollowThrough(tsTessera& sheet, const tsSheetChange& change,
                                                tsWay way) override;
    const std::vector<tsListRows>* GetListsBeyond() const override { return &lists_; }
    void LeaveCells(tsTessera& sheet, tsWay way) const override;
    tsLostReferences* LostReferences() override { return &references_; }
    bool IsIdle() const override { return span_.count == 0; }

protected:
    /// They go when the record runs `taking`.
    tsUndoLines(tsTessera& sheet, const tsLineSpan& span, tsUndoAction action, tsWay taking,
                AdjustSelection adjust);

    [[nodiscard]] const tsLineSpan& GetSpan() const { return span_; }
    /// How many of them were frozen titles when they went.
    [[nodiscard]] int32_t GetTitleCount() const { return title_count_; }
    /// For lines that are away: where the lists will be with them.
    void PushLists();
    /// Before the lines go: what is theirs, and yet elsewhere.
    void NoteWhatStays(const tsTessera& sheet);
    void TakeAway(tsTessera& sheet);
    void BringBack(tsTessera& sheet);

private:
    tsLineSpan span_;
    tsWay taking_;
    AdjustSelection adjust_;
    std::vector<tsListRows> lists_;  ///< As they are once it has run.
    int32_t title_count_ = 0;
    tsPictureAnchors pictures_;
    std::map<uint32_t, tsColumnLooks> row_looks_;  ///< By list.
    tsLostReferences references_;
};

/// The size and the header of one line that is about to go.
class tsUndoDeleteLine final : public tsUndo {
public:
    tsUndoDeleteLine(tsTessera& sheet, Axis axis, int32_t line);

    void Undo(tsTessera& sheet) override;
    void Redo(tsTessera&) override {}
    tsReach GetReach() const override { return tsReach::OfLines(axis_, line_, line_); }
    std::optional<Axis> GetSizedAxis() const override { return axis_; }
    void Follow(tsTessera&, const tsSheetChange& change) override { line_ = LineAfter(axis_, line_, change); }

private:
    Axis axis_;
    int32_t line_;
    int32_t size_;
    bool shown_;
    tsHeaderSettings header_;
};

class tsUndoInsertLines final : public tsUndoLines {
public:
    tsUndoInsertLines(tsTessera& sheet, const tsLineSpan& span,
                      AdjustSelection adjust = AdjustSelection::kYes);

    void Undo(tsTessera& sheet) override;
    void Redo(tsTessera& sheet) override;
    tsReach GetReach() const override;
    tsReach GetStakes(tsWay way) const override;
    std::optional<tsSheetChanges> FollowThrough(tsTessera& sheet, const tsSheetChange& change,
                                                tsWay way) override;
    void Heed(const tsChangedPlaces& changes, tsWay way) override;
    bool KeepsAllCells() const override { return true; }

private:
    std::optional<uint32_t> parted_titles_;  ///< The freezing of those that it pushes out, or has done so.
    bool are_restyled_ = false;  ///< By a program, or the line behind them is, whose looks they take.
    // While the lines are away.
    std::optional<tsUndoPrintArea> print_area_;
    std::optional<tsUndoStyle> looks_;
    std::optional<tsUndoBorder> borders_;
    std::vector<std::unique_ptr<tsUndoDeleteLine>> sizes_;
};

/// The records before it in its group restore what the lines held.
class tsUndoDeleteLines final : public tsUndoLines {
public:
    tsUndoDeleteLines(tsTessera& sheet, const tsLineSpan& span);
    /// For lines that go without a record, and with them references of these formulas. They come back bare.
    tsUndoDeleteLines(tsTessera& sheet, const tsDeletion& deletion,
                      const std::vector<tsPlacedReferences>& formulas);

    void Undo(tsTessera& sheet) override;
    void Redo(tsTessera& sheet) override { TakeAway(sheet); }
    tsReach GetReach() const override { return tsReach::OfShift(GetSpan()); }
    tsReach GetStakes(tsWay way) const override;
};
