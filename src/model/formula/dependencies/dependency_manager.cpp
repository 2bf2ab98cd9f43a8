/*
 * Passes a change on to the formulas that read the changed cells, first within the sheet and then
 * across sheets. An entry point collects the first readers from `alike_` and `index_`; `Spread`
 * drops their results and collects the readers of each in turn; `RecalcReadersInOtherAreas` goes
 * on to other sheets through the shared set `gAreaReaders`. Resting formulas are missing from what
 * is collected, so those in doubt have to be woken before. Formulas whose reads the lists cannot
 * tell wait in watch lists, where a refresh takes those that are due. While recalculation is not
 * automatic, `Spread` goes on through followers and name readers, and the changed blocks gather in
 * `dirty_cells_`.
 */
#include "model/formula/dependencies/dependency_manager.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "model/cells/cell_names.h"
#include "model/formula/dependencies/missing_names.h"
#include "model/formula/formula_cell.h"
#include "model/formula/host_access.h"
#include "model/formula/own_changes.h"
#include "model/formula/repeats.h"
#include "model/sheet_access.h"

namespace {

// Compared by address only, so a pointer to a sheet that is gone can be looked up without being
// followed.
std::set<const tsTessera*> gOpenSheets;
/// Those whose formulas read other areas. Areas know each other by name only, and meet here: no sheet keeps a
/// pointer to another.
std::set<tsDependencyManager*> gAreaReaders;

// Given instead of `LinkedRows()` where a reader of any linked row counts as touched, whatever the
// extent is at the moment.
constexpr tsLinkedRows kAnyLinkedRows{0, kEndOfSheet, kEndOfSheet};

/// Whether only an evaluation tells which cells of the sheet it reads.
bool FindsCellsByText(const tsCellFormula& formula) {
    for (const tsToken token : formula.GetCode().Tokens()) {
        const tsFunction function = FunctionOf(token.Code());
        if (token.Code() == TSFormulaToken::kCellName || function == tsFunction::kCell ||
            function == tsFunction::kRange)
            return true;
    }
    return false;
}

// Judges by the code alone, so the answer is also true when no area of that name is open.
bool ReadsAreas(const tsCellFormula& formula) {
    for (const tsToken token : formula.GetCode().Tokens()) {
        if (IsQualifiedToken(token.Code())) return true;
    }
    return false;
}

/// Answers whether a formula reads a field of a table that has a current record, and asks once for each
/// table.
class FieldReaders {
public:
    bool operator()(const tsCellFormula& formula) {
        for (const tsToken token : formula.GetCode().Tokens()) {
            if (token.Code() != TSFormulaToken::kField) continue;
            const auto [known, is_new] = tables_.try_emplace(token.Field().table);
            // The entry is made first and filled only when new: ten formulas that read table 5
            // cost one question to the host. This works only while one object is used for all the
            // formulas.
            if (is_new) known->second = host_access::HasCurrentRecord(known->first);
            if (known->second) return true;
        }
        return false;
    }

private:
    std::map<int16_t, bool> tables_;
};

}  // namespace

tsDependencyManager::tsDependencyManager(tsTessera& sheet) : sheet_(sheet), memos_(sheet) {
    gOpenSheets.insert(&sheet_);
}

// Both sets hold plain pointers, so the entries must go before the objects do.
tsDependencyManager::~tsDependencyManager() {
    gOpenSheets.erase(&sheet_);
    gAreaReaders.erase(this);
}

bool tsDependencyManager::IsSheetOpen(const tsTessera* sheet) {
    return gOpenSheets.contains(sheet);
}

void tsDependencyManager::Clear() {
    alike_.Clear();
    index_.Clear();
    followers_.Clear();
    volatile_cells_ = {};
    area_readers_.clear();
    gAreaReaders.erase(this);
    dirty_cells_.clear();
    adjusted_.clear();
    resting_ = {};
    memos_.Clear();
    // Comes last, when this sheet's own lists are empty, so that only readers in other sheets are
    // told.
    RecalcReadersInOtherAreas(NextCalcStamp());
}

tsColumnMemos& tsDependencyManager::CurrentMemos() {
    const uint64_t revision = tsMissingNames::GetRevision();
    // `exchange` stores the new revision and gives back the old one. With 4 stored and 5 current
    // the memos are cleared once; the next call compares 5 with 5 and keeps them.
    if (std::exchange(missing_names_, revision) != revision) memos_.Clear();
    return memos_;
}

