#include "sheet/undo/undo_manager.h"

#include <utility>

#include "core/is_one_of.h"
#include "core/scope_exit.h"
#include "host/plugin_strings.h"
#include "model/formula/own_changes.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/editing/user_messages.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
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

/// Where the list ended, `growth` rows ago, these rows were others. `end` is the first row below it now.
/// Nothing for rows that the list did not have.
std::optional<tsRange> InFormerRows(tsRange range, int32_t end, int32_t growth) {
    const bool are_all = range.top <= 1 && range.bottom == kEndOfSheet;
    if (are_all || range.bottom < std::min(end, end - growth)) return range;
    if (growth > 0 && range.top < end) return std::nullopt;
    if (range.top >= end) range.top -= growth;
    range.bottom = MovedBound(range.bottom, -growth);
    return range;
}

/// Looks that rows take along are no reason to keep them.
bool IsLook(tsAspect aspect) {
    return IsOneOf(aspect, {tsAspect::kStyles, tsAspect::kBorders});
}

}  // namespace

tsUndoMgr::Call::Call() : outer_(std::exchange(innermost_, this)), number_(++count_) {}

tsUndoMgr::Call::~Call() {
    innermost_ = outer_;
}

bool tsUndoMgr::Call::IsUnderWay(uint64_t number) {
    const Call* call = innermost_;
    while (call && call->number_ > number) call = call->outer_;
    return call && call->number_ == number;
}

void tsUndoMgr::Add(std::unique_ptr<tsUndo> record) {
    // What formulas change themselves they change again after an Undo, which would never get past it.
    if (!IsRecording() || StOwnChanges::AreUnderWay()) return NoteChange(record->GetReach());
    record->SetPrograms(GetAsker(sheet_) == tsAsker::kProgram);
    if (nesting_ > 0) {
        if (step_forgotten_) return;
        if (!open_group_) open_group_.emplace(group_action_);
        return open_group_->Add(std::move(record));
    }
    single_reach_ = record->GetReach();
    tsUndoStep step;
    step.Add(std::move(record));
    Push(std::move(step));
    single_in_call_ = Call::GetCurrent();
}

void tsUndoMgr::KeepFromMethod(tsCellPosition cell) {
    const tsCellData* data = sheet_.GetCellData(cell);
    if (!IsRecording() || !methods_cells_.insert(cell).second || !data || !IsWorthRecording(sheet_, *data))
        return;
    tsUndoStep* step = open_group_ ? &*open_group_ : done_.empty() ? nullptr : &done_.back().step;
    if (!step) return;
    auto record = std::make_unique<tsUndoCellValue>(sheet_, cell, tsMakeCurrent::kNo);
    record->SetPrograms(true);
    step->AddBeneath(std::move(record));
}

void tsUndoMgr::Push(tsUndoStep step) {
    undone_.clear();
    single_in_call_.reset();
    const bool is_answer =
        IsLastStepUnderWay() && added_in_call_ != Call::GetCurrent() && GetAsker(sheet_) == tsAsker::kProgram;
    if (is_answer && !OverwritesLastStep(step)) return done_.back().step.Add(std::move(step));
    done_.push_back({.step = std::move(step), .is_answer = is_answer});
    if (!is_answer) added_in_call_ = Call::GetCurrent();
    Trim();
}

bool tsUndoMgr::OverwritesLastStep(const tsUndoStep& answer) const {
    const tsRange written = answer.GetReach()[tsAspect::kContents];
    return !done_.back().is_answer && !written.IsEmpty() &&
           written.Intersects(done_.back().step.GetReach()[tsAspect::kContents]);
}

bool tsUndoMgr::IsLastStepUnderWay() const {
    return added_in_call_ && !done_.empty() && Call::IsUnderWay(*added_in_call_);
}

void tsUndoMgr::BeginGroup(tsUndoAction action) {
    if (nesting_++ > 0) return;
    group_action_ = action;
    if (!running_) step_forgotten_ = false;
}

