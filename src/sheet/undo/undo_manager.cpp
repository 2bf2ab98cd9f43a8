#include "sheet/undo/undo_manager.h"

#include <ranges>
#include <utility>

#include "core/is_one_of.h"
#include "core/scope_exit.h"
#include "host/plugin_strings.h"
#include "model/formula/own_changes.h"
#include "sheet/content/sheet_document.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/editing/user_messages.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/follow_change.h"
#include "sheet/undo/former_list.h"
#include "views/commands/command.h"

namespace {

constexpr int16_t kMenuTextList = 12277;
constexpr int16_t kActionList = 12278;

/// Items of `kMenuTextList`.
struct MenuTexts {
    int16_t nothing;
    int16_t prefix;
};
constexpr MenuTexts kUndoTexts{1, 3};
constexpr MenuTexts kRedoTexts{2, 4};

std::wstring MenuText(MenuTexts texts, const tsUndoStep* step) {
    if (!step) return PlugInString(kMenuTextList, texts.nothing);
    return PlugInString(kMenuTextList, texts.prefix) +
           PlugInString(kActionList, static_cast<int16_t>(step->GetActionId()));
}

}  // namespace

void tsUndoMgr::Add(std::unique_ptr<tsUndo> record) {
    // What formulas change themselves they change again after an Undo, which would never get past it.
    if (!IsRecording() || StOwnChanges::AreUnderWay()) return NoteChange(record->GetReach());
    record->SetPrograms(GetAsker(sheet_) == tsAsker::kProgram);
    if (nesting_ > 0) {
        if (step_forgotten_) return;
        if (!open_group_) open_group_.emplace(group_action_);
        return open_group_->Add(std::move(record));
    }
    const tsReach reach = record->GetReach();
    tsUndoStep step;
    step.Add(std::move(record));
    Push(std::move(step));
    answers_.Announce(reach);
}

void tsUndoMgr::KeepFromMethod(tsCellPosition cell) {
    const tsCellData* data = sheet_.GetCellData(cell);
    if (!IsRecording() || !answers_.AddFormulasCell(cell) || !data || !IsWorthRecording(sheet_, *data))
        return;
    auto record = std::make_unique<tsUndoCellValue>(sheet_, cell, tsMakeCurrent::kNo);
    record->SetPrograms(true);
    if (open_group_) return open_group_->AddBeneath(std::move(record));
    if (done_.empty()) return;
    tsListPlaces lists(sheet_.Links().GetLists());
    const std::optional<tsRange> then = lists.GoBack(done_.back().list_growth, tsRange::OfCell(cell));
    if (!then) return;
    record->SetPlace(then->TopLeft());
    done_.back().step.AddBeneath(std::move(record));
}

void tsUndoMgr::Push(tsUndoStep step) {
    undone_.clear();
    answers_.EndAnnouncement();
    const bool is_answer = IsAnswer();
    // Records of one step go by the same positions.
    const bool stands_apart =
        is_answer && (!done_.back().list_growth.IsEmpty() || answers_.MustStandApart(step));
    is_answer ? answers_.AddAnswer(step, stands_apart) : answers_.BeginEdit(step);
    if (is_answer && !stands_apart) return done_.back().step.Add(std::move(step));
    for (Entry& former : done_) former.is_rearrangement = false;
    done_.push_back({.step = std::move(step)});
    Trim();
}

bool tsUndoMgr::IsAnswer() const {
    return !done_.empty() && answers_.IsAnswering() && GetAsker(sheet_) == tsAsker::kProgram;
}

void tsUndoMgr::BeginGroup(tsUndoAction action, GroupOf content) {
    if (nesting_++ > 0) return;
    group_action_ = action;
    is_edit_ = content == GroupOf::kEdit;
    if (!running_) step_forgotten_ = false;
}

