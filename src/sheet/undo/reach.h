#pragma once

#include <array>

#include "model/cells/range.h"

/// The parts of a document that undo records put back.
enum class tsAspect : uint8_t {
    kContents,
    kStyles,
    kBorders,
    kNames,
    kColumns,  ///< Their titles and page breaks.
    kRows,
    kColumnSizes,  ///< And whether they show.
    kRowSizes,
    kFontNames,   ///< The list to which styles refer. Nearly every step for a style puts it back.
    kStyleLists,  ///< The default styles, style sheets, formats and filters.
    kLocks,  ///< Cells that are locked, hidden or titles from now on, with a style or without, if only again.
    kNewLocks,     ///< Those of them that were not so before.
    kLockChanges,  ///< Cells that are locked or opened, and all that comes among them later.
    kRescued,      ///< Contents whose place had gone, and for which a step has found another cell.
};
inline constexpr size_t kAspectCount = static_cast<size_t>(tsAspect::kRescued) + 1;

[[nodiscard]] constexpr tsAspect AspectOfLines(Axis axis) {
    return axis == Axis::kColumns ? tsAspect::kColumns : tsAspect::kRows;
}
[[nodiscard]] constexpr tsAspect AspectOfSizes(Axis axis) {
    return axis == Axis::kColumns ? tsAspect::kColumnSizes : tsAspect::kRowSizes;
}

/// What an undo step overwrites, or what an edit has changed: a rectangle around it for each aspect.
class tsReach {
public:
    /// Nothing.
    tsReach() = default;
    explicit tsReach(tsAspect aspect, const tsRange& range = tsRange::WholeSheet()) { Add(aspect, range); }

    /// The settings of these columns or rows.
    [[nodiscard]] static tsReach OfLines(Axis axis, int32_t first, int32_t last);
    /// Only their sizes, and whether they show.
    [[nodiscard]] static tsReach OfSizes(Axis axis, int32_t first, int32_t last);
    /// Whatever these cells hold, which go to other positions.
    [[nodiscard]] static tsReach OfMove(const tsRange& cells);
    /// Lines that come or go with all they hold, and push on those behind them.
    [[nodiscard]] static tsReach OfShift(const tsLineSpan& lines);

    void Add(tsAspect aspect, const tsRange& range);
    void Add(const tsReach& other);

    /// Empty for an aspect that is left alone.
    [[nodiscard]] const tsRange& operator[](tsAspect aspect) const {
        return ranges_[static_cast<size_t>(aspect)];
    }
    /// Those that are not empty.
    [[nodiscard]] VCellRangeList ListRanges() const;
    /// The cells that change their positions; empty when none do.
    [[nodiscard]] const tsRange& GetMovedCells() const { return moved_; }
    /// Whether the change is a part of this. What moves cells also answers for what follows them.
    [[nodiscard]] bool Covers(tsAspect aspect, const tsRange& range) const;

private:
    std::array<tsRange, kAspectCount> ranges_;
    tsRange moved_;
};
