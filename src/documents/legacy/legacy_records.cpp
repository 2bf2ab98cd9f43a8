// The format: a header, then chunks in a fixed order, each a tag, a length and a body.

#include "documents/legacy/legacy_records.h"

#include <algorithm>

#include "abi/four_cc.h"
#include "core/byte_reader.h"
#include "model/language_error.h"
#include "model/stored_data.h"

namespace legacy {
namespace {

constexpr OSType kMagic = FourCC("Obss");
// Older documents are not asked for this chunk, and their export ranges stay empty.
constexpr uint16_t kFirstVersionWithExportRanges = 5;

// From here on an object's entry has 4 more bytes, 28 in place of 24, for the field a picture
// comes from.
constexpr uint16_t kFirstVersionWithPictureSources = 9;
// From here on the number of cells takes 32 bits in place of 16.
constexpr uint16_t kFirstVersionWithManyCells = 10;
// From here on each set of text attributes has 4 more bytes for a second color.
constexpr uint16_t kFirstVersionWithBackColors = 15;

/// Hands out the chunks' bodies, as readers in the document's byte order.
class Chunks {
public:
    /// Throws `kErrorBadLegacyHeader` unless the bytes begin as a document does.
    explicit Chunks(std::span<const uint8_t> document) : reader_(document, ByteOrder::kNative) {
        // Read in this machine's order, the first word tells the document's order: unchanged it is
        // native, swapped it is big-endian. The order has to be set before the second word, which
        // must be 0, and before any chunk is read.
        const OSType magic = reader_.U32();
        if (magic != kMagic) reader_.SetOrder(ByteOrder::kBigEndian);
        const bool is_magic = magic == kMagic || magic == ByteSwapped(kMagic);
        RequireDirectly(is_magic && reader_.U32() == 0, kErrorBadLegacyHeader);
    }

    [[nodiscard]] ByteOrder Order() const { return reader_.Order(); }

    /// The next chunk, which must have this tag.
    [[nodiscard]] VByteReader Take(OSType tag) {
        const std::optional<VByteReader> chunk = TakeOptional(tag);
        // A missing or cut chunk ends the whole read here; a caller that can do without one uses
        // `TakeOptional`.
        CheckData(chunk.has_value());
        return *chunk;
    }

