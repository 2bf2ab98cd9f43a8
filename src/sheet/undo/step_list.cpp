#include "sheet/undo/step_list.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "core/is_one_of.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"

namespace {

/// For a sort of which some rows have come since: nobody can tell what it would have been without them. The
/// step leaves the sorted cells alone, and hands that on. False when it cannot.
bool SpareSorted(tsUndoStep& step, const tsFormerMove& move, const tsListGrowth& growth) {
    const auto* sort = move.changes.size() == 1 ? std::get_if<tsReordering>(&move.changes.front()) : nullptr;
    const std::optional<tsRange> cells =
        sort ? tsListPlaces(move.lists).GoBack(growth, sort->range) : std::nullopt;
    return cells && step.NoteChange(tsAspect::kContents, *cells) &&
           step.NoteChange(tsAspect::kStyles, *cells);
}

}  // namespace

tsStepList::Entry tsStepList::TakeNext() {
    Entry next = std::move(entries_.back());
    entries_.pop_back();
    return next;
}

bool tsStepList::ForgetIdle() {
    const size_t count = entries_.size();
    while (!entries_.empty() && !entries_.back().step.IsOfUse()) PassOver();
    return entries_.size() < count;
}

void tsStepList::PassOver() {
    Entry idle = TakeNext();
    Spare(idle.step.PassOnChanges(), idle.list_growth);
    GrowLists(idle.list_growth);
}

bool tsStepList::PassOverInsertion(tsListPlaces lists) {
    const std::optional<tsLineSpan> lines = Next().step.LeaveInsertedLines();
    if (!lines) return false;
    Entry inserted = TakeNext();
    lists.GoBack(inserted.list_growth);
    Follow({.changes = {tsInsertion{*lines}}, .lists = lists});
    inserted.step.PassOnChanges().ForEach(
        [&](tsAspect aspect, const tsRange& range) { Spare(aspect, range, lists); });
    GrowLists(inserted.list_growth);
    return true;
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
    tsListGrowth growth;
    for (auto next = entries_.rbegin(); next != entries_.rend(); ++next) {
        growth += next->list_growth;
        std::optional<tsSheetChanges> former = ChangesBefore(move.changes, move.lists, growth);
        const bool moves_cells = next->step.MovesCells();
        if (!former && SpareSorted(next->step, move, growth)) return;
        if (!former || !next->step.Follow(sheet_, *former)) {
            entries_.erase(entries_.begin(), next.base());
            return;
        }
        if (!moves_cells) continue;
        // Those beyond it go by the positions to which it leads.
        move.changes = std::move(*former);
        move.lists.GoBack(std::exchange(growth, {}));
        if (const auto* beyond = next->step.GetListsBeyond()) move.lists = tsListPlaces(*beyond);
    }
}

void tsStepList::Spare(tsAspect aspect, const tsRange& range, const tsListPlaces& lists) {
    tsListGrowth growth;
    for (auto next = entries_.rbegin(); next != entries_.rend(); ++next) {
        growth += next->list_growth;
        if (const std::optional<tsRange> former = tsListPlaces(lists).GoBack(growth, range)) {
            if (next->step.NoteChange(aspect, *former)) return;
            if (next == entries_.rbegin() && PassOverInsertion(lists)) return;
            entries_.erase(entries_.begin(), next.base());
            return;
        }
        // The rows have come since, and go with all they hold while the step runs. An older one may have had
        // them.
        if (!next->step.MovesCells()) continue;
        // For this one they wait at the end of the grid, where only columns that it takes away reach them.
        const tsRange waiting = range.WithSpan(Axis::kRows, kEndOfSheet, kEndOfSheet);
        if (IsOneOf(aspect, {tsAspect::kContents, tsAspect::kNames}) &&
            !next->step.NoteChange(aspect, waiting))
            entries_.erase(entries_.begin(), next.base());
        return;
    }
}

void tsStepList::Spare(const tsChangedPlaces& changes, const tsListGrowth& growth) {
    if (changes.IsEmpty()) return;
    tsListPlaces lists(sheet_.Links().GetLists());
    lists.GoBack(growth);
    changes.ForEach([&](tsAspect aspect, const tsRange& range) { Spare(aspect, range, lists); });
}

bool tsStepList::HasReached(tsAspect aspect, const tsRange& range) const {
    const auto& [step, list_growth, is_rearrangement] = entries_.back();
    if (step.MovesCells()) return false;
    const VCellRangeList reached = FindNow(sheet_, list_growth, {step.GetReach()[aspect]});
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
