// What the writer and the reader of cell blocks agree on, and a block's content once it is read.
#pragma once

#include "model/borders/edge_list.h"
#include "model/cells/cell_data.h"
#include "model/styles/document_lists.h"
#include "model/styles/range_style_list.h"

namespace cell_block {

inline constexpr OSType kMagic = FourCC("TESS");
inline constexpr uint32_t kVersion = 9;

inline constexpr OSType kStyleSheetPositionTag = FourCC("SPOS");
inline constexpr OSType kRangeStylesTag = FourCC("STYL");
inline constexpr OSType kCellsTag = FourCC("DATA");
inline constexpr OSType kStyleSheetsTag = FourCC("SYSH");
/// By the lines that the edges lie between.
inline constexpr PerAxis<OSType> kEdgesTag{FourCC("CEDG"), FourCC("REDG")};

/// Follows each cell.
enum class StyleMarker : uint8_t { kNone, kFollows, kAsBefore };

struct Cell {
    tsCellPosition position;
    std::unique_ptr<tsCellData> data;  ///< Carries the cell's style.
};

struct StyleSheet {
    VText name;
    tsCellStyle style;
};

/// Positions count from 0 at the block's top left corner. Styles refer to the block's own lists, and name a
/// style sheet by its place among `style_sheets`, from 1.
struct Content {
    VCellRangeList ranges;
    tsFontNameList fonts;
    tsCustomFormatList formats;
    std::vector<StyleSheet> style_sheets;
    std::vector<tsRangeStyle> range_styles;
    std::vector<Cell> cells;
    PerAxis<std::vector<tsRangeEdge>> edges;
};

/// Reads all that follows the version. `origin` is where the block is to go. Throws `tsLanguageError`.
[[nodiscard]] Content ReadContent(VStream& stream, tsCellPosition origin);

/// The smallest left and the smallest top; the first cell without ranges.
[[nodiscard]] tsCellPosition OriginOf(const VCellRangeList& ranges);

}  // namespace cell_block