void tsDependencyManager::Close() {
    Clear();
    // From here on `AddDependencies`, `RemoveDependencies` and `PutToRest` return at once, so
    // formulas that go later do not search the emptied lists.
    is_closed_ = true;
}

// Calls `visit` with the volatile list, if the formula is volatile, and with the list of every
// area that its tokens name. A missing area list is made before the visit and an empty one removed
// after it, so the same walk serves for adding, removing and marking as due. It also keeps this
// manager in `gAreaReaders` just as long as `area_readers_` has entries. The answer is whether any
// list was visited.
template <typename Visitor>
bool tsDependencyManager::ForEachWatchList(const tsCellFormula& formula, Visitor visit) {
    const bool is_volatile = formula.GetCode() && formula.IsVolatile();
    if (is_volatile) visit(volatile_cells_);
    bool reads_areas = false;
    for (const tsToken token : formula.GetCode().Tokens()) {
        if (!IsQualifiedToken(token.Code())) continue;
        const auto readers = area_readers_.try_emplace(std::wstring(token.Text())).first;
        // A formula that names the same area in two tokens is visited twice, so `all` holds its
        // position twice, and the two visits on removal take both off.
        visit(readers->second);
        if (readers->second.all.empty()) area_readers_.erase(readers);
        reads_areas = true;
    }
    if (!reads_areas) return is_volatile;
    if (area_readers_.empty()) {
        gAreaReaders.erase(this);
    } else {
        gAreaReaders.insert(this);
    }
    return true;
}

bool tsDependencyManager::AddDependencies(tsCellPosition position, tsCellFormula& formula) {
    if (is_closed_) return false;
    formula.rests_ = false;
    List(position, formula);
    AddFollower(position, formula);
    return ForEachWatchList(formula, [&](WatchList& list) {
        list.all.insert(position);
        // Due from the start, so that the next refresh reaches the formula even before its first
        // evaluation.
        list.due.insert(position);
    });
}

void tsDependencyManager::RemoveDependencies(tsCellPosition position, tsCellFormula& formula) {
    if (is_closed_) return;
    // Has to come first: a resting formula is not listed in the ordinary way, and waking may
    // change `is_alike_`, which decides below where to remove it.
    Wake(formula);
    memos_.Forget(position);
    if (formula.is_alike_) {
        alike_.Remove(position, formula.GetCode(), formula.read_depth_);
    } else {
        index_.Remove(position, formula.GetCode(), formula.read_depth_);
    }
    RemoveFollower(position, formula);
    ForEachWatchList(formula, [&](WatchList& list) {
        if (const auto entry = list.all.find(position); entry != list.all.end()) list.all.erase(entry);
        // The position stays due while another entry for it is left in `all`.
        if (!list.all.contains(position)) list.due.erase(position);
    });
}

void tsDependencyManager::List(tsCellPosition position, tsCellFormula& formula) {
    // `alike_` has the first choice, and what it declines goes to `index_`. The flag records which
    // one took the formula, since removal and changes of depth must go to the same one.
    formula.is_alike_ = alike_.Add(position, formula.GetCode());
    if (!formula.is_alike_) index_.Add(position, formula.GetCode());
}

// Decides how an evaluated formula will be found by the next change. One that only names make
// volatile, with tracked inputs, is listed as a reader of each named cell; one name without a cell
// is enough to make it due instead. All others become due on every list that they belong to.
void tsDependencyManager::NoteEvaluated(tsCellPosition position, const tsCellFormula& formula,
                                        tsInputs inputs) {
    bool is_due = inputs == tsInputs::kUntracked || !formula.IsVolatileOnlyByNames();
    for (const tsToken token : formula.GetCode().Tokens()) {
        if (is_due) break;
        if (token.Code() != TSFormulaToken::kCellName) continue;
        if (const auto named = sheet_access::GetCellNames(sheet_).FindCellByName(VText(token.Text()))) {
            index_.AddNameReader(position, *named);
        } else {
            is_due = true;  // The next change may be that a cell gets the name.
        }
    }
    if (is_due) ForEachWatchList(formula, [&](WatchList& list) { list.due.insert(position); });
}

void tsDependencyManager::NoteReading(tsCellPosition position, tsToken token, tsCellPosition read) {
    if (token.Code() == TSFormulaToken::kCellName) {
        index_.AddNameReader(position, read);
    } else if (IsQualifiedToken(token.Code())) {
        // Marks only the area that the evaluation has reached. A formula that names two areas but
        // came to one of them is due for that one alone.
        const auto readers = area_readers_.find(token.Text());
        if (readers != area_readers_.end()) readers->second.due.insert(position);
    }
}

