#include "sheet/controls/undo_control.h"

#include "model/host_refusals.h"
#include "sheet/controls/control_cell.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/tessera.h"

namespace {

bool IsSameState(const tsControlBinding::HostState& a, const tsControlBinding::HostState& b) {
    return a.choice == b.choice && a.chosen == b.chosen && BytesOf(a.value.get()) == BytesOf(b.value.get());
}

}  // namespace

tsUndoControl::tsUndoControl(tsCellPosition cell, tsControlBinding::HostState before,
                             tsControlBinding::HostState after)
    : tsUndo(tsUndoAction::kCellValue), cell_(cell), states_{std::move(before), std::move(after)} {}

bool tsUndoControl::ChangesAnything() const {
    return !IsSameState(states_[kBefore], states_[kAfter]);
}

void tsUndoControl::MoveTo(tsTessera& sheet, Side side) {
    awaits_host_ = !PutBack(sheet, side);
    if (awaits_host_) StHostRefusals::Note();
}

bool tsUndoControl::PutBack(tsTessera& sheet, Side side) {
    const auto* control = dynamic_cast<const tsControlCell*>(sheet.GetCellData(cell_));
    const std::shared_ptr<tsControlBinding> binding = control ? control->GetBinding() : nullptr;
    if (!binding) return false;
    const tsControlBinding::HostState present = binding->GetHostState();
    if (!IsSameState(present, states_[held_]) || present.IsSortedSince(states_[held_])) return false;
    // A step that was refused one way has nothing to do on the way back.
    if (held_ == side) return true;
    if (!binding->PutBack(states_[side])) return false;
    // The host has its own idea of a value that was not set.
    states_[side] = binding->GetHostState();
    held_ = side;
    sheet.RequestRedraw();
    return true;
}
