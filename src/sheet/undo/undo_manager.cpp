#include "sheet/undo/undo_manager.h"

#include <algorithm>
#include <iterator>
#include <new>
#include <ranges>
#include <utility>

#include "core/memory/memory_reserve.h"
#include "core/scope_exit.h"
#include "host/engine/incoming_call.h"
#include "model/formula/own_changes.h"
#include "model/host_refusals.h"
#include "sheet/gate/locks.h"
#include "sheet/gate/user_messages.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "sheet/undo/running_step.h"

namespace {

/// What an edit, an Undo or a Redo takes at most for each cell, between its first change and its last. Only a
/// paste may take more, for what it brings.
constexpr size_t kBytesOfEdit = 250;

}  // namespace

tsUndoAction tsUndoStep::GetActionId() const {
    return action != tsUndoAction::kNone || undos.empty() ? action : undos.front()->GetActionId();
}

uint32_t tsUndoStep::GetNewestReplacedWork() const {
    uint32_t number = 0;
    for (const auto& undo : undos) number = std::max(number, undo->GetNewestReplacedWork());
    return number;
}

bool tsUndoStep::IsWorthAStep() const {
    return std::ranges::any_of(undos, [](const auto& undo) { return undo->IsWorthAStep(); });
}

bool tsUndoStep::MovesCells() const {
    // The looks that go along with the cells may be among its changes.
    return std::ranges::any_of(undos, [](const auto& undo) { return undo->MovesCells(); });
}

bool tsUndoStep::IsProgramsMove() const {
    return origin.actor == tsActor::kProgram && GetNewestReplacedWork() == 0 && MovesCells();
}

bool tsUndoStep::Answers(const tsUndoStep& edit) const {
    // A program's own command may have ended an entry in its call, and does not answer that.
    if (origin.call == StHostCall::GetCurrent()) return false;
    // The method may run in an event within that of the edit, as when a control loses the focus.
    const bool is_within = StHostCall::IsUnderWay(edit.origin.call);
    const tsOrigin event{.actor = origin.actor, .call = is_within ? edit.origin.call : origin.call};
    if (!event.GoesOnWith(edit.origin)) return false;
    // What a method writes over the very entry stands apart, so that one Undo brings that back. But a method
    // that deletes its row may have put the record elsewhere: it would hear of the entry, and do so again.
    return GetNewestReplacedWork() <= edit.older_contents || MovesCells();
}

void tsUndoStep::Append(tsUndoStep next) {
    std::ranges::move(next.undos, std::back_inserter(undos));
    origin.call = next.origin.call;
    number = next.number;
}

bool tsUndoStep::TakeOver(tsUndoStep& next) {
    // Each click is a step of its own.
    const bool may_go_on =
        origin.actor == next.origin.actor && origin.actor != tsActor::kAskedMethod && undos.size() == 1;
    if (!may_go_on || next.undos.size() != 1 || !undos.front()->TakeOver(*next.undos.front())) return false;
    origin.call = next.origin.call;
    number = next.number;
    return true;
}

// Recording.

void tsUndoMgr::RequireMemory() const {
    RequireDirectly(IsInStep() || VMemoryReserve::LastsFor(), kErrorOutOfMemory);
}

void tsUndoMgr::RequireMemoryForSheet() const {
    size_t count = 0;
    for (const auto [line, stored] : sheet_.Columns().GetStoredLines())
        count += static_cast<const VCellColumn*>(stored)->GetCellCount();
    for (const Histories* histories : {&done_, &undone_}) {
        const Steps& steps = histories->*ChooseSteps(*histories);
        if (steps.empty()) continue;
        for (const auto& undo : steps.back().undos) count += undo->GetSize();
    }
    RequireDirectly(VMemoryReserve::LastsFor(count * kBytesOfEdit), kErrorOutOfMemory);
}

tsUndo* tsUndoMgr::FindUndoToJoin(tsUndoAction action) const {
    tsUndo* last = IsInStep() && !open_.undos.empty() ? open_.undos.back().get() : nullptr;
    const bool joins =
        last && last->action_ == action && last->book_ == lines_ && last->is_programs_ == IsChangePrograms();
    return joins ? last : nullptr;
}

