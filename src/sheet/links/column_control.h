#pragma once

#include <cstdint>

#include "core/may_run_host.h"
#include "model/cells/cell_data.h"
#include "views/grid/cell_scrolled_view.h"
#include "views/input/click.h"

enum class tsColumnControlKind : int32_t { kCheckBox = 1, kRadioButtons, kPopup };

/// A press on a cell of a column that has a control.
struct tsColumnClick {
    tsTessera& sheet;
    VWeakRef<VCellScrolledView> view;  ///< A call of the host may remove it.
    VClic click;                       ///< In the view's content coordinates, like `rect`.
    tsCellPosition cell;
    VRect rect;

    [[nodiscard]] VPoint PointInCell() const { return click - rect.Position(); }
};

/// Draws all cells of a linked column as one kind of control, and takes their clicks. Whoever links a column
/// may give it one by `tsLinkedColumn::SetColumnControl`, though no command does so yet.
class tsColumnControl {
public:
    virtual ~tsColumnControl() = default;

    [[nodiscard]] virtual tsColumnControlKind GetControlKind() const = 0;
    /// Draws the control of one cell. `text` and `flag` are the cell's value as it is shown, and as a
    /// boolean.
    virtual void DrawCell(const tsCellDrawing& drawing, const VText& text, bool flag) const = 0;
    /// The width that a cell with this text needs, without zoom. Changes the painter's font.
    [[nodiscard]] virtual int32_t GetCellWidth(const tsTessera& sheet, const VText& text, VPainter& painter,
                                               const tsCellStyle& style) const = 0;
    /// Whether a point in a cell of that size lies on the control's hot spot.
    [[nodiscard]] virtual bool HitTest(VPoint /*point*/, VExtent /*cell*/) const { return false; }
    /// Answers a press on a cell, which may call the host. The caller keeps the control alive.
    MAY_RUN_HOST virtual void Click(const tsColumnClick& press) = 0;

    /// The cell whose control is drawn as pressed; `kNoCell` for none.
    void SetPressed(tsCellPosition cell) { pressed_ = cell; }
    [[nodiscard]] bool IsPressed(tsCellPosition cell) const { return cell == pressed_; }

private:
    tsCellPosition pressed_ = kNoCell;
};
