#include "sheet/undo/locked_steps.h"

#include "model/host_refusals.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/editing/user_messages.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/step_list.h"

namespace {

/// False when there is nothing in the step's way, which spares the other questions.
bool MeetsLocks(const tsTessera& sheet, tsStepList::Entry& next) {
    const VCellRangeList cells = FindNow(sheet, next.list_growth, next.step.ListGuardedCells());
    return tsEditGate(sheet).WhyNotChange(cells) != tsObstacle::kNone || next.step.MeetsLockedPicture() ||
           next.step.IsForbidden(sheet);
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
        if (!steps.Next().step.LeaveToProgram(sheet, FindLocks(sheet, steps.Next().list_growth)))
            steps.LeaveMoves();
    } while (steps.ForgetIdle() && !steps.IsEmpty());
}

/// Whether all steps would do no more than put back contents into locked cells, the next one included.
bool AreAllLocked(const tsTessera& sheet, tsStepList& steps) {
    return steps.AllOf([&](tsUndoStep& step, const tsListGrowth& growth) {
        return &step == &steps.Next().step || step.IsLocked(sheet, FindLocks(sheet, growth));
    });
}

/// The person is about to be told that the next steps are locked.
void AwaitUnlocking(const tsTessera& sheet, tsStepList& steps) {
    (void)steps.AllOf([&](tsUndoStep& step, const tsListGrowth& growth) {
        const bool is_locked = step.IsLocked(sheet, FindLocks(sheet, growth));
        if (is_locked) step.AwaitUnlocking();
        return is_locked;
    });
}

/// Whether the step moves cells, and would change some that have been locked since.
bool MovesLockedCells(const tsTessera& sheet, tsStepList::Entry& next) {
    const VCellRangeList cells = FindNow(sheet, next.list_growth, next.step.ListRelockedCells());
    return tsEditGate(sheet).WhyNotChange(cells) != tsObstacle::kNone;
}

/// For a step that can only run whole. Tells the person what stands in its way.
bool MayRun(tsTessera& sheet, tsStepList::Entry& next) {
    const std::vector<tsRange> cells = FindNow(sheet, next.list_growth, next.step.ListCellsPutBack(sheet));
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotPutBack(cells))) return false;
    const bool is_locked = next.step.MeetsLockedPicture();
    if (is_locked) AlertUser(sheet, tsMessage::kPictureIsLocked);
    return !is_locked;
}

}  // namespace

tsRunnable LeaveOutLocked(tsTessera& sheet, tsStepList& steps, tsStepList& others) {
    if (GetAsker(sheet) != tsAsker::kPerson) return tsRunnable::kAll;
    for (;; steps.LetWait(others)) {
        steps.KeepCellsOfGuests(others);
        if (steps.IsEmpty()) break;
        if (!MeetsLocks(sheet, steps.Next())) return tsRunnable::kAll;
        LeaveToProgram(sheet, steps);
        if (steps.IsEmpty()) break;
        steps.Next().step.LeaveOutRecords();
        if (!MayRun(sheet, steps.Next())) return tsRunnable::kNothing;
        const bool moves_locked = MovesLockedCells(sheet, steps.Next());
        if (moves_locked) {
            // What it has replaced there could not come back any more.
            const bool was_told = steps.Next().step.AwaitsUnlocking();
            steps.Next().step.AwaitUnlocking();
            if (!was_told || steps.Next().step.HasReplacedCells() || AreAllLocked(sheet, steps)) break;
            steps.LeaveMoves();
        }
        if (steps.ForgetIdle()) break;
        tsStepList::Entry& next = steps.Next();
        const tsUndoStep::LockTest is_locked = FindLocks(sheet, next.list_growth);
        if (!next.step.IsLocked(sheet, is_locked)) {
            tsUndoStep locked = next.step.TakeLocked(sheet, is_locked);
            const bool is_part = locked.IsOfUse();
            if (is_part)
                others.AddPart(
                    {.step = std::move(locked), .list_growth = next.list_growth, .is_guest = true});
            return is_part || moves_locked ? tsRunnable::kPart : tsRunnable::kAll;
        }
        if (!next.step.AwaitsUnlocking()) {
            AwaitUnlocking(sheet, steps);
            break;
        }
    }
    // What has kept the last one may wait for a record, and not for a lock.
    const bool awaits_host =
        steps.IsEmpty() && !others.IsEmpty() && others.Next().is_guest && others.Next().step.AwaitsHost();
    others.HandOverGuests(steps);
    if (awaits_host) {
        StHostRefusals::Note();
    } else {
        AlertUser(sheet, tsMessage::kCellsAreLocked);
    }
    return tsRunnable::kNothing;
}
