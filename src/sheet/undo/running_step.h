#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "core/may_run_host.h"
#include "host/engine/incoming_call.h"
#include "sheet/content/open_document.h"

class tsRecordFinder;
class tsTessera;
class tsUndo;

/// An Undo or a Redo that is running. What the sheet shows and what the host hears of it comes once all is
/// back: a method may read the other cells, or save the document and open it again.
///
/// A method that hears of an article fills in its price. That must not cost the price that somebody had
/// entered, and that has just come back with the article. So what it writes over a person's entry is left
/// out, unless that is the cell of which it hears.
class StRunningStep {
public:
    explicit StRunningStep(tsTessera& sheet);

    /// Whether a method of the host acts now in answer to the step.
    [[nodiscard]] bool IsAnswered() const { return call_ != StHostCall::GetCurrent(); }
    /// The change of the step that is taken back now; null for none.
    [[nodiscard]] const tsUndo* GetUndo() const { return undo_; }
    void SetUndo(const tsUndo* undo) { undo_ = undo; }

    /// Whether the cell is to keep what it holds from what a method is about to write in answer.
    [[nodiscard]] bool Keeps(tsCellPosition cell) const;
    /// Notes the cell of which the host hears next.
    void NoteTold(tsCellPosition cell) { told_ = cell; }

    /// Notes a cell that the step has changed, and whether it holds something now.
    void Add(tsCellPosition cell, bool is_filled) {
        if (is_filled || is_heard_) cells_.push_back({cell, moves_.GetCount()});
    }
    /// Shows the cell in the end, unless a later one is to be shown.
    void Show(tsCellPosition cell) { shown_ = Place{cell, moves_.GetCount()}; }
    /// Selects the ranges in the end, and makes a cell in them current.
    void Select(VCellRangeList ranges, tsCellPosition current);
    /// What was selected before the step, and the current cell: the reverse selects that again.
    [[nodiscard]] const std::pair<VCellRangeList, tsCellPosition>& GetFormerSelection() const {
        return former_selection_;
    }
    /// See `tsRecordFinder::OfStep`.
    [[nodiscard]] std::shared_ptr<tsRecordFinder>& RecordFinder() { return record_finder_; }
    /// Shows the changed cells, and tells the host of them. The step is in the history again by then: methods
    /// of the host may close the sheet or open another document.
    MAY_RUN_HOST void End();

private:
    struct Place {
        tsCellPosition cell;
        size_t move_count;  ///< The moves before that.
    };

    /// Where the changed cells are now, without those that have gone.
    [[nodiscard]] std::vector<tsCellPosition> FindCells() const;

    tsTessera& sheet_;
    uint64_t call_ = StHostCall::GetCurrent();
    const tsUndo* undo_ = nullptr;
    StCellMoves moves_;
    std::pair<VCellRangeList, tsCellPosition> former_selection_;
    std::shared_ptr<tsRecordFinder> record_finder_;
    bool is_heard_;            ///< Whether a method of the host hears of changed cells.
    std::deque<Place> cells_;  ///< Those that the step has changed.
    std::optional<Place> shown_;
    VCellRangeList selection_;
    tsCellPosition selected_ = kNoCell;  ///< The current one among them, unless another is to be shown.
    tsCellPosition told_ = kNoCell;      ///< The one of which the host hears now.
};
