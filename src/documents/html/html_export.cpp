#include "documents/html/html_export.h"

#include "documents/html/html_markup.h"
#include "model/borders/edge_list.h"
#include "model/formula/calc_request.h"
#include "sheet/printing/pagination.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace {

/// Browsers show whatever a column or a row without size holds, so hidden ones are left out.
std::vector<int32_t> ShownLines(const VGridLines& lines, int32_t first, int32_t last) {
    std::vector<int32_t> shown;
    for (int32_t line = NextLineWithSize(lines, first); line != 0 && line <= last;
         line = NextLineWithSize(lines, line + 1))
        shown.push_back(line);
    return shown;
}

class TableWriter {
public:
    TableWriter(tsTessera& sheet, const tsRange& range)
        : sheet_(sheet),
          columns_(ShownLines(sheet.Columns(), range.left, range.right)),
          rows_(ShownLines(sheet.Rows(), range.top, range.bottom)) {}

    void Write(VStream& stream) {
        if (columns_.empty() || rows_.empty()) return;
        stream.PutCString(html::TableStart(static_cast<int32_t>(columns_.size())));
        std::string markup;
        for (const int32_t row : rows_) {
            if (!stream.Ok()) return;
            stream.PutCString(html::kRowStart);
            for (const int32_t column : columns_) {
                const tsCellPosition cell{column, row};
                const html::CellWriter& writer = WriterFor(cell);
                markup.clear();
                const VText text = sheet_.GetCellTextWithStyle(cell, writer.GetStyle());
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
        if (column == columns_.front()) frame.height = sheet_.GetRowHeight(row, Zoom::kUnzoomed);
        if (column == columns_.back()) frame.right = edges.GetLineAt(Axis::kColumns, {column + 1, row});
        if (row == rows_.back()) frame.bottom = edges.GetLineAt(Axis::kRows, {column, row + 1});
        return frame;
    }

    tsTessera& sheet_;
    const std::vector<int32_t> columns_;
    const std::vector<int32_t> rows_;
    std::array<std::optional<html::CellWriter>, 2> last_writers_;  ///< Of the odd and of the even rows.
};

}  // namespace

void WriteHtml(tsTessera& sheet, VStream& stream, tsExportScope scope) {
    const std::vector<tsRange> ranges = GetExportedRanges(sheet, scope);
    RequireFewEmptyPositions(sheet, ranges);
    const VString* title = sheet.GetArea() ? sheet.GetArea()->GetTitle() : nullptr;
    stream.PutCString(html::PageStart(title ? title->ToWide() : std::wstring()));
    const StCalcRequest request;
    for (const tsRange& range : ranges) TableWriter(sheet, range).Write(stream);
    stream.PutCString(html::kPageEnd);
}
