#include "sheet/controls/undo_control.h"

#include "sheet/controls/control_cell.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/links/store_in_host.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

bool IsSameState(const tsControlBinding::HostState& a, const tsControlBinding::HostState& b) {
    return a.choice == b.choice && a.chosen == b.chosen && BytesOf(a.value.get()) == BytesOf(b.value.get());
}

}  // namespace

bool tsUndoControl::ChangesAnything() const {
    return !IsSameState(before_, after_);
}

std::optional<tsMessage> tsUndoControl::Run(tsTessera& sheet) {
    const auto cell = PositionAfter(cell_, sheet.UndoMgr().ChangesSince(*this));
    if (cell && tsEditGate(sheet).WhyNotChange({tsRange::OfCell(*cell)}) != tsObstacle::kNone)
        return tsMessage::kCellsAreLocked;
    const auto* control = cell ? dynamic_cast<const tsControlCell*>(sheet.GetCellData(*cell)) : nullptr;
    const std::shared_ptr<tsControlBinding> binding = control ? control->GetBinding() : nullptr;
    const bool is_as_left = binding && IsSameState(binding->GetHostState(), after_) &&
                            !binding->GetHostState().IsSortedSince(after_);
    if (!is_as_left || !binding->PutBack(before_)) {
        const VText chosen(before_.chosen);
        sheet.UndoMgr().NoteNotPutBack(
            DescribeValue(cell.value_or(cell_), before_.value ? before_.value.get() : &chosen));
        return tsMessage::kNotPutBack;
    }
    // The host has its own idea of a value that was not set.
    sheet.UndoMgr().Add<tsUndoControl>(*cell, std::move(after_), binding->GetHostState());
    sheet.RequestRedraw();
    return {};
}
