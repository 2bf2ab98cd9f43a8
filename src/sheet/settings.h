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
    int32_t extent = 0;              ///< The zoomed size of the lines less one.
    int32_t bound = kStandardBound;  ///< Only kept for the document.
    uint32_t freezing = 0;           ///< Tells the lines from those that were frozen before.
};

/// How copied cells are written as text.
struct tsCellTextForm {
    wchar_t row_separator = L'\r';
    wchar_t column_separator = L'\t';
    wchar_t quote = 0;  ///< None.
    bool with_hidden_lines = false;
};

// The host's programs set the bits and numbers below, and option blocks store them.

/// Clicks, as bits of the allowed actions, the edit-start actions and the drag-start actions. The bit after
/// each stands for the same click, doubled.
namespace click_kind {
inline constexpr int32_t kPlain = 0x8;
inline constexpr int32_t kDouble = kPlain << 1;
inline constexpr int32_t kWithAlt = 0x20;
inline constexpr int32_t kWithControl = 0x80;
inline constexpr int32_t kWithShift = 0x200;
}  // namespace click_kind

/// The keys that move the current cell.
namespace allowed_action {
inline constexpr int32_t kArrows = 0x1;
inline constexpr int32_t kTab = 0x2;
inline constexpr int32_t kReturn = 0x4;
inline constexpr int32_t kStandard =
    kArrows | kTab | kReturn | click_kind::kPlain | click_kind::kWithControl | click_kind::kWithShift;
}  // namespace allowed_action

/// The keys that open a cell's editor.
namespace edit_start {
inline constexpr int32_t kTyping = 0x1;
inline constexpr int32_t kEnter = 0x2;
inline constexpr int32_t kArrival = 0x4;  ///< Any that leads to the cell.
inline constexpr int32_t kStandard = kTyping | kEnter | click_kind::kDouble;
}  // namespace edit_start

/// The selections that can be dragged.
namespace drag_source {
inline constexpr int32_t kCell = 0x2;
inline constexpr int32_t kBlock = 0x4;
inline constexpr int32_t kSeveralBlocks = 0x8;
inline constexpr int32_t kRow = 0x10;
inline constexpr int32_t kAdjacentRows = 0x20;
inline constexpr int32_t kSeparateRows = 0x40;
inline constexpr int32_t kColumn = 0x80;
inline constexpr int32_t kAdjacentColumns = 0x100;
inline constexpr int32_t kSeparateColumns = 0x200;
}  // namespace drag_source

/// The arrow keys that stay in a cell's editor.
inline constexpr PerAxis<int32_t> kKeptArrows{0x1, 0x2};

/// Where a drop falls, relative to the lines under the pointer.
enum class tsDropMode : int32_t { kBetweenOrOnto, kBetween, kOnto };

/// When Return breaks the line in an editor.
enum class tsReturnMode : int32_t { kNever, kAlways, kWithControl, kWithAlt, kWithShift };

/// What Enter goes on to do when it has ended an edit.
enum class tsEnterAction : int32_t { kNothing, kTab, kReturn };

/// What a click on a column's title does about sorting.
enum class tsLinkedSortMode : int32_t {
    kNever = 0,
    kSort = 1,
    kReportOnly = 2,  ///< The host's program does the sorting.
    kIndexedOnly = 3,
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

    // What the user's actions do.
    int32_t edit_start_actions = 0;                       ///< Of `edit_start` and `click_kind`.
    int32_t allowed_actions = allowed_action::kStandard;  ///< Of `allowed_action` and `click_kind`.
    int32_t drag_start_actions = click_kind::kPlain;
    int32_t drag_sources = 0;  ///< Of `drag_source`.
    tsDropMode drop_mode = tsDropMode::kBetweenOrOnto;
    tsReturnMode return_key_mode = tsReturnMode::kWithControl;
    tsEnterAction enter_action = tsEnterAction::kNothing;
    tsLinkedSortMode sort_by_title_click = tsLinkedSortMode::kNever;
    int32_t arrow_key_mode = kKeptArrows[Axis::kHorizontal] | kKeptArrows[Axis::kVertical];
    uint8_t ask_to_save = 1;
    tsCellTextForm cell_text;

    // Sorting the linked range.
    bool cell_styles_follow_sort = true;
    bool row_styles_follow_sort = true;
    int32_t sort_column = 0;  ///< Of the last sort by a click on a title.
    uint8_t sort_order = 0;

    // The border tools.
    tsBorders current_borders;
    tsBorderLine current_border_line{kBorderQuarterPoint, 0, 0, 0};
};
