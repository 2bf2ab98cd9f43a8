#pragma once

#include <vector>

#include "views/controls/row_view.h"

namespace oldpack {

class VArrayValue;

/// Shows arrays side by side as the columns of a table: booleans as check boxes, the rest as texts. The
/// selected row is the arrays' current element. They stay the caller's, who keeps them alive.
class VArrayView : public VRowView {
public:
    /// The codes go to `Notify` with the `VArrayValue*` of the column last clicked: the first when the
    /// selection changes, the second on a double click or Return. 0 sends nothing.
    VArrayView(VViewScroller* scroller, int32_t selection_code, int32_t open_code);

    /// Flexible columns share what the others leave of the view's width, unless that scrolls.
    void AddColumn(VArrayValue& array, int32_t width, bool flexible);
    void RemoveColumn(const VArrayValue& array);
    void RemoveAllColumns();
    /// Columns count from 1; null for any other index.
    [[nodiscard]] VArrayValue* GetColumnArray(int32_t index) const;

    /// The layout waits for the last `EndUpdate`.
    void BeginUpdate() { ++update_depth_; }
    void EndUpdate();
    /// Call it when the arrays' counts have changed.
    void UpdateLayout(RedrawMode mode = RedrawMode::kInvalidate);
    /// Scrolls the row into view, and sends nothing.
    void SelectRow(int32_t row);

    void SetRowHeight(int32_t height) override;
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;
    KeyResult KeyDown(VKeySwitch& key) override;

protected:
    /// Whether the click changed anything but the selection. The row may lie beyond the array.
    virtual bool ClickCell(VArrayValue& /*array*/, int32_t /*row*/, VArrayValue* /*previous_array*/,
                           int32_t /*previous_row*/) {
        return false;
    }
    /// Redraws the view and sends the selection code.
    void ReportChange(VArrayValue* array);

private:
    struct Column {
        VArrayValue* array;
        int32_t width;
        bool flexible;
    };

    void ShareOut(int32_t difference, int32_t total_width);
    void DrawColumn(VPainter& painter, const Column& column) const;
    [[nodiscard]] VArrayValue* ArrayAt(int32_t x) const;
    void MoveSelection(int32_t step);

    std::vector<Column> columns_;
    VArrayValue* clicked_array_ = nullptr;
    int32_t selection_code_;
    int32_t open_code_;
    int32_t update_depth_ = 0;
};

}  // namespace oldpack
