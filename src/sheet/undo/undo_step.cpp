/*
 * Holds the records of one undo step, runs them from the back to undo and from the front to redo,
 * and then becomes the step for the way back. While it waits, it follows what else happens to the
 * sheet: moved cells shift its records, and changed places gather in changes_ until records that
 * clash with them are left out. Records with a plain cell may lag behind in late_moves_, so
 * CatchUp has to come before they are used. A step that moves cells itself sends changes through
 * its moves in running order, and the result is what steps beyond it follow.
 */
#include "sheet/undo/undo_step.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>

#include "core/is_one_of.h"
#include "core/scope_exit.h"
#include "model/formula/formula_cell.h"
#include "sheet/content/late_fits.h"
#include "sheet/content/open_document.h"
#include "sheet/content/put_back_cells.h"
#include "sheet/content/resize_lines.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/editing/move_cells.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/events/area_command.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"
#include "sheet/undo/formula_records.h"
#include "sheet/undo/line_records.h"

namespace {

/// What a lock keeps a person from changing.
constexpr tsAspect kGuarded[] = {tsAspect::kContents, tsAspect::kStyles, tsAspect::kNames};

/// What moves must not take away with it.
tsAspect AtStake(tsAspect aspect) {
    return aspect == tsAspect::kRescued ? tsAspect::kContents : aspect;
}

/// Enough to spare most of the time that it takes to get hold of many records.
constexpr size_t kMostLateMoves = 64;

/// Where deleted cells are then. Lines are deleted with all that comes across them.
VCellRangeList DeletedAfter(const VCellRangeList& deleted, const tsSheetChange& change) {
    VCellRangeList after;
    for (const tsRange& range : deleted) {
        // A range of whole rows stays as it is when the change is not one of lines, or is one of
        // columns. A change of rows sends it through RangesAfter.
        const bool stays = std::ranges::any_of(kBothAxes, [&](Axis axis) {
            return range.IsWholeLines(axis) && (!LinesOf(change) || LinesOf(change)->axis != axis);
        });
        std::ranges::copy(stays ? VCellRangeList{range} : RangesAfter({range}, change),
                          std::back_inserter(after));
    }
    return after;
}

/// The formulas that lose references by the changes, with what they were before the move.
tsLosingFormulas FormulasBeyond(tsTessera& sheet, tsUndoMove& move, const tsFormerMove& former, tsWay way) {
    tsLostReferences* lost = move.LostReferences();
    if (!lost || former.losing_formulas.empty()) return {};
    tsLosingFormulas formulas;
    // GetReverse for the opposite way lists what running the move this way will do. Taken through
    // that, a formula comes out as it stood before the move was made, under the cell that it had
    // then. One whose cell has no place there is left behind.
    const tsSheetChanges reverse = InOne(move.GetReverse(sheet, Opposite(way)));
    for (const auto& [cell, formula] : former.losing_formulas) {
        const tsPlacedReferences before = lost->GetFormer(sheet, formula.before, reverse);
        if (before.cell.IsCell()) formulas.insert({before.cell, {before, formula.after}});
    }
    return formulas;
}

/// Once the move has followed the changes: running it is to make of the formulas what the changes beyond it
/// would have left of them.
void GiveBackReferences(tsTessera& sheet, tsUndoMove& move, tsLosingFormulas& formulas,
                        const tsSheetChanges& beyond, tsWay way) {
    if (formulas.empty()) return;
    tsLostReferences& lost = *move.LostReferences();
    // front() needs a change to be there, and FollowThrough calls this only for moves that are not
    // idle.
    const tsSheetChange killer = move.GetReverse(sheet, way).front();
    const tsSheetChanges reverse = InOne(move.GetReverse(sheet, Opposite(way)));
    for (auto& [cell, formula] : formulas) {
        auto& [before, after] = formula;
        // The exchange hands out the references as they are now and puts in what the changes
        // beyond would leave of them. If running the move would not turn the one into the other,
        // the difference is kept with the move.
        const tsPlacedReferences present = std::exchange(after, before.After(sheet, beyond));
        if (lost.GetFormer(sheet, present, reverse) != after) lost.Keep(sheet, present, after, killer);
    }
}

/// Whether a record that reaches this cell has lost all that it reaches, if the cell goes. One that outlasts
/// that seeks another cell from now on.
bool LetsGo(tsUndo& record, tsCellPosition cell, const VCellRangeList& deleted) {
    // The deleted ranges come first, as asking OutlastCell can set the record to seek another
    // cell. A record whose own cell was deleted has to go without being asked.
    return std::ranges::any_of(deleted, [&](const tsRange& range) { return range.Contains(cell); }) ||
           !record.OutlastCell();
}

/// For a record with a plain cell. That is none when it has gone with all that the record keeps.
void FollowPlainCell(tsUndo& record, tsCellPosition& cell, const tsSheetChanges& changes,
                     const VCellRangeList& deleted) {
    // The deleted ranges are not carried through the changes here, so the cell is tested by where
    // it stood before the first of them.
    const tsCellPosition former = cell;
    for (const tsSheetChange& change : changes) {
        if (!cell.IsCell()) return;
        const std::optional<tsCellPosition> after = PositionAfter(cell, change);
        // A record that outlasts its cell keeps the old position, and the next change goes on from
        // there. Otherwise the cell becomes kNoCell, which ends the loop in the next round.
        if (after || LetsGo(record, former, deleted)) cell = after.value_or(kNoCell);
    }
}

/// The formula that the record keeps, as it is before it goes into its cell.
std::optional<tsPlacedReferences> KeptReferences(const tsUndo& record) {
    const tsCellFormula* formula = record.GetFormula();
    if (!formula) return std::nullopt;
    return tsPlacedReferences{record.GetReach()[tsAspect::kContents].TopLeft(),
                              GetReferences(formula->GetCode())};
}

/// For any record that moves no cells. False when all that it reaches has gone. A formula that it keeps takes
/// the place of the one that is in its cell until then, and may lose references like that.
bool FollowAll(tsTessera& sheet, tsUndo& record, tsFormerMove& move) {
    // The pointer leads into the record, so the position changes in place, without listing a reach
    // or comparing formulas. The losing formulas stay as they were.
    if (tsCellPosition* cell = record.GetPlainCell()) {
        FollowPlainCell(record, *cell, move.changes, move.deleted);
        return cell->IsCell();
    }
    const VCellRangeList former = record.GetReach().ListRanges();
    const std::optional<tsPlacedReferences> formula = KeptReferences(record);
    // The entry for this cell is about the formula that the record will replace, and beyond the
    // record that one is no longer there. It goes even if the kept formula turns out to lose
    // nothing.
    if (formula) move.losing_formulas.erase(formula->cell);
    for (const tsSheetChange& change : move.changes) {
        // The reach is read anew for each change, as Follow has moved it for the one before. A
        // record without a reach does not count as gone and follows to the end.
        const VCellRangeList ranges = record.GetReach().ListRanges();
        const bool has_gone = !ranges.empty() && RangesAfter(ranges, change).empty();
        if (has_gone && LetsGo(record, former.front().TopLeft(), move.deleted)) return false;
        record.Follow(sheet, change);
    }
    const std::optional<tsPlacedReferences> after = KeptReferences(record);
    // The entry stands under the cell from before the changes, because FormulasBeyond takes it
    // from there through the next move.
    if (formula && after && LosesReferences(sheet, *formula, move.changes))
        move.losing_formulas.insert({formula->cell, {*formula, *after}});
    return true;
}

}  // namespace

