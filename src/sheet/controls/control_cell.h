#pragma once

#include <memory>

#include "model/cells/cell_empty.h"
#include "sheet/controls/control_settings.h"

class tsControlBinding;

/// The empty cell under a cell control. While it stands in a sheet, every pane shows the control over it, and
/// the control is linked to the host. A cell that is moved takes its control along, with whatever somebody is
/// typing there.
///
/// Only documents store the control. In a cell block this is a plain empty cell.
class tsControlCell final : public tsCellEmpty {
public:
    explicit tsControlCell(tsControlSettings settings) : settings_(std::move(settings)) {}
    /// A copy stands in no sheet.
    tsControlCell(const tsControlCell& other) : tsCellEmpty(other), settings_(other.settings_) {}

    [[nodiscard]] const tsControlSettings& Settings() const { return settings_; }
    /// Null unless the cell stands in a sheet, or has stood there.
    [[nodiscard]] std::shared_ptr<tsControlBinding> GetBinding() const { return binding_; }

    std::unique_ptr<tsCellData> Clone() const override { return std::make_unique<tsControlCell>(*this); }
    bool HasCellControl(const VCellView&) const override { return true; }
    bool IsDisposable() const override { return false; }
    void Draw(const tsCellDrawing& drawing) override;

    void AttachToView(VCellView& grid, tsCellPosition position) override;
    void DetachFromView(VCellView& grid, tsCellPosition position) override;
    void PrepareDispose(VCellView& grid, tsCellPosition position) override;

private:
    tsControlSettings settings_;
    std::shared_ptr<tsControlBinding> binding_;
};

/// The settings of the control in a cell; null if the cell has none or is null.
[[nodiscard]] inline const tsControlSettings* ControlOf(const tsCellData* cell) {
    const auto* carrier = cell && cell->IsEmpty() ? dynamic_cast<const tsControlCell*>(cell) : nullptr;
    return carrier ? &carrier->Settings() : nullptr;
}