    /// Nothing unless the next chunk has this tag, and is whole.
    [[nodiscard]] std::optional<VByteReader> TakeOptional(OSType tag) {
        // Works on a copy and stores it back only on success, so a chunk that is not there leaves
        // the position alone. A tag, a length of 12 and the body move the reader on by 20 bytes.
        VByteReader rest = reader_;
        if (rest.U32() != tag) return std::nullopt;
        const VByteReader chunk = rest.Section(rest.U32());
        if (!chunk.Ok()) return std::nullopt;
        reader_ = rest;
        return chunk;
    }

private:
    VByteReader reader_;
};

/// Calls `read(entry)` for each entry of a chunk that is empty, or a 16-bit count, two spare bytes and
/// entries.
template <typename Function>
void ForEachEntry(VByteReader chunk, size_t entry_size, Function read) {
    if (chunk.AtEnd()) return;
    const uint16_t count = chunk.U16();
    // Room for all entries is demanded up front, so a count that is too large fails before `read`
    // sees the first one.
    CheckData(chunk.Skip(2) && chunk.Require(count, entry_size));
    for (uint16_t left = count; left > 0; --left) {
        // Each entry is a section of its own, so `read` may leave bytes unread without shifting
        // the next entry.
        VByteReader entry = chunk.Section(entry_size);
        read(entry);
    }
}

/// A row and a column, which count from 0 in the document.
tsCellPosition ReadCell(VByteReader& reader) {
    // The document has the row first and the position takes the column first, so the row is read
    // in a statement of its own. A stored -1 becomes 0, which `ReadNames` relies on for titles.
    const int32_t row = reader.I16() + 1;
    return {reader.I16() + 1, row};
}

constexpr size_t kRectangleSize = 8;

/// The part that lies in the grid, which may be empty.
tsRange ReadRectangle(VByteReader& reader) {
    const tsCellPosition first = ReadCell(reader);
    // The end is stored as the line after the last, counted from 0, which equals the last line
    // counted from 1. Hence no 1 is added: top 0, left 0, bottom 2, right 3 are rows 1 to 2 and
    // columns 1 to 3.
    const int16_t bottom = reader.I16();
    const int16_t right = reader.I16();
    return kGrid.Intersection({first.column, first.row, right, bottom});
}

/// Without the empty ones.
std::vector<tsRange> ReadRectangles(VByteReader chunk) {
    std::vector<tsRange> ranges;
    ForEachEntry(chunk, kRectangleSize, [&](VByteReader& entry) {
        if (const tsRange range = ReadRectangle(entry); !range.IsEmpty()) ranges.push_back(range);
    });
    return ranges;
}

/// The bytes behind a length byte at that offset of a pool.
std::string_view CountedAt(VByteReader pool, uint32_t offset) {
    // The pool is a copy, so seeking does not disturb the caller's. An offset or a length that
    // leads past the end is caught by the check below.
    pool.Seek(offset);
    const std::string_view bytes = pool.CountedString();
    CheckData(pool.Ok());
    return bytes;
}

tsLegacyStyle ReadTextAttributes(VByteReader& reader, uint16_t version) {
    constexpr uint32_t kWhite = 0x00FFFFFF;
    tsLegacyStyle style;
    style.font_number = reader.I16();
    style.font_size = reader.I16();
    style.face = reader.U8();
    reader.Skip(1);
    style.text_color = reader.U32();
    // Older documents have no bytes for this color, so nothing may be read for them, or all later
    // fields would shift.
    style.back_color = version >= kFirstVersionWithBackColors ? reader.U32() : kWhite;
    return style;
}

tsPrintMargins ReadSides(VByteReader& reader) {
    tsPrintMargins sides;
    // The list gives the order in the document, which differs from the usual left, top, right,
    // bottom.
    for (int16_t* side : {&sides.top, &sides.left, &sides.bottom, &sides.right}) *side = reader.I16();
    return sides;
}

void ReadPrintFlags(VByteReader& reader, Settings& settings) {
    const uint8_t flags = reader.U8();
    // Bit 0 is passed over. Flags of 0x0A have bits 1 and 3 set, which show page breaks and center
    // the page, with headers and compact printing off.
    int bit = 1;
    for (bool* flag :
         {&settings.page_breaks_shown, &settings.print_headers, &settings.centered, &settings.compact})
        *flag = (flags >> bit++ & 1) != 0;
}

/// No more than a reference can name.
std::vector<std::string_view> ReadFormatTexts(VByteReader chunk) {
    std::vector<std::string_view> texts;
    // The first two bytes are skipped and the end of the chunk closes the list. A text that is cut
    // short is not kept.
    for (chunk.Skip(2); !chunk.AtEnd() && texts.size() < INT8_MAX;) {
        const std::string_view text = chunk.CountedString();
        if (chunk.Ok()) texts.push_back(text);
    }
    return texts;
}

/// A reference to a text that is not there gives no format.
void ConvertLegacyFormatRef(int8_t reference, std::span<const std::string_view> texts,
                            Attributes& attributes) {
    constexpr int kFirstDateTimeFormat = 19;
    constexpr int kFirstText = 40;
    // The ranges are tested from the top down: 5 is number format 5, 21 is date format 3, 41 is
    // the second text, and 0 or less sets nothing.
    if (reference >= kFirstText) {
        if (reference - kFirstText < std::ssize(texts))
            attributes.custom_format = texts[reference - kFirstText];
    } else if (reference >= kFirstDateTimeFormat) {
        attributes.date_time_format = reference - kFirstDateTimeFormat + 1;
    } else if (reference >= 1) {
        attributes.number_format = reference;
    }
}

Object::Picture ReadPictureObject(VByteReader& entry) {
    constexpr double kFixedOne = 0x10000;
    Object::Picture picture{};
    entry.Skip(4);
    // The scale is a fixed-point number with 16 bits of fraction: 0x18000 gives 1.5.
    for (const Axis axis : kBothAxes) picture.scale[axis] = entry.U32() / kFixedOne;
    entry.Skip(2);
    // Only the longer entries of newer documents have bytes left here. For the others the source
    // stays 0 and 0, which stands for none.
    if (!entry.AtEnd()) picture.source = {entry.I16(), entry.I16()};
    return picture;
}

tsBorders ReadLineObject(VByteReader& entry, uint8_t kind, uint8_t direction) {
    constexpr uint8_t kSingleLine = 4;
    constexpr uint8_t kLastBox = 5;
    constexpr tsBorderSide kSidesByDirection[] = {kBorderTop, kBorderBottom, kBorderLeft, kBorderRight};

    const uint32_t color = entry.U32();
    PerAxis<tsBorderLine> running;
    for (const Axis axis : kBothAxes) {
        running[axis].style = std::min<uint16_t>(entry.U16(), kBorderThickest);
        SetBorderLineColor(running[axis], color);
    }
    tsBorders borders;
    for (uint8_t index = 0; const tsBorderSide side : kSidesByDirection) {
        // A single line takes the one side that its direction numbers: 2 is the left one, and 4 or
        // more gives none. Other kinds up to 5 have all four sides, and higher kinds have none.
        // Top and bottom use the horizontal line, left and right the vertical one.
        if (kind == kSingleLine ? index++ == direction : kind <= kLastBox)
            borders[side] =
                side == kBorderTop || side == kBorderBottom ? running.horizontal : running.vertical;
    }
    return borders;
}

// The bytes that are skipped mean nothing to a sheet of today.
Settings ReadSettings(VByteReader chunk) {
    constexpr uint8_t kCenteredAtBottom = 9;
    constexpr size_t kSizeWithPageBorder = 630;

    Settings settings;
    // Read first, because it decides how many bytes each set of text attributes takes further on.
    settings.version = chunk.U16();
    chunk.Skip(60);
    for (const Axis axis : kBothAxes) settings.header_sizes[axis] = chunk.U16();
    settings.header_style = ReadTextAttributes(chunk, settings.version);
    // No placement is read for headers, so they get a fixed one.
    settings.header_style.placement = kCenteredAtBottom;
    chunk.Skip(78);
    // Only the low byte counts: 0x0100 means hidden.
    settings.menu_bar_shown = static_cast<uint8_t>(chunk.U16()) != 0;
    chunk.Skip(60);
    settings.current_cell = ReadCell(chunk);
    chunk.Skip(76);
    settings.cell_style = ReadTextAttributes(chunk, settings.version);
    settings.cell_style.placement = chunk.U8();
    chunk.Skip(1);
    for (const Axis axis : kBothAxes) settings.line_points[axis] = chunk.U16();
    ReadPrintFlags(chunk, settings);
    chunk.Skip(7);
    for (uint32_t* color : {&settings.grid_color, &settings.minus_color, &settings.zero_color})
        *color = chunk.U32();
    chunk.Skip(104);
    settings.margins = ReadSides(chunk);
    chunk.Skip(24);
    settings.print_style = ReadTextAttributes(chunk, settings.version);
    // The print style has no placement of its own in what is read here and borrows that of the
    // cells.
    settings.print_style.placement = settings.cell_style.placement;
    // Only a chunk of exactly this size has the field. For any other the value stays unset, and
    // the sheet keeps its own.
    if (chunk.Size() == kSizeWithPageBorder && chunk.Skip(137)) settings.page_border = chunk.U8() != 0;
    // One check at the end covers all the reads and skips above.
    CheckData(chunk.Ok());
    return settings;
}

std::vector<Attributes> ReadAttributes(VByteReader chunk, VByteReader format_texts, uint16_t version) {
    const std::vector<std::string_view> texts = ReadFormatTexts(format_texts);
    std::vector<Attributes> table;
    // Entries keep their order and none is dropped, because `AttributeUse` refers to them by
    // number. Of the 16 or 20 bytes, 14 or 18 are read.
    ForEachEntry(chunk, version >= kFirstVersionWithBackColors ? 20 : 16, [&](VByteReader& entry) {
        Attributes& attributes = table.emplace_back();
        attributes.style = ReadTextAttributes(entry, version);
        attributes.style.placement = entry.U8();
        ConvertLegacyFormatRef(entry.I8(), texts, attributes);
        attributes.style.flags = entry.U16();
    });
    return table;
}

std::vector<Content> ReadContents(VByteReader chunk, VByteReader pool, uint16_t version) {
    constexpr size_t kEntrySize = 18;
    constexpr uint32_t kNoContent = 0xFFFFFFFF;
    constexpr uint32_t kFormulaBit = 0x80000000;
    constexpr uint32_t kOffsetBits = 0x00FFFFFF;

    std::vector<Content> contents;
    if (chunk.AtEnd() || pool.AtEnd()) return contents;
    // The count may take 32 bits, which `ForEachEntry` does not handle, hence the loop of its own.
    uint32_t left = version >= kFirstVersionWithManyCells ? chunk.U32() : chunk.U16();
    CheckData(chunk.Skip(2) && chunk.Require(left, kEntrySize));
    for (; left > 0; --left) {
        VByteReader entry = chunk.Section(kEntrySize);
        const tsCellPosition cell = ReadCell(entry);
        entry.Skip(2);
        const uint32_t reference = entry.U32();
        // The value for no content has all bits set and would otherwise pass for a formula at
        // offset 0xFFFFFF. A reference of 0x80000010 is a formula at offset 16 of the pool, and
        // 0x10 is a constant there.
        if (reference != kNoContent && kGrid.Contains(cell))
            contents.push_back(
                {cell, (reference & kFormulaBit) != 0, CountedAt(pool, reference & kOffsetBits)});
    }
    return contents;
}

std::vector<Object> ReadObjects(VByteReader chunk, uint16_t version) {
    constexpr uint8_t kPictureKind = 7;
    std::vector<Object> objects;
    ForEachEntry(chunk, version >= kFirstVersionWithPictureSources ? 28 : 24, [&](VByteReader& entry) {
        Object& object = objects.emplace_back();
        // Kept from before the rectangle is read, so that a picture can go back to its corner.
        VByteReader corner = entry;
        object.range = ReadRectangle(entry);
        const uint8_t direction = entry.U8();
        if (const uint8_t kind = entry.U8(); kind != kPictureKind) {
            object.borders = ReadLineObject(entry, kind, direction);
            return;
        }
        // The clipped range may be empty, but a picture needs a cell, so its corner is moved into
        // the grid: row 9001 becomes 8190. The picture must not be dropped, as `ReadDrawings`
        // takes one chunk of bytes for each.
        const auto [column, row] = ReadCell(corner);
        object.range =
            tsRange::OfCell({std::clamp(column, 1, kGridEnd.column), std::clamp(row, 1, kGridEnd.row)});
        object.picture = ReadPictureObject(entry);
    });
    return objects;
}

std::vector<uint8_t> ReadPicture(VByteReader chunk) {
    // A picture begins with its size and its frame.
    constexpr size_t kHeadSize = 10;
    const std::span<const uint8_t> stored = chunk.Rest();
    std::vector<uint8_t> bytes(stored.begin(), stored.end());
    if (chunk.Order() != ByteOrder::kNative && bytes.size() > kHeadSize) {
        // Only these five 16-bit words are swapped to this machine's order; the rest of the
        // picture stays as stored. Data of 10 bytes or fewer is left alone.
        for (size_t word = 0; word < kHeadSize; word += 2) std::swap(bytes[word], bytes[word + 1]);
    }
    return bytes;
}

std::optional<PageSetup> ReadPageSetup(VByteReader chunk) {
    constexpr uint16_t kLandscape = 2;
    chunk.Skip(8);
    const tsPrintMargins page = ReadSides(chunk);
    const tsPrintMargins paper = ReadSides(chunk);
    if (!chunk.Ok()) return std::nullopt;

    // The paper's sides are measured from the page's top left corner, so its left and top are
    // negated. A paper from -18 to 594 around a page that ends at 576 leaves 18 on either side.
    PageSetup setup{.unprintable = {.left = static_cast<int16_t>(-paper.left),
                                    .top = static_cast<int16_t>(-paper.top),
                                    .right = static_cast<int16_t>(paper.right - page.right),
                                    .bottom = static_cast<int16_t>(paper.bottom - page.bottom)}};
    chunk.Skip(74);
    setup.landscape = chunk.U16() == kLandscape;
    chunk.Skip(14);
    setup.scale_percent = chunk.U16();
    return setup;
}

class Reader {
public:
    explicit Reader(std::span<const uint8_t> bytes) : chunks_(bytes) {}