void tsUndoMgr::Add(std::unique_ptr<tsUndo> undo) {
    if (!IsRecording() || (is_forgotten_ && IsInStep())) return;
    if (!undo->book_) undo->book_ = lines_;
    undo->is_programs_ = IsChangePrograms();
    if (IsInStep()) return open_.undos.push_back(std::move(undo));
    tsUndoStep step{.undos = std::exchange(open_.undos, {}), .origin = sheet_.Turn().GetOrigin()};
    step.undos.push_back(std::move(undo));
    Push(std::move(step));
}

bool tsUndoMgr::GoesPastLocks() const {
    const tsTurn& turn = sheet_.Turn();
    return IsRunning() || !(turn.DoLocksHold() || turn.IsProgramByItself());
}

bool tsUndoMgr::GoesPastLock(tsCellPosition cell) const {
    return GoesPastLocks() && tsLocks(sheet_, tsActor::kPerson).Hold({tsRange::OfCell(cell)}) &&
           std::ranges::none_of(GetNewLocks(), [&](const tsRange& range) { return range.Contains(cell); });
}

const VCellRangeList& tsUndoMgr::GetNewLocks() const {
    static const VCellRangeList kNone;
    return new_locks_call_ == sheet_.Turn().GetOrigin().call ? new_locks_ : kNone;
}

void tsUndoMgr::NoteNewLock(const tsRange& cells) {
    constexpr size_t kMostRanges = 100;
    const uint64_t call = sheet_.Turn().GetOrigin().call;
    if (std::exchange(new_locks_call_, call) != call) new_locks_.clear();
    new_locks_.push_back(cells);
    if (new_locks_.size() <= kMostRanges) return;
    for (const tsRange& range : new_locks_) new_locks_.front() = new_locks_.front().Union(range);
    new_locks_.resize(1);
}

bool tsUndoMgr::IsChangePrograms() const {
    const tsUndo* undo = running_ ? running_->GetUndo() : nullptr;
    return undo ? undo->IsPrograms() : sheet_.Turn().IsProgramAtWork();
}

VCellRangeList tsUndoMgr::FindMovedCells(const tsUndoStep& step) {
    VCellRangeList moved;
    for (const auto& undo : step.undos) {
        if (undo->MovesCells())
            std::ranges::copy(RangesAfter(undo->GetCells(), ChangesSince(*undo)), std::back_inserter(moved));
    }
    return moved;
}

bool tsUndoMgr::GoesInto(const VCellRangeList& cells, const tsUndoStep& step) {
    const auto is_among = [&](const tsRange& own) {
        return std::ranges::any_of(cells, [&](const tsRange& range) { return range.Intersects(own); });
    };
    return !cells.empty() && std::ranges::any_of(step.undos, [&](const auto& undo) {
        return std::ranges::any_of(RangesAfter(undo->GetCells(), ChangesSince(*undo)), is_among);
    });
}

bool tsUndoMgr::MovesPersonsCells(const tsUndoStep& step) {
    const VCellRangeList moved = FindMovedCells(step);
    const auto meets = [&](const tsUndoStep& other) { return GoesInto(moved, other); };
    return std::ranges::any_of(done_.persons, meets) || std::ranges::any_of(undone_.persons, meets);
}

void tsUndoMgr::Push(tsUndoStep&& step) {
    step.number = ++last_number_;
    step.older_contents = std::exchange(last_content_, tsCellData::GetLastContentNumber());
    const bool moves_cells = step.MovesCells() && MovesPersonsCells(step);
    const bool is_for_persons =
        step.origin.actor != tsActor::kProgram || step.GetNewestReplacedWork() > 0 || moves_cells;
    Steps& steps = is_for_persons ? done_.persons : done_.programs;
    for (Steps* edits : {&done_.persons, &steps}) {
        if (!edits->empty() && step.Answers(edits->back())) return edits->back().Append(std::move(step));
    }
    if (is_for_persons && !answers_.empty()) {
        step.action = step.GetActionId();
        std::ranges::move(step.undos, std::back_inserter(answers_));
        step.undos = std::exchange(answers_, {});
    }
    // To clear an empty deque takes longer than to see that it is one.
    if (!undone_.programs.empty()) undone_.programs.clear();
    // A method may undo something, such as an entry that it refuses, and then write why. That can still be
    // redone.
    const bool ends_redo = step.origin.actor == tsActor::kAskedMethod || moves_cells;
    if (step.origin.IsPersons() || (ends_redo && step.origin.call != last_run_)) undone_.persons.clear();
    if (!steps.empty() && steps.back().TakeOver(step)) return;
    steps.push_back(std::move(step));
    if (std::ssize(steps) <= depth_) return;
    // The next step has its memory. A program that fills a sheet adds one with each command.
    open_.undos = std::move(steps.front().undos);
    open_.undos.clear();
    steps.pop_front();
}