void tsDependencyManager::NoteOutcome(tsCellPosition position, tsCellFormula& formula) {
    if (sheet_access::IsAutoRecalc(sheet_)) return;
    // Whether a formula follows every change can turn with its outcome, so it is taken off and
    // judged again.
    RemoveFollower(position, formula);
    AddFollower(position, formula);
}

void tsDependencyManager::AddFollower(tsCellPosition position, tsCellFormula& formula) {
    if (sheet_access::IsAutoRecalc(sheet_) || !formula.FollowsEveryChange()) return;
    followers_.Add(position, formula.GetCode());
    formula.is_follower_ = true;
}

void tsDependencyManager::RemoveFollower(tsCellPosition position, tsCellFormula& formula) {
    // Goes by the flag and not by `FollowsEveryChange()`, whose answer may be another one by now
    // than when the formula was added.
    if (formula.is_follower_) followers_.Remove(position, formula.GetCode());
    formula.is_follower_ = false;
}

void tsDependencyManager::NoteRecovery(tsCellPosition position) {
    const tsRange cell = tsRange::OfCell(position);
    const tsCalcStamp stamp = NextCalcStamp();
    Positions readers;
    // Precedes collecting, which would miss the readers at rest.
    WakeAllIfInDoubt();
    alike_.CollectDependents(cell, tsReadDepth::DownTo(cell.top), readers);
    index_.CollectDependents(cell, LinkedRows(), readers);
    // To tell those that wait for this result would have a chain computed again from each of its cells.
    std::erase_if(readers, [&](tsCellPosition reader) {
        const tsCellFormula* formula = FormulaAt(reader);
        return formula && formula->IsBeingEvaluated();
    });
    // Follows the filter above, so name readers are told even while they are being evaluated.
    index_.TakeNameReaders(cell, readers);
    Spread(std::move(readers), stamp);
    RecalcReadersInOtherAreas(stamp);
    CheckNextFormulas();
}

void tsDependencyManager::SetReadDepth(tsCellPosition position, tsCellFormula& formula, tsReadDepth depth) {
    if (depth == formula.read_depth_) return;
    // The field and the listing must change together, because a later removal passes `read_depth_`
    // to find the entry.
    const tsReadDepth before = std::exchange(formula.read_depth_, depth);
    if (formula.is_alike_) {
        alike_.ChangeDepth(position, formula.GetCode(), before, depth);
    } else {
        index_.ChangeDepth(position, formula.GetCode(), before, depth);
    }
}

void tsDependencyManager::PutToRest(tsCellPosition position, tsCellFormula& formula) {
    // One that does not compile reads nothing, and is not told where its cell goes.
    if (is_closed_ || formula.rests_ || !formula.GetCode()) return;
    // The entry is taken off under its old depth, while the field goes back to the default, with
    // which `EndRest` lists the formula again.
    const tsReadDepth depth = std::exchange(formula.read_depth_, {});
    if (formula.is_alike_) {
        alike_.Remove(position, formula.GetCode(), depth);
    } else {
        index_.Suspend(position, formula.GetCode(), depth);
    }
    formula.rests_ = true;
    resting_.Insert({&formula, position});
}

// Expects that the caller has already taken the entry out of `resting_`.
void tsDependencyManager::EndRest(const Rest& rest) {
    const auto [formula, position] = rest;
    formula->rests_ = false;
    if (formula->is_alike_) {
        // An alike formula was removed entirely, so it is placed anew and may end up in `index_`
        // this time. A suspended one goes straight back to `index_`.
        List(position, *formula);
    } else {
        index_.Add(position, formula->GetCode());
    }
}

void tsDependencyManager::Wake(tsCellFormula& formula) {
    if (!formula.rests_) return;
    if (const auto rest = TakeRest(formula)) EndRest(*rest);
}

std::optional<tsDependencyManager::Rest> tsDependencyManager::TakeRest(const tsCellFormula& formula) {
    std::optional<Rest> rest;
    // The visit starts where entries of this formula would stand and stops after one. That entry
    // may belong to the next formula, hence the comparison.
    resting_.VisitFrom(&formula, [&](const Rest& next) {
        if (next.formula == &formula) rest = next;
        return false;
    });
    if (rest) resting_.Erase(*rest);
    return rest;
}

