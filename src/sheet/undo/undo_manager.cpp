#include "sheet/undo/undo_manager.h"

#include <utility>

#include "core/scope_exit.h"
#include "host/plugin_strings.h"
#include "model/formula/own_changes.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/editing/user_messages.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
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

std::wstring MenuText(MenuTexts texts, const tsUndo* step) {
    if (!step) return PlugInString(kMenuTextList, texts.nothing);
    return PlugInString(kMenuTextList, texts.prefix) +
           PlugInString(kActionList, static_cast<int16_t>(step->GetActionId()));
}

uint64_t gCallCount = 0;
uint64_t gCurrentCall = 0;

template <typename Visitor>
void ForEachAspect(const tsReach& reach, Visitor visit) {
    for (size_t index = 0; index < kAspectCount; ++index) {
        const auto aspect = static_cast<tsAspect>(index);
        if (!reach[aspect].IsEmpty()) visit(aspect, reach[aspect]);
    }
}

bool Meet(const tsRange& a, const tsRange& b) {
    return a.Intersects(b) && !a.IsEmpty();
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

}  // namespace

tsUndoMgr::Call::Call() : outer_(std::exchange(gCurrentCall, ++gCallCount)) {}

tsUndoMgr::Call::~Call() {
    gCurrentCall = outer_;
}

void tsUndoMgr::Add(std::unique_ptr<tsUndo> record) {
    // What formulas change themselves they change again after an Undo, which would never get past it.
    if (!IsRecording() || StOwnChanges::AreUnderWay()) return NoteChange(record->GetReach());
    if (nesting_ > 0) {
        if (step_forgotten_) return;
        if (!open_group_) open_group_ = std::make_unique<tsUndoGroup>(group_action_);
        return open_group_->Add(std::move(record));
    }
    const tsReach reach = record->GetReach();
    Push(std::move(record), reach);
    fresh_in_call_ = gCurrentCall;
}

void tsUndoMgr::Push(std::unique_ptr<tsUndo> record, const tsReach& reach) {
    undone_.clear();
    done_.push_back({std::move(record), reach, GetAsker(sheet_)});
    fresh_in_call_.reset();
    Trim();
}

void tsUndoMgr::BeginGroup(tsUndoAction action) {
    if (nesting_++ > 0) return;
    group_action_ = action;
    if (!running_) step_forgotten_ = false;
}

void tsUndoMgr::EndGroup() {
    if (nesting_ == 0 || --nesting_ > 0) return;
    std::unique_ptr<tsUndo> group = std::move(open_group_);
    const tsReach reach = group && IsRecording() ? group->GetReach() : tsReach();
    ForEachAspect(std::exchange(group_changes_, {}), [&](tsAspect aspect, const tsRange& range) {
        if (!reach.Covers(aspect, range)) ForgetStepsOver(aspect, range);
    });
    if (group && IsRecording()) Push(std::move(group), reach);
}

void tsUndoMgr::NoteChange(const tsReach& changes) {
    ForEachAspect(changes, [this](tsAspect aspect, const tsRange& range) { NoteChange(aspect, range); });
}

