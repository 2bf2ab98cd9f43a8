#include "sheet/undo/step_list.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "core/is_one_of.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/follow_change.h"

namespace {

/// Whatever has another place after the changes, or had one before.
tsChangedPlaces PlacesOf(const tsSheetChanges& changes) {
    tsChangedPlaces places;
    for (const tsSheetChange& change : changes) {
        places = places.After(change);
        for (const tsRange& cells : CellsMovedBy(change)) {
            for (const tsAspect aspect : {tsAspect::kContents, tsAspect::kStyles, tsAspect::kNames})
                places.Add(aspect, cells);
        }
    }
    return places;
}

/// Takes rows out of a change that have come or gone among those that a list has gained since. Answers by how
/// much the list has grown with them.
tsListGrowth TakeGrowth(tsFormerMove& move, const tsListGrowth& growth) {
    if (move.changes.size() != 1 || !LinesOf(move.changes.front())) return {};
    const tsLineSpan lines = *LinesOf(move.changes.front());
    if (lines.axis != Axis::kRows) return {};
    const bool have_come = std::holds_alternative<tsInsertion>(move.changes.front());
    std::vector<tsListRows> lists = move.lists.GetAll();
    for (const auto& [number, rows] : lists) {
        const int32_t end = rows.first + rows.count;
        const int32_t gained = growth.Of(number) + (have_come ? lines.count : 0);
        const int32_t first = std::max(lines.first, end - gained);
        const int32_t count = std::min(lines.Last() + 1, end) - first;
        if (count <= 0 || (have_come && count < lines.count)) continue;
        const tsListGrowth within(number, have_come ? count : -count);
        move.changes.clear();
        move.losing_formulas.clear();
        if (have_come) return within;
        for (tsListRows& list : lists)
            list.rows = SpanAfter(list.rows, tsDeletion{{Axis::kRows, first, count}});
        move.lists = tsListPlaces(std::move(lists));
        if (count < lines.count)
            move.changes.emplace_back(tsDeletion{{Axis::kRows, lines.first, lines.count - count}});
        return within;
    }
    return {};
}

/// Takes the formulas that lose references by the move back to before the lists have grown so, and after that
/// by `later_growth`. Those that refer to rows which have come since are left out.
tsLosingFormulas FormulasBefore(tsTessera& sheet, tsFormerMove& move, const tsListGrowth& later_growth,
                                const tsListGrowth& growth) {
    tsLosingFormulas formulas = std::exchange(move.losing_formulas, {});
    if (formulas.empty() || growth.IsEmpty()) return formulas;
    const auto take_back = [&](tsListPlaces lists) {
        lists.GoBack(later_growth);
        return TakeBack(growth, std::move(lists));
    };
    const tsSheetChanges before_move = take_back(PlacesBefore(move.lists, move.changes));
    const tsSheetChanges after_move = take_back(move.lists);
    tsLosingFormulas former;
    for (const auto& [cell, formula] : formulas) {
        const auto& [before, after] = formula;
        if (LosesReferences(sheet, before, before_move) || LosesReferences(sheet, after, after_move))
            continue;
        const tsPlacedReferences then = before.After(sheet, before_move);
        if (then.cell.IsCell()) former.insert({then.cell, {then, after.After(sheet, after_move)}});
    }
    return former;
}

/// Where the cells were before the lists have grown so, or nothing for rows that have come since.
std::optional<tsRange> PlaceBefore(tsListPlaces lists, const tsListGrowth& growth, tsAspect aspect,
                                   const tsRange& range) {
    const std::optional<tsRange> place = tsListPlaces(lists).GoBack(growth, range);
    if (place || aspect != tsAspect::kBorders || range.top <= 1) return place;
    // The line above them is that below the row before them too.
    const std::optional<tsRange> before =
        lists.GoBack(growth, range.WithSpan(Axis::kRows, range.top - 1, range.top - 1));
    if (!before) return std::nullopt;
    return before->WithSpan(Axis::kRows, before->bottom + 1, before->bottom + 1);
}

/// For a step that is to wait in the other list. The steps there are newer than the changes of which it has
/// heard, and would leave out what they have made since. It still goes by the locks that are newer than it
/// is.
tsChangedPlaces TakeChanges(tsUndoStep& step) {
    step.LeaveOutRecords();
    tsChangedPlaces changes = step.PassOnChanges();
    changes.ForEach([&](tsAspect aspect, const tsRange& range) {
        if (IsOneOf(aspect, {tsAspect::kLocks, tsAspect::kNewLocks})) (void)step.NoteChange(aspect, range);
    });
    return changes;
}

}  // namespace

