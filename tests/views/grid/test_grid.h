/*
 * Provides the grid and the fixture that the grid tests share. The grid overrides drawing and
 * click hooks to note each call in public lists, then lets the base class draw, or tracks a
 * selection or a resize. The lists only grow, so a test clears them before the action it wants to
 * observe.
 */
#pragma once

#include <gtest/gtest.h>

#include <vector>

#include "support/canvas_view.h"
#include "views/grid/cell_view.h"
#include "views/grid/grid_printing.h"
#include "views/input/click.h"

namespace oldpack {

using Cells = std::vector<VCellPosition>;

/// A grid that notes what its hooks are asked, and selects and resizes as a sheet would.
class TestGrid : public VCellView {
public:
    TestGrid(VView* parent, const VGridSetup& setup) : VCellView(parent, setup) {
        Options().selection_mode = SelectionKind::kBlocks;
        SetSelectionShown(true, RedrawMode::kNone);
        SetCurrentCellShown(true, ScrollIntoView::kNo);
    }

    [[nodiscard]] VCellScrolledView& Part(PanePart part = PanePart::kCells,
                                          VPaneIndex pane = kFirstPane) const {
        // The pane and the part must exist, since the result is dereferenced at once.
        return *GetPartView(FindPane(pane), part);
    }
    void Select(const VCellRange& range, SelectionChange change = SelectionChange::kReplace,
                VCellPosition current = kChooseCell) {
        // Redraws at once, so this too can add to drawn_cells.
        SetSelection(range, change, current, RedrawMode::kNow);
    }

    Cells drawn_cells;
    std::vector<int32_t> drawn_column_titles;
    Cells clicked_cells;
    int begun_layers = 0;

protected:
    void BeginDrawCellArea(const VDrawPass& pass, const VRect& bounds) override {
        ++begun_layers;
        VCellView::BeginDrawCellArea(pass, bounds);
    }
    void DrawCellFrame(const VDrawPass& pass, VCellPosition cell, const VRect& rect) override {
        drawn_cells.push_back(cell);
        VCellView::DrawCellFrame(pass, cell, rect);
    }
    void DrawColumnTitle(const VDrawPass& pass, int32_t column, const VRect& rect) override {
        drawn_column_titles.push_back(column);
        VCellView::DrawColumnTitle(pass, column, rect);
    }

    void ClickCell(VCellScrolledView& view, VCellPosition cell, VClic& click) override {
        clicked_cells.push_back(cell);
        // Presses and releases are both noted, but tracking starts only for a press in a real
        // window.
        if (GetNativeWindow() && click.IsMouseDown()) TrackSelection(view, click, cell);
    }
    void ClickColumnHeader(VCellScrolledView& view, VCellPosition cell, VClic& click) override {
        if (!click.IsMouseDown()) return;
        // A resize is tried first, so a press on a border never changes the selection.
        if (const std::optional<VLineResize> resize = TrackLineResize(view, click)) {
            SetLineSize(Axis::kColumns, resize->line, resize->size);
        } else {
            TrackSelection(view, click, cell);
        }
    }
};

/// 26 columns of 80 pixels and 100 rows of 20, under a column header of 20 and beside a row header of 50.
inline constexpr VGridSetup kTestGridSetup{
    .columns = 26, .rows = 100, .row_headers = true, .column_headers = true};

/// A grid whose cell area shows five columns and ten rows exactly.
class GridTest : public testing::Test {
protected:
    // 50 + 5 * 80 by 20 + 10 * 20. Declared before grid_, which is made inside it.
    CanvasView root_{450, 220};
    TestGrid& grid_ = root_.MakeSubFrame<TestGrid>(kTestGridSetup);
};

}  // namespace oldpack