void tsUndoMgr::EndGroup() {
    if (nesting_ == 0 || --nesting_ > 0) return;
    std::optional<tsUndoStep> group = std::exchange(open_group_, std::nullopt);
    const tsReach reach = group && IsRecording() ? group->GetReach() : tsReach();
    if (group && IsRecording()) Push(std::move(*group));
    std::exchange(group_changes_, {}).ForEach([&](tsAspect aspect, const tsRange& range) {
        if (reach.Covers(aspect, range)) return;
        if (!range.Intersects(reach[aspect])) return Spare(aspect, range);
        for (const tsRange& part : PartsOutside(range, reach[aspect])) Spare(aspect, part);
    });
}

void tsUndoMgr::NoteChange(const tsReach& changes) {
    for (size_t index = 0; index < kAspectCount; ++index) {
        const auto aspect = static_cast<tsAspect>(index);
        if (!changes[aspect].IsEmpty()) NoteChange(aspect, changes[aspect]);
    }
}

void tsUndoMgr::NoteMove() {
    methods_cells_.clear();
    if (following_list_) return;
    const bool is_single = single_in_call_ == Call::GetCurrent() && !single_reach_.GetMovedCells().IsEmpty();
    const bool recorded =
        IsRecording() && !StOwnChanges::AreUnderWay() && (nesting_ > 0 || (is_single && !done_.empty()));
    if (!recorded && !(running_ && running_in_call_ == Call::GetCurrent())) Clear();
}

void tsUndoMgr::FollowList(int32_t growth, const std::function<void()>& resize) {
    // The records of an open group would be from before and from after.
    if (open_group_) Clear();
    const ScopeExit followed([this] { following_list_ = false; });
    following_list_ = true;
    resize();
    for (Steps* steps : {&done_, &undone_}) {
        if (!steps->empty()) steps->back().list_growth += growth;
    }
}

void tsUndoMgr::Judge(tsAspect aspect, const tsRange& range) {
    if (following_list_) return;
    // What a formula's method writes, it writes again after an Undo. No step has to go for that.
    if (aspect == tsAspect::kContents && StOwnChanges::AreUnderWay()) return;
    if (aspect == tsAspect::kContents && !methods_cells_.empty())
        std::erase_if(methods_cells_, [&](tsCellPosition cell) { return range.Contains(cell); });
    if (nesting_ > 0 && IsRecording()) {
        if (!open_group_ || !open_group_->GetReach().Covers(aspect, range)) group_changes_.Add(aspect, range);
    } else if (!BelongsToLastStep(aspect, range)) {
        Spare(aspect, range);
    }
}

bool tsUndoMgr::BelongsToLastStep(tsAspect aspect, const tsRange& range) const {
    if (done_.empty() || !IsRecording()) return false;
    if (single_in_call_ == Call::GetCurrent() && single_reach_.Covers(aspect, range)) return true;
    const tsUndoStep& last = done_.back().step;
    // A record of all borders, say, does not speak for those that a method has drawn somewhere else.
    return IsOneOf(aspect, {tsAspect::kContents, tsAspect::kStyles}) && IsLastStepUnderWay() &&
           !last.MovesCells() && last.GetReach()[aspect].ContainsRange(range);
}

void tsUndoMgr::Spare(tsAspect aspect, const tsRange& range) {
    for (Steps* steps : {&done_, &undone_}) Spare(*steps, aspect, range, GetListEnd());
}

void tsUndoMgr::Spare(Steps& steps, tsAspect aspect, tsRange range, int32_t list_end) {
    if (steps.empty()) return;
    Entry& next = steps.back();
    if (next.list_growth != 0) {
        const std::optional<tsRange> former = InFormerRows(range, list_end, next.list_growth);
        // Rows that have come since and hold something cannot go while the step runs.
        if (!former && !IsLook(aspect)) return steps.clear();
        range = former.value_or(range);
    }
    if (!next.step.NoteChange(aspect, range)) steps.clear();
}

