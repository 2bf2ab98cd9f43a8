// The options and argument types of `VCellView`.
#pragma once

#include "views/grid/cell_selection.h"
#include "views/grid/line_sizes.h"

namespace oldpack {

class VPainter;
class VRegion;
class VSplittedPane;

/// The views of one pane. Only the first pane row has column headers, the first pane column row headers,
/// and the last pane row column footers.
enum class PanePart : uint8_t { kCells, kColumnHeader, kRowHeader, kColumnFooter };

/// The part that shows the titles of the columns, or of the rows.
[[nodiscard]] constexpr PanePart HeaderOf(Axis axis) {
    return axis == Axis::kColumns ? PanePart::kColumnHeader : PanePart::kRowHeader;
}

/// Whether a part shows the grid's columns (or rows), and not one line of its own across them.
[[nodiscard]] constexpr bool ShowsLines(PanePart part, Axis axis) {
    return part == PanePart::kCells || (part == PanePart::kRowHeader) == (axis == Axis::kRows);
}

enum class PaneScope { kAll = 0, kCurrent = 1, kOthers = 2 };

struct VPaneParts {
    bool cells = true;
    bool column_headers = false;
    bool row_headers = false;
};

/// Whether the selection and the current cell follow an insertion or a deletion.
enum class AdjustSelection : bool { kNo, kYes };
enum class ScrollIntoView : bool { kNo, kYes };
/// Whether the views over deleted cells go with their cells, or are first detached pane by pane.
enum class ViewRemoval : bool { kWithCells, kThroughPanes };

enum class ScrollPlacement { kLeastMove = 0, kTopLeft = 1, kCentered = 2 };

/// How much of a cell must show for it to count as visible.
enum class CellVisibility : bool {
    kWhole,
    kTopLeftOnly,  ///< Only its left and top edges must not lie before the view.
};

enum class HighlightStyle : int16_t {
    kNone = 0,
    kInvert = 1,
    kRedraw = 2,  ///< The cell drawing shows what is selected.
};

/// The move of the Tab key (`Axis::kColumns`) or of the Return key (`Axis::kRows`).
struct VCellMove {
    Axis axis = Axis::kColumns;
    bool skip_hidden = true;
    ScrollIntoView scroll = ScrollIntoView::kYes;
};

/// In place of a new size: the border was double-clicked, and the line should fit its content.
inline constexpr int32_t kSizeToFit = -2;

/// What the user asked for in a header. The size is unzoomed.
struct VLineResize {
    int32_t line = 0;
    int32_t size = 0;
};

/// What a new grid starts with.
struct VGridSetup {
    PerAxis<bool> scroll_bars = {};
    PerAxis<bool> split_areas = {};
    int32_t columns = 0;
    int32_t rows = 0;
    bool row_headers = false;
    bool column_headers = false;
    bool column_footers = false;
};

/// Settings of the columns or of the rows, read whenever they are needed.
struct VLineOptions {
    bool resizable = true;         ///< The user may drag the borders in the header.
    bool auto_fit = true;          ///< A double click in a title fits the line to its content.
    bool scroll_by_lines = false;  ///< Line steps are whole lines, and the last page starts on a border.
    bool fit_to_view = false;      ///< The lines share the pane's size among them.
};

/// Settings of the whole grid, read whenever they are needed.
struct VGridOptions {
    SelectionKind selection_mode = SelectionKind::kNothing;
    HighlightStyle highlight_style = HighlightStyle::kInvert;
    bool highlight_header_titles = false;  ///< Those of wholly selected lines.
    bool row_header_click_toggles = true;  ///< Where one row may be selected, Ctrl-click deselects it.
    bool outline_removed_block = true;     ///< While it is being dragged out of the selection.
    bool scroll_by_cells = true;           ///< A forward step is rounded up to a border, not down.
    bool last_column_fills_view = false;   ///< The last visible column is drawn up to the view's edge.
    bool draw_by_columns = false;          ///< Cells are drawn column by column, not row by row.
    int32_t layer_count = 1;               ///< The passes of each drawing.
    int32_t first_frame_layer = 1;         ///< The passes that visit the cells and titles.
    int32_t last_frame_layer = 1;
};

/// What every drawing hook is told. Rectangles are in the content coordinates of the part being drawn.
struct VDrawPass {
    VPainter& painter;
    const VRegion* region = nullptr;  ///< What needs drawing, when that is known.
    VSplittedPane* pane = nullptr;    ///< Null when a subclass draws elsewhere, on a page for instance.
    int32_t layer = 1;
    Zoom zoom = Zoom::kZoomed;
};

}  // namespace oldpack
