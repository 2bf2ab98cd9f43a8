#include "sheet/undo/locked_steps.h"

#include <algorithm>

#include "sheet/editing/edit_gate.h"
#include "sheet/editing/user_messages.h"
#include "sheet/tessera.h"
#include "sheet/undo/step_list.h"

namespace {

/// False when there is nothing in the step's way, which spares the other questions.
bool MeetsLocks(const tsTessera& sheet, tsStepList::Entry& next) {
    if (GetAsker(sheet) != tsAsker::kPerson) return false;
    const VCellRangeList cells = FindNow(sheet, next.list_growth, next.step.ListGuardedCells());
    return tsEditGate(sheet).WhyNotChange(cells) != tsObstacle::kNone || next.step.MeetsLockedPicture();
}

/// What keeps the person from the cells of a step. The lists have grown by `growth` since.
tsUndoStep::LockTest FindLocks(const tsTessera& sheet, const tsListGrowth& growth) {
    return [&sheet, gate = tsEditGate(sheet), growth](tsAspect aspect, const tsRange& range) {
        const VCellRangeList cells = FindNow(sheet, growth, {range});
        // A former style takes off the lock of each cell in its reach.
        const tsObstacle obstacle = aspect == tsAspect::kStyles ? gate.WhyNotChange(gate.WithoutTitles(cells))
                                                                : gate.WhyNotPutBack(cells);
        return obstacle != tsObstacle::kNone;
    };
}

/// Leaves to the program what it has done in cells that the person may not change.
void LeaveToProgram(const tsTessera& sheet, tsStepList& steps) {
    do {
        if (!steps.Next().step.LeaveToProgram(FindLocks(sheet, steps.Next().list_growth))) steps.Clear();
    } while (steps.ForgetIdle() && !steps.IsEmpty());
}

/// Forgets the next steps as far as they are locked, so that those beyond them can run. Where there are none,
/// they wait for their cells to be unlocked.
void PassOverLocked(const tsTessera& sheet, tsStepList& steps) {
    const bool are_all_locked = steps.AllOf([&](tsUndoStep& step, const tsListGrowth& growth) {
        return step.IsLocked(FindLocks(sheet, growth));
    });
    while (!are_all_locked && !steps.IsEmpty()) {
        auto& [step, list_growth, is_rearrangement] = steps.Next();
        const tsUndoStep::LockTest is_locked = FindLocks(sheet, list_growth);
        if (!step.IsLocked(is_locked)) return;
        step.LeaveOutLocked(is_locked);
        steps.ForgetIdle();
    }
}

/// For a step that can only run whole. Tells the person what stands in its way.
bool MayRun(tsTessera& sheet, tsStepList::Entry& next) {
    const tsEditGate gate(sheet);
    if (!MayEdit(sheet, gate.WhyNotPutBack(FindNow(sheet, next.list_growth, next.step.ListCellsPutBack()))))
        return false;
    const tsRange& reached = next.step.GetReach()[tsAspect::kContents];
    for (const tsRange& cells : FindNow(sheet, next.list_growth, next.step.ListRelockedCellsMoved())) {
        const auto axis = std::ranges::find_if(kBothAxes, [&](Axis of) { return reached.IsWholeLines(of); });
        const bool are_lines = axis != std::end(kBothAxes);
        if (!MayEdit(sheet, are_lines ? gate.WhyNotTakeAway(*axis, cells) : gate.WhyNotChange({cells})))
            return false;
    }
    const bool is_locked = next.step.MeetsLockedPicture();
    if (is_locked) AlertUser(sheet, tsMessage::kPictureIsLocked);
    return !is_locked;
}

}  // namespace

tsRunnable LeaveOutLocked(tsTessera& sheet, tsStepList& steps) {
    if (!MeetsLocks(sheet, steps.Next())) return tsRunnable::kAll;
    LeaveToProgram(sheet, steps);
    if (!steps.IsEmpty()) {
        auto& [step, list_growth, is_rearrangement] = steps.Next();
        step.LeaveOutRecords();
        if (!MayRun(sheet, steps.Next())) return tsRunnable::kNothing;
        const tsUndoStep::LockTest is_locked = FindLocks(sheet, list_growth);
        if (!step.IsLocked(is_locked))
            return step.LeaveOutLocked(is_locked) ? tsRunnable::kPart : tsRunnable::kAll;
        PassOverLocked(sheet, steps);
    }
    AlertUser(sheet, tsMessage::kCellsAreLocked);
    return tsRunnable::kNothing;
}
