#pragma once

#include "core/framework.h"
#include "core/value.h"
#include "sheet/input/cell_text_edit.h"

class tsTessera;

/// The text editor over a cell. It grows with its text.
class tsEditBox final : public tsFrameTextEdit {
public:
    tsEditBox(VView* parent, tsTessera& sheet);

    /// The name, size and face of the cell's style, for the whole text.
    void ApplyCellFont();
    /// Once it lies over the cell: as wide as the cell's content, within the pane.
    void FitToCell();
    /// Hides what lies outside the pane's cells.
    void ClipToPane();
    /// Lets the box grow with its text, as far as the pane has room.
    void GrowWithText();

    void SetValue(const VValue& value);

    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void UpdateWindowOrigin() override;

private:
    /// The arrow keys leave the cell at the ends of its text.
    [[nodiscard]] bool TakesKey(const VKeySwitch& key) const override;
    /// In the content coordinates of the pane.
    [[nodiscard]] VRect GetVisibleContent() const;
    [[nodiscard]] VExtent GetWantedSize();
    void TextChanged() override;

    int32_t line_height_ = 0;
};
