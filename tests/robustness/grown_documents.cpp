/*
 * Builds documents that are well-formed in outline but far longer than usual, in the native,
 * legacy, SYLK, plain text and cell block formats. The binary ones grow a chosen list or chunk to
 * roughly `kSize` bytes, while the SYLK and text ones repeat two chosen patterns up to that size.
 * Positions, colours and choices are drawn from the `Case`, so the order of the draws is part of
 * what a case produces. What was chosen is noted there too, before the content is made.
 */
#include "robustness/grown_documents.h"

#include <algorithm>

#include "documents/native/native_format.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_data.h"
#include "model/cells/cell_names.h"
#include "model/cells/range_list.h"
#include "model/styles/document_styles.h"
#include "model/styles/range_style_list.h"
#include "sheet/content/doc_info.h"
#include "sheet/editing/cell_block_format.h"
#include "sheet/printing/print_settings.h"
#include "support/legacy_sample.h"
#include "values/streams/stream.h"

namespace {

// A budget in bytes, not a number of entries: a list with 9-byte entries gets 100,000 / 9 = 11,111
// of them.
constexpr int32_t kSize = 100'000;
constexpr int32_t kLines = 16'000;

// Lines count from 1, so the result runs from 1 to `lines`.
int32_t AnyLine(Case& current, int32_t lines = kLines) {
    return 1 + static_cast<int32_t>(current.Below(lines));
}

/// Whole lines cross each other, which cuts them into the most pieces.
tsRange AnyRange(Case& current) {
    // Both are drawn even where a case below uses only one, so each kind of range starts from the
    // same two draws.
    const int32_t column = AnyLine(current), row = AnyLine(current);
    switch (current.Below(4)) {
        case 0: return tsRange::Between({column, row}, {AnyLine(current), AnyLine(current)});
        case 1: return tsRange::OfLines(Axis::kColumns, column, column);
        case 2: return tsRange::OfLines(Axis::kRows, row, row);
        default: return {column, 1, column, kLines};
    }
}

// With 2^24 colours to draw from, two ranges seldom share a style.
tsCellStyle AnyStyle(Case& current) {
    return {.back_color = tsColorPair::Both(static_cast<uint32_t>(current.Below(1 << 24)))};
}

/// A document whose lists are empty, but for one.
class NativeWriter {
public:
    NativeWriter(VStream& stream, Case& current)
        : stream_(stream), current_(current), grown_(static_cast<int>(current.Below(kLists))) {
        current.Note("list " + std::to_string(grown_));
    }

    // The order of the calls is the file format, and it also numbers the lists for `IsNext`. A
    // list added or moved here changes which one a given number grows.
    void Write() {
        Longs({static_cast<int32_t>(native_format::kMagic), 9});
        tsDocInfo().WriteToStream(stream_);
        // The third number packs two 16-bit halves, both 300.
        Longs({kLines, kLines, 300 << 16 | 300, 1000, 300, 0});
        for (int axis = 0; axis < 2; ++axis) {
            List(9, [&] {
                // Two longs and a byte make up the 9 bytes given as the entry size.
                Longs({AnyLine(current_), AnyLine(current_)}), stream_.PutByte(current_.OneIn(2));
            });
            Longs({0});
        }
        Longs({0});
        List(20, [&] {
            const int32_t column = AnyLine(current_), row = AnyLine(current_);
            Longs({18, column, row, static_cast<int32_t>(kEmptyCellCode)});
            stream_.PutWord(1);
            stream_.PutByte(0);
        });
        // If this list is grown, 3,333 names are drawn from just 100, "n0" to "n99", so the same
        // name comes up again and again for different cells. An ungrown list is still written,
        // empty.
        tsCellNameList names;
        if (IsNext()) {
            for (int32_t left = kSize / 30; left > 0; --left) {
                const VText name(L"n" + std::to_wstring(current_.Below(100)));
                names.Add({{AnyLine(current_), AnyLine(current_)}, name});
            }
        }
        names.Write(stream_);
        WriteStyles();
        WriteView();
    }

private:
    static constexpr int kLists = 11;

    void Longs(std::initializer_list<int32_t> numbers) { stream_.PutLongs(numbers.begin(), numbers.size()); }
    // Counts a list on each call, so it must be called exactly once per list, grown or not. With
    // `grown_` at 2, the calls answer false, false, true, and false from then on.
    bool IsNext() { return grown_ == next_++; }

    // The count goes ahead of the entries, and a 0 is written for a list that isn't grown.
    // `entry_size` only sets the count; nothing checks it against what `write_entry` puts.
    template <typename Function>
    void List(int32_t entry_size, Function write_entry) {
        const int32_t count = IsNext() ? kSize / entry_size : 0;
        Longs({count});
        for (int32_t left = count; left > 0; --left) write_entry();
    }