bool tsUndoMgr::IsAnsweringUndo() const {
    return running_ && running_->IsAnswered();
}

bool tsUndoMgr::IsAnsweringEdit() const {
    if (StOwnChanges::AreUnderWay()) return false;
    const tsOrigin now = sheet_.Turn().GetOrigin();
    if (nesting_ > 0 && open_.origin.IsPersons() && now.GoesOnWith(open_.origin)) return true;
    for (const tsUndoStep& step : done_.persons | std::views::reverse) {
        if (!now.GoesOnWith(step.origin)) return false;
        if (step.origin.IsPersons()) return true;
    }
    return false;
}

void tsUndoMgr::BeginGroup(tsUndoAction action) {
    if (!IsInStep()) {
        RequireMemoryForSheet();
        open_ = {.action = action, .origin = sheet_.Turn().GetOrigin()};
        is_forgotten_ = false;
    }
    ++nesting_;
}

void tsUndoMgr::EndGroup() noexcept {
    if (nesting_ == 1 && !IsRunning()) MakeLateChanges();
    if (--nesting_ == 0) PushGroup();
}

void tsUndoMgr::MakeLateChanges() noexcept {
    try {
        for (const auto& change : std::exchange(after_edit_, {})) change();
    } catch (...) {
        // Its scope may end because of an exception already, and the host would end with a second one.
    }
}

void tsUndoMgr::PushGroup() noexcept {
    if (IsRunning() || open_.undos.empty()) return;
    tsUndoStep step = std::move(open_);
    open_.undos.clear();
    try {
        if (!is_forgotten_) Push(std::move(step));
    } catch (const std::bad_alloc&) {
        // Not even the reserve has sufficed, and the edit stays.
    }
}

void tsUndoMgr::RecordEntry(const std::function<void()>& store) {
    // What the open group has recorded before is no entry.
    PushGroup();
    const ScopeExit stored([this, nesting = std::exchange(nesting_, 0), open = std::exchange(open_, {}),
                            forgotten = is_forgotten_]() mutable {
        nesting_ = nesting;
        open_ = std::move(open);
        is_forgotten_ |= forgotten;
    });
    store();
}

void tsUndoMgr::SetDepth(int32_t depth) {
    depth_ = depth;
    for (Steps* steps : {&done_.persons, &done_.programs}) {
        while (std::ssize(*steps) > std::max(depth, 0)) steps->pop_front();
    }
}

void tsUndoMgr::Clear() {
    // A group is forgotten whole: what it records from now on would take back only half of it.
    if (IsInStep()) is_forgotten_ = true;
    done_ = {};
    undone_ = {};
    answers_.clear();
    open_.undos.clear();
}

// Lines.

tsLineBook* tsUndoMgr::OpenLines() {
    then_.Reset();
    if (!HasSteps() && lines_->GetRefCount() == 1) {
        if (!lines_->IsNew()) lines_ = MakeRef<tsLineBook>();
        return nullptr;
    }
    if (lines_->GetRefCount() > 1) lines_ = MakeRef<tsLineBook>(*lines_);
    return lines_.Get();
}

void tsUndoMgr::LinesInserted(const tsLineSpan& lines, int32_t list_start) {
    new_locks_ = RangesAfter(std::move(new_locks_), tsInsertion{lines});
    if (tsLineBook* book = OpenLines())
        returning_ ? book->BringBack(lines.axis, *returning_) : book->Insert(lines, list_start);
}

