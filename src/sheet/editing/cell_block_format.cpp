/*
 * Reads a cell block's content from a stream and refuses damaged data before the caller gets it.
 * `ReadContent` takes the ranges and the two lists in a fixed order, then tagged records in a
 * loop, whose readers fill the one `Content`. Ranges and positions are checked as they are read,
 * while overlap and containment wait until the whole block is in memory.
 */
#include "sheet/editing/cell_block_format.h"

#include <algorithm>

#include "model/cells/cell_move.h"
#include "model/stored_data.h"
#include "sheet/links/cell_stream.h"
#include "values/streams/stream.h"
#include "views/grid/range_joining.h"

namespace cell_block {
namespace {

/// A position, a kind, a version and a style marker.
constexpr int32_t kShortestStoredCell = 15;

tsRange Checked(const tsRange& range) {
    CheckData(range.left >= 0 && range.top >= 0 && range.right >= range.left && range.bottom >= range.top);
    return range;
}

/// Older blocks lack the lists of fonts and formats.
void ReadListIfPresent(tsTextList& list, VStream& stream) {
    // The next tag is read ahead and the position put back. In an older block both calls find the
    // same tag here, leave their list empty and leave the tag to the main loop.
    const OSType next = stream.GetUnsignedLong();
    CheckStream(stream);
    stream.MovePosition(-static_cast<int32_t>(sizeof next));
    if (next != kStyleSheetPositionTag) list.Read(stream);
}

void ReadRangeStyles(VStream& stream, std::vector<tsRangeStyle>& styles) {
    for (int32_t left = ReadCount(stream, kStoredRangeStyleSize); left > 0; --left) {
        styles.push_back({Checked(ReadRange(stream)), ReadCellStyle(stream, tsStyleForm::kBare)});
    }
}

void ReadCells(VStream& stream, tsCellPosition origin, std::vector<Cell>& cells) {
    // Cells can share one style object: after `kFollows`, `kAsBefore`, `kNone`, `kAsBefore`, the
    // first, second and fourth have the same one.
    tsStyleRef last_style;
    for (int32_t left = ReadCount(stream, kShortestStoredCell); left > 0; --left) {
        const tsCellPosition position{stream.GetLong(), stream.GetLong()};
        CheckData(position.column >= 0 && position.row >= 0);
        // The data is read for the cell's place at the destination, while the position stored with
        // it still counts from 0.
        std::unique_ptr<tsCellData> data =
            ReadCellOfKind(stream.GetUnsignedLong(), MovedCell(position, origin), stream);
        CheckData(data != nullptr);

        const StyleMarker marker{stream.GetByte()};
        CheckStream(stream);
        if (marker == StyleMarker::kFollows) {
            last_style = MakeRef<tsStyleObject>(ReadCellStyle(stream, tsStyleForm::kWithVersion));
        }
        if (marker != StyleMarker::kNone) data->SetStyleObject(last_style);
        cells.push_back({position, std::move(data)});
    }
}

void ReadEdges(VStream& stream, std::vector<tsRangeEdge>& edges) {
    for (int32_t left = ReadCount(stream, kStoredEdgeSize); left > 0; --left) {
        edges.push_back({.range = Checked(ReadRange(stream))});
        edges.back().line = ReadBorderLine(stream);
    }
}

void ReadStyleSheets(VStream& stream, std::vector<StyleSheet>& style_sheets) {
    const uint32_t end = stream.GetUnsignedLong();
    style_sheets.clear();
    for (int32_t left = ReadCount(stream, kStoredStyleSize); left > 0; --left) {
        tsStyleSheetList one;
        const uint16_t id = one.ReadEntry(stream);
        style_sheets.push_back({*one.FindById(id), *one.GetStyle(id)});
    }
    // Styles name a sheet by its place from 1, so C, B, A in the stream must become A, B, C for A
    // to be 1.
    std::reverse(style_sheets.begin(), style_sheets.end());
    // An end before the present position would send the main loop back over data already read. A
    // later one skips what lies between: 500 after reading to 480 skips 20 bytes.
    CheckData(end >= stream.GetPosition() && end <= stream.GetSize());
    stream.SetPosition(end);
}

/// What was copied from a sheet does not overlap. Other ranges could cut each other into millions.
template <typename Records>
void CheckDisjoint(const Records& records, tsRange (*range_of)(const typename Records::value_type&)) {
    constexpr size_t kFew = 100;
    if (records.size() <= kFew) return;
    VCellRangeList ranges;
    std::ranges::transform(records, std::back_inserter(ranges), range_of);
    for (tsRange& range : ranges) range.Offset(1, 1);  // They count from 0.
    CheckData(AreDisjoint(std::move(ranges)));
}

// The lists are tested one by one, since a styled range must lie within one of the content's
// ranges and so overlaps it.
void CheckDisjoint(const Content& content) {
    CheckDisjoint(content.ranges, [](const tsRange& range) { return range; });
    CheckDisjoint(content.range_styles, [](const tsRangeStyle& entry) { return entry.range; });
    for (const Axis between : kBothAxes)
        CheckDisjoint(content.edges[between], [](const tsRangeEdge& edge) { return edge.range; });
}

/// Whoever pastes is asked about the ranges alone, so nothing may change cells beside them.
void CheckWithinRanges(const Content& content) {
    auto around = content.ranges.begin();  // The parts come range by range.
    const auto check = [&](const tsRange& part) {
        const auto contains = [&](const tsRange& range) { return range.ContainsRange(part); };
        // The range found last is tried first, which spares a search while the parts stay in it.
        // The end is ruled out before the iterator is read, as there may be no ranges.
        if (around == content.ranges.end() || !contains(*around))
            around = std::ranges::find_if(content.ranges, contains);
        // One range must hold the whole part: a style over columns 1 to 2 is refused if the ranges
        // are columns 0 to 1 and 2 to 3.
        CheckData(around != content.ranges.end());
    };
    for (const tsRangeStyle& entry : content.range_styles) check(entry.range);
    for (const Cell& cell : content.cells) check(tsRange::OfCell(cell.position));
}

}  // namespace

Content ReadContent(VStream& stream, tsCellPosition origin) {
    Content content;
    for (int32_t left = ReadCount(stream, kStoredRangeSize); left > 0; --left) {
        content.ranges.push_back(Checked(ReadRange(stream)));
    }
    ReadListIfPresent(content.fonts, stream);
    ReadListIfPresent(content.formats, stream);

    // The style sheets come last: a block without them has been cut short.
    bool style_sheets_due = true;
    while (stream.GetRemaining() >= sizeof(OSType)) {
        const OSType tag = stream.GetUnsignedLong();
        if (tag == 0) break;
        // The position is read just to pass over it, as the records are taken in sequence.
        if (tag == kStyleSheetPositionTag) stream.GetLong();
        if (tag == kRangeStylesTag) ReadRangeStyles(stream, content.range_styles);
        if (tag == kCellsTag) ReadCells(stream, origin, content.cells);
        for (const Axis between : kBothAxes) {
            if (tag == kEdgesTag[between]) ReadEdges(stream, content.edges[between]);
        }
        if (tag == kStyleSheetsTag) {
            ReadStyleSheets(stream, content.style_sheets);
            style_sheets_due = false;
        }
    }
    CheckStream(stream);
    CheckData(!style_sheets_due);
    CheckDisjoint(content);
    CheckWithinRanges(content);
    return content;
}

tsCellPosition OriginOf(const VCellRangeList& ranges) {
    if (ranges.empty()) return {1, 1};
    tsRange all = ranges.front();
    // Ranges that start at column 5, row 2 and at column 3, row 7 give column 3, row 2, which may
    // lie in neither.
    for (const tsRange& range : ranges) all = all.Union(range);
    return all.TopLeft();
}

}  // namespace cell_block
