// A native document as plain data. Reading one needs no sheet, so damage is found before any sheet is
// touched.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "documents/native/stored_panes.h"
#include "graphics/print/print_session.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_data.h"
#include "model/cells/cell_names.h"
#include "model/cells/range_list.h"
#include "sheet/content/doc_info.h"
#include "sheet/pictures/picture.h"
#include "sheet/printing/print_settings.h"
#include "sheet/settings.h"

class tsLinkedRange;

namespace native_format {

struct StoredLine {
    int32_t line;
    int32_t size;  ///< In pixels.
    bool shown;
};

struct StoredTitle {
    int32_t line;
    VText title;
};

/// What a document has for its columns, or for its rows. Some of them may lie outside the grid.
struct StoredLines {
    int32_t count = 0;
    int32_t default_size = 0;
    uint16_t header_twips = 0;  ///< Of the band that titles them.
    std::vector<StoredLine> sizes;
    std::vector<StoredTitle> titles;
    std::vector<int32_t> page_breaks;
    StoredSplits splits;
    bool headers_shown = true;
    bool scroll_bar_shown = true;
};

struct StoredCell {
    tsCellPosition position;
    std::unique_ptr<tsCellData> cell;
};

struct StoredPreferences {
    PerAxis<bool> auto_fit;
    bool auto_recalc;
    bool references_shown;
};

struct StoredDocument {
    uint32_t version = 0;
    tsDocInfo info;
    PerAxis<StoredLines> lines;
    bool restricted = false;
    std::shared_ptr<tsLinkedRange> linked_range;  ///< Null for none.
    std::vector<StoredCell> cells;

    tsCellNameList cell_names;
    tsEdgeList edges;
    tsDocumentStyles styles;  ///< Without those of whole lines.
    tsRangeList saved_selection;
    std::vector<std::unique_ptr<tsPicture>> pictures;
    std::unique_ptr<VPrintSession> print_session;  ///< Null for none.
    tsPrintSettings print_settings;

    bool grid_lines_shown = true;
    PerAxis<tsGridLines> grid_lines;  ///< Between the columns, and between the rows.
    bool pictures_shown = true;
    bool page_breaks_shown = true;
    VCellRangeList selection;  ///< Some may lie outside the grid.
    tsCellPosition current_cell;
    StoredFreeze freeze;
    std::optional<StoredPreferences> preferences;
    int32_t zoom = 100;

    // Only the older kind has these.
    std::optional<bool> menu_bar_shown;
    std::optional<tsCellPosition> shown_grid_end;
};

/// Reads the document at the open stream's position. Throws `tsLanguageError`.
[[nodiscard]] StoredDocument ReadRecords(VStream& stream);

}  // namespace native_format
