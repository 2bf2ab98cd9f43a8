#pragma once

#include "views/grid/cell_range.h"
#include "views/grid/grid_lines.h"

namespace oldpack {

/// The columns and rows of a grid. Code that serves both axes uses `Lines`; the rest are the same
/// queries by name. `VGridLines` has their contracts.
class VGridGeometry {
public:
    static constexpr int32_t kInitialColumnWidth = 80;
    static constexpr int32_t kInitialRowHeight = 20;

    [[nodiscard]] const VGridLines& Lines(Axis axis) const { return lines_[axis]; }
    [[nodiscard]] const VGridLines& Columns() const { return lines_.horizontal; }
    [[nodiscard]] const VGridLines& Rows() const { return lines_.vertical; }

    [[nodiscard]] double GetZoomFactor() const { return Columns().GetZoomFactor(); }
    /// Lays nothing out: the caller follows with `LineSizesChanged`.
    void SetZoomFactor(double factor) {
        for (Axis axis : kBothAxes) lines_[axis].SetZoomFactor(factor);
    }

    [[nodiscard]] int32_t GetColumnCount() const { return Columns().GetCount(); }
    [[nodiscard]] int32_t GetColumnWidth(int32_t column, Zoom zoom) const {
        return Columns().GetSize(column, zoom);
    }
    [[nodiscard]] int32_t GetColumnLeft(int32_t column, Zoom zoom) const {
        return Columns().GetStart(column, zoom);
    }
    [[nodiscard]] int32_t GetColumnRight(int32_t column, Zoom zoom) const {
        return Columns().GetEnd(column, zoom);
    }
    [[nodiscard]] int32_t GetColumnAt(int32_t x, Zoom zoom) const { return Columns().LineAt(x, zoom); }
    [[nodiscard]] bool IsColumnShown(int32_t column) const { return Columns().IsShown(column); }

    [[nodiscard]] int32_t GetRowCount() const { return Rows().GetCount(); }
    [[nodiscard]] int32_t GetRowHeight(int32_t row, Zoom zoom) const { return Rows().GetSize(row, zoom); }
    [[nodiscard]] int32_t GetRowTop(int32_t row, Zoom zoom) const { return Rows().GetStart(row, zoom); }
    [[nodiscard]] int32_t GetRowBottom(int32_t row, Zoom zoom) const { return Rows().GetEnd(row, zoom); }
    [[nodiscard]] int32_t GetRowAt(int32_t y, Zoom zoom) const { return Rows().LineAt(y, zoom); }
    [[nodiscard]] bool IsRowShown(int32_t row) const { return Rows().IsShown(row); }

    /// Either coordinate is 0 where the position misses.
    [[nodiscard]] VCellPosition GetCellAt(int32_t x, int32_t y, Zoom zoom) const {
        return {GetColumnAt(x, zoom), GetRowAt(y, zoom)};
    }
    [[nodiscard]] VCellPosition GetCellAtClamped(int32_t x, int32_t y, Zoom zoom) const {
        return {Columns().LineAtClamped(x, zoom), Rows().LineAtClamped(y, zoom)};
    }

    /// Whether the range is in order and each bound is a line of the grid or `kEndOfSheet`.
    [[nodiscard]] bool IsRangeInGrid(const VCellRange& range) const {
        for (Axis axis : kBothAxes) {
            const auto exists = [&](int32_t line) {
                return line <= Lines(axis).GetCount() || line == kEndOfSheet;
            };
            const int32_t first = range.First(axis);
            if (first < 1 || first > range.Last(axis) || !exists(first) || !exists(range.Last(axis)))
                return false;
        }
        return true;
    }

protected:
    VGridLines& MutableLines(Axis axis) { return lines_[axis]; }

private:
    PerAxis<VGridLines> lines_{{Axis::kColumns, kInitialColumnWidth}, {Axis::kRows, kInitialRowHeight}};
};

}  // namespace oldpack