void tsUndoMgr::EndGroup() {
    if (nesting_ == 1 && !running_) {
        is_edit_ = false;
        CallWaiting();
    }
    if (nesting_ > 0 && --nesting_ == 0) PushGroup();
}

void tsUndoMgr::CallWaiting() {
    // A method may undo older steps in the midst of an edit.
    if (IsChangingCells()) return;
    for (const auto& change : std::exchange(after_step_, {})) change();
}

void tsUndoMgr::RecordApart(const std::function<void()>& change) {
    if (nesting_ == 0) return change();
    PushGroup();
    const ScopeExit apart([this, nesting = std::exchange(nesting_, 0), action = group_action_,
                           is_edit = is_edit_, forgotten = step_forgotten_] {
        nesting_ = nesting;
        group_action_ = action;
        is_edit_ = is_edit;
        step_forgotten_ |= forgotten;
    });
    change();
}

void tsUndoMgr::PushGroup() {
    std::optional<tsUndoStep> group = std::exchange(open_group_, std::nullopt);
    const tsReach reach = group && IsRecording() ? group->GetReach() : tsReach();
    if (group && IsRecording()) Push(std::move(*group));
    std::exchange(group_changes_, {}).ForEach([&](tsAspect aspect, const tsRange& range) {
        if (reach.Covers(aspect, range)) return;
        for (const tsRange& part : PartsOutside(range, reach[aspect])) Spare(aspect, part);
    });
}

void tsUndoMgr::NoteChange(const tsReach& changes) {
    for (size_t index = 0; index < kAspectCount; ++index) {
        const auto aspect = static_cast<tsAspect>(index);
        if (!changes[aspect].IsEmpty()) NoteChange(aspect, changes[aspect]);
    }
}

void tsUndoMgr::NoteMove(const tsSheetChange& change) {
    answers_.ForgetFormulasCells();
    if (!is_following_ && IsMoveRecorded()) return;
    answers_.Follow(change);
    if (is_following_) return;
    answers_.EndAnnouncement();
    tsFormerMove older{{change}, tsListPlaces(sheet_.Links().GetLists())};
    group_changes_ = group_changes_.After(change);
    // What an open group records next goes by the new positions. But it may be about to move cells itself, at
    // the old ones.
    if (open_group_ && (open_group_->MovesCells() || !open_group_->Follow(sheet_, older.changes)))
        return Clear();
    tsFormerMove newer = older;
    if (running_) {
        const bool can_follow = runner_ && runner_->step->FollowRunning(sheet_, older, newer);
        // What is kept of a list's present rows does not follow.
        if (!can_follow || runner_->has_former_lists) return Clear();
        for (const tsSheetChange& beyond : older.changes) runner_->changes = runner_->changes.After(beyond);
        if (runner_->is_redo) std::swap(older, newer);
    }
    HaveFollow(done_, std::move(older));
    HaveFollow(undone_, std::move(newer));
}

void tsUndoMgr::HaveFollow(Steps& steps, tsFormerMove move) {
    tsListGrowth growth;
    for (auto next = steps.rbegin(); next != steps.rend(); ++next) {
        growth += next->list_growth;
        std::optional<tsSheetChanges> former = ChangesBefore(move.changes, move.lists, growth);
        const bool moves_cells = next->step.MovesCells();
        if (!former || !next->step.Follow(sheet_, *former)) {
            steps.erase(steps.begin(), next.base());
            return;
        }
        if (!moves_cells) continue;
        // Those beyond it go by the positions to which it leads.
        move.changes = std::move(*former);
        move.lists.GoBack(std::exchange(growth, {}));
        if (const auto* beyond = next->step.GetListsBeyond()) move.lists = tsListPlaces(*beyond);
    }
}

void tsUndoMgr::FollowMove(const tsBlockMove& move, const std::function<void()>& make) {
    answers_.ForgetFormulasCells();
    if (is_following_ || IsMoveRecorded()) return make();
    {
        const ScopeExit followed([this] { is_following_ = false; });
        is_following_ = true;
        make();
    }
    NoteMove(move);
}