void tsUndoMgr::LinesDeleted(const tsLineSpan& lines, bool are_lists) {
    new_locks_ = RangesAfter(std::move(new_locks_), tsDeletion{lines});
    if (tsLineBook* book = OpenLines()) book->Delete(lines, are_lists);
}

void tsUndoMgr::BringBack(Axis axis, const std::vector<tsNumberedLines>& lines,
                          const std::function<void(const tsLineSpan&)>& insert) {
    for (const auto& [numbers, place] : lines_->FindGone(axis, lines)) {
        returning_ = numbers;
        const ScopeExit returned([this] { returning_.reset(); });
        insert({axis, place, static_cast<int32_t>(numbers.count)});
    }
}

const tsSheetChanges& tsUndoMgr::ChangesSince(const tsUndo& undo) {
    if (then_ != undo.book_) {
        changes_ = tsLineBook::Between(*undo.book_, *lines_, sheet_.GetLinkedExtent().top);
        then_ = undo.book_;
    }
    return changes_;
}

// Running.

tsUndoMgr::Steps tsUndoMgr::Histories::*tsUndoMgr::ChooseSteps(const Histories& histories) const {
    const auto& [persons, programs] = histories;
    const bool is_programs = !sheet_.Turn().IsPersons() && !programs.empty() &&
                             (persons.empty() || programs.back().number > persons.back().number);
    return is_programs ? &Histories::programs : &Histories::persons;
}

const tsUndoStep* tsUndoMgr::FindNext(const Histories& histories) const {
    const Steps& steps = histories.*ChooseSteps(histories);
    const auto next = std::find_if(steps.rbegin(), steps.rend(), [](const tsUndoStep& step) {
        return step.waited_in_call != StHostCall::GetCurrent();
    });
    return next == steps.rend() ? nullptr : &*next;
}

void tsUndoMgr::Run(Histories& from, Histories& to) {
    // A method that hears of a pasted cell would take back what came before the paste.
    if (IsInStep()) return;
    RequireMemoryForSheet();
    last_run_ = sheet_.Turn().GetOrigin().call;
    // What a method has just done in a person's history for the very key that asks for this goes first.
    Steps& persons = done_.persons;
    if (sheet_.Turn().IsPersons() && !persons.empty() && !persons.back().origin.IsPersons() &&
        StHostCall::IsUnderWay(persons.back().origin.call)) {
        Steps dropped;
        std::ignore = RunStep(persons, persons.size() - 1, dropped);
    }
    const auto kind = ChooseSteps(from);
    Steps& steps = from.*kind;
    const bool passes_over = !steps.empty() && steps.back().waited_in_call;
    tsLostEntries& lost = tsSharedState::Get().LostEntries();
    const size_t lost_before = lost.GetCount();
    std::optional<tsMessage> why_not;
    const size_t count_before = (to.*kind).size();
    for (size_t index = steps.size(); index-- > 0;) {
        const size_t count = (to.*kind).size();
        const size_t lost_in_others = lost.GetCount();
        // A program that keeps a list sorted would do so again after each Undo. So its sort goes back with
        // the step before it, and comes again with that.
        const size_t later = &from == &done_ ? index : index - 1;
        const bool goes_on =
            sheet_.Turn().IsPersons() && later < steps.size() && steps[later].IsProgramsMove();
        const std::optional<tsMessage> waits_for = RunStep(steps, index, to.*kind);
        if (is_forgotten_) return;
        const bool has_run = (to.*kind).size() > count;
        if (has_run && count == count_before) {
            // What those leave that it has passed over has been told before.
            lost.Forget(lost_before, lost_in_others);
            why_not.reset();
        }
        if (waits_for || !has_run) why_not = waits_for.value_or(tsMessage::kHostDataHasChanged);
        // One that finds nothing to put back has gone by now. The one before it was not meant.
        if (has_run ? !goes_on : !passes_over) break;
    }
    const bool are_named = lost.HasForCells(lost_before);
    if (!why_not || !sheet_.Turn().IsPersonTold()) lost.Forget(lost_before);
    // When all is done, as anything may happen to the sheet while the person reads it.
    if (why_not) are_named ? StHostRefusals::Note() : TellWhyNot(sheet_, MessageText(*why_not));
}

