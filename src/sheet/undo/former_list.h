#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "sheet/content/header.h"
#include "sheet/pictures/picture_anchors.h"
#include "sheet/printing/print_area_record.h"
#include "sheet/undo/formula_records.h"
#include "sheet/undo/list_growth.h"

class tsCellData;

/// Gives a linked list the rows that it had when an undo step was made or last ran, so that the step finds
/// everything where it left it. Afterwards the rows that have come since come back, and those that have gone
/// go again, unless the step has put something there.
class tsFormerList {
public:
    /// `growth` is how many rows the list has gained since. `idle_growth` is what it had gained without those
    /// that the step has brought back: they go again with what it has put there.
    tsFormerList(tsTessera& sheet, uint32_t list, int32_t growth, int32_t idle_growth);
    ~tsFormerList();

    /// False, and nothing is changed, when the step must not run.
    [[nodiscard]] bool Enter(bool moves_cells);
    /// Answers how many rows the list has gained now.
    int32_t Leave();
    /// The same without those that it has only for what the step has put there; 0 when there are none.
    [[nodiscard]] int32_t GetIdleGrowth() const { return idle_growth_; }

private:
    struct Cell {
        tsCellPosition position;
        std::unique_ptr<tsCellData> data;
    };

    /// For a step that moves cells. What is in the rows has to follow, and waits at the end of the grid.
    /// False when it cannot.
    [[nodiscard]] bool MoveAway(const tsLineSpan& gained);
    void MoveBack(int32_t first_row);
    void KeepRows(const tsLineSpan& gained);
    /// The step may have left rows above, by which the list has moved.
    void RestoreRows(int32_t distance);
    [[nodiscard]] int32_t CountPresentRows(const tsLineSpan& list, int32_t former_idle_growth);
    /// The borders once the present rows are back, if those of the former ones tell. Where the others have
    /// come with the borders of the row above, they go on with those that the step has left there.
    [[nodiscard]] std::optional<tsEdgeList> FindPresentBorders(const tsLineSpan& former) const;

    tsTessera& sheet_;
    uint32_t list_;
    int32_t growth_;
    int32_t idle_growth_;
    bool was_present_ = false;  // Whether it is that of the linked range.
    int32_t first_row_ = 0;
    int32_t row_count_ = 0;     // Those of the present,
    int32_t filled_count_ = 0;  // and how many of them have had a record.
    int32_t spare_rows_ = 0;    // Those that the grid has only for what has been moved away.
    tsCellPosition current_cell_;
    tsPictureAnchors pictures_;
    tsLostReferences references_;
    std::map<int32_t, tsHeaderSettings> headers_;  // By row.
    std::vector<Cell> cells_;
    std::vector<tsCellName> names_;
    std::vector<tsListRows> lists_within_;  // Those that have begun among the rows.
    tsChosenRanges chosen_;                 // With the present rows,
    tsChosenRanges former_chosen_;          // and with the former ones.
    std::optional<tsEdgeList> borders_;     // The same, for a step that moves no cells.
    tsEdgeList former_borders_;
};

/// Stands for the rows of the whole grid in a `tsListGrowth`, for those that are cut off without a record.
inline constexpr uint32_t kGridRows = ~uint32_t{0};

/// The same for all lists that the history knows, and for the grid, which gets back the rows that it lacks at
/// its end and loses them again as far as they are not in use.
class tsFormerLists {
public:
    tsFormerLists(tsTessera& sheet, const tsListGrowth& growth, const tsListGrowth& idle_growth);

    /// When it answers false, the step must not run.
    [[nodiscard]] bool Enter(bool moves_cells);
    tsListGrowth Leave();
    /// See `tsFormerList::GetIdleGrowth`.
    [[nodiscard]] tsListGrowth GetIdleGrowth() const;

private:
    struct Former {
        uint32_t list;
        std::unique_ptr<tsFormerList> rows;
    };

    [[nodiscard]] int32_t CutSpareRows();

    tsTessera& sheet_;
    std::vector<Former> lists_;
    size_t entered_ = 0;
    int32_t rows_cut_ = 0;
    int32_t spare_rows_ = 0;
    bool are_known_ = false;
};