bool tsUndoMgr::IsMoveRecorded() const {
    if (running_ && running_in_call_ == StHostCall::GetCurrent()) return true;
    return IsRecording() && !StOwnChanges::AreUnderWay() &&
           (nesting_ > 0 || (answers_.IsMoveAnnounced() && !done_.empty()));
}

void tsUndoMgr::FollowList(const tsListGrowth& growth, const std::function<void()>& resize) {
    // The records of an open group would go by the positions of before and of after. Rows come unrecorded.
    if (open_group_) {
        const int32_t suspensions = std::exchange(suspensions_, 0);
        PushGroup();
        suspensions_ = suspensions;
    }
    // A method of the host may refresh a list while the grid is cut.
    const ScopeExit followed([this, outer = std::exchange(is_following_, true)] { is_following_ = outer; });
    resize();
    for (Steps* steps : {&done_, &undone_}) {
        if (!steps->empty()) steps->back().list_growth += growth;
    }
}

void tsUndoMgr::Judge(tsAspect aspect, const tsRange& range) {
    if (is_following_) return;
    // What a formula's method writes, it writes again after an Undo. No step has to go for that.
    if (aspect == tsAspect::kContents && StOwnChanges::AreUnderWay()) return;
    if (aspect == tsAspect::kContents) answers_.ForgetFormulasCells(range);
    if (nesting_ > 0 && IsRecording()) {
        if (!open_group_ || !open_group_->GetReach().Covers(aspect, range)) group_changes_.Add(aspect, range);
        return;
    }
    if (aspect == tsAspect::kContents && range.IsSingleCell() && NeedsRecord(range.TopLeft())) {
        const int32_t suspensions = std::exchange(suspensions_, 0);
        RecordApart([&] { Add<tsUndoCellValue>(range.TopLeft(), tsMakeCurrent::kNo); });
        suspensions_ = suspensions;
        return;
    }
    if (!BelongsToLastStep(aspect, range)) Spare(aspect, range);
}

bool tsUndoMgr::NeedsRecord(tsCellPosition cell) const {
    const tsRange range = tsRange::OfCell(cell);
    if (answers_.IsAnnounced(tsAspect::kContents, range) || !IsAnswer()) return false;
    const Entry& last = done_.back();
    // Its reach does not tell where its cells are, and a record too many does no harm.
    if (IsRecording() && last.step.MovesCells()) return true;
    const tsCellData* present = sheet_.GetCellData(cell);
    const bool is_worth_it = answers_.HasOneApart() || (present && IsWorthRecording(sheet_, *present));
    return is_worth_it &&
           (answers_.IsEntered(range) ||
            (IsRecording() && HasReached(last.step, last.list_growth, tsAspect::kContents, range)));
}

bool tsUndoMgr::BelongsToLastStep(tsAspect aspect, const tsRange& range) const {
    if (done_.empty()) return false;
    if (!IsRecording()) return aspect == tsAspect::kContents && IsAnswer() && answers_.IsEntered(range);
    if (answers_.IsAnnounced(aspect, range)) return true;
    // A record of all borders, say, does not speak for those that a method has drawn somewhere else.
    return IsOneOf(aspect, {tsAspect::kContents, tsAspect::kStyles}) && answers_.IsEditUnderWay() &&
           HasReached(done_.back().step, done_.back().list_growth, aspect, range);
}

bool tsUndoMgr::HasReached(const tsUndoStep& step, const tsListGrowth& growth, tsAspect aspect,
                           const tsRange& range) const {
    if (step.MovesCells()) return false;
    const VCellRangeList reached = FindNow(growth, VCellRangeList{step.GetReach()[aspect]});
    return !reached.empty() && reached.front().ContainsRange(range);
}