    // The calls to `Take` follow the order of the chunks in the document, so moving one makes the
    // next tag fail to match. To be called once, since it moves the document out.
    Document Read() {
        document_.order = chunks_.Order();
        document_.settings = ReadSettings(Take("REC "));
        const uint16_t version = document_.settings.version;
        for (const Axis axis : kBothAxes) ReadLineSizes(axis, Take(axis == Axis::kColumns ? "MIDC" : "MIDL"));
        document_.selection = ReadRectangles(Take("SEL "));
        document_.print_area = ReadRectangles(Take("PARA"));
        // Only whether this chunk has a body matters; its contents are not read.
        document_.joins_cells = !Take("OARA").AtEnd();

        const VByteReader texts = Take("STR#");
        document_.contents = ReadContents(Take("DATA"), texts, version);
        // Held until the format texts, which come two chunks later, can be read along with it.
        const VByteReader attributes = Take("FMT ");
        ReadAttributeUses(Take("FMTR"));
        document_.attributes = ReadAttributes(attributes, Take("FMT#"), version);
        ReadNames();
        ReadDrawings(version);

        for (VText& text : document_.page_texts) {
            VByteReader chunk = Take("HDR ");
            // The whole chunk is the text, without a length byte.
            text = MacText(chunk.Chars(chunk.Size()));
        }
        if (version >= kFirstVersionWithExportRanges) document_.export_ranges = ReadRectangles(Take("OUTP"));
        if (const std::optional<VByteReader> chunk = chunks_.TakeOptional(FourCC("PREF")))
            document_.page_setup = ReadPageSetup(*chunk);
        return std::move(document_);
    }

private:
    VByteReader Take(const char (&tag)[5]) { return chunks_.Take(FourCC(tag)); }

