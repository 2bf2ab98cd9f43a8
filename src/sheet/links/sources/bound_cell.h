#pragma once

#include "model/cells/cell_data.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/links/sources/linked_data.h"

/// A cell that shows and edits a value kept by the host. While it stands in a sheet, it hears of changes.
class tsBoundCell : public tsCellData, public tsLinkedData {
public:
    /// What the cell is bound to. `numbering` matters to fields only.
    [[nodiscard]] virtual VText GetLinkName(FieldNumbering numbering = FieldNumbering::kDisplayed) const = 0;
    /// Has no owner when the host has no value for the cell, or may not be asked. `known` are the fields of
    /// the state that this is to be compared with.
    [[nodiscard]] virtual tsHostState GetHostState(tsTessera& sheet, const tsSharedFields& known) const = 0;
    /// Where the cell stands, or last stood.
    [[nodiscard]] tsCellPosition GetPosition() const { return position_; }

    bool ShowsHostData() const final { return true; }
    /// What the host has for the cell. To read that runs no method.
    std::unique_ptr<VValue> GetValueCopy(tsTessera& sheet, tsCellPosition position) override = 0;
    std::optional<double> GetNumber(tsTessera& sheet, tsCellPosition position) final;
    VText GetDisplayText(tsTessera& sheet, tsCellPosition position, const tsCellStyle& style) override;
    void GetHostValue(tsTessera& sheet, HostValue& out) final;
    void Draw(const tsCellDrawing& drawing) final;

    void AttachToView(VCellView& grid, tsCellPosition position) final;
    void DetachFromView(VCellView& grid, tsCellPosition position) final;
    void Follow(tsTessera&, tsCellPosition position, const tsSheetChange&) final { position_ = position; }

private:
    /// The value, or what the cell shows in its place; may be null.
    [[nodiscard]] virtual std::unique_ptr<VValue> GetShownValue(tsTessera& sheet) {
        return GetValueCopy(sheet, position_);
    }
    void HostDataChanged(tsTessera& sheet) final;

    tsCellPosition position_;
};
