#pragma once

#include "core/framework.h"
#include "model/borders/border_line.h"
#include "views/scrolling/chooser.h"

/// Offers "unchanged", "none" and the line styles, in two columns that fill it.
class tsBorderChooser : public VChooser {
public:
    explicit tsBorderChooser(VView* parent);

    /// Sets the line to none, in black.
    void Reset();
    void SetLineColor(uint32_t color);
    [[nodiscard]] uint32_t GetLineColor() const { return color_; }
    /// The selected line style; `kBorderNotSet` without one.
    [[nodiscard]] uint8_t GetLineStyle() const { return GetLine().style; }
    [[nodiscard]] tsBorderLine GetLine() const { return LineOf(GetSelectedItem()); }

    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;

private:
    void DrawCell(VPainter& painter, int32_t value, bool selected, bool highlight_only) override;
    [[nodiscard]] tsBorderLine LineOf(int32_t value) const;

    ItemList values_;
    uint32_t color_ = 0;
};