void tsUndoStep::Add(std::unique_ptr<tsUndo>&& record) {
    // The late moves belong to the older records. A new one already has its place by the sheet as
    // it is now, and would be shifted by them as well if they were still waiting.
    CatchUp();
    if (records_.empty() && action_ == tsUndoAction::kNone) action_ = record->GetActionId();
    AddToReach(*record);
    tsUndoMove* move = record->AsMove();
    // The pointer goes in first and comes out again if records_ cannot grow, so that moves_ holds
    // no move that the step does not own.
    if (move) moves_.push_back(move);
    try {
        records_.push_back(std::move(record));
    } catch (...) {
        if (move) moves_.pop_back();
        throw;
    }
}

void tsUndoStep::AddToReach(tsUndo& record) {
    if (const tsCellPosition* cell = record.GetPlainCell()) {
        reach_.Add(tsAspect::kContents, tsRange::OfCell(*cell));
    } else {
        reach_.Add(record.GetReach());
    }
}

bool tsUndoStep::ChangesOnlyContents() const {
    return !MovesCells() && !reach_[tsAspect::kContents].IsEmpty() && reach_.ListRanges().size() == 1;
}

bool tsUndoStep::IsPrograms() const {
    // A record that has been left out cannot turn the answer, and a step without records gives
    // true as well.
    return std::ranges::all_of(records_, [](const auto& record) { return !record || record->IsPrograms(); });
}

void tsUndoStep::TakeWrittenCells(std::set<tsCellPosition>& cells, std::set<tsCellPosition>& programs) {
    ForEachInTurn([&](const std::unique_ptr<tsUndo>& record) {
        const tsCellPosition cell = record->GetReach()[tsAspect::kContents].TopLeft();
        // The cell is erased at the first record that reaches it, so the one that runs first
        // decides. If a person wrote A1 and then a program did, undoing meets the program's record
        // first: A1 goes into programs, and the person's record no longer finds it.
        if (cells.erase(cell) > 0 && record->IsPrograms()) programs.insert(cell);
    });
}

void tsUndoStep::ListWrittenCells(tsChangedPlaces& unrecorded, std::map<tsCellPosition, bool>& written) {
    changes_.ForEach([&](tsAspect aspect, const tsRange& range) { unrecorded.Add(aspect, range); });
    ForEachInTurn([&](const std::unique_ptr<tsUndo>& record) {
        const tsCellPosition cell = record->GetReach()[tsAspect::kContents].TopLeft();
        const auto [entry, is_new] = written.insert({cell, false});
        // An entry that is there already comes from a record met earlier or from the caller, and
        // is left alone. A new one starts as false and turns true if the record is not the
        // program's and no unrecorded change has met the cell.
        if (!is_new || record->IsPrograms()) return;
        entry->second = !unrecorded.Meet(tsAspect::kContents, tsRange::OfCell(cell));
    });
}

bool tsUndoStep::KeepsAllCells() const {
    return std::ranges::all_of(records_, [](const auto& record) {
        if (!record) return true;  // Its cells have gone.
        const tsUndoMove* move = record->AsMove();
        return move ? move->KeepsAllCells() : record->GetReach()[tsAspect::kContents].IsEmpty();
    });
}

std::vector<tsUndoMove*> tsUndoStep::ListMovesInTurn(tsWay way) const {
    std::vector<tsUndoMove*> moves = moves_;
    // The order in moves_ is that of records_, with the move that undo runs last at the front.
    if (way == tsWay::kUndo) std::ranges::reverse(moves);
    return moves;
}

