#pragma once

#include "views/scrolling/scrolled_view.h"

namespace oldpack {

/// A scrolled view of rows of one height, which count from 1.
class VRowView : public VScrolledView {
public:
    [[nodiscard]] int32_t GetRowHeight() const { return row_height_; }
    /// At least 1.
    virtual void SetRowHeight(int32_t height) { row_height_ = std::max(height, 1); }

protected:
    VRowView(VView* parent, int32_t row_height) : VScrolledView(parent), row_height_(row_height) {}

    /// In content coordinates. There may be no element for the row.
    [[nodiscard]] int32_t RowAt(int32_t y) const { return y / row_height_ + 1; }
    [[nodiscard]] VRect RowRect(int32_t row, int32_t width) const;
    [[nodiscard]] int32_t HeightOfRows(int32_t count) const {
        return Saturated(int64_t{count} * row_height_);
    }
    [[nodiscard]] int32_t FirstVisibleRow() const { return RowAt(GetVisibleContent().top); }
    [[nodiscard]] int32_t LastVisibleRow() const { return RowAt(GetVisibleContent().Bottom()); }
    /// The least vertical step that shows the whole row.
    [[nodiscard]] int32_t StepToReveal(int32_t row) const;
    void EraseVisibleContent(VPainter& painter) const;

private:
    int32_t row_height_;
};

}  // namespace oldpack