void tsUndoMgr::Spare(tsAspect aspect, const tsRange& range) {
    if (!HasSteps()) return;
    const tsListPlaces lists(sheet_.Links().GetLists());
    for (Steps* steps : {&done_, &undone_}) Spare(*steps, aspect, range, lists);
}

void tsUndoMgr::Spare(Steps& steps, tsAspect aspect, const tsRange& range, const tsListPlaces& lists) {
    tsListGrowth growth;
    for (auto next = steps.rbegin(); next != steps.rend(); ++next) {
        growth += next->list_growth;
        if (const std::optional<tsRange> former = tsListPlaces(lists).GoBack(growth, range)) {
            if (!next->step.NoteChange(aspect, *former)) steps.erase(steps.begin(), next.base());
            return;
        }
        // The rows have come since, and go with all they hold while the step runs. An older one may have had
        // them.
        if (!next->step.MovesCells()) continue;
        // For this one they wait at the end of the grid, where only columns that it takes away reach them.
        const tsRange waiting = range.WithSpan(Axis::kRows, kEndOfSheet, kEndOfSheet);
        if (IsOneOf(aspect, {tsAspect::kContents, tsAspect::kNames}) &&
            !next->step.NoteChange(aspect, waiting))
            steps.erase(steps.begin(), next.base());
        return;
    }
}

void tsUndoMgr::PassOn(const tsChangedPlaces& changes, const tsListGrowth& growth, Steps& steps) const {
    if (changes.IsEmpty()) return;
    tsListPlaces lists(sheet_.Links().GetLists());
    lists.GoBack(growth);
    changes.ForEach([&](tsAspect aspect, const tsRange& range) { Spare(steps, aspect, range, lists); });
}

template <typename Ranges>
Ranges tsUndoMgr::FindNow(const tsListGrowth& growth, Ranges ranges) const {
    if (growth.IsEmpty()) return ranges;
    tsListPlaces then(sheet_.Links().GetLists());
    then.GoBack(growth);
    for (tsRange& cells : ranges) cells = tsListPlaces(then).GoBack(-growth, cells).value_or(tsRange());
    std::erase_if(ranges, [](const tsRange& cells) { return cells.IsEmpty(); });
    return ranges;
}

void tsUndoMgr::SetDepth(int32_t depth) {
    depth_ = depth;
    Trim();
}

void tsUndoMgr::Clear() {
    // A group is forgotten whole: what it records from now on would take back only half of it.
    if (IsRunning() || open_group_) step_forgotten_ = true;
    done_.clear();
    undone_.clear();
    open_group_.reset();
}

std::wstring tsUndoMgr::GetUndoText() {
    return MenuText(kUndoTexts, FindNext(done_));
}

std::wstring tsUndoMgr::GetRedoText() {
    return MenuText(kRedoTexts, FindNext(undone_));
}

void tsUndoMgr::UpdateMenuItems(RedrawMode mode) {
    sheet_.SetCommandTitle(command_id::kUndo, GetUndoText());
    sheet_.SetCommandEnabled(command_id::kUndo, CanUndo() && sheet_.IsAreaCommandAllowed(command_id::kUndo),
                             mode);
    sheet_.SetCommandTitle(command_id::kRedo, GetRedoText());
    sheet_.SetCommandEnabled(command_id::kRedo, CanRedo() && sheet_.IsAreaCommandAllowed(command_id::kRedo),
                             mode);
}

const tsUndoStep* tsUndoMgr::FindNext(Steps& steps) {
    while (!steps.empty() && !IsRunning() && !steps.back().step.IsOfUse()) PassOver(steps);
    const auto next = std::ranges::find(steps | std::views::reverse, false, &Entry::is_rearrangement);
    return next == steps.rend() ? nullptr : &next->step;
}

void tsUndoMgr::PassOver(Steps& steps) {
    Entry idle = std::move(steps.back());
    steps.pop_back();
    PassOn(idle.step.PassOnChanges(), idle.list_growth, steps);
    if (!steps.empty()) steps.back().list_growth += idle.list_growth;
    answers_.EndEdit();
}

