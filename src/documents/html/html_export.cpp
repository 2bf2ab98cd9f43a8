/*
 * Writes the chosen ranges as one page with a table for each. `WriteHtml` settles the ranges and
 * checks their empty positions before the first byte goes out, then a `TableWriter` goes through
 * each range row by row. For each cell it picks a `CellWriter` that fits the style, adds size and
 * borders, and appends the markup to the stream.
 */
#include "documents/html/html_export.h"

#include "documents/html/html_markup.h"
#include "model/borders/edge_list.h"
#include "model/formula/calc_request.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace {

class TableWriter {
public:
    TableWriter(tsTessera& sheet, const tsRange& range) : sheet_(sheet), range_(range) {}

    void Write(VStream& stream) {
        stream.PutCString(html::TableStart(range_.right - range_.left + 1));
        std::string markup;
        for (int32_t row = range_.top; row <= range_.bottom && stream.Ok(); ++row) {
            stream.PutCString(html::kRowStart);
            for (tsCellPosition cell{range_.left, row}; cell.column <= range_.right; ++cell.column) {
                const html::CellWriter& writer = WriterFor(cell);
                markup.clear();
                // A hidden cell still gets its place, colors and borders, but its text is left
                // out.
                const bool shows = writer.GetStyle().hidden != tsFlag::kOn;
                const VText text = shows ? sheet_.GetCellTextWithStyle(cell, writer.GetStyle()) : VText();
                writer.Append(markup, FrameOf(cell), text);
                stream.PutCString(markup);
            }
            stream.PutCString(html::kRowEnd);
        }
        stream.PutCString(html::kTableEnd);
    }

private:
    const html::CellWriter& WriterFor(tsCellPosition cell) {
        const tsCellStyle style = sheet_.GetCellStyle(cell);
        // One writer is kept for each row parity, since colors may differ between odd and even
        // rows. A sheet of a single style thus builds two writers in all, not one per row. The
        // returned reference holds until the next call for a row of the same parity.
        std::optional<html::CellWriter>& writer = last_writers_[IsEvenRow(cell.row)];
        if (!writer || writer->GetStyle() != style) {
            const VText* font_name = sheet_.Styles().fonts.FindById(style.font.id);
            writer.emplace(style, font_name ? font_name->View() : L"", IsEvenRow(cell.row));
        }
        return *writer;
    }

    [[nodiscard]] html::CellFrame FrameOf(tsCellPosition cell) const {
        const tsEdgeList& edges = sheet_.Edges();
        const auto [column, row] = cell;
        html::CellFrame frame{.width = sheet_.GetColumnWidth(column, Zoom::kUnzoomed),
                              .top = edges.GetLineAt(Axis::kRows, cell),
                              .left = edges.GetLineAt(Axis::kColumns, cell)};
        // The first cell sets the height for its whole row.
        if (column == range_.left) frame.height = sheet_.GetRowHeight(row, Zoom::kUnzoomed);
        // A line between two cells belongs to the one on its right or below. In columns 2 to 4,
        // the line between 2 and 3 is written as the left one of 3, and only column 4 also writes
        // a right one, found at column 5.
        if (column == range_.right) frame.right = edges.GetLineAt(Axis::kColumns, {column + 1, row});
        if (row == range_.bottom) frame.bottom = edges.GetLineAt(Axis::kRows, {column, row + 1});
        return frame;
    }

    tsTessera& sheet_;
    const tsRange range_;
    std::array<std::optional<html::CellWriter>, 2> last_writers_;  ///< Of the odd and of the even rows.
};

}  // namespace

void WriteHtml(tsTessera& sheet, VStream& stream, tsExportScope scope) {
    // Stays alive until the page is written, so it spans the computing of the formulas too.
    const StCalcRequest request;
    const std::vector<tsRange> ranges = GetExportedRanges(sheet, scope);
    RequireFewEmptyPositions(sheet, ranges);
    const VString* title = sheet.GetArea() ? sheet.GetArea()->GetTitle() : nullptr;
    stream.PutCString(html::PageStart(title ? title->ToWide() : std::wstring()));
    for (const tsRange& range : ranges) TableWriter(sheet, range).Write(stream);
    stream.PutCString(html::kPageEnd);
}
