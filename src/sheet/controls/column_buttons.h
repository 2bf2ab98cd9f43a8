// The controls that whoever links a column of booleans may give it. A first click only presses a cell; a
// click on the pressed cell changes it.
#pragma once

#include "core/may_run_host.h"
#include "sheet/links/column_control.h"

class tsColumnButton : public tsColumnControl {
protected:
    /// Takes a click on a cell of the column: presses the cell if the click is the sheet's trigger, and
    /// selects if it is not pressed then. True when the click is to change the value. With `press_again`, a
    /// double click on the pressed cell is a trigger.
    [[nodiscard]] bool TakeClick(const tsColumnClick& press, bool press_again);
};

/// A check box with the label of the value.
class tsColumnCheckBox final : public tsColumnButton {
public:
    tsColumnControlKind GetControlKind() const override { return tsColumnControlKind::kCheckBox; }
    void DrawCell(const tsCellDrawing& drawing, const VText& text, bool flag) const override;
    int32_t GetCellWidth(const tsTessera& sheet, const VText& text, VPainter& painter,
                         const tsCellStyle& style) const override;
    MAY_RUN_HOST void Click(const tsColumnClick& press) override;
};

/// Two radio buttons, of which the left one stands for true.
class tsColumnRadioButton final : public tsColumnButton {
public:
    tsColumnControlKind GetControlKind() const override { return tsColumnControlKind::kRadioButtons; }
    void DrawCell(const tsCellDrawing& drawing, const VText& text, bool flag) const override;
    int32_t GetCellWidth(const tsTessera& sheet, const VText& text, VPainter& painter,
                         const tsCellStyle& style) const override;
    MAY_RUN_HOST void Click(const tsColumnClick& press) override;
};
