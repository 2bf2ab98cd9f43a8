#include "sheet/undo/undo_manager.h"

#include <algorithm>
#include <utility>

#include "core/is_one_of.h"
#include "core/memory/memory_reserve.h"
#include "core/scope_exit.h"
#include "host/plugin_strings.h"
#include "model/formula/own_changes.h"
#include "model/host_refusals.h"
#include "model/language_error.h"
#include "sheet/content/cell_moves.h"
#include "sheet/content/late_fits.h"
#include "sheet/content/pending_cells.h"
#include "sheet/content/sheet_document.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/editing/user_messages.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/follow_change.h"
#include "sheet/undo/former_list.h"
#include "sheet/undo/formula_changes.h"
#include "sheet/undo/formula_records.h"
#include "sheet/undo/locked_steps.h"
#include "views/commands/command.h"

namespace {

/// What an edit, an Undo or a Redo takes at most for each cell, between its first change and its last. Only a
/// paste may take more, for what it brings.
constexpr size_t kBytesOfEdit = 250;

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

/// The cells of which a program that makes this change means to be rid, or of what is in them.
VCellRangeList CellsDeletedBy(const tsSheetChange& change) {
    if (const auto* move = std::get_if<tsBlockMove>(&change))
        return PartsOutside(move->destination, move->source);
    const auto* deletion = std::get_if<tsDeletion>(&change);
    if (!deletion) return {};
    return {tsRange::OfLines(deletion->lines.axis, deletion->lines.first, deletion->lines.Last())};
}

/// For a single cell any reserve will do. Programs write many, one by one, and to count those of a wide sheet
/// each time would take longer than that.
void RequireMemoryForCell() {
    if (VMemoryReserve::IsOpen()) return;
    RequireDirectly(VMemoryReserve::Refill() > 0, kErrorOutOfMemory);
    VMemoryReserve::Open();
}

}  // namespace

void tsUndoMgr::RequireMemory() const {
    if (VMemoryReserve::IsOpen()) return;
    const size_t needed = std::min(CountEditable() * kBytesOfEdit, VMemoryReserve::kMost);
    const size_t size = VMemoryReserve::Refill(needed);
    RequireDirectly(size > 0 && size >= needed, kErrorOutOfMemory);
    VMemoryReserve::Open();
}

size_t tsUndoMgr::CountEditable() const {
    size_t count = 0;
    for (const auto [line, record] : sheet_.Columns().GetRecords())
        count += static_cast<const VCellColumn*>(record)->GetCellCount();
    for (const tsStepList* steps : {&done_, &undone_}) {
        if (!steps->IsEmpty()) count += steps->Next().step.GetRecordCount();
    }
    return count;
}

void tsUndoMgr::Add(std::unique_ptr<tsUndo> record) {
    dynamic_cast<const tsUndoCellValue*>(record.get()) ? RequireMemoryForCell() : RequireMemory();
    // What formulas change themselves they change again after an Undo, which would never get past it.
    if (!IsRecording() || StOwnChanges::AreUnderWay()) return NoteChange(record->GetReach());
    // An entry is a person's also when a program's command ends it.
    record->SetPrograms(GetAsker(sheet_) == tsAsker::kProgram && !sheet_.Editor().IsStoringItself());
    if (nesting_ > 0) {
        if (step_forgotten_) return;
        if (!open_group_) open_group_ = std::make_unique<tsUndoStep>(group_action_);
        return open_group_->Add(std::move(record));
    }
    const tsReach reach = record->GetReach();
    tsUndoStep step;
    step.Add(std::move(record));
    Push(step);
    answers_.Announce(reach);
}

void tsUndoMgr::Make(std::unique_ptr<tsUndo> record) {
    RequireMemory();
    record->Redo(sheet_);
    Add(std::move(record));
}

void tsUndoMgr::KeepFromMethod(tsCellPosition cell) {
    const tsCellData* data = sheet_.GetCellData(cell);
    has_other_formulas_ |= (running_ || !undone_.IsEmpty()) && data && data->IsFormula();
    if (!IsRecording() || !answers_.AddFormulasCell(cell) || !data || !IsWorthRecording(sheet_, *data))
        return;
    if (open_group_ || !done_.IsEmpty()) KeepInLastStep(cell, tsReport::kYes);
}