void tsDependencyManager::WakeAllIfInDoubt() {
    // Wakes the resting formulas once for each new doubtful stamp. With 7 stored and 9 as the last
    // one, all wake and 9 is stored; a second call finds 9 and does nothing.
    if (std::exchange(doubt_before_rest_, LastDoubtfulStamp()) != LastDoubtfulStamp()) WakeAll();
}

void tsDependencyManager::WakeAll() {
    // The list is moved out first, so `resting_` is already empty while the formulas are listed
    // again.
    std::exchange(resting_, {}).VisitFrom(Rest(), [&](const Rest& rest) {
        EndRest(rest);
        return true;
    });
}

bool tsDependencyManager::RecalcDependentsOfRange(const tsRange& range, tsCalcStamp stamp) {
    return RecalcDependentsOf(range, LinkedRows(), stamp);
}

bool tsDependencyManager::RecalcDependentsOfLines(Axis axis, int32_t first, int32_t last, tsCalcStamp stamp) {
    return RecalcDependentsOf(tsRange::OfLines(axis, first, last), kAnyLinkedRows, stamp);
}

bool tsDependencyManager::RecalcDependentsOfLinkedColumns(int32_t first, int32_t last, tsCalcStamp stamp) {
    const tsLinkedRows rows = LinkedRows();
    // Without linked rows the last may lie before the first. With first 5 and last 4, `max` gives
    // the block from row 5 to row 5 instead of an inverted one.
    return RecalcDependentsOf({first, rows.first, last, std::max(rows.first, rows.last)}, kAnyLinkedRows,
                              stamp);
}

bool tsDependencyManager::RecalcDependentsOf(const tsRange& block, tsLinkedRows linked_rows,
                                             tsCalcStamp stamp) {
    // Noted ahead of `Spread`, which asks each formula `MayRepeat` while own changes are under
    // way.
    if (StOwnChanges::AreUnderWay()) tsRepeats::NoteChange(sheet_, block);
    Positions dependents;
    WakeAllIfInDoubt();
    CollectDependents(block, linked_rows, dependents);
    // Counts the readers found in this sheet, even if none of them had a result to drop.
    const bool any = !dependents.empty();
    if (any) Spread(std::move(dependents), stamp);
    // Runs even when nothing here reads the block, since a formula in another sheet may read it
    // directly.
    RecalcReadersInOtherAreas(stamp);
    CheckNextFormulas();
    return any;
}

void tsDependencyManager::CollectDependents(const tsRange& block, tsLinkedRows linked_rows,
                                            Positions& dependents) {
    // The top row goes along as the depth that a reader must have reached, so a result settled
    // higher up in its range can be left alone.
    alike_.CollectDependents(block, tsReadDepth::DownTo(block.top), dependents);
    index_.CollectDependents(block, linked_rows, dependents);
    index_.TakeNameReaders(block, dependents);
}

void tsDependencyManager::CollectFollowers(const tsRange& block, tsLinkedRows linked_rows,
                                           Positions& followers) {
    dirty_cells_.push_back(block);
    followers_.CollectDependents(block, linked_rows, followers);
    index_.TakeNameReaders(block, followers);
}

void tsDependencyManager::RecalcFormula(tsCellPosition position, tsCalcStamp stamp) {
    // If no result was dropped, nothing that other areas could have read has changed.
    if (Spread({position}, stamp)) RecalcReadersInOtherAreas(stamp);
}

bool tsDependencyManager::RecalcVolatileCells(tsCalcStamp stamp) {
    tsMissingNames::Forget(sheet_);
    const uint64_t names_revision = sheet_access::GetCellNames(sheet_).GetRevision();
    // A changed set of names can make any name stand for another cell, so all name readers of the
    // sheet are told, wherever their cells are.
    if (std::exchange(names_revision_, names_revision) != names_revision) {
        Positions name_readers;
        index_.TakeNameReaders(tsRange::WholeSheet(), name_readers);
        Spread(std::move(name_readers), stamp);
    }
    RefreshVolatileCells(stamp);
    RecalcReadersInOtherAreas(stamp);
    return HasVolatileCells();
}