void tsUndoMgr::PassOn(const tsChangedPlaces& changes, int32_t growth, Steps& steps) const {
    const int32_t list_end = GetListEnd() - growth;
    changes.ForEach([&](tsAspect aspect, const tsRange& range) { Spare(steps, aspect, range, list_end); });
}

int32_t tsUndoMgr::GetListEnd() const {
    const std::optional<tsLineSpan> list = sheet_.Links().GetRows();
    return list ? list->first + list->count : 1;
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
    while (!steps.empty() && !IsRunning() && !steps.back().step.IsOfUse()) {
        Entry idle = std::move(steps.back());
        steps.pop_back();
        PassOn(idle.step.PassOnChanges(), idle.list_growth, steps);
        if (!steps.empty()) steps.back().list_growth += idle.list_growth;
        single_in_call_.reset();
        added_in_call_.reset();
    }
    return steps.empty() ? nullptr : &steps.back().step;
}

void tsUndoMgr::LeaveToProgram(Steps& steps) {
    if (GetAsker(sheet_) != tsAsker::kPerson) return;
    const tsEditGate gate(sheet_);
    for (const Entry* judged = nullptr; !steps.empty() && judged != &steps.back();) {
        judged = &steps.back();
        const int32_t growth = judged->list_growth;
        const int32_t former_end = GetListEnd() - growth;
        const auto is_locked = [&](tsRange cells) {
            if (cells.top >= former_end) cells.Offset(0, growth);
            return gate.WhyNotPutBack({&cells, 1}) != tsObstacle::kNone;
        };
        if (!steps.back().step.LeaveToProgram(is_locked)) steps.clear();
        FindNext(steps);
    }
}

bool tsUndoMgr::MayRun(const Entry& next) const {
    const int32_t former_end = GetListEnd() - next.list_growth;
    const auto find_now = [&](auto ranges) {
        for (tsRange& cells : ranges) {
            if (cells.top >= former_end) cells.Offset(0, next.list_growth);
        }
        return ranges;
    };
    const tsEditGate gate(sheet_);
    if (!MayEdit(sheet_, gate.WhyNotPutBack(find_now(next.step.ListCellsPutBack())))) return false;
    if (!MayEdit(sheet_, gate.WhyNotChange(find_now(next.step.ListRestyledCellsMoved())))) return false;
    const bool is_locked = GetAsker(sheet_) == tsAsker::kPerson && next.step.MeetsLockedPicture();
    if (is_locked) AlertUser(sheet_, tsMessage::kPictureIsLocked);
    return !is_locked;
}

// The step is in neither list while it runs: a host method that it calls may change the history.
void tsUndoMgr::Run(Steps& from, Steps& to) {
    if (IsRunning() || !FindNext(from)) return;
    LeaveToProgram(from);
    if (from.empty()) return AlertUser(sheet_, tsMessage::kCellsAreLocked);
    from.back().step.LeaveOutRecords();
    if (!MayRun(from.back())) return;
    Entry next = std::move(from.back());
    from.pop_back();
    PassOn(next.step.PassOnChanges(), next.list_growth, from);

    running_ = true;
    running_in_call_ = Call::GetCurrent();
    single_in_call_.reset();
    added_in_call_.reset();
    step_forgotten_ = false;
    const ScopeExit finished([this] {
        running_ = false;
        methods_cells_.clear();
    });
    const int32_t former_growth = next.list_growth;
    {
        tsFormerList list(sheet_, former_growth);
        if (!list.Enter()) return Clear();
        // Until this step runs again, the next ones count from where it has left the sheet.
        const ScopeExit left([&] {
            next.list_growth = list.Leave();
            if (!from.empty()) from.back().list_growth += next.list_growth;
        });
        next.step.Run(sheet_);
    }
    if (step_forgotten_) return;
    if (!to.empty()) to.back().list_growth -= former_growth;
    to.push_back(std::move(next));
}

void tsUndoMgr::Trim() {
    while (!done_.empty() && std::ssize(done_) > depth_) done_.pop_front();
}