tsStepList::Iterator tsStepList::GetFirst() {
    if (!entries_.empty()) LeaveMovesInTheWay(entries_.rbegin());
    return entries_.rbegin();
}

void tsStepList::LeaveMovesInTheWay(Iterator next) {
    const tsChangedPlaces in_the_way = std::exchange(next->in_the_way, {});
    if (in_the_way.IsEmpty()) return;
    Follow(std::next(next), next->step.LeaveMoves(sheet_, std::move(next->lists_then), in_the_way));
}

void tsStepList::Add(Entry entry) {
    (void)GetFirst();
    entries_.push_back(std::move(entry));
}

tsStepList::Entry tsStepList::TakeNext() {
    Entry next = std::move(Next());
    entries_.pop_back();
    return next;
}

bool tsStepList::ForgetIdle() {
    const size_t count = entries_.size();
    while (!entries_.empty() && !Next().step.IsOfUse()) PassOver();
    return entries_.size() < count;
}

void tsStepList::PassOver() {
    Entry idle = TakeNext();
    Spare(idle.step.PassOnChanges(), idle.list_growth);
    GrowLists(idle.list_growth);
}

void tsStepList::HandOver(tsStepList& other) {
    Entry next = TakeNext();
    Spare(TakeChanges(next.step), next.list_growth);
    GrowLists(next.list_growth);
    other.GrowLists(-next.list_growth);
    next.is_guest = !next.is_guest;
    other.Add(std::move(next));
}

void tsStepList::HandOverGuests(tsStepList& other) {
    while (!IsEmpty() && Next().is_guest) HandOver(other);
}

void tsStepList::LetWait(tsStepList& others) {
    HandOver(others);
    (void)ForgetIdle();
    HandOverGuests(others);
}

void tsStepList::TakeGuestsAlong(const tsUndoStep& ran) {
    if (!ran.MovesCells()) return;
    const tsSheetChanges moves = ran.ListMoves(sheet_);
    const tsListPlaces lists(sheet_.Links().GetLists());
    for (auto next = GetFirst(); next != entries_.rend() && next->is_guest; ++next) {
        tsFormerMove followed{moves, lists};
        next->step.Follow(sheet_, followed);
    }
}

void tsStepList::KeepCellsOfGuests(const tsStepList& others) {
    if (!others.HasGuests()) return;
    while (!IsEmpty() && Next().step.MovesCells()) {
        Entry& next = Next();
        next.lists_then = tsListPlaces(sheet_.Links().GetLists());
        others.FindCellsOfGuests().ForEach([&](tsAspect aspect, const tsRange& range) {
            const std::optional<tsRange> place =
                tsListPlaces(next.lists_then).GoBack(next.list_growth, range);
            if (place && next.step.TakesAway(aspect, *place)) next.in_the_way.Add(aspect, *place);
        });
        next.lists_then.GoBack(next.list_growth);
        if (!ForgetIdle()) return;
    }
}

tsChangedPlaces tsStepList::FindCellsOfGuests() const {
    tsChangedPlaces cells;
    for (const Entry& entry : entries_) {
        if (entry.is_guest) {
            cells.Add(tsAspect::kContents, entry.step.GetReach()[tsAspect::kContents]);
        } else {
            cells = entry.step.CarryAlong(std::move(cells));
        }
        if (entry.list_growth.IsEmpty()) continue;
        std::exchange(cells, {}).ForEach([&](tsAspect aspect, const tsRange& range) {
            for (const tsRange& now : FindNow(sheet_, entry.list_growth, {range})) cells.Add(aspect, now);
        });
    }
    return cells;
}

void tsStepList::AddPart(Entry part) {
    // The rest of the step passes them on in its own list.
    if (part.is_guest) (void)TakeChanges(part.step);
    GrowLists(-part.list_growth);
    Add(std::move(part));
}

bool tsStepList::HasGuests() const {
    return std::ranges::any_of(entries_, &Entry::is_guest);
}

void tsStepList::LeaveMoves() {
    tsListPlaces lists(sheet_.Links().GetLists());
    lists.GoBack(Next().list_growth);
    Follow(std::next(entries_.rbegin()), Next().step.LeaveMoves(sheet_, lists));
}

const tsUndoStep* tsStepList::FindStep() const {
    const auto next = std::ranges::find(entries_ | std::views::reverse, false, &Entry::is_rearrangement);
    return next == entries_.rend() ? nullptr : &next->step;
}

void tsStepList::KeepRearrangements() {
    for (Entry& entry : entries_) entry.is_rearrangement = false;
}

