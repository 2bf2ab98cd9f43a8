#pragma once

#include <optional>
#include <span>

#include "model/borders/border_line.h"
#include "model/cells/range_index.h"

/// A line that lies on the left side, or on the top side, of every cell of a range. The right and bottom
/// borders of a block are therefore edges of the next column and row, which may lie one past the grid.
struct tsRangeEdge {
    tsBorderLine line;
    tsRange range;

    friend bool operator==(const tsRangeEdge&, const tsRangeEdge&) = default;
};

inline constexpr int32_t kStoredEdgeSize = 4 + kStoredRangeSize;

[[nodiscard]] tsRangeEdge ReadRangeEdge(VStream& stream);
void WriteRangeEdge(const tsRangeEdge& edge, VStream& stream);

/// All the borders of a sheet. Throughout, `between` chooses the vertical lines (`Axis::kColumns`) or the
/// horizontal ones (`Axis::kRows`), and `grid_end` is the last cell of the grid.
class tsEdgeList {
public:
    using Edges = tsRangeIndex<tsRangeEdge>;

    [[nodiscard]] const Edges& GetEdges(Axis between) const { return edges_[between]; }

    /// The line on the left or top side of the cell; not set when there is none.
    [[nodiscard]] tsBorderLine GetLineAt(Axis between, tsCellPosition cell) const;

    /// The lines that all cells of the ranges have in common on their left and on their top side. The three
    /// lines of a group are equal, and not set where the styles differ.
    [[nodiscard]] tsBorders CollectBorders(std::span<const tsRange> ranges) const;

    /// Widens `last_used` so that it takes in the bordered cells within `clip`. In a large grid, lines along
    /// a whole row or column do not tell where in it the used cells end, and count there with their first
    /// cell.
    void WidenExtent(tsCellPosition& last_used, const tsRange& clip, tsCellPosition grid_end) const;

    /// Replaces the line on the left or top side of every cell of the range.
    void SetEdges(Axis between, const tsRange& range, const tsBorderLine& line);
    /// Sets those lines around and inside the range that `borders` sets.
    void ApplyBorders(const tsRange& range, const tsBorders& borders);
    /// Replaces every line around and inside the range by what `other` has there.
    void CopyFrom(const tsEdgeList& other, const tsRange& range);
    /// The cells on whose sides another list has other lines.
    [[nodiscard]] VCellRangeList FindDifferences(const tsEdgeList& other) const;
    /// Removes every line around and inside the range.
    void ClearRange(const tsRange& range);
    void DeleteAll();

    void InsertLines(const tsLineSpan& inserted);
    void DeleteLines(const tsLineSpan& deleted);
    /// Follows the block `source` to its new top left cell.
    void MoveCells(const tsRange& source, tsCellPosition destination, tsMoveKind kind,
                   tsCellPosition grid_end);

    /// Sets the stored edges over those that are there. Throws `tsLanguageError`.
    void Read(VStream& stream);
    void Write(VStream& stream) const;

private:
    void ApplyGroup(Axis between, const tsRange& range, const tsBorderGroup& group);

    PerAxis<Edges> edges_;
};
