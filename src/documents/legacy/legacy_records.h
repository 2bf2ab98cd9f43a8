// The older document format: a header, then chunks in a fixed order, each a tag, a length and a body.
// Everything here throws `kErrorDamagedData` for bytes that are missing, and stays within those it is given.
#pragma once

#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "abi/four_cc.h"
#include "core/byte_reader.h"
#include "core/framework.h"
#include "host/engine/engine_types.h"
#include "model/borders/border_line.h"
#include "model/cells/range.h"
#include "model/stored_data.h"
#include "model/styles/legacy_style.h"
#include "sheet/printing/print_settings.h"

namespace legacy {

inline constexpr OSType kMagic = FourCC("Obss");
/// The last cell of every document.
inline constexpr tsCellPosition kGridEnd{256, 8190};
inline constexpr tsRange kGrid{1, 1, kGridEnd.column, kGridEnd.row};

inline constexpr uint16_t kFirstVersionWithExportRanges = 5;

/// Hands out the chunks' bodies, as readers in the document's byte order.
class Chunks {
public:
    /// Throws `kErrorBadLegacyHeader` unless the bytes begin as a document does.
    explicit Chunks(std::span<const uint8_t> document);

    /// The next chunk, which must have this tag.
    [[nodiscard]] VByteReader Take(OSType tag);
    /// Nothing unless the next chunk has this tag, and is whole.
    [[nodiscard]] std::optional<VByteReader> TakeOptional(OSType tag);

private:
    VByteReader reader_;
};

/// Calls `read(entry)` for each entry of a chunk that is empty, or a 16-bit count, two spare bytes and
/// entries.
template <typename Function>
void ForEachEntry(VByteReader chunk, size_t entry_size, Function read) {
    if (chunk.AtEnd()) return;
    const uint16_t count = chunk.U16();
    CheckData(chunk.Skip(2) && chunk.Require(count, entry_size));
    for (uint16_t left = count; left > 0; --left) {
        VByteReader entry = chunk.Section(entry_size);
        read(entry);
    }
}

inline constexpr size_t kRectangleSize = 8;
/// The part that lies in the grid, which may be empty.
[[nodiscard]] tsRange ReadRectangle(VByteReader& reader);
/// Of a chunk of rectangles; without the empty ones.
[[nodiscard]] std::vector<tsRange> ReadRectangles(VByteReader chunk);
/// A row and a column, which count from 0 in the document.
[[nodiscard]] tsCellPosition ReadCell(VByteReader& reader);
/// The bytes behind a length byte at that offset of a pool.
[[nodiscard]] std::string_view CountedAt(VByteReader pool, uint32_t offset);
/// The document's texts are in Mac characters.
[[nodiscard]] VText MacText(std::string_view bytes);

/// The chunk 'REC '.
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
[[nodiscard]] Settings ReadSettings(VByteReader chunk);

/// An entry of the chunk 'FMT '.
struct Attributes {
    tsLegacyStyle style;
    uint16_t number_format = kIdNotSet;
    uint16_t date_time_format = kIdNotSet;
    std::optional<std::string_view> custom_format;
};
/// `format_texts` is the chunk 'FMT#'.
[[nodiscard]] std::vector<Attributes> ReadAttributes(VByteReader chunk, VByteReader format_texts,
                                                     uint16_t version);

/// An entry of the chunk 'DATA'.
struct Content {
    tsCellPosition cell;
    bool is_formula = false;
    std::string_view bytes;  ///< A formula's code, or a constant as text.
};
/// Those that lie in the grid. `pool` is the chunk 'STR#'.
[[nodiscard]] std::vector<Content> ReadContents(VByteReader chunk, VByteReader pool, uint16_t version);

/// An entry of the chunk 'OBJS': a picture, or lines along the sides of a range.
struct Object {
    struct Picture {
        PerAxis<double> scale;
        HostField source;  ///< 0 and 0 for none.
    };

    tsRange range;  ///< Of a picture: the cell to which it is anchored.
    std::optional<Picture> picture;
    tsBorders borders;
};
[[nodiscard]] std::vector<Object> ReadObjects(VByteReader chunk, uint16_t version);
/// The bytes of a chunk 'PICT' as this machine keeps them.
[[nodiscard]] std::vector<uint8_t> ReadPicture(VByteReader chunk);

/// The chunk 'PREF'.
struct PageSetup {
    tsPrintMargins unprintable;  ///< What the paper has around the page.
    bool landscape = false;
    uint16_t scale_percent = 0;  ///< 0 when the chunk ends before it.
};
/// Nothing when the chunk is too short to say anything.
[[nodiscard]] std::optional<PageSetup> ReadPageSetup(VByteReader chunk);

}  // namespace legacy