void tsUndoMgr::KeepFromAnswer(tsCellPosition cell) {
    if (IsSuspended() || depth_ == 0) return;
    // A step that moves cells may have put there what is about to go, and would take it along.
    if (done_.IsEmpty() || done_.Next().step.MovesCells()) done_.Add({.step = tsUndoStep()});
    KeepInLastStep(cell, tsReport::kNo);
}

void tsUndoMgr::KeepInLastStep(tsCellPosition cell, tsReport report) {
    auto record = std::make_unique<tsUndoCellValue>(sheet_, cell, tsMakeCurrent::kNo, report);
    record->SetPrograms(true);
    const auto add_to = [&](tsUndoStep& step) {
        // An answer replaces nothing that the step itself has changed, but may replace a whole column.
        report == tsReport::kNo ? step.Add(std::move(record)) : step.AddBeneath(std::move(record));
    };
    if (open_group_) return add_to(*open_group_);
    tsListPlaces lists(sheet_.Links().GetLists());
    const std::optional<tsRange> then = lists.GoBack(done_.Next().list_growth, tsRange::OfCell(cell));
    if (!then) return;
    record->SetPlace(then->TopLeft());
    add_to(done_.Next().step);
}

void tsUndoMgr::Push(tsUndoStep& step) {
    const std::optional<bool> entry_joins = std::exchange(entry_joins_, std::nullopt);
    if (!CanRedoAfter(step)) ForgetUndone();
    answers_.EndAnnouncement();
    const bool is_answer = IsAnswer();
    // Records of one step go by the same positions.
    const bool stands_apart =
        is_answer && (!done_.Next().list_growth.IsEmpty() || answers_.MustStandApart(step));
    is_answer ? answers_.AddAnswer(step, stands_apart) : answers_.BeginEdit(step);
    if (is_answer && !stands_apart) return done_.Next().step.Add(std::move(step));
    if (entry_joins == true && !done_.IsEmpty() && done_.Next().is_entry &&
        done_.Next().list_growth.IsEmpty())
        return done_.Next().step.Add(std::move(step));
    if (!is_answer && !done_.IsEmpty() && done_.Next().step.TakeOver(step)) return;
    done_.KeepRearrangements();
    // Should memory run out, the step is still whole.
    done_.Add({.step = tsUndoStep(), .is_entry = entry_joins.has_value()});
    done_.Next().step = std::move(step);
    Trim();
}

bool tsUndoMgr::CanRedoAfter(const tsUndoStep& step) {
    if (!step.IsPrograms() || !step.ChangesOnlyContents() || done_.HasGuests() || undone_.HasGuests())
        return false;
    while (!undone_.IsEmpty() && undone_.Next().step.IsPrograms()) {
        // What its Undo has moved stays so.
        undone_.LeaveMoves();
        undone_.PassOver();
    }
    return !undone_.IsEmpty() &&
           undone_.AllOf([](const tsUndoStep& undone, const tsListGrowth&) { return !undone.MovesCells(); });
}

void tsUndoMgr::ForgetUndone() {
    done_.HandOverGuests(undone_);
    while (undone_.HasGuests()) {
        if (undone_.Next().is_guest) {
            undone_.HandOver(done_);
        } else {
            // What its Undo has moved stays so.
            undone_.LeaveMoves();
            undone_.PassOver();
        }
    }
    undone_.Clear();
    has_other_formulas_ = false;
}

bool tsUndoMgr::IsAnswer() const {
    return !done_.IsEmpty() && answers_.IsAnswering() && GetAsker(sheet_) == tsAsker::kProgram;
}

bool tsUndoMgr::IsStepAnswered() const {
    return running_ && !runner_ && GetAsker(sheet_) == tsAsker::kProgram;
}

void tsUndoMgr::BeginGroup(tsUndoAction action, GroupOf content) {
    try {
        RequireMemory();
    } catch (const tsLanguageError&) {
        // A method may only save the document. Its own edits ask for themselves.
        if (content == GroupOf::kEdit) throw;
    }
    ++nesting_;
    if (edit_level_ == 0 && content == GroupOf::kEdit) edit_level_ = nesting_;
    if (nesting_ > 1) return;
    group_action_ = action;
    if (!running_) step_forgotten_ = false;
}