tsChangedPlaces tsUndoStep::CarryAlong(tsChangedPlaces places) const {
    // The step now waits to run in way_, so it was made in the opposite one. A step to undo with
    // the moves m1 and m2 takes the places through m1 first and then m2.
    const tsWay made = Opposite(way_);
    for (const tsUndoMove* move : ListMovesInTurn(made)) places = move->Carry(places, made);
    return places;
}

tsSheetChanges tsUndoStep::ListMoves(const tsTessera& sheet) const {
    tsSheetChanges all;
    for (const tsUndoMove* move : ListMovesInTurn(Opposite(way_))) {
        // The reverse of the run that lies ahead is what the move has done to the sheet, so the
        // list leads from the sheet before the step to the one after it.
        for (const tsSheetChange& change : move->GetReverse(sheet, way_)) AddChange(all, change);
    }
    return all;
}

void tsUndoStep::AddBeneath(std::unique_ptr<tsUndo> record) {
    Add(std::move(record));
    // Its place is where it was before cells moved.
    if (MovesCells()) return;
    // The record goes behind those already beneath and in front of the rest. With a count of 1 and
    // the records b and x, a new c makes b, c, x and a count of 2. Undo starts at the back and so
    // reaches b and c last.
    std::unique_ptr<tsUndo> last = std::move(records_.back());
    records_.pop_back();
    records_.insert(records_.begin() + beneath_count_++, std::move(last));
}

void tsUndoStep::Add(tsUndoStep&& step) {
    step.CatchUp();
    while (!step.records_.empty()) {
        Add(std::move(step.records_.front()));
        step.records_.pop_front();
        // Both lists of the other step shrink together: its moves are in the order of its records,
        // so the first one is the move just handed over. Left in there, the pointer would lead to
        // a record that the other step no longer owns.
        if (records_.back()->AsMove()) step.moves_.erase(step.moves_.begin());
    }
}

void tsUndoStep::AddRan(std::unique_ptr<tsUndo> record) {
    Add(std::move(record));
    if (way_ == tsWay::kUndo) return;
    // Undo runs b before a, so adding at the back would turn their order round. Putting each at
    // the front makes it a, b again, ready to be redone from the front, and the rotation does the
    // same for moves_. Records that were redone come in the right order by themselves.
    records_.push_front(std::move(records_.back()));
    records_.pop_back();
    if (records_.front()->AsMove()) std::ranges::rotate(moves_, std::prev(moves_.end()));
}

// The visitor may reset a record but must not add or erase places in records_, which is being
// walked. Whoever resets records has to clear the empty places afterwards, with DropLeftOut or
// KeepIfAny.
template <typename Visitor>
void tsUndoStep::ForEachInTurn(Visitor visit) {
    CatchUp();
    if (way_ == tsWay::kUndo) {
        for (auto& record : std::views::reverse(records_)) visit(record);
    } else {
        for (auto& record : records_) visit(record);
    }
}

// False means that a move of this step would take the range away when it runs; the change is noted
// all the same. An empty range counts as no change.
bool tsUndoStep::NoteChange(tsAspect aspect, const tsRange& range) {
    if (range.IsEmpty()) return true;
    changes_.Add(aspect, range);
    // Records of styles may be left out now, so that cells keep fonts and formats, which must stay in their
    // lists.
    if (aspect == tsAspect::kStyles) {
        for (const tsAspect list : {tsAspect::kFontNames, tsAspect::kStyleLists})
            changes_.Add(list, tsRange::WholeSheet());
    }
    return !TakesAway(AtStake(aspect), range);
}

bool tsUndoStep::TakesAway(tsAspect aspect, const tsRange& range) const {
    // No look of cells or lines keeps them from being moved or taken away.
    if (!IsOneOf(aspect, {tsAspect::kContents, tsAspect::kBorders, tsAspect::kNames, tsAspect::kColumns,
                          tsAspect::kRows}))
        return false;
    const std::vector<tsUndoMove*> moves = ListMovesInTurn(way_);
    if (aspect == tsAspect::kContents && range.IsSingleCell()) {
        tsCellPosition cell = range.TopLeft();
        return std::ranges::any_of(moves, [&](tsUndoMove* move) { return move->TakesAway(cell, way_); });
    }
    tsChangedPlaces place;
    place.Add(aspect, range);
    // The place is carried through a move that leaves it alone, since the stakes of the next move
    // are given by the sheet as it will be by then. The search ends at the first move that meets
    // the place.
    return std::ranges::any_of(moves, [&](const tsUndoMove* move) {
        if (place.Meet(move->GetStakes(way_))) return true;
        place = move->Carry(place, way_);
        return false;
    });
}

bool tsUndoStep::IsOfUse() {
    CatchUp();
    if (MovesCells()) return true;
    // Without changes beside it, having a record is enough. With them, one and the same record has
    // to be worth a step and spare the changed places, so a former selection alone does not count.
    if (changes_.IsEmpty()) return !records_.empty();
    return std::ranges::any_of(
        records_, [&](const auto& record) { return record->IsWorthAStep() && record->Spares(changes_); });
}

bool tsUndoStep::MeetsNewerLock(const tsReach& reach, const LockTest& is_locked) const {
    return std::ranges::any_of(kGuarded, [&](tsAspect aspect) {
        // The program itself has made among these locks what is redone, and no later step can do without it.
        // Or they have only come back with the person's own Undo.
        const bool is_older = way_ == tsWay::kRedo && (MovesCells() || has_person_run_) &&
                              !changes_.Meet(tsAspect::kNewLocks, reach[aspect]);
        return !reach[aspect].IsEmpty() && !is_older && is_locked(aspect, reach[aspect]);
    });
}

