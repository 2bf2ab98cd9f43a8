#pragma once

#include "core/framework.h"
#include "core/may_run_host.h"
#include "core/value.h"
#include "sheet/input/cell_text_edit.h"

class tsTessera;

/// The text editor over a cell. It grows with its text.
class tsEditBox final : public tsFrameTextEdit {
public:
    tsEditBox(VView* parent, tsTessera& sheet);

    /// Gives the whole text the name, size and face of the cell's font.
    void ApplyCellFont();
    /// Makes the box, which lies over the cell, as wide as the cell's content, within the pane. False if the
    /// box has gone: the method of a formula that is measured may end the edit.
    [[nodiscard]] MAY_RUN_HOST bool FitToCell();
    /// Hides what lies outside the pane's cells.
    void ClipToPane();
    /// Lets the box grow with its text, as far as the pane has room.
    void GrowWithText();

    /// Shows a cell's content, with the caret at the end.
    void SetValue(const VValue& value);

    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void UpdateWindowOrigin() override;

private:
    /// The arrow keys leave the cell at the ends of its text.
    [[nodiscard]] bool TakesKey(const VKeySwitch& key) const override;
    /// The part of the pane's cells that shows, in their content coordinates.
    [[nodiscard]] VRect GetVisibleContent() const;
    [[nodiscard]] VExtent GetWantedSize();
    void TextChanged() override;

    int32_t line_height_ = 0;
};
