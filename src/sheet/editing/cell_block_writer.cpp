/*
 * Writes the copied cells of a sheet to a stream as one block: a header with the ranges, fonts and
 * custom formats, then range styles, cells and borders. WriteCellBlock opens the stream, has the
 * formulas computed and lets one Writer do the rest. Positions go out relative to the block's
 * origin, so that it can land elsewhere. The style sheets come last, because writing the styles is
 * what gathers the list of those in use; a placeholder near the start is filled with their
 * position.
 */
#include <algorithm>

#include "core/may_run_host.h"
#include "model/cells/cell_value.h"
#include "model/formula/calc_request.h"
#include "model/stored_data.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/editing/cell_block.h"
#include "sheet/editing/cell_block_format.h"
#include "sheet/editing/copied_cells.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace cell_block {
namespace {

class Writer {
public:
    Writer(tsTessera& sheet, VStream& stream, VCellRangeList ranges)
        : sheet_(sheet), stream_(stream), ranges_(std::move(ranges)), origin_(OriginOf(ranges_)) {}

    MAY_RUN_HOST void Write() {
        stream_.PutLong(kMagic);
        stream_.PutLong(kVersion);
        stream_.PutLong(static_cast<int32_t>(ranges_.size()));
        for (const tsRange& range : ranges_) WriteRelative(range);
        sheet_.Styles().fonts.Write(stream_);
        sheet_.Styles().custom_formats.Write(stream_);

        stream_.PutLong(kStyleSheetPositionTag);
        const tsStreamPlaceholder style_sheet_position(stream_);
        WritePart(kRangeStylesTag, [&] { WriteRangeStyles(); });
        WritePart(kCellsTag, [&]() MAY_RUN_HOST { WriteCells(); });
        for (const Axis between : {Axis::kRows, Axis::kColumns})
            WritePart(kEdgesTag[between], [&] { WriteEdges(between); });
        stream_.PutLong(kStyleSheetsTag);
        style_sheet_position.Fill(stream_.GetPosition());
        WriteStyleSheets();
    }

private:
    /// `write_entries` counts them in `entry_count_`.
    template <typename Function>
    MAY_RUN_HOST void WritePart(OSType tag, Function write_entries) {
        // The number of entries is known only once they are written, so a placeholder holds its
        // place. The parts share one counter, hence a part must not be written inside another.
        stream_.PutLong(tag);
        const tsStreamPlaceholder count(stream_);
        entry_count_ = 0;
        write_entries();
        count.Fill(entry_count_);
    }

    void WriteRelative(tsRange range) {
        // With the origin at column 3, row 5, a range that starts at column 4, row 7 is written as
        // starting at 1, 2.
        range.Offset(-origin_.column, -origin_.row);
        WriteRange(range, stream_);
    }

    /// Writes a style, which names a style sheet by its place in the block.
    void WriteStyle(tsCellStyle style, tsStyleForm form) {
        // Places count from 1 in order of first use: styles with the ids 7, 4, 7 are written with
        // 1, 2, 1. An id that finds no style sheet is written as not set.
        if (sheet_.Styles().style_sheets.FindById(style.style_sheet)) {
            auto used = std::find(style_sheets_.begin(), style_sheets_.end(), style.style_sheet);
            if (used == style_sheets_.end()) used = style_sheets_.insert(used, style.style_sheet);
            style.style_sheet = static_cast<uint16_t>(used - style_sheets_.begin() + 1);
        } else {
            style.style_sheet = kIdNotSet;
        }
        WriteCellStyle(style, stream_, form);
    }

    /// Writes the part of each entry in each of `ranges`, by entries and then by ranges.
    template <typename Entry, typename Function>
    void WriteParts(const tsRangeIndex<Entry>& entries, const VCellRangeList& ranges,
                    Function write_details) {
        std::vector<std::pair<typename tsRangeIndex<Entry>::Id, size_t>> meetings;
        for (size_t index = 0; index < ranges.size(); ++index) {
            for (const auto id : entries.FindIntersecting(ranges[index])) meetings.emplace_back(id, index);
        }
        // Sorting goes by entry id first: the pairs (5,0), (2,1), (5,1) become (2,1), (5,0),
        // (5,1). An entry that meets two ranges is written twice, once for its part in each.
        std::ranges::sort(meetings);
        for (const auto& [id, index] : meetings) {
            const Entry& entry = *entries.Find(id);
            const tsRange part = entry.range.Intersection(ranges[index]);
            if (part.IsEmpty()) continue;
            WriteRelative(part);
            write_details(entry);
            ++entry_count_;
        }
    }