bool tsUndoStep::LeaveToProgram(const tsTessera& sheet, const LockTest& is_locked) {
    // Forbidden records go without being noted in changes_, unlike those that are taken out
    // further down.
    ForEachInTurn([&](std::unique_ptr<tsUndo>& record) {
        // A lock waits, as older steps for styles would take it off.
        if (record->IsPrograms() && record->IsForbidden(sheet, way_) &&
            record->GetReach()[tsAspect::kLocks].IsEmpty())
            record.reset();
    });
    DropLeftOut();
    // Beyond a move, the reach of a record is not where its cells are now.
    std::vector<std::unique_ptr<tsUndo>*> programs;
    // The pointers lead to places within records_, so the empty ones were erased beforehand, and
    // nothing may be added or erased until the pointers have been used.
    bool has_moved = false;
    ForEachInTurn([&](std::unique_ptr<tsUndo>& record) {
        has_moved = has_moved || record->AsMove();
        if (!has_moved && record->IsPrograms()) programs.push_back(&record);
    });
    const auto meets_lock = [&](const std::unique_ptr<tsUndo>* record) {
        return MeetsNewerLock((*record)->GetReach(), is_locked);
    };
    // What it has replaced in other cells comes back all the same.
    if (CanLeaveOutCells()) {
        std::erase_if(programs, [&](const std::unique_ptr<tsUndo>* record) {
            return !(*record)->GetReach()[tsAspect::kContents].IsEmpty() && !meets_lock(record);
        });
    }
    if (std::ranges::none_of(programs, meets_lock)) return true;
    bool can_run = true;
    for (std::unique_ptr<tsUndo>* record : programs) {
        const tsReach reach = (*record)->GetReach();
        // NoteChange stands to the left so that it is called even after can_run has turned false.
        // Otherwise places would be missing from changes_, and LeaveOutRecords would keep records
        // that clash with them. One record that meets a lock is enough for the whole list to go.
        for (const tsAspect aspect : kGuarded) can_run = NoteChange(aspect, reach[aspect]) && can_run;
        for (const tsAspect aspect : {tsAspect::kLocks, tsAspect::kNewLocks})
            changes_.Add(aspect, reach[aspect]);
        record->reset();
    }
    LeaveOutRecords();
    return can_run;
}

void tsUndoStep::LeaveOutRecords() {
    if (changes_.IsEmpty()) return;
    // Up to the first move, the positions in changes_ hold as they are. Beyond it they are those
    // of another sheet, so the carried copy takes over. A move is not dropped here but told of the
    // changes by Heed.
    std::optional<tsChangedPlaces> moved;
    ForEachInTurn([&](std::unique_ptr<tsUndo>& record) {
        if (!record) return;
        const tsChangedPlaces& changes = moved ? *moved : changes_;
        if (tsUndoMove* move = record->AsMove()) {
            move->Heed(changes, way_);
            moved = move->Carry(changes, way_);
        } else if (!record->Spares(changes)) {
            record.reset();
        }
    });
    DropLeftOut();
}

void tsUndoStep::DropLeftOut() {
    // The records beneath are the first beneath_count_ places, so the empty ones among them are
    // counted before they are erased. With b, an empty place and x, and a count of 2, the count
    // becomes 1.
    beneath_count_ -= std::count(records_.begin(), records_.begin() + beneath_count_, nullptr);
    std::erase(records_, nullptr);
}

tsChangedPlaces tsUndoStep::PassOnChanges() {
    tsChangedPlaces changes = std::exchange(changes_, {});
    if (changes.IsEmpty()) return changes;
    // Once set, this stays set, and Run hands it on to the step for the way back. The changes
    // themselves leave this step and come out in the positions that hold beyond its moves.
    runs_beside_others_ |= changes.Has(tsAspect::kContents);
    for (const tsUndoMove* move : ListMovesInTurn(way_)) changes = move->Carry(changes, way_);
    return changes;
}

template <typename Test>
void tsUndoStep::KeepIfAny(Test is_worth_it) {
    // A single record that passes keeps the others, even those that would fail by themselves; if
    // none passes, the whole step is emptied. The test is also given empty places and has to
    // answer for them. The reach is then built anew, as a record cannot be subtracted from it.
    if (std::ranges::none_of(records_, is_worth_it)) {
        for (auto& record : records_) record.reset();
    }
    DropLeftOut();
    reach_ = {};
    moves_.clear();
    for (const auto& record : records_) {
        AddToReach(*record);
        if (record->AsMove()) moves_.push_back(record->AsMove());
    }
}

void tsUndoStep::CatchUp() {
    if (late_moves_.empty()) return;
    // Only records with a plain cell have waited, as Follow has already dealt with the others.
    // Going through the batch record by record, oldest move first, gets hold of each record once
    // instead of once per move.
    const auto late_moves = std::exchange(late_moves_, {});
    for (auto& record : records_) {
        tsCellPosition* cell = record ? record->GetPlainCell() : nullptr;
        if (!cell) continue;
        for (const auto& [changes, deleted] : late_moves) FollowPlainCell(*record, *cell, changes, deleted);
        if (!cell->IsCell()) record.reset();
    }
    KeepIfAny([](const auto& record) { return record && record->IsWorthAStep(); });
}

