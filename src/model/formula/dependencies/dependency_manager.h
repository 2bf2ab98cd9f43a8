#pragma once

#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "model/cells/cell_data.h"
#include "model/formula/calc_request.h"
#include "model/formula/dependencies/dependent_index.h"
#include "model/formula/memos/column_memos.h"

class tsCellFormula;

/// Knows what the formulas of one sheet read, and drops their results when that changes.
///
/// To recalculate a formula is to drop its result, have it redrawn, and pass the change on to its dependents,
/// to any depth and without recursion; it computes when it is next read. With automatic recalculation off,
/// the formula goes on the dirty list instead of passing the change on. Formulas of other areas that read
/// this sheet follow every change in it.
///
/// A formula that is told again although nothing has read it since is put to rest: its ranges leave the index
/// until it is read. So filling a column does not visit, for each cell, all the formulas that read the
/// column.
class tsDependencyManager {
public:
    explicit tsDependencyManager(tsTessera& sheet);
    ~tsDependencyManager();
    tsDependencyManager(const tsDependencyManager&) = delete;
    tsDependencyManager& operator=(const tsDependencyManager&) = delete;

    /// Whether a sheet, which a call into the host may have closed, still exists.
    [[nodiscard]] static bool IsSheetOpen(const tsTessera* sheet);

    /// Forgets all formulas and the dirty list.
    void Clear();

    [[nodiscard]] tsColumnMemos& Memos() { return memos_; }

    // For the formula cells.

    /// True for a formula that is volatile or reads another area; it has to call `NoteEvaluated`.
    bool AddDependencies(tsCellPosition position, const tsCellFormula& formula);
    /// The position and the formula must be as they were added.
    void RemoveDependencies(tsCellPosition position, const tsCellFormula& formula);
    void NoteEvaluated(tsCellPosition position, const tsCellFormula& formula, tsInputs inputs);
    /// Ends the formula's rest, if any.
    void Wake(const tsCellFormula& formula);
    /// The formula has to be recalculated once all cells have followed a structure change.
    void NoteAdjusted(tsCellPosition position) { adjusted_.push_back(position); }

    // Recalculation. The direct dependents are recalculated whether that is automatic or not; the answer is
    // whether any had to be told.

    bool RecalcDependentsOfRange(const tsRange& range, tsCalcStamp stamp);
    /// Of whole columns or rows, and of every linked row in them.
    bool RecalcDependentsOfLines(Axis axis, int32_t first, int32_t last, tsCalcStamp stamp);
    /// Of the linked rows of these columns, however many those are now.
    bool RecalcDependentsOfLinkedColumns(int32_t first, int32_t last, tsCalcStamp stamp);

    void RecalcFormula(tsCellPosition position, tsCalcStamp stamp);
    /// Also recalculates what other areas read of this sheet. Answers `HasVolatileCells`. While recalculation
    /// is automatic, a formula that only a cell name makes volatile follows the name and its cell instead.
    bool RecalcVolatileCells(tsCalcStamp stamp);
    /// Ends a structure change or a move, after every formula has adjusted its references.
    void RecalcAdjustedFormulas();
    /// For a change that dropped this sheet's results by other means.
    void RecalcReadersInOtherAreas(tsCalcStamp stamp);

    [[nodiscard]] bool HasVolatileCells() const { return !volatile_cells_.all.empty(); }

    // The cells that changed while automatic recalculation was off.

    void AddDirtyCells(const tsRange& cells);
    [[nodiscard]] bool HasDirtyCells() const { return !dirty_cells_.empty(); }
    /// Recalculates their dependents and empties the list. Automatic recalculation has to be on.
    void RecalcDirtyCells(tsCalcStamp stamp);

    /// Appends a listing of the plain references and the volatile cells, for diagnosis.
    void DumpDependencies(VString& text) const;

private:
    using Positions = std::vector<tsCellPosition>;

    /// Formulas that are recalculated together. Only those that were computed since the last time take any.
    struct WatchList {
        std::multiset<tsCellPosition> all;
        std::set<tsCellPosition> due;
    };

    template <typename Visitor>
    bool ForEachWatchList(const tsCellFormula& formula, Visitor visit);
    [[nodiscard]] tsCellFormula* FormulaAt(tsCellPosition position) const;
    [[nodiscard]] tsLinkedRows LinkedRows() const;

    bool RecalcDependentsOf(const tsRange& block, tsLinkedRows linked_rows, tsCalcStamp stamp);
    void CollectDependents(const tsRange& block, tsLinkedRows linked_rows, Positions& dependents);
    void PutToRest(tsCellPosition position, const tsCellFormula& formula);
    void WakeAllIfInDoubt();
    /// Appends the sheets in which that dropped a result.
    static void RecalcReadersOf(const tsTessera& source, tsCalcStamp stamp,
                                std::vector<const tsTessera*>& changed);
    /// These two stay within this sheet, and answer whether any result was dropped.
    bool Spread(Positions pending, tsCalcStamp stamp);
    bool Refresh(WatchList& list, tsCalcStamp stamp);

    tsTessera& sheet_;
    tsDependentIndex index_;
    WatchList volatile_cells_;
    std::map<std::wstring, WatchList, std::less<>> area_readers_;  // By the name of the area that they read.
    std::vector<tsRange> dirty_cells_;
    Positions adjusted_;
    std::unordered_map<const tsCellFormula*, tsCellPosition> resting_;
    tsCalcStamp doubt_before_rest_ = 0;
    uint64_t names_revision_ = 0;
    tsColumnMemos memos_;
};
