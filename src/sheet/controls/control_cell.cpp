/*
 * Shows a control over an empty cell: attaching makes a binding and a view for all panes once,
 * detaching only unlinks the binding, and disposal deletes the frames.
 */
#include "sheet/controls/control_cell.h"

#include "sheet/controls/cell_control.h"
#include "sheet/tessera.h"

void tsControlCell::Draw(const tsCellDrawing& drawing) {
    const auto* pane = dynamic_cast<const VSplittedPane*>(drawing.pane);
    // A drawing whose pane is not a split pane uses the view in the first pane.
    const VView* part = VCellView::GetPartView(pane ? pane : drawing.sheet.FindPane(kFirstPane));
    if (auto* control = dynamic_cast<tsCellControl*>(FindAttachedView(part)))
        control->DrawInRect(drawing.painter, drawing.rect);
}

void tsControlCell::AttachToView(VCellView& grid, tsCellPosition position) {
    // The binding outlives `DetachFromView`, so a cell that comes back is linked again instead of
    // getting a second control.
    if (binding_) return binding_->LinkAgain();
    binding_ = std::make_shared<tsControlBinding>(static_cast<tsTessera&>(grid), settings_);
    grid.AttachCellView(position, new tsCellControl(nullptr, binding_), PaneScope::kAll, Disposal::kDispose);
}

void tsControlCell::DetachFromView(VCellView&, tsCellPosition) {
    if (binding_) binding_->Unlink();
}

void tsControlCell::PrepareDispose(VCellView&, tsCellPosition) {
    // A pane that loses a view takes it off this cell's list.
    while (HasAttachedViews()) DeleteFrame(GetAttachedViews().front());
}