void tsUndoMgr::EndGroup() noexcept {
    const bool ends_edit = nesting_ > 0 && nesting_ == edit_level_;
    if (ends_edit) edit_level_ = 0;
    if ((ends_edit || nesting_ == 1) && !running_) {
        try {
            CallWaiting();
        } catch (...) {
            // Its scope may end because of an exception already, and the host would end with a second one.
        }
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
                           edit_level = std::exchange(edit_level_, 0), forgotten = step_forgotten_] {
        nesting_ = nesting;
        group_action_ = action;
        edit_level_ = edit_level;
        step_forgotten_ |= forgotten;
    });
    change();
}

void tsUndoMgr::RecordEntry(const std::function<void()>& store, bool joins_last) {
    const ScopeExit stored([this] { entry_joins_.reset(); });
    entry_joins_ = joins_last;
    RecordApart(store);
}

void tsUndoMgr::PushGroup() noexcept {
    std::unique_ptr<tsUndoStep> group = std::move(open_group_);
    // A program that has suspended recording since means its later changes.
    const StUndoRecording recorded(*this);
    try {
        const tsReach reach = group && IsRecording() ? group->GetReach() : tsReach();
        if (group && IsRecording()) Push(*group);
        group.reset();
        std::exchange(group_changes_, {}).ForEach([&](tsAspect aspect, const tsRange& range) {
            if (reach.Covers(aspect, range)) return;
            for (const tsRange& part : PartsOutside(range, reach[aspect])) Spare(aspect, part);
        });
    } catch (...) {
        KeepOnlyLast(std::move(group));
    }
}

void tsUndoMgr::KeepOnlyLast(std::unique_ptr<tsUndoStep> unpushed) noexcept {
    // An answer to the last step takes nothing from it.
    while (done_.GetCount() > (unpushed && !IsAnswer() ? 0 : 1)) done_.ForgetOldest();
    undone_.Clear();
    if (!unpushed || !IsRecording()) return;
    try {
        done_.Add({.step = tsUndoStep()});
        done_.Next().step = std::move(*unpushed);
    } catch (...) {
        done_.Clear();
    }
}

void tsUndoMgr::NoteChange(const tsReach& changes) {
    for (size_t index = 0; index < kAspectCount; ++index) {
        const auto aspect = static_cast<tsAspect>(index);
        if (!changes[aspect].IsEmpty()) NoteChange(aspect, changes[aspect]);
    }
}

void tsUndoMgr::NoteMove(const tsSheetChange& change) {
    TellScopes(change);
    answers_.ForgetFormulasCells();
    const bool is_recorded = !is_following_ && IsMoveRecorded();
    if (is_recorded) return;
    answers_.Follow(change);
    if (is_following_) return;
    answers_.EndAnnouncement();
    tsFormerMove older{{change}, tsListPlaces(sheet_.Links().GetLists()), CellsDeletedBy(change)};
    if (const auto* deletion = std::get_if<tsDeletion>(&change); deletion && (HasSteps() || open_group_))
        older.losing_formulas = FindLosingFormulas(sheet_, *deletion);
    group_changes_ = group_changes_.After(change);
    // What an open group records next goes by the new positions. But while lines come, formulas are computed,
    // and the group has a record of lines that have yet to move.
    if (open_group_ && open_group_->MovesCells() && StOwnChanges::AreUnderWay()) return Clear();
    if (open_group_) open_group_->Follow(sheet_, older);
    tsFormerMove newer = older;
    if (running_) {
        if (runner_) runner_->formulas.reset();
        const bool can_follow = !runner_ || runner_->step->FollowRunning(sheet_, older, newer);
        // What is kept of a list's present rows does not follow.
        if (!can_follow || has_former_lists_) return Clear();
    }
    if (runner_) {
        for (const tsSheetChange& beyond : older.changes) runner_->changes = runner_->changes.After(beyond);
        if (runner_->is_redo) std::swap(older, newer);
    }
    done_.Follow(std::move(older));
    undone_.Follow(std::move(newer));
}

void tsUndoMgr::FollowMove(const tsSheetChange& move, const std::function<void()>& make) {
    answers_.ForgetFormulasCells();
    if (is_following_ || IsMoveRecorded()) {
        make();
        return TellScopes(move);
    }
    {
        const ScopeExit followed([this] { is_following_ = false; });
        is_following_ = true;
        make();
    }
    NoteMove(move);
}

