#pragma once

#include "model/cells/range.h"
#include "sheet/input/frame_text_edit.h"
#include "sheet/input/input_box.h"

class tsTessera;
struct tsCellStyle;

/// The text editor over a cell. It grows with its text.
class tsEditBox final : public tsFrameTextEdit, public tsInputBox {
public:
    /// It takes the font of the cell's style.
    tsEditBox(VView* parent, tsTessera& sheet, tsCellPosition cell);

    /// Once it lies over the cell: as wide as the cell's content, within the pane.
    void FitToCell();
    /// Hides what lies outside the pane's cells.
    void ClipToPane();
    void GrowWithText(bool downwards);

    void SetValue(const VValue& value) override;
    [[nodiscard]] std::unique_ptr<VValue> GetValue() override;

    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    KeyResult KeyDown(VKeySwitch& key) override;

private:
    void ApplyCellFont(const tsCellStyle& style);
    [[nodiscard]] bool TakesKey(const VKeySwitch& key) const;
    /// In the content coordinates of the pane.
    [[nodiscard]] VRect GetVisibleContent() const;
    void TextChanged(bool by_return) override;

    tsTessera& sheet_;
    tsCellPosition cell_;
};
