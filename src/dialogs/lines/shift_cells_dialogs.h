#pragma once

#include "core/framework.h"
#include "forms/dialog/dial_orbis.h"
#include "model/cells/range.h"

/// Asks which way the neighbours of a block of cells are to move.
class tsShiftCellsDialog : public VDialOrbis {
public:
    /// The way that the neighbours move: `Axis::kRows` for up or down.
    [[nodiscard]] Axis GetAxis() const { return axis_; }

protected:
    explicit tsShiftCellsDialog(std::string_view form_name) : VDialOrbis(nullptr, form_name) {}

private:
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    Axis axis_ = Axis::kRows;
};

class tsInsertCellsDialog : public tsShiftCellsDialog {
public:
    tsInsertCellsDialog() : tsShiftCellsDialog("TSInsertCells") {}
};

class tsDeleteCellsDialog : public tsShiftCellsDialog {
public:
    tsDeleteCellsDialog() : tsShiftCellsDialog("TSDeleteCells") {}
};