template <typename Test>
void tsUndoStep::FollowThrough(tsTessera& sheet, tsFormerMove& former, Test has_to_stay) {
    tsSheetChanges& changes = former.changes;
    // With no changes at the start, those that build up in the loop stem from moves of this step
    // that stay in the sheet. RecordToTakeBack then makes a record for a sort at most.
    const bool are_left = changes.empty();
    for (const tsSheetChange& change : changes) changes_ = changes_.After(change);
    RecordsBeside taken_back;
    bool has_lost_move = false;
    ForEachInTurn([&](std::unique_ptr<tsUndo>& record) {
        tsUndoMove* move = record->AsMove();
        if (!move) {
            if (!FollowAll(sheet, *record, former)) record.reset();
            return;
        }
        // This is read before the move follows, as following may alter it, and is needed below if
        // the move has to be given up.
        const tsSheetChanges done = move->GetReverse(sheet, way_);
        for (const tsSheetChange& change : move->GetReverse(sheet, Opposite(way_)))
            former.deleted = DeletedAfter(former.deleted, change);
        tsSheetChanges left;
        std::optional<tsSheetChanges> beyond;
        const size_t count = taken_back.size();
        tsLosingFormulas formulas_beyond = FormulasBeyond(sheet, *move, former, way_);
        if (!has_to_stay(*move, left)) beyond = FollowThroughMove(sheet, *move, former, are_left, taken_back);
        if (beyond) {
            // These formulas were worked out for the whole move alone. They no longer fit if a
            // part of it stays or a record beside it takes a change back.
            if (!left.empty() || taken_back.size() > count) formulas_beyond.clear();
            if (!move->IsIdle()) GiveBackReferences(sheet, *move, formulas_beyond, *beyond, way_);
            former.losing_formulas = std::move(formulas_beyond);
            changes = std::move(left);
            changes.insert(changes.end(), beyond->begin(), beyond->end());
            if (!move->IsIdle() || taken_back.size() > count) return;
        } else {
            // The move stays in the sheet, so for whatever lies beyond, its own changes came
            // first. If it inserted two rows and another change then deleted one, the list becomes
            // the insertion followed by the deletion.
            changes.insert(changes.begin(), done.begin(), done.end());
            former.losing_formulas = std::move(formulas_beyond);
        }
        has_lost_move = true;
        record.reset();
    });
    // The new records wait until here because adding them during the loop would break the walk
    // through records_. Either place makes them run just before their move: behind it for undo,
    // which starts at the back, and in front of it for redo.
    for (auto& [move, change] : taken_back) {
        const auto place = std::ranges::find(records_, move, &std::unique_ptr<tsUndo>::get);
        records_.insert(way_ == tsWay::kUndo ? std::next(place) : place, std::move(change));
    }
    // Idle moves go only now, as the loop above finds its places by them.
    for (auto& record : records_) {
        if (record && record->AsMove() && record->AsMove()->IsIdle()) record.reset();
    }
    // How lines looked is of no use without them.
    KeepIfAny([&](const auto& record) {
        return record && record->IsWorthAStep() &&
               (!has_lost_move || record->AsMove() || !record->GetReach()[tsAspect::kContents].IsEmpty());
    });
    if (const std::vector<tsListRows>* beyond = GetListsBeyond()) former.lists = tsListPlaces(*beyond);
}

std::optional<tsSheetChanges> tsUndoStep::FollowThroughMove(tsTessera& sheet, tsUndoMove& move,
                                                            const tsFormerMove& former, bool are_left,
                                                            RecordsBeside& taken_back) const {
    tsSheetChanges beyond;
    RecordsBeside records;
    for (const tsSheetChange& change : former.changes) {
        std::optional<tsSheetChanges> part;
        // Once one change needs a record to take it back, the later ones do too: they came on top
        // of it and have to be taken back before it.
        if (records.empty()) part = move.FollowThrough(sheet, change, way_);
        if (part) {
            for (const tsSheetChange& without : *part) AddChange(beyond, without);
        } else if (std::unique_ptr<tsUndo> record = RecordToTakeBack(sheet, former, change, are_left)) {
            records.emplace_back(&move, std::move(record));
        } else {
            return std::nullopt;
        }
    }
    // The list is reversed to suit the insertions in FollowThrough. The changes c1 and c2 give r2,
    // r1; inserted one after the other right behind the move m, they make m, r1, r2. Undo then
    // runs r2, r1, m and so takes the latest change back first.
    std::ranges::move(records | std::views::reverse, std::back_inserter(taken_back));
    return beyond;
}

std::unique_ptr<tsUndo> tsUndoStep::RecordToTakeBack(tsTessera& sheet, const tsFormerMove& former,
                                                     const tsSheetChange& change, bool is_left) const {
    const auto has_contents = [](const std::unique_ptr<tsUndo>& record) {
        return record && !record->AsMove() && !record->GetReach()[tsAspect::kContents].IsEmpty();
    };
    // Taking a change back serves the contents that this step is to restore. Without such records,
    // the move is given up instead.
    if (std::ranges::none_of(records_, has_contents)) return nullptr;
    if (const auto* sort = std::get_if<tsReordering>(&change))
        return LosesLines(*sort) ? nullptr : RecordOfSort(*sort, way_);
    // Something is in the way of one that this step has left.
    if (way_ == tsWay::kRedo || is_left) return nullptr;
    // A part of a shift must not run over the others on its way back.
    if (const auto* move = std::get_if<tsBlockMove>(&change)) {
        tsBlockMove part{move->source, move->destination, {}};
        part.is_of_lines = move->is_of_lines;
        return RecordOfMove(sheet, part);
    }
    const auto* deletion = std::get_if<tsDeletion>(&change);
    if (!deletion) return nullptr;
    // The address of change marks the end of the earlier ones, so it has to be an element of
    // former.changes and not a copy. For the third change, this holds the first two, which bring
    // the formulas to where they stand just before the deletion.
    const tsSheetChanges earlier(former.changes.data(), &change);
    std::vector<tsPlacedReferences> formulas;
    for (const auto& [cell, formula] : former.losing_formulas)
        formulas.push_back(formula.before.After(sheet, earlier));
    return std::make_unique<tsUndoDeleteLines>(sheet, *deletion, formulas);
}

