#pragma once

#include <vector>

#include "views/scrolling/scrolled_view.h"

namespace oldpack {

/// Shows a list of values as a grid of equal cells, of which the user selects one. Items count from 1, and
/// 0 is no item. A subclass decides what a value looks like.
class VChooser : public VScrolledView {
public:
    using ItemList = std::vector<int32_t>;

    /// The codes, unless they are 0, go up as notices with the selected item: the first when the user changes
    /// the selection, the second on a double click, Return or Enter.
    VChooser(VView* parent, VExtent cell_size, const ItemList* items, int32_t selection_code,
             int32_t activation_code);

    /// The list, which may be null, stays the caller's. Nothing is selected in a new list.
    void SetItemList(const ItemList* items);
    /// Sets a new list, and selects its first item if one has to be selected.
    void SetItemListAndSelect(const ItemList* items);
    /// At first a click beside the items clears the selection.
    void SetAllowNoSelection(bool allow) { allow_no_selection_ = allow; }

    /// At first the cells fill rows, and the rows scroll. Otherwise they fill columns.
    void SetHorizontalScrolling(bool horizontal);
    /// Each side is at least 1.
    void SetCellSize(int32_t width, int32_t height);
    [[nodiscard]] VExtent GetCellSize() const { return cell_size_; }
    /// The numbers of columns and of rows.
    [[nodiscard]] PerAxis<int32_t> GetGridSize() const;
    void UpdateLayout();
    void SetBackground(bool transparent, uint32_t color);

    [[nodiscard]] int32_t GetSelection() const { return selection_; }
    /// The selected item's value; 0 without one.
    [[nodiscard]] int32_t GetSelectedItem() const { return ValueOf(selection_); }
    /// `SetSelection` and `SelectItem` send no selection notice.
    void SetSelection(int32_t item, bool scroll_into_view);
    void SelectItem(int32_t value, bool scroll_into_view);
    /// The item at a point in content coordinates.
    [[nodiscard]] int32_t GetItemIndexAt(VPoint point) const;

    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;
    bool ContextMouseDown(VClic& click) override { return MouseDown(click); }
    KeyResult KeyDown(VKeySwitch& key) override;
    [[nodiscard]] int32_t GetLineStep(Axis axis, ScrollDirection direction) const override;
    [[nodiscard]] int32_t GetPageStep(Axis axis, ScrollDirection direction) const override;

protected:
    /// The painter's origin is the cell's corner. With `highlight_only` the cell is drawn already, and only
    /// its highlight comes or goes.
    virtual void DrawCell(VPainter& painter, int32_t value, bool selected, bool highlight_only) = 0;

private:
    [[nodiscard]] int32_t CountItems() const { return items_ ? static_cast<int32_t>(items_->size()) : 0; }
    [[nodiscard]] int32_t ValueOf(int32_t item) const;
    [[nodiscard]] VRect CellOf(int32_t item) const;
    void ScrollToItem(int32_t item);
    void RedrawHighlights(int32_t previous);
    void ChooseItem(int32_t item);

    const ItemList* items_ = nullptr;
    Axis scrolling_ = Axis::kVertical;
    VExtent cell_size_;
    int32_t selection_ = 0;
    int32_t selection_code_;
    int32_t activation_code_;
    uint32_t background_;
    bool allow_no_selection_ = true;
    bool has_background_ = true;
};

}  // namespace oldpack
