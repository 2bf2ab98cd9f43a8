#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "model/cells/cell_data.h"
#include "model/formula/calc_request.h"
#include "model/formula/dependencies/alike_formulas.h"
#include "model/formula/dependencies/dependent_index.h"
#include "model/formula/memos/column_memos.h"
#include "model/formula/reference_adjustment.h"

class tsCellFormula;

/// Knows what the formulas of one sheet read, and drops their results when that changes.
///
/// To recalculate a formula is to drop its result, have it redrawn, and pass the change on to its dependents,
/// to any depth and without recursion; it computes when it is next read. Formulas of other areas that read
/// this sheet follow every change in it.
///
/// `formula_state.h` has the states of a formula and the rules for who is told. Resting formulas are there so
/// that filling a column does not visit, for each cell, all the formulas that read the column.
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
    /// For a sheet that is being deleted: its formulas need not be removed one by one.
    void Close();

    [[nodiscard]] tsColumnMemos& Memos() { return memos_; }
    /// The memos for reading. Those that hold failures over names are gone once such a name has turned up.
    [[nodiscard]] tsColumnMemos& CurrentMemos();

    // For the formula cells.

    /// Lists a formula by what it reads. True for one that is volatile or reads another area; it has to call
    /// `NoteEvaluated`.
    bool AddDependencies(tsCellPosition position, tsCellFormula& formula);
    /// Takes a formula off the lists. The position and the formula must be as they were added.
    void RemoveDependencies(tsCellPosition position, tsCellFormula& formula);
    void NoteEvaluated(tsCellPosition position, const tsCellFormula& formula, tsInputs inputs);
    /// For a formula that calls `NoteEvaluated`, while it is computed: it has come to a cell that its token
    /// names, or to another area.
    void NoteReading(tsCellPosition position, tsToken token, tsCellPosition read);
    /// The formula has a new result or failure, or has lost it.
    void NoteOutcome(tsCellPosition position, tsCellFormula& formula);
    /// The formula is about to have a result in place of a failure, although nothing has changed. Readers
    /// that are being computed have not seen the failure, as none is tried twice in one request.
    void NoteRecovery(tsCellPosition position);
    /// The formula's new result does not depend on what lies deeper in its ranges.
    void SetReadDepth(tsCellPosition position, tsCellFormula& formula, tsReadDepth depth);
    /// Ends the formula's rest, if any.
    void Wake(tsCellFormula& formula);
    /// The formula has to be recalculated once all cells have followed a structure change.
    void NoteAdjusted(tsCellPosition position) { adjusted_.push_back(position); }

    // Recalculation. The direct dependents are recalculated whether that is automatic or not; the answer is
    // whether any had to be told.

    bool RecalcDependentsOfRange(const tsRange& range, tsCalcStamp stamp);
    /// Recalculates the dependents of whole columns or rows, and of every linked row in them.
    bool RecalcDependentsOfLines(Axis axis, int32_t first, int32_t last, tsCalcStamp stamp);
    /// Recalculates the dependents of the linked rows of these columns, however many those are now.
    bool RecalcDependentsOfLinkedColumns(int32_t first, int32_t last, tsCalcStamp stamp);

    void RecalcFormula(tsCellPosition position, tsCalcStamp stamp);
    /// Recalculates the volatile cells, and what other areas read of this sheet. Answers `HasVolatileCells`.
    /// While recalculation is automatic, a formula that only a cell name makes volatile follows the name and
    /// its cell instead.
    bool RecalcVolatileCells(tsCalcStamp stamp);
    /// Appends the formulas outside the moved block that have to follow the move.
    void CollectFormulasToAdjust(const tsBlockMove& move, std::vector<tsCellPosition>& formulas);
    /// Ends a structure change or a move, after the formulas have adjusted their references.
    void RecalcAdjustedFormulas();
    /// Whether formulas that read other areas keep the results that they have. On paper and off the screen,
    /// an open area of that name may be of another record.
    void KeepResultsOverAreas(bool keep) { keeps_results_over_areas_ = keep; }
    /// For formulas that have come with the results of another time: recalculates what reads other areas or
    /// the current record, and what has read a failure over something that may be there now. If there are
    /// any, or the sheet `shows_host_data`, it also recalculates what finds cells by their names.
    void RecalcStoredResults(tsCalcStamp stamp, bool shows_host_data);
    /// For a change that dropped this sheet's results by other means.
    void RecalcReadersInOtherAreas(tsCalcStamp stamp);

    [[nodiscard]] bool HasVolatileCells() const { return !volatile_cells_.all.empty(); }
    /// Whether there are volatile cells, or changes that wait.
    [[nodiscard]] bool NeedsRecalculation() const { return HasVolatileCells() || !dirty_cells_.empty(); }
    [[nodiscard]] bool ReadsOtherAreas() const { return !area_readers_.empty(); }
    /// Whether computing a formula of this sheet may have the host run something, which may change anything.
    [[nodiscard]] bool MayCallHost() const;

    // The cells that changed while automatic recalculation was off.

    /// Passes a change on while recalculation is not automatic.
    void AddDirtyCells(const tsRange& cells, tsCalcStamp stamp);
    /// To be followed by `NoteOutcome` for every formula when automatic recalculation has been switched off.
    void ForgetFollowers() { followers_.Clear(); }
    /// Recalculates the dependents of the dirty cells, and forgets these. Automatic recalculation has to be
    /// on.
    void RecalcDirtyCells(tsCalcStamp stamp);

    /// Appends a listing of the plain references and the volatile cells, for diagnosis.
    void DumpDependencies(VString& text) const;