tsUndoStep::LockTest tsUndoMgr::FindLocks(const tsListGrowth& growth) const {
    return [this, gate = tsEditGate(sheet_), growth](tsAspect aspect, const tsRange& range) {
        const VCellRangeList cells = FindNow(growth, VCellRangeList{range});
        // A former style takes off the lock of each cell in its reach.
        const tsObstacle obstacle = aspect == tsAspect::kStyles ? gate.WhyNotChange(gate.WithoutTitles(cells))
                                                                : gate.WhyNotPutBack(cells);
        return obstacle != tsObstacle::kNone;
    };
}

bool tsUndoMgr::MeetsLocks(Entry& next) const {
    if (GetAsker(sheet_) != tsAsker::kPerson) return false;
    const VCellRangeList cells = FindNow(next.list_growth, next.step.ListGuardedCells());
    const tsObstacle obstacle = tsEditGate(sheet_).WhyNotChange(cells);
    return obstacle != tsObstacle::kNone || next.step.MeetsLockedPicture();
}

bool tsUndoMgr::LeaveOutLocked(Steps& steps, bool& is_part) {
    LeaveToProgram(steps);
    if (!steps.empty()) {
        steps.back().step.LeaveOutRecords();
        if (!MayRun(steps.back())) return false;
        const tsUndoStep::LockTest is_locked = FindLocks(steps.back().list_growth);
        if (!steps.back().step.IsLocked(is_locked)) {
            is_part = steps.back().step.LeaveOutLocked(is_locked);
            return true;
        }
        PassOverLocked(steps);
    }
    AlertUser(sheet_, tsMessage::kCellsAreLocked);
    return false;
}

void tsUndoMgr::LeaveToProgram(Steps& steps) {
    for (const Entry* judged = nullptr; !steps.empty() && judged != &steps.back();) {
        judged = &steps.back();
        if (!steps.back().step.LeaveToProgram(FindLocks(judged->list_growth))) steps.clear();
        FindNext(steps);
    }
}

void tsUndoMgr::PassOverLocked(Steps& steps) {
    tsListGrowth growth;
    const bool are_all_locked = std::ranges::all_of(steps | std::views::reverse, [&](Entry& entry) {
        growth += entry.list_growth;
        return entry.step.IsLocked(FindLocks(growth));
    });
    while (!are_all_locked && !steps.empty()) {
        Entry& next = steps.back();
        const tsUndoStep::LockTest is_locked = FindLocks(next.list_growth);
        if (!next.step.IsLocked(is_locked)) return;
        next.step.LeaveOutLocked(is_locked);
        FindNext(steps);
    }
}

bool tsUndoMgr::MayRun(Entry& next) const {
    const tsEditGate gate(sheet_);
    if (!MayEdit(sheet_, gate.WhyNotPutBack(FindNow(next.list_growth, next.step.ListCellsPutBack()))))
        return false;
    VCellRangeList moved = FindNow(next.list_growth, next.step.ListRelockedCellsMoved());
    // A column may come or go beneath frozen rows.
    for (tsRange& cells : moved) {
        if (cells.IsWholeLines(Axis::kColumns) || cells.IsWholeLines(Axis::kRows))
            cells = gate.WithoutTitles(cells);
    }
    if (!MayEdit(sheet_, gate.WhyNotChange(moved))) return false;
    const bool is_locked = next.step.MeetsLockedPicture();
    if (is_locked) AlertUser(sheet_, tsMessage::kPictureIsLocked);
    return !is_locked;
}