void tsUndoMgr::NoteMove() {
    if (following_list_) return;
    const tsReach* fresh = FindFreshReach();
    const bool recorded = IsRecording() && !StOwnChanges::AreUnderWay() &&
                          (nesting_ > 0 || (fresh && !fresh->GetMovedCells().IsEmpty()));
    if (!recorded && !(running_ && running_in_call_ == gCurrentCall)) Clear();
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

const tsReach* tsUndoMgr::FindFreshReach() const {
    return fresh_in_call_ == gCurrentCall && CanUndo() && IsRecording() ? &done_.back().reach : nullptr;
}

void tsUndoMgr::Judge(tsAspect aspect, const tsRange& range) {
    if (following_list_) return;
    // What a formula's method writes, it writes again after an Undo. No step has to go for that.
    if (aspect == tsAspect::kContents && StOwnChanges::AreUnderWay()) return;
    if (nesting_ > 0 && IsRecording()) return group_changes_.Add(aspect, range);
    const tsReach* fresh = FindFreshReach();
    if (!fresh || !fresh->Covers(aspect, range)) ForgetStepsOver(aspect, range);
}

void tsUndoMgr::ForgetStepsOver(tsAspect aspect, const tsRange& range) {
    for (Steps* steps : {&done_, &undone_}) ForgetStepsOver(*steps, aspect, range);
}

void tsUndoMgr::ForgetStepsOver(Steps& steps, tsAspect aspect, tsRange range) const {
    const std::optional<tsLineSpan> list = sheet_.Links().GetRows();
    int32_t list_end = list ? list->first + list->count : 1;
    for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
        const int32_t growth = step->list_growth;
        const std::optional<tsRange> changed = growth != 0 ? InFormerRows(range, list_end, growth) : range;
        if (!changed || Meet(step->reach[aspect], *changed)) {
            steps.erase(steps.begin(), step.base());
            return;
        }
        list_end -= growth;
        // The steps beyond this one find the change somewhere else.
        range = Meet(step->reach.GetMovedCells(), *changed) ? tsRange::WholeSheet() : *changed;
    }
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

std::wstring tsUndoMgr::GetUndoText() const {
    return MenuText(kUndoTexts, CanUndo() ? done_.back().record.get() : nullptr);
}

std::wstring tsUndoMgr::GetRedoText() const {
    return MenuText(kRedoTexts, CanRedo() ? undone_.back().record.get() : nullptr);
}

void tsUndoMgr::UpdateMenuItems(RedrawMode mode) const {
    sheet_.SetCommandTitle(command_id::kUndo, GetUndoText());
    sheet_.SetCommandEnabled(command_id::kUndo, CanUndo() && sheet_.IsAreaCommandAllowed(command_id::kUndo),
                             mode);
    sheet_.SetCommandTitle(command_id::kRedo, GetRedoText());
    sheet_.SetCommandEnabled(command_id::kRedo, CanRedo() && sheet_.IsAreaCommandAllowed(command_id::kRedo),
                             mode);
}

// A person's step that also brings back styles or places is free: it is forgotten when a cell that it reaches
// is locked without a record.
tsObstacle tsUndoMgr::WhyNotRun(const Step& step) const {
    const bool may_lock = !step.reach[tsAspect::kStyles].IsEmpty();
    if (may_lock && (step.maker == tsAsker::kPerson || !step.reach.GetMovedCells().IsEmpty()))
        return tsObstacle::kNone;
    std::vector<tsRange> contents;
    step.record->ListContents(contents);
    const std::optional<tsLineSpan> list = sheet_.Links().GetRows();
    for (tsRange& cells : contents) {
        if (list && cells.top >= list->first + list->count - step.list_growth)
            cells.Offset(0, step.list_growth);
    }
    return tsEditGate(sheet_).WhyNotPutBack(contents);
}

void tsUndoMgr::PassOverProgramSteps(Steps& steps) {
    while (!steps.empty() && steps.back().maker == tsAsker::kProgram &&
           WhyNotRun(steps.back()) != tsObstacle::kNone) {
        const Step passed = std::move(steps.back());
        steps.pop_back();
        // It would have to be found in rows that have moved since.
        if (passed.list_growth != 0) return Clear();
        ForEachAspect(passed.reach,
                      [this](tsAspect aspect, const tsRange& range) { ForgetStepsOver(aspect, range); });
    }
}

// The step is in neither list while it runs: a host method that it calls may change the history.
void tsUndoMgr::Run(Steps& from, Steps& to, void (tsUndo::*operation)(tsTessera&)) {
    if (from.empty() || IsRunning()) return;
    PassOverProgramSteps(from);
    if (!MayEdit(sheet_, from.empty() ? tsObstacle::kLockedCells : WhyNotRun(from.back()))) return;
    if (GetAsker(sheet_) == tsAsker::kPerson && from.back().record->MeetsLockedPicture())
        return AlertUser(sheet_, tsMessage::kPictureIsLocked);
    Step step = std::move(from.back());
    from.pop_back();

    running_ = true;
    running_in_call_ = gCurrentCall;
    fresh_in_call_.reset();
    step_forgotten_ = false;
    const ScopeExit finished([this] { running_ = false; });
    const int32_t former_growth = step.list_growth;
    {
        tsFormerList list(sheet_, former_growth);
        if (!list.Enter()) return Clear();
        // Until this step runs again, the next ones count from where it has left the sheet.
        const ScopeExit left([&] {
            step.list_growth = list.Leave();
            if (!from.empty()) from.back().list_growth += step.list_growth;
        });
        (*step.record.*operation)(sheet_);
    }
    if (step_forgotten_) return;
    if (!to.empty()) to.back().list_growth -= former_growth;
    to.push_back(std::move(step));
}

void tsUndoMgr::Trim() {
    while (!done_.empty() && std::ssize(done_) > depth_) done_.pop_front();
}
