// A document of the older format as plain data.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "core/byte_order.h"
#include "core/framework.h"
#include "host/engine/engine_types.h"
#include "model/borders/border_line.h"
#include "model/cells/cell_names.h"
#include "model/cells/range.h"
#include "model/styles/legacy_style.h"
#include "sheet/printing/print_settings.h"

namespace legacy {

/// The last cell of every document.
inline constexpr tsCellPosition kGridEnd{256, 8190};
inline constexpr tsRange kGrid{1, 1, kGridEnd.column, kGridEnd.row};

struct Settings {
    uint16_t version = 0;
    PerAxis<uint16_t> header_sizes;  ///< Of the band that titles the columns, and the rows. In pixels.
    PerAxis<uint16_t> line_points;   ///< The default width and height.
    tsCellPosition current_cell;
    tsLegacyStyle header_style;
    tsLegacyStyle cell_style;
    tsLegacyStyle print_style;
    uint32_t grid_color = 0;
    uint32_t minus_color = 0;
    uint32_t zero_color = 0;
    bool menu_bar_shown = false;
    bool page_breaks_shown = false;
    bool print_headers = false;
    bool centered = false;
    bool compact = false;
    std::optional<bool> page_border;
    tsPrintMargins margins;
};

struct LineSize {
    int32_t line;
    uint16_t points;
};

struct LineTitle {
    Axis axis;
    int32_t line;
    VText title;
};

/// What ranges may look like.
struct Attributes {
    tsLegacyStyle style;
    uint16_t number_format = kIdNotSet;
    uint16_t date_time_format = kIdNotSet;
    std::optional<std::string_view> custom_format;
};
/// Lends a range the attributes of that number, which counts from 1 and may be that of none.
struct AttributeUse {
    tsRange range;
    uint16_t number;
};

struct Content {
    tsCellPosition cell;
    bool is_formula = false;
    std::string_view bytes;  ///< A formula's code, or a constant as text.
};

/// A picture, or lines along the sides of a range.
struct Object {
    struct Picture {
        PerAxis<double> scale;
        HostField source;            ///< 0 and 0 for none.
        std::vector<uint8_t> bytes;  ///< As this machine keeps them; may be empty.
    };

    tsRange range;  ///< Of a picture: the cell to which it is anchored.
    std::optional<Picture> picture;
    tsBorders borders;
};

struct PageSetup {
    tsPrintMargins unprintable;  ///< What the paper has around the page.
    bool landscape = false;
    uint16_t scale_percent = 0;  ///< 0 when the document does not tell.
};

/// A whole document, which refers to the bytes that it was read from. Its positions lie in the grid.
struct Document {
    ByteOrder order;
    Settings settings;
    PerAxis<std::vector<LineSize>> line_sizes;
    std::vector<tsRange> selection;
    std::vector<tsRange> print_area;
    std::vector<tsRange> export_ranges;
    bool joins_cells = false;
    std::vector<Content> contents;
    std::vector<Attributes> attributes;
    std::vector<AttributeUse> attribute_uses;
    std::vector<tsCellName> names;
    std::vector<LineTitle> titles;
    std::vector<Object> objects;
    std::array<VText, 6> page_texts;  ///< In the order of `tsPageTextPosition`.
    std::optional<PageSetup> page_setup;
};

/// Reads a whole document. Throws `tsLanguageError`: `kErrorBadLegacyHeader` unless the bytes begin as a
/// document does, and `kErrorDamagedData` when some are missing.
[[nodiscard]] Document ReadRecords(std::span<const uint8_t> bytes);

/// A text of the document, which has Mac characters.
[[nodiscard]] VText MacText(std::string_view bytes);

}  // namespace legacy