    void WriteRangeStyles() {
        WriteParts(sheet_.Styles().range_styles.GetEntries(), ranges_,
                   [&](const tsRangeStyle& entry) { WriteStyle(entry.style, tsStyleForm::kBare); });
    }

    void WriteEdges(Axis between) {
        VCellRangeList with_last_edges = ranges_;
        // Rows 2 to 4 have the edges 2 to 5, so the range grows by one to take in the border
        // behind its last line.
        for (tsRange& range : with_last_edges) range.Last(between) = MovedBound(range.Last(between), 1);
        WriteParts(sheet_.Edges().GetEdges(between), with_last_edges,
                   [&](const tsRangeEdge& edge) { WriteBorderLine(edge.line, stream_); });
    }

    MAY_RUN_HOST void WriteCells() {
        for (const tsRange& range : ranges_) {
            const StPrefetchedRows rows(sheet_, range);
            for (const auto [column, stored] :
                 sheet_.Columns().GetStoredLines().Between(range.left, range.right)) {
                WriteColumn(range.WithSpan(Axis::kColumns, column, column));
            }
        }
    }

    MAY_RUN_HOST void WriteColumn(const tsRange& column) {
        for (const auto [position, cell] : sheet_.CellsIn(column)) {
            if (!IsCellCopied(sheet_, position)) continue;
            // A formula is stored with its result, which may be all that is pasted.
            if (cell->IsFormula()) std::ignore = cell->GetValueKind(sheet_, position);
            if (const tsCellData* data = sheet_.GetCellData(position)) WriteCell(position, *data);
        }
        const tsRange linked = sheet_.GetLinkedExtent().Intersection(column);
        // Linked cells go out as plain values, without their tie to the host. The first row that
        // is not linked ends the loop.
        for (tsCellPosition cell = linked.TopLeft(); cell.row <= linked.bottom && sheet_.IsLinkedCell(cell);
             ++cell.row) {
            if (IsCellCopied(sheet_, cell)) WriteCell(cell, tsCellValue(GetPlainValue(sheet_, cell)));
        }
    }

    void WriteCell(tsCellPosition position, const tsCellData& data) {
        stream_.PutLong(position.column - origin_.column);
        stream_.PutLong(position.row - origin_.row);
        data.WriteToStream(stream_);
        ++entry_count_;

        // The style comes from the stored cell and not from `data`, which for a linked cell is a
        // temporary value made without one.
        const tsCellData* stored = sheet_.GetCellData(position);
        const tsStyleObject* own = stored ? stored->GetStyleObject().Get() : nullptr;
        const StyleMarker marker = !own                             ? StyleMarker::kNone
                                   : own->GetStyle() == last_style_ ? StyleMarker::kAsBefore
                                                                    : StyleMarker::kFollows;
        stream_.PutByte(static_cast<uint8_t>(marker));
        // `last_style_` keeps the sheet's own style sheet id, as WriteStyle changes only its copy.
        // Cells without a style leave it alone, so in a run of A, none, A the last is marked as
        // before.
        if (marker == StyleMarker::kFollows)
            WriteStyle(last_style_.emplace(own->GetStyle()), tsStyleForm::kWithVersion);
    }

    void WriteStyleSheets() {
        const tsStreamPlaceholder end(stream_);
        stream_.PutLong(static_cast<int32_t>(style_sheets_.size()));
        // From the last place to the first: ids 7 and 4 at places 1 and 2 go out as 4, 7.
        for (auto id = style_sheets_.rbegin(); id != style_sheets_.rend(); ++id) {
            sheet_.Styles().style_sheets.WriteEntry(*id, stream_);
        }
        end.Fill(stream_.GetPosition());
    }

    tsTessera& sheet_;
    VStream& stream_;
    // Must stay declared before `origin_`, which is computed from it during construction.
    const VCellRangeList ranges_;
    const tsCellPosition origin_;
    std::vector<uint16_t> style_sheets_;
    std::optional<tsCellStyle> last_style_;
    uint32_t entry_count_ = 0;
};

}  // namespace
}  // namespace cell_block

// The ranges written are those that ComputeFormulas returns, not `ranges` itself.
VError WriteCellBlock(tsTessera& sheet, VStream& stream, const VCellRangeList& ranges) {
    if (const VError error = stream.OpenWriting()) return error;
    const StCalcRequest request;
    cell_block::Writer(sheet, stream, ComputeFormulas(sheet, ranges)).Write();
    return stream.CloseWriting();
}