void tsUndoStep::Follow(tsTessera& sheet, tsFormerMove& move) {
    if (MovesCells()) return FollowThrough(sheet, move, [](tsUndoMove&, tsSheetChanges&) { return false; });
    // The indices hold as long as late moves are waiting, since places in records_ may be emptied
    // but not erased until CatchUp. That empties late_moves_, and so the list is built anew the
    // next time. It has the running order because FollowAll hands losing formulas on from record
    // to record.
    if (late_moves_.empty()) {
        prompt_.clear();
        for (size_t index = 0; index < records_.size(); ++index) {
            if (!records_[index]->GetPlainCell()) prompt_.push_back(index);
        }
        if (way_ == tsWay::kUndo) std::ranges::reverse(prompt_);
    }
    // The contents move as one range, without touching the plain cells that wait. Until CatchUp,
    // the reach may therefore include cells whose records will turn out to have gone.
    VCellRangeList contents{std::exchange(reach_, {})[tsAspect::kContents]};
    for (const tsSheetChange& change : move.changes) {
        contents = RangesAfter(contents, change);
        changes_ = changes_.After(change);
    }
    for (const tsRange& cells : contents) reach_.Add(tsAspect::kContents, cells);
    for (const size_t index : prompt_) {
        std::unique_ptr<tsUndo>& record = records_[index];
        if (!record) continue;
        if (FollowAll(sheet, *record, move)) {
            reach_.Add(record->GetReach());
        } else {
            // The place stays, though empty, because erasing it would shift the indices in
            // prompt_.
            record.reset();
        }
    }
    late_moves_.emplace_back(move.changes, move.deleted);
    if (late_moves_.size() == kMostLateMoves) CatchUp();
}

tsFormerMove tsUndoStep::LeaveMoves(tsTessera& sheet, tsListPlaces lists) {
    // Starting with no changes and letting the moves stay, the walk gathers what they have done,
    // for the steps beyond to follow.
    tsFormerMove left{{}, std::move(lists)};
    FollowThrough(sheet, left, [](tsUndoMove&, tsSheetChanges&) { return true; });
    return left;
}

tsFormerMove tsUndoStep::LeaveMoves(tsTessera& sheet, tsListPlaces lists, const tsChangedPlaces& changes) {
    tsChangedPlaces places;
    changes.ForEach([&](tsAspect aspect, const tsRange& range) { places.Add(AtStake(aspect), range); });
    // Whatever can stay at no cost does so at once, as a program may write into thousands of inserted rows.
    if (std::ranges::all_of(moves_, &tsUndoMove::KeepsAllCells)) return LeaveMoves(sheet, std::move(lists));
    tsFormerMove left{{}, std::move(lists)};
    FollowThrough(sheet, left, [&](tsUndoMove& move, tsSheetChanges& left_of_move) {
        if (move.KeepsAllCells()) {
            places = move.Carry(places, way_);
            return true;
        }
        // The places are in the positions that hold when this move would run, so they are tested
        // before they are carried on. If the move would take them away, it may leave just a part
        // in the sheet, and the rest of it can still follow; without such a part the whole move
        // stays.
        const bool takes_away = places.Meet(move.GetStakes(way_));
        std::optional<tsSheetChanges> part;
        if (takes_away) part = move.LeavePart(sheet, places);
        if (part) {
            left_of_move = std::move(*part);
            // What refers to these cells stays with them.
            const tsInsertion none{{Axis::kRows, kEndOfSheet, 0}};
            // An insertion of no lines changes nothing, so the references follow only what is left
            // of the move.
            if (tsLostReferences* lost = move.LostReferences()) lost->Follow(sheet, none, left_of_move);
        }
        places = move.Carry(places, way_);
        return takes_away && !part;
    });
    return left;
}

const std::vector<tsListRows>* tsUndoStep::GetListsBeyond() const {
    const std::vector<tsListRows>* lists = nullptr;
    for (const tsUndoMove* move : ListMovesInTurn(way_)) {
        // The last move to run that has such lists decides, as it comes closest to the sheet
        // beyond the step. Without one the result is null.
        if (move->GetListsBeyond()) lists = move->GetListsBeyond();
    }
    return lists;
}

bool tsUndoStep::FollowRunning(tsTessera& sheet, tsFormerMove& older, tsFormerMove& newer) {
    // Also without a way back, the rest still has contents to bring back.
    Follow(sheet, older);
    // One that moves cells itself has done an unknown part of that.
    if (running_ && running_->AsMove()) return false;
    // The running record is no longer in records_, so Follow has not reached it. Between two
    // records running_ is empty. The call needs ran_, which is set only while Run is at work.
    if (running_) {
        for (const tsSheetChange& change : newer.changes) running_->Follow(sheet, change);
    }
    ran_->Follow(sheet, newer);
    return true;
}

bool tsUndoStep::CanLeaveOutCells() {
    CatchUp();
    // With one cell of contents at most in each record, a locked cell can be left out while its
    // neighbours come back.
    return !MovesCells() && std::ranges::all_of(records_, [](const auto& record) {
        const tsRange contents = record->GetReach()[tsAspect::kContents];
        return contents.IsEmpty() || contents.IsSingleCell();
    });
}