void tsDependencyManager::RefreshVolatileCells(tsCalcStamp stamp) {
    if (volatile_cells_.due.empty()) return;
    // What a formula's own method changes is no reason to compute that formula again, unless it reads it.
    if (StCalcRequest::Current() != 0) {
        // Only `due` loses these positions. They stay in `all`, so `NoteEvaluated` can make them
        // due again.
        std::erase_if(volatile_cells_.due, [&](tsCellPosition position) {
            const tsCellFormula* formula = FormulaAt(position);
            return formula && formula->IsBeingEvaluated();
        });
    }
    Refresh(volatile_cells_, stamp);
}

// Asks the volatile formulas only, so one that may call the host has to be on that list to count.
bool tsDependencyManager::MayCallHost() const {
    return std::ranges::any_of(volatile_cells_.all, [&](const tsCellPosition& position) {
        const tsCellFormula* formula = FormulaAt(position);
        return formula && formula->MayCallHost();
    });
}

void tsDependencyManager::CollectFormulasToAdjust(const tsBlockMove& move,
                                                  std::vector<tsCellPosition>& formulas) {
    // Wakes all without asking for doubt: every formula must adjust its references, and those at
    // rest would not be collected.
    WakeAll();
    for (const tsRange& block : {move.source, move.destination, move.overwritten}) {
        // Depth 0 instead of the block's top, because references have to follow the move even
        // where the present result never reached that far.
        alike_.CollectDependents(block, tsReadDepth::DownTo(0), formulas);
        index_.CollectDependents(block, LinkedRows(), formulas, tsDependentIndex::Readers::kAll);
    }
    // What is volatile is recalculated after every change.
    std::ranges::copy(volatile_cells_.all, std::back_inserter(formulas));
    // A volatile formula that also names an area comes from both lists, so a position can be
    // appended more than once.
    for (const auto& [area, readers] : area_readers_)
        std::ranges::copy(readers.all, std::back_inserter(formulas));
}

void tsDependencyManager::RecalcAdjustedFormulas() {
    const tsCalcStamp stamp = NextCalcStamp();
    memos_.Clear();
    // `adjusted_` is emptied as it is handed over, so that the next structure change starts with
    // none.
    Spread(std::exchange(adjusted_, {}), stamp);
    RecalcReadersInOtherAreas(stamp);
    CheckNextFormulas();
}

void tsDependencyManager::RecalcStoredResults(tsCalcStamp stamp, bool shows_host_data) {
    Positions formulas;
    for (const auto& [area, readers] : area_readers_)
        std::ranges::copy(readers.all, std::back_inserter(formulas));
    FieldReaders reads_fields;
    Positions by_text;
    for (const tsCellPosition position : volatile_cells_.all) {
        const tsCellFormula* formula = FormulaAt(position);
        if (!formula) continue;
        // Old are the results that do not last, and those that read a field of a table with a
        // current record.
        const bool is_old = !formula->HasLastingOutcome() || reads_fields(*formula);
        // Formulas that find cells by text are set aside. If B2 is the only one and `formulas` is
        // empty, B2 keeps its result unless `shows_host_data`; one old result in A1 is enough to
        // recalculate both.
        if (is_old || FindsCellsByText(*formula)) (is_old ? formulas : by_text).push_back(position);
    }
    // Nobody knows which cells these have read. Where nothing changes, the document stays as it was saved.
    if (shows_host_data || !formulas.empty()) std::ranges::copy(by_text, std::back_inserter(formulas));
    Spread(std::move(formulas), stamp);
    // Changes may have been waiting when the results were saved.
    if (!sheet_access::IsAutoRecalc(sheet_)) dirty_cells_.push_back(tsRange::WholeSheet());
    RecalcReadersInOtherAreas(stamp);
    CheckNextFormulas();
}

void tsDependencyManager::AddDirtyCells(const tsRange& cells, tsCalcStamp stamp) {
    Positions followers;
    CollectFollowers(cells, LinkedRows(), followers);
    // Stays within this sheet. Other areas hear of the change when `RecalcDirtyCells` goes through
    // `RecalcDependentsOfRange`.
    Spread(std::move(followers), stamp);
    CheckNextFormulas();
}

void tsDependencyManager::RecalcDirtyCells(tsCalcStamp stamp) {
    // The list is moved out before the loop, so a block that is added meanwhile waits for the next
    // call and does not disturb the iteration.
    for (const tsRange& cells : std::exchange(dirty_cells_, {})) RecalcDependentsOfRange(cells, stamp);
}