// The step is in neither list while it runs: a host method that it calls may clear the history.
std::optional<tsMessage> tsUndoMgr::RunStep(Steps& steps, size_t index, Steps& to) {
    // It goes by the places from before a move that waits, and an emptied cell looks like any other.
    for (size_t waiting = index + 1; waiting < steps.size(); ++waiting) {
        if (!GoesInto(FindMovedCells(steps[waiting]), steps[index])) continue;
        steps[index].waited_in_call = StHostCall::GetCurrent();
        return tsMessage::kHostDataHasChanged;
    }
    tsUndoStep step = std::move(steps[index]);
    steps.erase(steps.begin() + static_cast<ptrdiff_t>(index));
    is_forgotten_ = false;
    // All steps go by the places that cells had before a method has sorted them.
    Undos answers = Reverse(std::exchange(answers_, {}));
    open_ = {.action = step.GetActionId(), .origin = {step.origin.actor}};
    StRunningStep running(sheet_);
    running_ = &running;
    const ScopeExit ended([this] { running_ = nullptr; });
    std::optional<tsMessage> why_not;
    bool has_moved_cells = false;
    {
        const ScopeExit kept([&] {
            tsUndoStep again = std::exchange(open_, {});
            if (is_forgotten_) return;
            has_moved_cells = again.MovesCells();
            again.number = ++last_number_;
            if (again.IsWorthAStep()) to.push_back(std::move(again));
            step.waited_in_call = StHostCall::GetCurrent();
            if (step.IsWorthAStep())
                steps.insert(steps.begin() + static_cast<ptrdiff_t>(index), std::move(step));
        });
        const StUndoRecording recorded(*this);
        why_not = RunUndos(step.undos);
    }
    running.End();
    if (after_edit_.empty()) {
        // After a sort that a person has undone, these would put the lines into no order at all.
        if (!is_forgotten_ && !has_moved_cells) answers_ = Reverse(std::move(answers));
        return why_not;
    }
    const StUndoRecording recorded(*this);
    MakeLateChanges();
    answers = std::exchange(open_, {}).undos;
    if (!is_forgotten_) answers_ = std::move(answers);
    return why_not;
}

tsUndoMgr::Undos tsUndoMgr::Reverse(Undos undos) {
    if (undos.empty()) return {};
    const StUndoRecording recorded(*this);
    StRunningStep unseen(sheet_);
    const ScopeExit ended([this, outer = std::exchange(running_, &unseen)] { running_ = outer; });
    for (const auto& undo : undos | std::views::reverse) std::ignore = undo->Run(sheet_);
    return std::exchange(open_, {}).undos;
}

std::optional<tsMessage> tsUndoMgr::RunUndos(Undos& undos) {
    const ScopeExit ended([this] { running_->SetUndo(nullptr); });
    tsLostEntries& lost = tsSharedState::Get().LostEntries();
    const size_t lost_before = lost.GetCount();
    std::optional<tsMessage> why_not;
    // Again, as long as a round has changed something: what a step has locked waits until the step itself has
    // taken that lock off.
    for (size_t count = SIZE_MAX; !undos.empty() && open_.undos.size() != count;) {
        count = open_.undos.size();
        why_not.reset();
        lost.Forget(lost_before);
        for (size_t index = undos.size(); index-- > 0;) {
            running_->SetUndo(undos[index].get());
            const std::optional<tsMessage> waits_for = undos[index]->Run(sheet_);
            if (is_forgotten_) return std::nullopt;
            if (waits_for) why_not = waits_for;
            // Those before a move go by the places that cells had then.
            if (waits_for && undos[index]->MovesCells()) break;
            if (!waits_for) undos[index].reset();
        }
        std::erase(undos, nullptr);
    }
    if (why_not == tsMessage::kCellsAreLocked && open_.origin.actor == tsActor::kPerson) {
        // What a method has locked that it wrote in answer stays. Nobody has asked for it, or need hear of
        // it.
        std::erase_if(undos, [](const auto& undo) {
            return undo->IsPrograms() && !undo->MovesCells() && undo->GetNewestReplacedWork() == 0;
        });
        if (undos.empty()) why_not.reset();
    }
    return why_not;
}