bool tsUndoStep::TakesLocksAlong(const tsTessera& sheet) {
    if (reach_[tsAspect::kStyles].IsEmpty() || IsForbidden(sheet)) return false;
    // A program may have coloured the cells since, and so have left the lock to itself.
    return sheet.IsAreaCommandAllowed(area_command::kUnlockCells) ||
           std::ranges::any_of(records_, [&](const auto& record) { return record->ChangesLocks(sheet); });
}

tsRange tsUndoStep::FindCellsPutBack(const tsUndo& record, bool takes_locks_along) const {
    const tsRange contents = record.GetReach()[tsAspect::kContents];
    // An empty range tells the callers that there are no contents to test. That holds if the
    // former styles bring their locks back too, but not where locks have changed since.
    return takes_locks_along && !changes_.Meet(tsAspect::kLocks, contents) ? tsRange() : contents;
}

bool tsUndoStep::IsRecordLocked(const tsUndo& record, const tsTessera& sheet, const LockTest& is_locked,
                                bool takes_locks_along) const {
    const tsRange contents = FindCellsPutBack(record, takes_locks_along);
    // A former style would take off the lock, which may be that of a style sheet.
    const tsRange styled = record.GetReach()[tsAspect::kLocks];
    return record.IsForbidden(sheet, way_) ||
           (!contents.IsEmpty() && is_locked(tsAspect::kContents, contents)) ||
           (changes_.Meet(tsAspect::kLocks, styled) && is_locked(tsAspect::kStyles, styled));
}

bool tsUndoStep::IsLocked(const tsTessera& sheet, const LockTest& is_locked) {
    if (!CanLeaveOutCells()) return false;
    bool is_any_locked = false;
    const bool takes_locks_along = TakesLocksAlong(sheet);
    // One record that is free and worth a step makes the whole step count as not locked. A locked
    // A1 beside a free B1 gives false; a locked A1 beside nothing but a former selection gives
    // true. Without records it is false.
    for (const auto& record : records_) {
        if (IsRecordLocked(*record, sheet, is_locked, takes_locks_along)) {
            is_any_locked = true;
        } else if (record->IsWorthAStep()) {
            return false;
        }
    }
    return is_any_locked;
}

tsUndoStep tsUndoStep::TakeLocked(const tsTessera& sheet, const LockTest& is_locked) {
    tsUndoStep locked(action_, way_);
    locked.has_person_run_ = has_person_run_;
    locked.awaits_unlocking_ = true;
    if (!CanLeaveOutCells()) return locked;
    const bool takes_locks_along = TakesLocksAlong(sheet);
    for (auto& record : records_) {
        // The locked records keep their order and the way of this step, and leave empty places
        // behind that DropLeftOut clears.
        if (IsRecordLocked(*record, sheet, is_locked, takes_locks_along)) locked.Add(std::move(record));
    }
    DropLeftOut();
    // This is a copy, as both steps still have to heed the same changes.
    locked.changes_ = changes_;
    return locked;
}

VCellRangeList tsUndoStep::ListGuardedCells() const {
    VCellRangeList cells;
    for (const tsAspect aspect : kGuarded) {
        if (!reach_[aspect].IsEmpty()) cells.push_back(reach_[aspect]);
    }
    return cells;
}

std::vector<tsRange> tsUndoStep::ListCellsPutBack(const tsTessera& sheet) {
    std::vector<tsRange> cells;
    // A step whose cells can be left out one by one lists none here, as TakeLocked sorts its
    // records singly.
    if (MovesCells() || CanLeaveOutCells()) return cells;
    const bool takes_locks_along = TakesLocksAlong(sheet);
    for (const auto& record : records_) {
        const tsRange contents = FindCellsPutBack(*record, takes_locks_along);
        if (!contents.IsEmpty()) cells.push_back(contents);
    }
    return cells;
}

VCellRangeList tsUndoStep::ListRelockedCells() {
    VCellRangeList relocked;
    if (!MovesCells()) return relocked;
    changes_.ForEach([&](tsAspect aspect, const tsRange& range) {
        const tsRange cells = range.Intersection(reach_[tsAspect::kContents]);
        if (aspect != tsAspect::kNewLocks || cells.IsEmpty()) return;
        tsChangedPlaces place;
        place.Add(tsAspect::kNewLocks, cells);
        bool is_changed = false;
        ForEachInTurn([&](const std::unique_ptr<tsUndo>& record) {
            const tsUndoMove* move = record->AsMove();
            const tsRange contents = record->GetReach()[tsAspect::kContents];
            // Linked columns come and go with cells of their own.
            const bool is_link = contents == tsRange::WholeSheet();
            // The place is tested before it is carried, as the stakes of a move are given by the
            // sheet before it runs. What goes into the result is the range as it is now, not the
            // carried one.
            is_changed |= move ? place.Meet(move->GetStakes(way_))
                               : !is_link && place.Meet(tsAspect::kNewLocks, contents);
            if (move) place = move->Carry(place, way_);
        });
        if (is_changed) relocked.push_back(cells);
    });
    return relocked;
}

bool tsUndoStep::HasReplacedCells() const {
    return way_ == tsWay::kUndo && std::ranges::any_of(moves_, [](const tsUndoMove* move) {
               return move->HasReplacedCells() && !move->IsPrograms();
           });
}

bool tsUndoStep::MeetsLockedPicture() {
    CatchUp();
    return std::ranges::any_of(records_, [](const auto& record) { return record->MeetsLockedPicture(); });
}

bool tsUndoStep::IsForbidden(const tsTessera& sheet) {
    CatchUp();
    return std::ranges::any_of(records_,
                               [&](const auto& record) { return record->IsForbidden(sheet, way_); });
}