void tsUndoMgr::TellScopes(const tsSheetChange& change) {
    StPendingCells::Follow(sheet_, change);
    StCellMoves::Note(sheet_, change);
    answers_.FollowStepsCells(change);
    sheet_.Editor().Follow(change);
}

bool tsUndoMgr::IsMoveRecorded() const {
    if (running_ && running_in_call_ == StHostCall::GetCurrent()) return true;
    return IsRecording() && !StOwnChanges::AreUnderWay() &&
           (nesting_ > 0 || (answers_.IsMoveAnnounced() && !done_.IsEmpty()));
}

void tsUndoMgr::FollowList(const tsListGrowth& growth, const std::function<void()>& resize) {
    // The records of an open group would go by the positions of before and of after. Rows come unrecorded.
    if (open_group_) PushGroup();
    // A method of the host may refresh a list while the grid is cut.
    const ScopeExit followed([this, outer = std::exchange(is_following_, true)] { is_following_ = outer; });
    if (runner_) runner_->formulas.reset();
    resize();
    for (tsStepList* steps : {&done_, &undone_}) steps->GrowLists(growth);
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
        const StUndoRecording recorded(*this);
        const auto record = [&] { Add<tsUndoCellValue>(range.TopLeft(), tsMakeCurrent::kNo); };
        return open_group_ ? record() : RecordApart(record);
    }
    if (!BelongsToLastStep(aspect, range)) Spare(aspect, range);
}

bool tsUndoMgr::NeedsRecord(tsCellPosition cell) const {
    const tsRange range = tsRange::OfCell(cell);
    // The edit under way is undone as a whole, and the steps before it go by what it has replaced.
    if (open_group_ && open_group_->GetReach().Covers(tsAspect::kContents, range)) return true;
    if (answers_.IsAnnounced(tsAspect::kContents, range) || !IsAnswer()) return false;
    // Its reach does not tell where its cells are then, and a record too many does no harm.
    if (done_.Next().step.MovesCells()) return true;
    const tsCellData* present = sheet_.GetCellData(cell);
    const bool is_worth_it = answers_.HasOneApart() || (present && IsWorthRecording(sheet_, *present));
    return is_worth_it &&
           (answers_.IsEntered(range) || (IsRecording() && done_.HasReached(tsAspect::kContents, range)));
}

bool tsUndoMgr::BelongsToLastStep(tsAspect aspect, const tsRange& range) const {
    if (done_.IsEmpty() || (!IsRecording() && !IsAnswer())) return false;
    if (answers_.IsAnnounced(aspect, range)) return true;
    // A method may insert a row and draw its borders, which go with it.
    if (IsAnswer() && done_.Next().list_growth.IsEmpty() && done_.Next().step.TakesAway(aspect, range))
        return true;
    if (!IsRecording()) return aspect == tsAspect::kContents && answers_.IsEntered(range);
    // A record of all style sheets, say, does not speak for one that a method has changed.
    return IsOneOf(aspect, {tsAspect::kContents, tsAspect::kStyles}) && answers_.IsEditUnderWay() &&
           done_.HasReached(aspect, range);
}

void tsUndoMgr::Spare(tsAspect aspect, const tsRange& range) {
    if (!HasSteps()) return;
    const tsListPlaces lists(sheet_.Links().GetLists());
    for (tsStepList* steps : {&done_, &undone_}) steps->Spare(aspect, range, lists);
}

void tsUndoMgr::SetDepth(int32_t depth) {
    depth_ = depth;
    Trim();
}

void tsUndoMgr::Clear() {
    // A group is forgotten whole: what it records from now on would take back only half of it.
    if (IsRunning() || open_group_) step_forgotten_ = true;
    done_.Clear();
    undone_.Clear();
    open_group_.reset();
    has_other_formulas_ = false;
    answers_.ForgetStepsCells(tsRange::WholeSheet());
}