#ifdef NDEBUG
    void CheckNextFormulas() {}
#else
    /// Ends the program if one of the next few formulas of the sheet breaks a rule of `formula_state.h`.
    void CheckNextFormulas();
#endif

private:
    using Positions = std::vector<tsCellPosition>;

    /// Formulas that are recalculated together. Only those that were computed since the last time take any.
    struct WatchList {
        std::multiset<tsCellPosition> all;
        std::set<tsCellPosition> due;
    };

    struct Rest {
        tsCellFormula* formula = nullptr;
        tsCellPosition position;

        friend auto operator<=>(const Rest&, const Rest&) = default;
        bool operator<(const tsCellFormula* other) const { return std::less()(formula, other); }
    };

    template <typename Visitor>
    bool ForEachWatchList(const tsCellFormula& formula, Visitor visit);
    [[nodiscard]] tsCellFormula* FormulaAt(tsCellPosition position) const;
    [[nodiscard]] tsLinkedRows LinkedRows() const;

    bool RecalcDependentsOf(const tsRange& block, tsLinkedRows linked_rows, tsCalcStamp stamp);
    void CollectDependents(const tsRange& block, tsLinkedRows linked_rows, Positions& dependents);
    void AddFollower(tsCellPosition position, tsCellFormula& formula);
    void RemoveFollower(tsCellPosition position, tsCellFormula& formula);
    /// Appends the followers that read the block, and puts that on the dirty list for the other readers.
    void CollectFollowers(const tsRange& block, tsLinkedRows linked_rows, Positions& followers);
    void List(tsCellPosition position, tsCellFormula& formula);
    void PutToRest(tsCellPosition position, tsCellFormula& formula);
    void EndRest(const Rest& rest);
    /// Takes the formula off the list of those at rest; none when it is not there.
    std::optional<Rest> TakeRest(const tsCellFormula& formula);
    void WakeAll();
    void WakeAllIfInDoubt();
    /// Recalculates what reads `source` in other areas. Appends the sheets in which that dropped a result.
    static void RecalcReadersOf(const tsTessera& source, tsCalcStamp stamp,
                                std::vector<const tsTessera*>& changed);
    /// The rule that the formula breaks; null when it keeps them all.
    [[nodiscard]] const char* FindBreach(tsCellPosition position, tsCellFormula& formula) const;
    [[nodiscard]] bool IsFoundByAllItReads(tsCellPosition position, const tsCellFormula& formula) const;
    [[nodiscard]] bool IsOnItsLists(tsCellPosition position, const tsCellFormula& formula,
                                    bool has_outcome) const;
    // `Spread` and `Refresh` stay within this sheet, and answer whether any result was dropped.
    bool Spread(Positions pending, tsCalcStamp stamp);
    bool Refresh(WatchList& list, tsCalcStamp stamp);
    void RefreshVolatileCells(tsCalcStamp stamp);

    tsTessera& sheet_;
    bool keeps_results_over_areas_ = false;
    bool is_closed_ = false;  ///< Formulas are no longer added, removed or put to rest.
    tsAlikeFormulas alike_;
    tsDependentIndex index_;      // The other formulas.
    tsDependentIndex followers_;  // Kept only while recalculation is not automatic.
    WatchList volatile_cells_;
    std::map<std::wstring, WatchList, std::less<>> area_readers_;  // By the name of the area that they read.
    std::vector<tsRange> dirty_cells_;
    Positions adjusted_;
    VSortedBlocks<Rest> resting_;
    tsCalcStamp doubt_before_rest_ = 0;
    uint64_t names_revision_ = 0;
    uint64_t missing_names_ = 0;
    tsCellPosition last_checked_;  // By `CheckNextFormulas`.
    tsColumnMemos memos_;
};
