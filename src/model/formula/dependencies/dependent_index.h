#pragma once

#include <compare>
#include <cstdint>
#include <vector>

#include "model/formula/code/cell_reference.h"
#include "model/formula/dependencies/shared_ranges.h"
#include "views/grid/rect_index.h"
#include "views/grid/sorted_blocks.h"

class tsEncodedFormula;

/// Finds the formulas of a sheet that read a cell or block of it, in time proportional to their number.
///
/// It is ordered by what is read only. A formula is removed by showing it again as it was added. While a
/// structure change is being followed, two formulas may be listed under one position.
class tsDependentIndex {
public:
    /// Dead references are left out.
    void Add(tsCellPosition position, const tsEncodedFormula& formula);
    void Remove(tsCellPosition position, const tsEncodedFormula& formula, tsReadDepth depth = {});
    void Clear();
    /// Removes a formula that is going to be added again.
    void Suspend(tsCellPosition position, const tsEncodedFormula& formula, tsReadDepth depth);

    /// Lets the formula read its fixed ranges, like `$A$1:$B$9`, less deep than before or deeper. What it has
    /// read has to be stated when it is taken out.
    void ChangeDepth(tsCellPosition position, const tsEncodedFormula& formula, tsReadDepth before,
                     tsReadDepth after);

    // A formula that reaches a cell by its name is listed from its evaluation until it is taken.

    void AddNameReader(tsCellPosition position, tsCellPosition named);
    void TakeNameReaders(const tsRange& block, std::vector<tsCellPosition>& dependents);

    /// Whether a formula counts that refers to a cell without having read it.
    enum class Readers : bool { kActual, kAll };
    /// Appends, in no useful order and perhaps repeatedly, the formulas that read a cell of `block`.
    /// References to the first or last linked row count as reading all of `linked_rows`.
    void CollectDependents(const tsRange& block, tsLinkedRows linked_rows,
                           std::vector<tsCellPosition>& dependents, Readers readers = Readers::kActual) const;

    /// A plain reference. A range of one cell is still a range.
    struct Dependency {
        tsCellPosition dependent;
        bool is_range;
        tsRange read;

        friend bool operator==(const Dependency&, const Dependency&) = default;
    };
    /// All but those on linked rows, by dependent, and for each its cells before its ranges.
    [[nodiscard]] std::vector<Dependency> ListDependencies() const;

private:
    enum class Edit : uint8_t { kAdd, kRemove, kSuspend };

    struct CellDependency {
        tsCellPosition read;
        tsCellPosition dependent;

        friend auto operator<=>(const CellDependency&, const CellDependency&) = default;
        bool operator<(tsCellPosition cell) const { return read < cell; }
    };

    struct Reader {
        tsCellPosition position;
        uint32_t identity;  ///< Tells the formulas of one position apart.

        friend auto operator<=>(const Reader&, const Reader&) = default;
    };

    [[nodiscard]] static Reader ReaderOf(tsCellPosition position, const tsEncodedFormula& formula);
    void Apply(Edit edit, tsCellPosition position, const tsEncodedFormula& formula, tsReadDepth depth);
    void ApplyToRange(Edit edit, Reader reader, tsReadDepth depth, const tsTokenCellRef& first,
                      const tsTokenCellRef& second);
    void ExtendReach(const tsRange& read);

    tsRange reach_;  ///< Covers all cells that its formulas have ever read.
    VSortedBlocks<CellDependency> cells_;
    VSortedBlocks<CellDependency> named_cells_;
    VRectIndex<Reader> ranges_;
    tsSharedRanges absolute_ranges_;  // `$A$1:$B$9`: what formulas have in common, they mostly fix.
    // What formulas read of linked rows. That is held as whole columns, since the rows change without notice.
    VRectIndex<Reader> linked_;
    VRectIndex<Reader> half_linked_;  // Ranges from a plain row to a linked one.
};