bool tsUndoStep::AwaitsHost() {
    CatchUp();
    return std::ranges::any_of(records_, [](const auto& record) { return record->AwaitsHost(); });
}

tsUndoStep tsUndoStep::TakeWaiting() {
    // A step has turned round once it has run, so the opposite way is then the one just taken, and
    // what still waits can go that way again.
    tsUndoStep waiting(action_, Opposite(way_));
    waiting.has_person_run_ = has_person_run_;
    // Those beyond it go by what it has moved.
    if (MovesCells() || !AwaitsHost()) return waiting;
    for (auto& record : records_) {
        if (record->AwaitsHost()) waiting.Add(std::move(record));
    }
    KeepIfAny([](const auto& record) { return record && record->IsWorthAStep(); });
    return waiting;
}

void tsUndoStep::RescueLast() {
    CatchUp();
    const auto seeks = [](const auto& record) { return record->SeeksCell(); };
    // Undo starts at the back, so records that seek a cell go to the front, and for redo to the
    // back; either way they run last. For undo, a, s, b with a seeking s becomes s, a, b. The
    // others keep their order.
    const auto goes_first = [&](const auto& record) { return seeks(record) == (way_ == tsWay::kUndo); };
    if (std::ranges::any_of(records_, seeks)) std::ranges::stable_partition(records_, goes_first);
}

std::unique_ptr<tsUndo>& tsUndoStep::GetNext() {
    return way_ == tsWay::kUndo ? records_.back() : records_.front();
}

bool tsUndoStep::Run(tsTessera& sheet, StLateFits& fits) {
    // A method of the host that hears of a cell may open another document or close the sheet.
    const tsOpenDocument document(sheet);
    tsUndoStep ran(action_, Opposite(way_));
    ran.has_person_run_ = GetAsker(sheet) == tsAsker::kPerson;
    ran.runs_beside_others_ = runs_beside_others_;
    // While a method of the host moves cells, FollowRunning reaches the records that have already
    // run through this pointer.
    ran_ = &ran;
    const ScopeExit ended([this] { ran_ = nullptr; });
    // The count is put aside because records_ shrinks during the run, and DropLeftOut would
    // otherwise count among places that are no longer there.
    const std::ptrdiff_t beneath_count = std::exchange(beneath_count_, 0);
    RescueLast();
    const tsUndoMove* announced = nullptr;
    StPutBackCells put_back(sheet);
    std::optional<StResizeLines> sizing;
    // CatchUp runs before the test for emptiness, as it may drop the records that remain.
    for (CatchUp(); !records_.empty(); CatchUp()) {
        const tsUndoMove* move = GetNext()->AsMove();
        // A move takes two rounds: in the first it is announced, with formulas recalculated and
        // its cells left, and in the second it runs, if it is still the next one.
        if (!move || move == announced) {
            const std::optional<Axis> sized = GetNext()->GetSizedAxis();
            if (sized && !sizing) sizing.emplace(sheet, *sized);
            put_back.SetPersons(!GetNext()->IsPrograms());
            if (!RunNext(sheet, document, fits)) return false;
            if (records_.empty() || GetNext()->GetSizedAxis() != sized) sizing.reset();
            continue;
        }
        // A method of the host may answer by moving cells, and then this one follows like the others.
        announced = move;
        sheet.Recalculate(tsRecalculation::kPending);
        // Recalculating may have closed the document or made this move drop out while it followed,
        // so the pointer is compared before it is used.
        if (document.IsStillOpen() && !records_.empty() && GetNext()->AsMove() == move)
            move->LeaveCells(sheet, way_);
        if (!document.IsStillOpen()) return false;
    }
    put_back.TellHostLater();
    ran.CatchUp();
    // Some records may have gone during the run, so the count is cut to what is there.
    ran.beneath_count_ = std::min(beneath_count, std::ssize(ran.records_));
    *this = std::move(ran);
    return true;
}

bool tsUndoStep::RunNext(tsTessera& sheet, const tsOpenDocument& document, StLateFits& fits) {
    const bool is_undo = way_ == tsWay::kUndo;
    // The record leaves records_ before it runs, so that changes made meanwhile reach it through
    // FollowRunning and not a second time through Follow.
    running_ = std::move(GetNext());
    is_undo ? records_.pop_back() : records_.pop_front();
    tsUndoMove* const move = running_->AsMove();
    std::erase(moves_, move);
    if (!move) fits.LeaveOut(running_->GetReach()[tsAspect::kRowSizes]);
    // This is read before the run, as running may alter what the move keeps.
    const tsSheetChanges changes = move ? move->GetReverse(sheet, Opposite(way_)) : tsSheetChanges();
    is_undo ? running_->Undo(sheet) : running_->Redo(sheet);
    if (!document.IsStillOpen()) return false;
    for (const tsSheetChange& change : changes) {
        // Lines that come or go have told of it.
        if (!LinesOf(change)) StCellMoves::Note(sheet, change);
    }
    const tsCellPosition* cell = running_->GetPlainCell();
    // If the cell went while its record ran, there is nothing to take back, and the record does
    // not join those that ran.
    const bool has_gone = cell && !cell->IsCell();
    const tsRange shown = move ? move->GetShownCells() : tsRange();
    has_gone ? running_.reset() : ran_->AddRan(std::move(running_));
    if (shown.IsEmpty()) return true;
    sheet.SetSelection(shown, SelectionChange::kReplace, kChooseCell, RedrawMode::kNow);
    return document.IsStillOpen();
}
