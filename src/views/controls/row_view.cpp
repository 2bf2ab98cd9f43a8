#include "views/controls/row_view.h"

#include "graphics/painter/painter.h"

namespace oldpack {

VRect VRowView::RowRect(int32_t row, int32_t width) const {
    return {0, HeightOfRows(row - 1), width, row_height_};
}

int32_t VRowView::StepToReveal(int32_t row) const {
    const VRect rect = RowRect(row, 0);
    const VRect visible = GetVisibleContent();
    return rect.top < visible.top ? rect.top - visible.top : std::max(rect.Bottom() - visible.Bottom(), 0);
}

void VRowView::EraseVisibleContent(VPainter& painter) const {
    painter.SetFillColor(LookColor::kWindow);
    painter.PaintRect(GetVisibleContent());
}

}  // namespace oldpack
