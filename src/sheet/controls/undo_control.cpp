/*
 * Records what a choice in a cell control has changed, and takes it back. `tsControlMethod`
 * remembers the other controls before the control's method runs, and afterwards adds those that
 * look different to the choice. The choice is shared by pointer, so an undo step that holds it
 * sees these additions too. `tsUndoControl` puts the old states back one by one and leaves a step
 * for the opposite direction.
 */
#include "sheet/controls/undo_control.h"

#include "sheet/controls/cell_control.h"
#include "sheet/controls/control_cell.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/links/store_in_host.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "sheet/undo/running_step.h"
#include "sheet/undo/undo_manager.h"

namespace {

bool IsAsLeft(const tsControlChange& change) {
    // An equal value is not enough: a list sorted since then also counts as changed.
    const tsControlBinding::HostState now = change.control->GetHostState();
    return now.Equals(change.after) && !now.IsSortedSince(change.after);
}

}  // namespace

tsControlMethod::tsControlMethod(tsTessera& sheet, const VStringView& method,
                                 std::shared_ptr<tsChoice> choice)
    : tsCallback(method), sheet_(sheet), choice_(std::move(choice)) {
    if (!choice_) return;
    for (auto& control : FindControls(sheet_)) {
        if (control == choice_->front().control) continue;
        // The state has to be read before the next line moves `control` away.
        tsControlBinding::HostState shown = control->GetShownState();
        others_.push_back({std::move(control), std::move(shown), {}});
    }
}

void tsControlMethod::Run() {
    tsCallback::Run();
    // The method may have undone the choice.
    if (!choice_ || choice_->empty() || sheet_.IsClosing()) return;
    // The first entry is the control that was used; its state is taken only now, since the method
    // may have changed it as well.
    choice_->front().after = choice_->front().control->GetHostState();
    for (tsControlChange& other : others_) {
        // With controls A, B and C, a choice in A whose method changes only B is recorded as A, B.
        if (other.before.Equals(other.control->GetShownState())) continue;
        other.after = other.control->GetHostState();
        choice_->push_back(std::move(other));
    }
}

std::optional<tsMessage> tsUndoControl::Run(tsTessera& sheet) {
    // The cell may have moved since the step was made, or may no longer exist, in which case there
    // is no position.
    const auto cell = PositionAfter(cell_, sheet.UndoMgr().ChangesSince(*this));
    if (cell && tsEditGate(sheet).WhyNotChange({tsRange::OfCell(*cell)}) != tsObstacle::kNone)
        return tsMessage::kCellsAreLocked;
    const auto* carrier = cell ? dynamic_cast<const tsControlCell*>(sheet.GetCellData(*cell)) : nullptr;
    tsChoice& choice = *choice_;
    auto back = std::make_shared<tsChoice>();
    if (carrier && IsAsLeft(choice.front())) {
        // With the others, the program may have gone on since.
        std::erase_if(choice, [](const tsControlChange& change) { return !IsAsLeft(change); });
        // Stops at the first control that cannot be put back. What was left by the choice becomes
        // the `before` of the new step, so that running it brings the choice back.
        while (!choice.empty() && choice.front().control->PutBack(choice.front().before)) {
            back->push_back({choice.front().control, std::move(choice.front().after), {}});
            choice.erase(choice.begin());
        }
    }
    if (!back->empty()) {
        // The host has its own idea of a value that was not set.
        for (tsControlChange& change : *back) change.after = change.control->GetHostState();
        // `cell` has a value here: something was put back only if a control cell was found at that
        // position.
        sheet.UndoMgr().Add<tsUndoControl>(*cell, back);
        // The program may bring in order what else it has made of the choice.
        sheet.UndoMgr().GetRunningStep()->Add(*cell, false);
        sheet.RequestRedraw();
    }
    // Whatever is left was not put back. The former value of the first such control is noted as
    // lost, even if controls before it were restored.
    if (choice.empty()) return {};
    const tsControlBinding::HostState& former = choice.front().before;
    const VText chosen(former.chosen);
    // The value is noted without a cell if the cell now carries another control.
    const bool is_in_cell = !carrier || carrier->GetBinding() == choice.front().control;
    tsSharedState::Get().LostEntries().Note(DescribeValue(is_in_cell ? cell.value_or(cell_) : kNoCell,
                                                          former.value ? former.value.get() : &chosen),
                                            cell_);
    return tsMessage::kNotPutBack;
}