    // The default styles supply the parts that are never grown, so that the reader finds them in
    // their places.
    void WriteStyles() {
        const tsDocumentStyles styles;
        styles.custom_formats.Write(stream_);
        stream_.PutWord(1);
        for (int axis = 0; axis < 2; ++axis) {
            List(kStoredEdgeSize, [&] {
                const tsBorderLine line{.style = static_cast<uint8_t>(1 + current_.Below(5))};
                WriteRangeEdge({line, AnyRange(current_)}, stream_);
            });
        }
        WriteCellStyle({}, stream_, tsStyleForm::kWithVersion);
        stream_.PutWord(1);
        List(kStoredRangeSize, [&] { WriteRange(AnyRange(current_), stream_); });
        styles.fonts.Write(stream_);
        styles.input_filters.Write(stream_);
        stream_.PutWord(1);
        Longs({0, 0});  // Neither pictures nor a print session.
        tsPrintSettings settings;
        // The settings write their own list, so this one is filled through `Add` rather than
        // `List`. It still has to ask `IsNext` to keep the numbering.
        if (IsNext()) {
            for (int32_t left = kSize / kStoredRangeSize; left > 0; --left)
                settings.print_area.Add(AnyRange(current_));
        }
        settings.WriteToStream(stream_);
        tsRangeStyleList range_styles;
        if (IsNext()) {
            for (int32_t left = kSize / kStoredRangeStyleSize; left > 0; --left)
                range_styles.Add({AnyRange(current_), AnyStyle(current_)});
        }
        range_styles.Write(stream_);
        styles.style_sheets.Write(stream_);
    }

    void WriteView() {
        // Twenty bytes of value 1; with braces it would be two bytes, 20 and 1.
        stream_.PutBlock(Bytes(20, 1));
        WriteCellStyle({}, stream_, tsStyleForm::kWithVersion);
        List(kStoredRangeSize, [&] { WriteRange(AnyRange(current_), stream_); });
        Longs({1, 1, 0});
    }

    VStream& stream_;
    Case& current_;
    const int grown_;
    int next_ = 0;
};

}  // namespace

Bytes GrownNativeDocument(Case& current) {
    return Written([&](VStream& stream) { NativeWriter(stream, current).Write(); });
}

Bytes GrownLegacyDocument(Case& current) {
    // Chunks whose entries hold nothing but positions and small numbers.
    constexpr std::pair<std::string_view, size_t> kChunks[] = {
        {"MIDC", 4}, {"MIDL", 4}, {"SEL ", 8}, {"PARA", 8}, {"FMTR", 10}, {"OUTP", 8}, {"OBJS", 28}};
    const auto& [tag, entry_size] = current.OneOf(kChunks);
    current.Note(std::string(tag));
    // The count is stored in 16 bits, hence the limit. The smallest entry, 4 bytes, gives 25,000,
    // which still fits.
    const size_t count = std::min<size_t>(kSize / entry_size, UINT16_MAX);

    Bytes body{static_cast<uint8_t>(count >> 8), static_cast<uint8_t>(count), 0, 0};
    // Appends the low 16 bits, high byte first, as the rest of the legacy document has them.
    const auto put = [&](size_t number) {
        body.push_back(number >> 8 & 0xFF), body.push_back(number & 0xFF);
    };
    for (size_t left = count; left > 0; --left) {
        const size_t end = body.size() + entry_size;
        if (entry_size >= 8) {
            // Ranges are stored as top, left, bottom, right, with the last two exclusive. Row 5
            // becomes 5, 0, 6, 256 and column 5 becomes 0, 5, 8190, 6, so rows and columns cross.
            const bool whole_column = current.OneIn(2);
            const size_t row = current.Below(8190), column = current.Below(256);
            put(whole_column ? 0 : row), put(whole_column ? column : 0);
            put(whole_column ? 8190 : row + 1), put(whole_column ? column + 1 : 256);
        } else {
            put(current.Below(8190));
        }
        // A small number follows if there is room, and zeros fill the rest. An 8-byte entry is
        // already full, a 10-byte one gets just the number, and a 28-byte one also gets 18 zeros.
        if (body.size() < end) put(1 + current.Below(2));
        body.resize(end);
    }

    Bytes document = LegacySample(15, ByteOrder::kBigEndian);
    // The tag must occur in the sample, since the search result is used unchecked. `head` is how
    // much of the 8-byte chunk header to keep: 8 keeps tag and size, 0 drops the chunk entirely.
    const auto replace_chunk = [&](std::string_view replaced, size_t head, const Bytes& with) {
        const auto chunk = std::ranges::search(document, replaced).begin();
        const size_t old_size = size_t{chunk[6]} << 8 | chunk[7];
        // The new size fills four bytes, high byte first: 100,004 becomes 00 01 86 A4. It has to
        // be stored before the erase, which invalidates `chunk`.
        for (int place = 0; place < 4; ++place)
            chunk[4 + place] = static_cast<uint8_t>(with.size() >> 8 * (3 - place));
        const auto after = document.erase(chunk + head, chunk + 8 + old_size);
        document.insert(after, with.begin(), with.end());
    };
    replace_chunk(tag, 8, body);
    if (tag == "OBJS") replace_chunk("PICT", 0, {});  // The sample's picture has gone.
    return document;
}