void tsStepList::GrowLists(const tsListGrowth& growth) {
    if (!entries_.empty()) entries_.back().list_growth += growth;
}

void tsStepList::Follow(tsFormerMove move) {
    Follow(GetFirst(), std::move(move));
}

void tsStepList::Follow(Iterator next, tsFormerMove move) {
    tsListGrowth growth;
    for (; next != entries_.rend(); ++next) {
        const tsListGrowth later_growth = growth;
        growth += next->list_growth;
        std::optional<tsSheetChanges> former;
        while (!(former = ChangesBefore(move.changes, move.lists, growth))) {
            const tsListGrowth within = TakeGrowth(move, growth);
            // Nobody can tell what it would have been without rows that have come since. So the steps leave
            // these cells alone.
            if (within.IsEmpty()) {
                return PlacesOf(move.changes).ForEach([&](tsAspect aspect, const tsRange& range) {
                    Spare(next, aspect, range, move.lists, later_growth);
                });
            }
            next->list_growth += within;
            growth += within;
        }
        const bool moves_cells = next->step.MovesCells();
        tsFormerMove beyond{std::move(*former), move.lists};
        for (const tsRange& range : move.deleted) {
            if (const auto then = tsListPlaces(move.lists).GoBack(growth, range))
                beyond.deleted.push_back(*then);
        }
        beyond.losing_formulas = FormulasBefore(sheet_, move, later_growth, next->list_growth);
        beyond.lists.GoBack(growth);
        next->step.Follow(sheet_, beyond);
        next->formulas = {};
        if (!moves_cells) {
            move.losing_formulas = std::move(beyond.losing_formulas);
            continue;
        }
        // Those beyond it go by the positions to which it leads.
        move = std::move(beyond);
        growth = {};
    }
}

void tsStepList::Spare(tsAspect aspect, const tsRange& range, const tsListPlaces& lists) {
    Spare(entries_.rbegin(), aspect, range, lists, {});
}

void tsStepList::Spare(Iterator next, tsAspect aspect, const tsRange& range, const tsListPlaces& lists,
                       tsListGrowth growth) {
    for (; next != entries_.rend(); ++next) {
        growth += next->list_growth;
        std::optional<tsRange> place = PlaceBefore(lists, growth, aspect, range);
        if (!place) {
            // The rows have come since, and go with all they hold while the step runs. An older one may have
            // had them.
            LeaveMovesInTheWay(next);
            if (!next->step.MovesCells()) continue;
            if (!IsOneOf(aspect,
                         {tsAspect::kContents, tsAspect::kRescued, tsAspect::kBorders, tsAspect::kNames}))
                return;
            // For this one they wait at the end of the grid, where only columns that it takes away reach
            // them.
            place = range.WithSpan(Axis::kRows, kEndOfSheet, kEndOfSheet);
        }
        if (next->step.NoteChange(aspect, *place)) return;
        next->in_the_way.Add(aspect, *place);
        next->lists_then = lists;
        next->lists_then.GoBack(growth);
        if (next != entries_.rbegin()) LeaveMovesInTheWay(next);
        return;
    }
}

void tsStepList::Spare(const tsChangedPlaces& changes, const tsListGrowth& growth) {
    if (changes.IsEmpty()) return;
    tsListPlaces lists(sheet_.Links().GetLists());
    lists.GoBack(growth);
    changes.ForEach([&](tsAspect aspect, const tsRange& range) { Spare(aspect, range, lists); });
}

void tsStepList::SpareContents(const tsLineSpan& rows) {
    const tsListPlaces lists(sheet_.Links().GetLists());
    for (const auto [position, cell] : sheet_.CellsIn(tsRange::OfLines(rows.axis, rows.first, rows.Last()))) {
        if (IsWorthRecording(sheet_, *cell)) Spare(tsAspect::kContents, tsRange::OfCell(position), lists);
    }
}

bool tsStepList::HasReached(tsAspect aspect, const tsRange& range) const {
    if (Next().step.MovesCells()) return false;
    const VCellRangeList reached = FindNow(sheet_, Next().list_growth, {Next().step.GetReach()[aspect]});
    return !reached.empty() && reached.front().ContainsRange(range);
}

VCellRangeList FindNow(const tsTessera& sheet, const tsListGrowth& growth, VCellRangeList cells) {
    if (growth.IsEmpty()) return cells;
    tsListPlaces then(sheet.Links().GetLists());
    then.GoBack(growth);
    for (tsRange& range : cells) range = tsListPlaces(then).GoBack(-growth, range).value_or(tsRange());
    std::erase_if(cells, [](const tsRange& range) { return range.IsEmpty(); });
    return cells;
}