std::wstring tsUndoMgr::GetUndoText() {
    return MenuText(kUndoTexts, FindUndo());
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

const tsUndoStep* tsUndoMgr::FindUndo() {
    return open_group_ && !IsChangingCells() ? open_group_.get() : FindNext(done_);
}

const tsUndoStep* tsUndoMgr::FindNext(tsStepList& steps) {
    while (!running_ && steps.ForgetIdle()) {
        answers_.EndEdit();
        BringGuestsHome();
    }
    return steps.FindStep();
}

void tsUndoMgr::BringGuestsHome() {
    done_.HandOverGuests(undone_);
    undone_.HandOverGuests(done_);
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
    const auto goes_on = [](const tsStepList& steps) {
        return !steps.IsEmpty() && steps.Next().is_rearrangement && steps.Next().list_growth.IsEmpty();
    };
    const bool is_new = !goes_on(done_) || !goes_on(undone_);
    const auto add = [is_new](tsStepList& steps, std::unique_ptr<tsUndo> record, tsWay way) {
        if (is_new) steps.Add({.step = tsUndoStep(tsUndoAction::kNone, way), .is_rearrangement = true});
        steps.Next().step.AddRan(std::move(record));
    };
    add(done_, std::move(back.first), tsWay::kUndo);
    add(undone_, std::move(back.second), tsWay::kRedo);
}

bool tsUndoMgr::TakeBackRearrangements(tsStepList& from, tsStepList& to) {
    while (!from.IsEmpty() && from.Next().is_rearrangement) {
        const size_t count = from.GetCount();
        (void)RunNext(from, to);
        if (from.GetCount() >= count) return false;
        // What has run, and its counterpart.
        for (int times = 0; times < 2 && !to.IsEmpty() && to.Next().is_rearrangement; ++times) to.PassOver();
    }
    return FindNext(from) != nullptr;
}

void tsUndoMgr::Run(tsStepList& from, tsStepList& to) {
    // A method that hears of a pasted cell would take back what came before the paste.
    if (IsChangingCells()) return;
    // What one has written so far in answer to a key, say, is the last step.
    if (nesting_ > 0) PushGroup();
    BringGuestsHome();
    if (!FindNext(from)) return;
    RequireMemory();
    Outcome outcome = Outcome::kNone;
    {
        const ScopeExit ended([&] {
            // A program may undo for as long as there is a step, and comes to an end though one waits.
            if (!from.IsEmpty() || GetAsker(sheet_) == tsAsker::kPerson) BringGuestsHome();
            CallWaiting();
        });
        if (TakeBackRearrangements(from, to)) outcome = RunNextThatCan(from, to);
    }
    // When all is done, as anything may happen to the sheet while the person reads it.
    if (outcome == Outcome::kRanInPart) AlertUser(sheet_, tsMessage::kCellsAreLocked);
}

tsUndoMgr::Outcome tsUndoMgr::RunNextThatCan(tsStepList& from, tsStepList& to) {
    for (;;) {
        // The person has been told of those that are passed over.
        const StHostRefusals refusals;
        const Outcome outcome = RunNext(from, to);
        if (outcome == Outcome::kStillWaits) from.LetWait(to);
        if (outcome == Outcome::kStillWaits && !from.IsEmpty()) {
            not_put_back_.clear();
            continue;
        }
        refusals.PassOn();
        return outcome;
    }
}

// The step is in neither list while it runs: a host method that it calls may change the history.
tsUndoMgr::Outcome tsUndoMgr::RunNext(tsStepList& from, tsStepList& to) {
    answers_.EndEdit();
    const tsRunnable runnable = LeaveOutLocked(sheet_, from, to);
    if (runnable == tsRunnable::kNothing) return Outcome::kNone;
    from.Next().step.LeaveOutRecords();

    running_ = true;
    running_in_call_ = StHostCall::GetCurrent();
    step_forgotten_ = false;
    bool has_run = false;
    std::optional<StLateFits> fits(std::in_place, sheet_);
    const ScopeExit finished([&] {
        has_former_lists_ = false;
        // Only now, as the methods of formulas are to find the present lists too.
        if (has_run) fits->FitRows();
        fits.reset();
        for (const auto& event : std::exchange(late_events_, {})) event();
        running_ = false;
        answers_.ForgetFormulasCells();
    });
    tsStepList::Entry next = from.TakeNext();
    const bool has_waited = next.step.AwaitsHost();
    const tsListGrowth former_growth = next.list_growth;
    has_run = RunWithFormerLists(next, from, *fits);
    if (!has_run || step_forgotten_) return Outcome::kNone;

    if (tsUndoStep waiting = next.step.TakeWaiting(); waiting.IsOfUse()) {
        from.AddPart({.step = std::move(waiting), .list_growth = next.list_growth});
        if (!next.step.IsOfUse()) return has_waited ? Outcome::kStillWaits : Outcome::kNone;
    }
    // Those that have waited can be had again at once if they still fit, and else once this one runs back. A
    // program's step may have taken away their cells.
    to.GrowLists(next.list_growth);
    to.GrowLists(-former_growth);
    const bool has_grown = !former_growth.IsEmpty() || !next.list_growth.IsEmpty();
    if (!next.step.MovesCells() || (GetAsker(sheet_) == tsAsker::kPerson && !has_grown)) {
        to.TakeGuestsAlong(next.step);
        BringGuestsHome();
    }
    to.GrowLists(-next.list_growth);
    to.Add(std::move(next));
    return runnable == tsRunnable::kPart ? Outcome::kRanInPart : Outcome::kRan;
}

bool tsUndoMgr::RunWithFormerLists(tsStepList::Entry& next, tsStepList& from, StLateFits& fits) {
    const tsListGrowth former_growth = next.list_growth;
    has_former_lists_ = !former_growth.IsEmpty();
    tsChangedPlaces unrecorded = next.step.PassOnChanges();
    std::shared_ptr<tsStepFormulas> formulas;
    if (next.step.MovesCells() && (has_former_lists_ || next.formulas))
        formulas = std::make_shared<tsStepFormulas>(sheet_, next.formulas.get(), former_growth);
    tsFormerLists lists(sheet_, former_growth, next.idle_growth);
    // Neither this step nor those beyond it can run. What has just been undone can be redone.
    if (!lists.Enter(next.step.MovesCells())) {
        from.Clear();
        return false;
    }
    // Until this step runs again, the next ones count from where it has left the sheet.
    const ScopeExit left([&, document = sheet_.Document().serial_number] {
        const Runner ran = *std::exchange(runner_, std::nullopt);
        has_former_lists_ = true;  // The step is in neither list yet, and could follow nothing.
        if (sheet_.Document().serial_number != document) return;
        // The places are those of now, as are the lists, which the step may have moved.
        from.Spare(ran.changes, {});
        next.list_growth = lists.Leave();
        next.idle_growth = lists.GetIdleGrowth();
        next.formulas = ran.formulas ? ran.formulas->Finish() : nullptr;
        from.GrowLists(next.list_growth);
        // What stands in rows that it has not had is newer, and older steps may have had them.
        if (ran.is_redo || !ran.step->MovesCells()) return;
        for (const auto& [list, rows] : sheet_.Links().GetLists()) {
            const int32_t gained = next.list_growth.Of(list);
            if (gained > 0) from.SpareContents({Axis::kRows, rows.Last() - gained + 1, gained});
        }
    });
    runner_ = Runner{&next.step, &from == &undone_, std::move(unrecorded), std::move(formulas)};
    return next.step.Run(sheet_, fits);
}

std::set<tsCellPosition> tsUndoMgr::FindProgramsCells(std::set<tsCellPosition> cells) {
    std::set<tsCellPosition> programs;
    (void)done_.AllOf([&](tsUndoStep& step, const tsListGrowth& growth) {
        // Beyond these, the cells had other places.
        if (step.MovesCells() || !growth.IsEmpty()) return false;
        step.TakeWrittenCells(cells, programs);
        return !cells.empty();
    });
    return programs;
}

std::map<tsCellPosition, bool> tsUndoMgr::FindWrittenCells() {
    std::map<tsCellPosition, bool> written;
    tsChangedPlaces unrecorded;
    (void)done_.AllOf([&](tsUndoStep& step, const tsListGrowth& growth) {
        if (step.MovesCells() || !growth.IsEmpty()) return false;
        step.ListWrittenCells(unrecorded, written);
        return true;
    });
    for (const tsCellPosition cell : answers_.GetStepsCells()) written.insert({cell, false});
    return written;
}

void tsUndoMgr::Trim() {
    while (std::cmp_greater(done_.GetCount(), std::max(depth_, 0))) done_.ForgetOldest();
}
