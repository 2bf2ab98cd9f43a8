#pragma once

#include "model/formula/reference_adjustment.h"
#include "sheet/undo/reach.h"
#include "views/grid/rect_index.h"

/// Where the sheet has changed without a record: rectangles for each aspect of the document. Neighbours are
/// joined, so that a program may write any number of cells one by one.
class tsChangedPlaces {
public:
    [[nodiscard]] bool IsEmpty() const;
    [[nodiscard]] bool Has(tsAspect aspect) const { return !latest_[IndexOf(aspect)].IsEmpty(); }
    [[nodiscard]] bool Meet(tsAspect aspect, const tsRange& range) const;
    [[nodiscard]] bool Meet(const tsReach& reach) const;
    /// What of the ranges has not changed.
    [[nodiscard]] VCellRangeList LeftOf(tsAspect aspect, const VCellRangeList& ranges) const;

    void Add(tsAspect aspect, const tsRange& range);

    /// Calls `visit(aspect, range)`. Ranges may overlap.
    template <typename Visitor>
    void ForEach(Visitor visit) const {
        for (size_t index = 0; index < kAspectCount; ++index) {
            for (const tsRange& range : {latest_[index], block_[index]}) {
                if (!range.IsEmpty()) visit(static_cast<tsAspect>(index), range);
            }
        }
        others_.ForEachIntersecting(tsRange::WholeSheet(),
                                    [&](const tsRange& range, tsAspect aspect) { visit(aspect, range); });
    }

    /// The places once the sheet's structure has changed. When whole columns or rows move, all that belongs
    /// to them goes along.
    [[nodiscard]] tsChangedPlaces After(const tsSheetChange& change) const;

private:
    static constexpr size_t IndexOf(tsAspect aspect) { return static_cast<size_t>(aspect); }

    std::array<tsRange, kAspectCount> latest_;  ///< Grows while neighbours come.
    std::array<tsRange, kAspectCount> block_;   ///< Grows by whole runs of them.
    VRectIndex<tsAspect> others_;
};