    void ReadLineSizes(Axis axis, VByteReader chunk) {
        ForEachEntry(chunk, 2 * sizeof(uint16_t), [&](VByteReader& entry) {
            const int32_t line = entry.U16() + 1;
            // A line past the grid leaves its size unread, which does no harm, as the entry is a
            // section of its own.
            if (line <= kGridEnd[axis]) document_.line_sizes[axis].push_back({line, entry.U16()});
        });
    }

    void ReadAttributeUses(VByteReader chunk) {
        ForEachEntry(chunk, kRectangleSize + sizeof(uint16_t), [&](VByteReader& entry) {
            const tsRange range = ReadRectangle(entry);
            document_.attribute_uses.push_back({range, entry.U16()});
        });
    }

    void ReadNames() {
        const VByteReader pool = Take("NAM#");
        const auto for_each_name = [&](VByteReader chunk, auto keep) {
            // Without a pool there are no names to look up, but the caller has already taken the
            // chunk, so the order holds.
            if (pool.AtEnd()) return;
            ForEachEntry(chunk, 3 * sizeof(uint16_t), [&](VByteReader& entry) {
                // The name's offset precedes the cell, so it is read in a statement of its own
                // before `ReadCell` goes on.
                const VText name = MacText(CountedAt(pool, entry.U16()));
                keep(ReadCell(entry), name);
            });
        };
        for_each_name(Take("NAME"), [&](tsCellPosition cell, const VText& name) {
            if (kGrid.Contains(cell)) document_.names.push_back({cell, name});
        });
        // Not used, but it has to be taken to reach the titles behind it.
        std::ignore = Take("LINK");
        // A title has 0 for its other line.
        for_each_name(Take("CRNM"), [&](tsCellPosition place, const VText& title) {
            for (const Axis axis : kBothAxes) {
                // The title of column 5 is stored with row -1 and column 4, which `ReadCell` turns
                // into 0 and 5.
                if (place[Across(axis)] == 0 && place[axis] >= 1 && place[axis] <= kGridEnd[axis])
                    document_.titles.push_back({axis, place[axis], title});
            }
        });
    }

    /// The pictures' bytes follow in chunks of their own.
    void ReadDrawings(uint16_t version) {
        document_.objects = ReadObjects(Take("OBJS"), version);
        for (Object& object : document_.objects) {
            if (object.picture) object.picture->bytes = ReadPicture(Take("PICT"));
        }
    }

    Chunks chunks_;
    Document document_;
};

}  // namespace

Document ReadRecords(std::span<const uint8_t> bytes) {
    return Reader(bytes).Read();
}

VText MacText(std::string_view bytes) {
    VText text;
    text.FromBytes(bytes, CharSet::kMac);
    return text;
}

}  // namespace legacy
