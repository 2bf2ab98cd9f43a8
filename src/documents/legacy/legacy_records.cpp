#include "documents/legacy/legacy_records.h"

#include <algorithm>

#include "model/language_error.h"

namespace legacy {
namespace {

constexpr uint16_t kFirstVersionWithPictureSources = 9;
constexpr uint16_t kFirstVersionWithManyCells = 10;
constexpr uint16_t kFirstVersionWithBackColors = 15;

tsLegacyStyle ReadTextAttributes(VByteReader& reader, uint16_t version) {
    constexpr uint32_t kWhite = 0x00FFFFFF;
    tsLegacyStyle style;
    style.font_number = reader.I16();
    style.font_size = reader.I16();
    style.face = reader.U8();
    reader.Skip(1);
    style.text_color = reader.U32();
    style.back_color = version >= kFirstVersionWithBackColors ? reader.U32() : kWhite;
    return style;
}

tsPrintMargins ReadSides(VByteReader& reader) {
    tsPrintMargins sides;
    for (int16_t* side : {&sides.top, &sides.left, &sides.bottom, &sides.right}) *side = reader.I16();
    return sides;
}

void ReadPrintFlags(VByteReader& reader, Settings& settings) {
    const uint8_t flags = reader.U8();
    int bit = 1;
    for (bool* flag :
         {&settings.page_breaks_shown, &settings.print_headers, &settings.centered, &settings.compact})
        *flag = (flags >> bit++ & 1) != 0;
}

/// No more than a reference can name.
std::vector<std::string_view> ReadFormatTexts(VByteReader chunk) {
    std::vector<std::string_view> texts;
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
    for (const Axis axis : kBothAxes) picture.scale[axis] = entry.U32() / kFixedOne;
    entry.Skip(2);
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
        if (kind == kSingleLine ? index++ == direction : kind <= kLastBox)
            borders[side] =
                side == kBorderTop || side == kBorderBottom ? running.horizontal : running.vertical;
    }
    return borders;
}

}  // namespace

Chunks::Chunks(std::span<const uint8_t> document) : reader_(document, ByteOrder::kNative) {
    const OSType magic = reader_.U32();
    if (magic != kMagic) reader_.SetOrder(ByteOrder::kBigEndian);
    const bool is_magic = magic == kMagic || magic == ByteSwapped(kMagic);
    RequireDirectly(is_magic && reader_.U32() == 0, kErrorBadLegacyHeader);
}

VByteReader Chunks::Take(OSType tag) {
    const std::optional<VByteReader> chunk = TakeOptional(tag);
    CheckData(chunk.has_value());
    return *chunk;
}

std::optional<VByteReader> Chunks::TakeOptional(OSType tag) {
    VByteReader rest = reader_;
    if (rest.U32() != tag) return std::nullopt;
    const VByteReader chunk = rest.Section(rest.U32());
    if (!chunk.Ok()) return std::nullopt;
    reader_ = rest;
    return chunk;
}

tsRange ReadRectangle(VByteReader& reader) {
    const tsCellPosition first = ReadCell(reader);
    const int16_t bottom = reader.I16();
    const int16_t right = reader.I16();
    return kGrid.Intersection({first.column, first.row, right, bottom});
}

std::vector<tsRange> ReadRectangles(VByteReader chunk) {
    std::vector<tsRange> ranges;
    ForEachEntry(chunk, kRectangleSize, [&](VByteReader& entry) {
        if (const tsRange range = ReadRectangle(entry); !range.IsEmpty()) ranges.push_back(range);
    });
    return ranges;
}

tsCellPosition ReadCell(VByteReader& reader) {
    const int32_t row = reader.I16() + 1;
    return {reader.I16() + 1, row};
}

std::string_view CountedAt(VByteReader pool, uint32_t offset) {
    pool.Seek(offset);
    const std::string_view bytes = pool.CountedString();
    CheckData(pool.Ok());
    return bytes;
}

VText MacText(std::string_view bytes) {
    VText text;
    text.FromBytes(bytes, CharSet::kMac);
    return text;
}

// The bytes that are skipped mean nothing to a sheet of today.
Settings ReadSettings(VByteReader chunk) {
    constexpr uint8_t kCenteredAtBottom = 9;
    constexpr size_t kSizeWithPageBorder = 630;

    Settings settings;
    settings.version = chunk.U16();
    chunk.Skip(60);
    for (const Axis axis : kBothAxes) settings.header_sizes[axis] = chunk.U16();
    settings.header_style = ReadTextAttributes(chunk, settings.version);
    settings.header_style.placement = kCenteredAtBottom;
    chunk.Skip(78);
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
    settings.print_style.placement = settings.cell_style.placement;
    if (chunk.Size() == kSizeWithPageBorder && chunk.Skip(137)) settings.page_border = chunk.U8() != 0;
    CheckData(chunk.Ok());
    return settings;
}

std::vector<Attributes> ReadAttributes(VByteReader chunk, VByteReader format_texts, uint16_t version) {
    const std::vector<std::string_view> texts = ReadFormatTexts(format_texts);
    std::vector<Attributes> table;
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
    uint32_t left = version >= kFirstVersionWithManyCells ? chunk.U32() : chunk.U16();
    CheckData(chunk.Skip(2) && chunk.Require(left, kEntrySize));
    for (; left > 0; --left) {
        VByteReader entry = chunk.Section(kEntrySize);
        const tsCellPosition cell = ReadCell(entry);
        entry.Skip(2);
        const uint32_t reference = entry.U32();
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
        VByteReader corner = entry;
        object.range = ReadRectangle(entry);
        const uint8_t direction = entry.U8();
        if (const uint8_t kind = entry.U8(); kind != kPictureKind) {
            object.borders = ReadLineObject(entry, kind, direction);
            return;
        }
        const auto [column, row] = ReadCell(corner);
        object.range =
            tsRange::OfCell({std::clamp(column, 1, kGridEnd.column), std::clamp(row, 1, kGridEnd.row)});
        object.picture = ReadPictureObject(entry);
    });
    return objects;
}

std::vector<uint8_t> ReadPicture(VByteReader chunk) {
    // Its size and its frame.
    constexpr size_t kHeadSize = 10;
    const std::span<const uint8_t> stored = chunk.Rest();
    std::vector<uint8_t> bytes(stored.begin(), stored.end());
    if (chunk.Order() != ByteOrder::kNative && bytes.size() > kHeadSize) {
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

}  // namespace legacy
