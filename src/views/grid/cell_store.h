#pragma once

#include "views/grid/grid_geometry.h"

namespace oldpack {

/// A stored object with its place; the object is null when a search found nothing.
template <typename Cell>
struct VStored {
    VCellPosition position;
    Cell* cell = nullptr;
};
using VStoredCell = VStored<VCell>;

/// The sparse store of a grid's cells and data objects, which it owns through the stored lines.
/// Storing goes through `VCellView`, which tells the objects.
class VCellStore : public VGridGeometry {
public:
    /// Walks the stored cells of a range in column, then row order, at a constant cost for each cell and
    /// each stored column. Every step looks afresh, so cells may be stored and deleted on the way. `Cell` is
    /// the class that all cells of the grid have.
    template <typename Cell>
    class CellWalk {
    public:
        CellWalk(const VCellStore& store, const VCellRange& range)
            : store_(&store), range_(range), current_(store.FindCellFrom(range.left, range.top, range)) {}
        VStored<Cell> operator*() const { return {current_.position, static_cast<Cell*>(current_.cell)}; }
        void operator++() {
            current_ =
                store_->FindCellFrom(current_.position.column, int64_t{current_.position.row} + 1, range_);
        }
        bool operator==(std::default_sentinel_t) const { return current_.cell == nullptr; }

        CellWalk begin() const { return *this; }
        std::default_sentinel_t end() const { return {}; }

    private:
        const VCellStore* store_;
        VCellRange range_;
        VStoredCell current_;
    };

    [[nodiscard]] VCell* GetCell(VCellPosition position) const {
        const VCellColumn* stored = GetColumnRecord(position.column);
        return stored ? stored->GetCell(position.row) : nullptr;
    }
    /// `for (auto [position, cell] : grid.CellsIn(range))`
    [[nodiscard]] CellWalk<VCell> CellsIn(const VCellRange& range) const { return {*this, range}; }
    /// The nearest stored cell of the same row, left or right of a position.
    [[nodiscard]] VStoredCell FindCellLeftInRow(VCellPosition from) const;
    [[nodiscard]] VStoredCell FindCellRightInRow(VCellPosition from) const;

    [[nodiscard]] VCellColumn* GetColumnRecord(int32_t column) const {
        return static_cast<VCellColumn*>(Columns().GetStoredLine(column));
    }
    [[nodiscard]] VCellRow* GetRowRecord(int32_t row) const {
        return static_cast<VCellRow*>(Rows().GetStoredLine(row));
    }

    /// The data objects; null when the line has none.
    [[nodiscard]] VCell* GetLineData(Axis axis, int32_t line) const;
    [[nodiscard]] VCell* GetColumnData(int32_t column) const { return GetLineData(Axis::kColumns, column); }
    [[nodiscard]] VCell* GetRowData(int32_t row) const { return GetLineData(Axis::kRows, row); }
    [[nodiscard]] VCell* GetColumnFooterData(int32_t column) const;

    /// Deletes the cell or data object when it is disposable and has no view over it, then its line when
    /// that holds only defaults.
    void PurgeCell(VCellPosition place);
    /// Deletes what is stored of a line when it holds only defaults.
    void PurgeLine(Axis axis, int32_t line) { MutableLines(axis).PurgeLine(line); }
    void PurgeColumnRecord(int32_t column) { PurgeLine(Axis::kColumns, column); }
    void PurgeRowRecord(int32_t row) { PurgeLine(Axis::kRows, row); }

protected:
    // A *place* is a cell's position, or a data object's with its mark.

    [[nodiscard]] VCell* GetObjectAt(VCellPosition place) const;
    /// Stores an object, or none, making the line when missing, and hands back the one that was there.
    std::unique_ptr<VCell> PutObjectAt(VCellPosition place, std::unique_ptr<VCell> object);

    /// Moves the stored lines and cells from `before` on. Nothing stored may be pushed past `kEndOfSheet`.
    void InsertStored(Axis axis, int32_t before, int32_t count);
    /// Deletes the lines and their cells and moves the following ones down.
    void DeleteStored(Axis axis, int32_t first, int32_t count);

private:
    [[nodiscard]] VStoredCell FindCellFrom(int32_t column, int64_t row, const VCellRange& range) const;
};

}  // namespace oldpack
