#pragma once

#include <cstdint>

#include "graphics/color.h"
#include "model/borders/border_line.h"
#include "model/cells/range.h"

/// The grid lines between columns, or those between rows.
struct tsGridLines {
    static constexpr uint8_t kStandardPattern = 5;

    bool shown = true;
    ColorRef color = kBlackRGB;
    uint8_t pattern = kStandardPattern;
};

/// The columns, or the rows, that stay in the first pane while the panes are frozen.
struct tsFrozenLines {
    static constexpr int32_t kStandardBound = 32000;

    int32_t count = 0;
    int32_t extent = 0;              ///< Their zoomed size less one.
    int32_t bound = kStandardBound;  ///< Only kept for the document.
};

/// How copied cells are written as text.
struct tsCellTextForm {
    wchar_t row_separator = L'\r';
    wchar_t column_separator = L'\t';
    wchar_t quote = 0;  ///< None.
    bool with_hidden_lines = false;
};

/// The plain settings of a sheet. Whoever changes one marks the sheet as modified, or has it redrawn.
struct tsSheetSettings {
    // What is shown.
    bool grid_lines_shown = true;
    PerAxis<tsGridLines> grid_lines;  ///< `Axis::kColumns` has the vertical ones.
    bool pictures_shown = true;
    bool page_breaks_shown = false;
    /// Bound cells and pictures show what they are bound to.
    bool references_shown = false;
    bool row_heights_as_titles = false;
    bool selection_shown_while_inactive = true;
    PerAxis<tsFrozenLines> frozen;

    // What the user's actions do. The first four are sets of bits.
    int32_t edit_start_actions = 0;
    int32_t allowed_actions = 655;
    int32_t drag_start_actions = 8;
    int32_t drag_sources = 0;
    int32_t drop_mode = 0;
    int32_t return_key_mode = 2;
    int32_t enter_action = 0;
    int32_t sort_by_title_click = 0;
    int32_t arrow_key_mode = 3;  ///< The arrows that stay in a cell's editor: 1 horizontal, 2 vertical.
    uint8_t ask_to_save = 1;
    tsCellTextForm cell_text;

    // Sorting the linked range.
    bool cell_styles_follow_sort = true;
    bool row_styles_follow_sort = true;
    int32_t sort_column = 0;  ///< Of the last sort by a click on a title.
    uint8_t sort_order = 0;
    int32_t pressed_title = 0;  ///< The column whose title is being held down, or 0.

    // The border tools.
    tsBorders current_borders;
    tsBorderLine current_border_line{kBorderQuarterPoint, 0, 0, 0};
};
