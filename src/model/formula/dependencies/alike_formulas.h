#pragma once

#include <vector>

#include "model/formula/code/encoded_formula.h"
#include "model/formula/dependencies/formula_rows.h"

/// Finds the formulas that read a cell, among those that share their code because they were entered alike, as
/// the formulas of a filled column do. What they read follows from the code and from where they stand, so
/// this keeps little more than their row numbers.
class tsAlikeFormulas {
public:
    /// Lists a formula. False for one that has to be listed elsewhere.
    [[nodiscard]] bool Add(tsCellPosition position, const tsEncodedFormula& formula);

    // For a formula that is listed here. `depth` is how deep it reads its fixed ranges, like `$A$1:$B$9`.

    void Remove(tsCellPosition position, const tsEncodedFormula& formula, tsReadDepth depth);
    void ChangeDepth(tsCellPosition position, const tsEncodedFormula& formula, tsReadDepth before,
                     tsReadDepth after);

    void Clear() { groups_.clear(); }

    /// Appends, in no useful order and perhaps repeatedly, the formulas that read a cell of `block`. Of the
    /// fixed ranges, only those count that are read as deep as `least`.
    void CollectDependents(const tsRange& block, tsReadDepth least,
                           std::vector<tsCellPosition>& dependents) const;

    /// Calls `visit(position, formula)` for every formula.
    template <typename Visitor>
    void ForEach(Visitor visit) const {
        for (const Group& group : groups_) {
            const tsFormulaRows& rows = group.references.empty() ? group.range_readers : group.readers;
            rows.ForEachFrom(tsReadDepth::DownTo(0),
                             [&](tsCellPosition position) { visit(position, group.formula); });
        }
    }

private:
    /// A reference to a cell, or to the block between two.
    struct Reference {
        tsTokenCellRef first;
        tsTokenCellRef second;
    };
    struct Group {
        tsEncodedFormula formula;
        std::vector<Reference> references = {};  ///< All but the fixed ranges.
        std::vector<tsRange> fixed_ranges = {};
        tsRange reach;                     ///< Covers all cells that the references have ever designated.
        tsFormulaRows readers = {};        ///< Of the references.
        tsFormulaRows range_readers = {};  ///< Of the fixed ranges.

        /// False when the formula refers to no cell, to many, or to one that does not follow from its
        /// position.
        bool TakeReferences();
        void ExtendReach(tsCellPosition reader);
        [[nodiscard]] bool IsEmpty() const { return readers.IsEmpty() && range_readers.IsEmpty(); }
    };

    [[nodiscard]] Group* FindGroup(const tsEncodedFormula& formula);
    /// Adds a group for the formula; null when there is no room for another.
    Group* AddGroup(const tsEncodedFormula& formula);

    std::vector<Group> groups_;  ///< A few, since each search tries all their references.
};