Bytes GrownSylk(Case& current) {
    // A "#" becomes any number.
    constexpr std::string_view kRecords[] = {"F;W# # #",
                                             "F;W1 16384 #",
                                             "F;SDI;C#",
                                             "F;SDM#;R#",
                                             "F;SLTRB;C#",
                                             "F;SLTRB;R#",
                                             "F;P#;X#;Y#",
                                             "F;DG0C#",
                                             "F;N# #",
                                             "F;M#;R#",
                                             "P;Ff#;M#;SB",
                                             "NN;Nn#;ER#C#",
                                             "C;X#;Y#;K#",
                                             "C;X#;Y#;K\"t#\"",
                                             "C;X#;Y#;K0;ESUM(R1C1:R#C#)",
                                             "C;Y#;X#;K0;ER[-1]C+R#C#"};
    std::string text = "ID;PTESSERA\r";
    const std::string_view chosen[] = {current.OneOf(kRecords), current.OneOf(kRecords)};
    current.Note(std::string(chosen[0]) + " and " + std::string(chosen[1]));
    // The low limit makes records hit the same cells, rows and columns many times over; the high
    // one spreads them out.
    const size_t highest = current.OneIn(2) ? kLines : 200;
    while (text.size() < kSize) {
        // The pattern is picked once per record, but each "#" in it draws its own number:
        // "F;P#;X#;Y#" may become "F;P7;X12;Y3". The size is checked between records, so none is
        // cut short.
        for (const char letter : current.OneOf(chosen)) {
            if (letter == '#') {
                text += std::to_string(1 + current.Below(highest));
            } else {
                text += letter;
            }
        }
        text += '\r';
    }
    text += "E\r";
    return {text.begin(), text.end()};
}

// The pieces are joined with nothing between them. Two picks of "x" make a single word of 100,000
// letters, two of a tab make one line of empty fields, and "x" before "=A1" stops that from
// starting a field.
Bytes GrownText(Case& current) {
    constexpr std::string_view kPieces[] = {"\t", "\r",     "\t\t\t\t\t\t\t\t7", "=A1\t", "3/5/2024\t",
                                            "x",  "1e9\r\n"};
    const std::string_view chosen[] = {current.OneOf(kPieces), current.OneOf(kPieces)};
    current.Note(std::string(chosen[0]) + std::string(chosen[1]));
    std::string text;
    while (text.size() < kSize) text += current.OneOf(chosen);
    return {text.begin(), text.end()};
}

Bytes GrownCellBlock(Case& current) {
    using namespace cell_block;
    const size_t grown = current.Below(4);
    current.Note("list " + std::to_string(grown));
    return Written([&](VStream& stream) {
        const auto range = [&] {
            tsRange any = AnyRange(current);
            // Ranges over whole lines may reach past the last line used here, so their ends are
            // cut back. Their starts are at most `kLines`, so no range is turned around.
            for (const Axis axis : kBothAxes) any.Last(axis) = std::min(any.Last(axis), kLines);
            return any;
        };
        // Lists are numbered by hand here, 0 to 3, and the one that matches `grown` gets entries.
        // The others are written as a count of 0.
        const auto put_list = [&](size_t number, int32_t entry_size, const auto& put_entry) {
            const int32_t count = number == grown ? kSize / entry_size : 0;
            stream.PutLong(count);
            for (int32_t left = count; left > 0; --left) put_entry();
        };
        stream.PutLong(kMagic);
        stream.PutLong(kVersion);
        put_list(0, kStoredRangeSize, [&] { WriteRange(range(), stream); });
        stream.PutLong(kStyleSheetPositionTag);
        stream.PutLong(0);
        stream.PutLong(kRangeStylesTag);
        put_list(1, kStoredRangeStyleSize, [&] { WriteRangeStyle({range(), AnyStyle(current)}, stream); });
        for (const Axis between : kBothAxes) {
            stream.PutLong(kEdgesTag[between]);
            put_list(between == Axis::kColumns ? 2 : 3, kStoredEdgeSize, [&] {
                WriteRange(range(), stream);
                WriteBorderLine({.style = 2}, stream);
            });
        }
        stream.PutLong(kStyleSheetsTag);
        // The position is read before this long is written, so adding 8 skips this long and the
        // one after it. At position 100 it stores 108, the end of the block.
        stream.PutLong(stream.GetPosition() + 2 * sizeof(int32_t));
        stream.PutLong(0);
    });
}