void tsUndoMgr::RearrangeAfterStep(const std::function<WaysBack()>& make) {
    WaysBack back;
    {
        const ScopeExit followed([this] { is_following_ = false; });
        is_following_ = true;
        back = make();
    }
    if (!HasSteps()) return;
    // A method may sort by several keys in turn, and for each cell of the step. That is one rearrangement, as
    // it would drive out the older steps otherwise.
    const auto goes_on = [](const Steps& steps) {
        return !steps.empty() && steps.back().is_rearrangement && steps.back().list_growth.IsEmpty();
    };
    const bool is_new = !goes_on(done_) || !goes_on(undone_);
    const auto add = [is_new](Steps& steps, std::unique_ptr<tsUndo> record, tsWay way) {
        if (is_new) steps.push_back({.step = tsUndoStep(tsUndoAction::kNone, way), .is_rearrangement = true});
        steps.back().step.AddRan(std::move(record));
    };
    add(done_, std::move(back.first), tsWay::kUndo);
    add(undone_, std::move(back.second), tsWay::kRedo);
}

bool tsUndoMgr::TakeBackRearrangements(Steps& from, Steps& to) {
    while (!from.empty() && from.back().is_rearrangement) {
        const size_t count = from.size();
        {
            const ScopeExit taken([this] { is_another_next_ = false; });
            is_another_next_ = true;
            RunNext(from, to);
        }
        if (from.size() >= count) return false;
        // What has run, and its counterpart.
        for (int times = 0; times < 2 && !to.empty() && to.back().is_rearrangement; ++times) PassOver(to);
    }
    return FindNext(from) != nullptr;
}

void tsUndoMgr::Run(Steps& from, Steps& to) {
    if (IsRunning() || !FindNext(from)) return;
    if (TakeBackRearrangements(from, to)) return RunNext(from, to);
    CallWaiting();
}

// The step is in neither list while it runs: a host method that it calls may change the history.
void tsUndoMgr::RunNext(Steps& from, Steps& to) {
    bool is_part = false;
    if (MeetsLocks(from.back()) && !LeaveOutLocked(from, is_part)) return;
    from.back().step.LeaveOutRecords();
    // When all is done, as anything may happen to the sheet while the person reads it.
    const ScopeExit told([&] {
        if (is_part) AlertUser(sheet_, tsMessage::kCellsAreLocked);
    });
    Entry next = std::move(from.back());
    from.pop_back();
    tsChangedPlaces unrecorded = next.step.PassOnChanges();

    running_ = true;
    running_in_call_ = StHostCall::GetCurrent();
    answers_.EndEdit();
    step_forgotten_ = false;
    const ScopeExit finished([this] {
        running_ = false;
        answers_.ForgetFormulasCells();
        if (!is_another_next_) CallWaiting();
    });
    const tsListGrowth former_growth = next.list_growth;
    bool has_run = false;
    {
        tsFormerLists lists(sheet_, former_growth);
        // Neither this step nor those beyond it can run. What has just been undone can be redone.
        if (!lists.Enter(next.step.MovesCells())) return from.clear();
        // Until this step runs again, the next ones count from where it has left the sheet.
        const ScopeExit left([&, document = sheet_.Document().serial_number] {
            const tsChangedPlaces changes = std::exchange(runner_, std::nullopt)->changes;
            if (sheet_.Document().serial_number != document) return;
            // The places are those of now, as are the lists, which the step may have moved.
            PassOn(changes, {}, from);
            next.list_growth = lists.Leave();
            if (!from.empty()) from.back().list_growth += next.list_growth;
        });
        runner_ = Runner{&next.step, &from == &undone_, !former_growth.IsEmpty(), std::move(unrecorded)};
        has_run = next.step.Run(sheet_);
    }
    if (step_forgotten_) return;
    if (!has_run) {
        if (!from.empty()) from.back().list_growth -= next.list_growth;
        return from.push_back(std::move(next));
    }
    if (!to.empty()) to.back().list_growth -= former_growth;
    to.push_back(std::move(next));
}

void tsUndoMgr::Trim() {
    while (!done_.empty() && std::ssize(done_) > depth_) done_.pop_front();
}