void tsDependencyManager::RecalcReadersInOtherAreas(tsCalcStamp stamp) {
    if (gAreaReaders.empty()) return;
    std::vector<const tsTessera*> changed;
    RecalcReadersOf(sheet_, stamp, changed);
    // Works off the sheets that lost results. If a second sheet reads this one and a third reads
    // the second, the second is pushed and then leads to the third. Sheets that read each other do
    // not keep this going, because `Refresh` empties `due` and only a sheet with a dropped result
    // is pushed.
    while (!changed.empty()) {
        const tsTessera* source = changed.back();
        changed.pop_back();
        RecalcReadersOf(*source, stamp, changed);
    }
}

void tsDependencyManager::RecalcReadersOf(const tsTessera& source, tsCalcStamp stamp,
                                          std::vector<const tsTessera*>& changed) {
    for (tsDependencyManager* manager : gAreaReaders) {
        for (auto& [area, readers] : manager->area_readers_) {
            if (readers.due.empty()) continue;
            // An area that closes may have given up its name before its sheet goes.
            const tsTessera* read = sheet_access::FindSheetByAreaName(area, manager->sheet_);
            // A name that leads to no sheet counts as a match, so its readers are told whichever
            // sheet has changed.
            if (read && read != &source) continue;
            if (!manager->Refresh(readers, stamp)) continue;
            // Volatile formulas may find the readers by their names, or by texts.
            manager->RefreshVolatileCells(stamp);
            changed.push_back(&manager->sheet_);
        }
    }
}

// Takes positions off a stack, drops each result and pushes the readers of that cell. If B1 reads
// A1 and C1 reads B1, a change of A1 starts with B1, which brings in C1, which brings in nothing.
// Where `DropResult` answers false the branch ends, which also stops the walk around a circular
// reference.
bool tsDependencyManager::Spread(Positions pending, tsCalcStamp stamp) {
    if (pending.empty()) return false;
    // Done once before the loop. Formulas that the loop itself puts to rest stay off the lists, so
    // further cells in `pending` do not find them again.
    WakeAllIfInDoubt();
    const bool automatic = sheet_access::IsAutoRecalc(sheet_);
    const tsLinkedRows linked_rows = LinkedRows();
    bool any = false;
    while (!pending.empty()) {
        const tsCellPosition position = pending.back();
        pending.pop_back();
        tsCellFormula* formula = FormulaAt(position);
        if (!formula) continue;
        const bool keeps = keeps_results_over_areas_ && formula->HasLastingOutcome() && ReadsAreas(*formula);
        // A kept result breaks the chain here, so resting formulas can no longer count on having
        // been told. The newer stamp makes the next `WakeAllIfInDoubt` wake them.
        if (keeps) NoteDoubtfulStamp();
        if (keeps || (StOwnChanges::AreUnderWay() && !formula->MayRepeat())) {
            NoteEvaluated(position, *formula, tsInputs::kUntracked);  // The next change still has to find it.
            continue;
        }
        if (!formula->DropResult(stamp)) {
            // To tell a single one in vain costs less than a rest.
            if (formula->IsDropped() && !pending.empty()) PutToRest(position, *formula);
            continue;
        }

        any = true;
        // Without a result it depends on all that it refers to, and so do those that will read it.
        if (formula->read_depth_ != tsReadDepth()) PutToRest(position, *formula);
        memos_.Forget(position);
        sheet_access::InvalidateCell(sheet_, position);
        if (automatic) {
            CollectDependents(tsRange::OfCell(position), linked_rows, pending);
        } else {
            // The formula has just lost its result, so whether it is a follower is settled anew.
            // After that its cell goes on the dirty list, for readers that are not followers.
            NoteOutcome(position, *formula);
            CollectFollowers(tsRange::OfCell(position), linked_rows, pending);
        }
    }
    return any;
}

bool tsDependencyManager::Refresh(WatchList& list, tsCalcStamp stamp) {
    if (list.due.empty()) return false;
    // Emptied before spreading, because `Spread` may make a position due again through
    // `NoteEvaluated`, and that entry must last until the next refresh.
    const std::set<tsCellPosition> due = std::exchange(list.due, {});
    return Spread({due.begin(), due.end()}, stamp);
}

// Null when the cell holds no formula. Collected positions are therefore checked before use.
tsCellFormula* tsDependencyManager::FormulaAt(tsCellPosition position) const {
    return AsFormula(sheet_access::GetCell(sheet_, position));
}

tsLinkedRows tsDependencyManager::LinkedRows() const {
    return sheet_access::GetExtent(sheet_).linked_rows;
}
