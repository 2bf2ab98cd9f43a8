#include "sheet/undo/undo_manager.h"

#include "core/scope_exit.h"
#include "host/plugin_strings.h"
#include "sheet/tessera.h"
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

}  // namespace

void tsUndoMgr::Add(std::unique_ptr<tsUndo> record) {
    if (!IsRecording()) return;
    if (nesting_ > 0) {
        if (!open_group_) open_group_ = std::make_unique<tsUndoGroup>(group_action_);
        return open_group_->Add(std::move(record));
    }
    undone_.clear();
    done_.push_back(std::move(record));
    Trim();
}

void tsUndoMgr::BeginGroup(tsUndoAction action) {
    if (nesting_++ == 0) group_action_ = action;
}

void tsUndoMgr::EndGroup() {
    if (nesting_ > 0 && --nesting_ == 0 && open_group_) Add(std::move(open_group_));
}

void tsUndoMgr::SetDepth(int32_t depth) {
    depth_ = depth;
    Trim();
}

void tsUndoMgr::Clear() {
    step_forgotten_ = IsRunning();
    done_.clear();
    undone_.clear();
    open_group_.reset();
}

std::wstring tsUndoMgr::GetUndoText() const {
    return MenuText(kUndoTexts, CanUndo() ? done_.back().get() : nullptr);
}

std::wstring tsUndoMgr::GetRedoText() const {
    return MenuText(kRedoTexts, CanRedo() ? undone_.back().get() : nullptr);
}

void tsUndoMgr::UpdateMenuItems(RedrawMode mode) const {
    sheet_.SetCommandTitle(command_id::kUndo, GetUndoText());
    sheet_.SetCommandEnabled(command_id::kUndo, CanUndo(), mode);
    sheet_.SetCommandTitle(command_id::kRedo, GetRedoText());
    sheet_.SetCommandEnabled(command_id::kRedo, CanRedo(), mode);
}

// The step is in neither list while it runs: a host method that it calls may change the history.
void tsUndoMgr::Run(Steps& from, Steps& to, void (tsUndo::*operation)(tsTessera&)) {
    if (from.empty() || IsRunning()) return;
    std::unique_ptr<tsUndo> step = std::move(from.back());
    from.pop_back();

    running_ = true;
    step_forgotten_ = false;
    const ScopeExit finished([this] { running_ = false; });
    (*step.*operation)(sheet_);
    if (!step_forgotten_) to.push_back(std::move(step));
}

void tsUndoMgr::Trim() {
    while (!done_.empty() && std::ssize(done_) > depth_) done_.pop_front();
}
