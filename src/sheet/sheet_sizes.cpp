// The sizes of columns and rows, and what their contents need.

#include "sheet/sheet_sizes.h"

#include "core/may_run_host.h"
#include "graphics/painter/computing_painter.h"
#include "model/formula/calc_request.h"
#include "model/styles/styled_text.h"
#include "sheet/area_command.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/header.h"
#include "sheet/content/resize_lines.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/line_looks.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "sheet/view/text_range.h"

namespace {

/// The row headers are as wide as this number.
constexpr wchar_t kWidestRowNumber[] = L"99999999";
constexpr int32_t kRowHeaderPadding = 4;
constexpr int32_t kColumnHeaderPadding = 6;
constexpr int32_t kTitlePadding = 3;

constexpr int32_t kWidthOfBlankHeader = 40;
/// How many of its first records a linked column is made wide enough for.
constexpr int32_t kMeasuredRecords = 21;

// Null stands both for no header and for a header without a title, so callers need one test.
const VText* TitleOf(const tsHeader* header) {
    return header && header->settings.title ? &*header->settings.title : nullptr;
}

int32_t WidthOf(const VStringView& text, VPainter& painter) {
    return static_cast<int32_t>(painter.GetStringWidth(text));
}

}  // namespace

bool tsTessera::HasNoHeight(int32_t row) const {
    const VCellLine* stored = Rows().GetStoredLine(row);
    return stored && stored->GetSize() == 0;
}

void tsTessera::ResizeLine(Axis axis, int32_t line, int32_t size, tsFrozenLayout layout) {
    SetLineSize(axis, line, std::min(size, kLargestLineSize));
    if (layout == tsFrozenLayout::kUpdate) UpdateFrozenArea(axis);
}

// Rows only grow here, and one that is stored with size 0 stays closed whatever is entered into
// it.
void tsTessera::GrowRowToFit(int32_t row, int32_t first_column, int32_t last_column) {
    if (!LineOptions(Axis::kRows).auto_fit || !IsRowShown(row) || HasNoHeight(row)) return;
    const int32_t needed = GetDefaultRowHeight(row, first_column, last_column);
    // Measuring may run code of the host, so the row is held against the row count after it, not
    // before.
    if (row > GetRowCount() || needed <= GetRowHeight(row, Zoom::kUnzoomed)) return;
    const StResizeLines batch(*this, Axis::kRows);
    SetLineSize(Axis::kRows, row, needed);
}

void tsTessera::ShowLine(Axis axis, int32_t line, bool shown, tsFrozenLayout layout) {
    SetLineShown(axis, line, shown);
    if (layout == tsFrozenLayout::kUpdate) UpdateFrozenArea(axis);
}

void tsTessera::ShowHeaders(Axis axis, bool show, bool force, tsFrozenLayout layout) {
    ShowBand(HeaderOf(axis), show, force);
    // A band of column headers takes up height and so moves the rows, which is why the frozen area
    // of the other axis is laid out again.
    if (layout == tsFrozenLayout::kUpdate) UpdateFrozenArea(Across(axis));
}

void tsTessera::SetSelectedLinesSize(Axis axis, int32_t size) {
    const StUndoGroup step(*undo_, ResizeActionOf(axis));
    const StResizeLines batch(*this, axis);
    tsLineResizer resizer(*this, axis);

    // Asked of the other axis, since whole rows take in every column and whole columns every row.
    if (HasLineSelection(Across(axis))) {
        // Every line is selected: those that are not stored follow the default.
        for (const auto [line, stored] : Lines(axis).GetStoredLines()) resizer.Resize(line, size);
        resizer.Resize(0, size);
    } else {
        // A loop of its own, so that every range has been checked before the first line changes.
        for (const tsRange& selected : GetSelection())
            RequireManageableLines(*this, selected.First(axis), ClipToGrid(selected).Last(axis));
        for (const tsRange& selected : GetSelection()) {
            // Selected lines may reach past the grid: with 10 rows, a selection of rows 8 to 12
            // resizes 8, 9 and 10.
            const int32_t last = std::min(selected.Last(axis), Lines(axis).GetCount());
            for (int32_t line = selected.First(axis); line <= last; ++line) resizer.Resize(line, size);
        }
    }
    MarkChanged();
    SetRepeatCommand({axis == Axis::kColumns ? area_command::kColumnWidth : area_command::kRowHeight, size});
}

// Formulas are computed over the full width of the selected rows, not just in the selected
// columns. Only rows with a cell inside the selection are then fitted.
void tsTessera::AutoFitSelectedRows() {
    const StCalcRequest request;
    VCellRangeList measured;
    for (const tsRange& selected : GetSelection())
        measured.push_back(selected.WithSpan(Axis::kColumns, 1, kEndOfSheet));
    ComputeFormulas(*this, std::move(measured));
    // A set, since one row turns up once for each of its selected cells and again in overlapping
    // ranges.
    std::set<int32_t> rows;
    for (const tsRange& selected : GetSelection()) {
        for (const auto [position, cell] : CellsIn(selected)) rows.insert(position.row);
    }

    const StUndoGroup step(*undo_);
    FitRows(*this, rows);
}

// ---- What contents need

int32_t tsTessera::GetDefaultColumnWidth(int32_t column, int32_t first_row, int32_t last_row) {
    if (!GetColumnRecord(column)) return kStandardColumnWidth;
    VComputingPainter painter;
    int32_t width = kDefaultSize;
    // Holds only if nothing needs any width: 40 pixels without a cell in these rows, and the
    // standard 108 as soon as there is one, even if it needs none.
    int32_t blank_width = kWidthOfBlankHeader;

    const StCalcRequest request;
    for (const auto [position, cell] : CellsIn({column, first_row, column, last_row})) {
        width = std::max(
            width, cell->GetOptimalSize(Axis::kColumns, *this, position, GetCellStyle(position), painter));
        blank_width = kStandardColumnWidth;
    }
    if (GetHeader(Axis::kColumns, column)) width = std::max(width, GetNeededHeaderWidth(column, painter));
    return width == 0 ? blank_width : std::min(width, kLargestLineSize);
}

// The wider of the title and the first linked records, or 0 if neither needs any, which callers
// turn into a default of their own. The records stop at the first row without linked content, so a
// column outside a link goes by its title alone.
int32_t tsTessera::GetNeededHeaderWidth(int32_t column, VPainter& painter) {
    int32_t width = 0;
    if (const VText* title = TitleOf(GetHeader(Axis::kColumns, column))) {
        SetPainterFromStyle(GetCellStyle({column, kHeaderLine}).font, styles_.fonts, painter);
        width = WidthOf(*title, painter) + kTitlePadding;
    }

    const int32_t first_row = GetLinkedExtent().top;
    const tsCellStyle style = GetCellStyle({column, first_row});
    // A list that starts in row 2 has rows 2 to 22 measured at most.
    for (int32_t row = first_row; row < first_row + kMeasuredRecords; ++row) {
        tsCellData* linked = GetLinkedContent({column, row});
        if (!linked) break;
        width = std::max(width, linked->GetOptimalSize(Axis::kColumns, *this, {column, row}, style, painter));
    }
    return width;
}

// Takes the tallest filled cell between the two columns, or the height of row 0, which is the
// default, if there is none.
int32_t tsTessera::GetDefaultRowHeight(int32_t row, int32_t first_column, int32_t last_column) {
    // This runs for every cell that is entered.
    VPainter& painter = VComputingPainter::Shared();
    // Stays unset until a filled cell is measured, so that a cell that needs 0 is told from a row
    // without content.
    std::optional<int32_t> tallest;
    const auto measure = [&](int32_t column) MAY_RUN_HOST {
        const tsCellPosition cell{column, row};
        tsCellData* content = GetContent(cell);
        if (!content || content->IsEmpty()) return;
        const int32_t needed = content->GetOptimalSize(Axis::kRows, *this, cell, GetCellStyle(cell), painter);
        tallest = std::max(tallest.value_or(0), needed);
    };
    // A lone column is measured directly; a span visits only the stored columns, which keeps a
    // very wide one cheap.
    if (first_column == last_column) {
        measure(first_column);
    } else {
        for (const auto [column, stored] : Columns().GetStoredLines().Between(first_column, last_column))
            measure(column);
    }

    const int32_t height = tallest ? *tallest : GetRowHeight(0, Zoom::kUnzoomed);
    // Row 0 and rows past the grid take the plain height. Others are at least one header line
    // high: with a line of 15 pixels, 15 + 3 = 18.
    if (row < 1 || row > GetRowCount()) return height;
    const int32_t title_height = GetLineHeightOf(styles_.default_header.font, styles_.fonts) + kRowPadding;
    return std::min(std::max(height, title_height), kLargestLineSize);
}

VExtent tsTessera::GetHeaderSizes(double zoom) const {
    VComputingPainter painter;
    SetPainterFromStyle(styles_.default_header.font, styles_.fonts, painter, zoom);
    return {WidthOf(kWidestRowNumber, painter) + kRowHeaderPadding,
            painter.GetLineHeight() + kColumnHeaderPadding};
}

VRect tsTessera::ExtendTextRect(tsCellPosition cell, VRect rect, const tsTextOverflow& overflow,
                                Zoom zoom) const {
    const Axis axis = overflow.axis;
    const VGridLines& lines = Lines(axis);
    const tsRange covered = GetTextRange(*this, cell, overflow);
    // If column 3 starts at 200 and its text also covers column 2, which starts at 120, `before`
    // is 80: the rectangle begins 80 further left and is 80 wider.
    const int32_t before = lines.GetStart(cell[axis], zoom) - lines.GetStart(covered.First(axis), zoom);
    const int32_t after = lines.GetEnd(covered.Last(axis), zoom) - lines.GetEnd(cell[axis], zoom);
    return WithSpan(rect, axis, StartOf(rect, axis) - before, SizeOf(rect, axis) + before + after);
}

// The font is zoomed here, unlike in GetNeededHeaderWidth, so the result is in pixels as shown.
int32_t tsHeader::GetNeededHeight(const tsTessera& sheet, VPainter& painter, int32_t column) const {
    if (!settings.title) return 0;
    SetPainterFromStyle(sheet.GetCellStyle({column, kHeaderLine}).font, sheet.Styles().fonts, painter,
                        sheet.GetZoomFactor());
    return painter.GetLineHeight();
}

int32_t GetColumnTitlesHeight(const tsTessera& sheet) {
    VComputingPainter painter;
    int32_t height = 0;
    for (const auto [column, stored] : sheet.Columns().GetStoredLines()) {
        if (const tsHeader* header = sheet.GetHeader(Axis::kColumns, column))
            height = std::max(height, header->GetNeededHeight(sheet, painter, column));
    }
    return height;
}

VExtent GetDefaultColumnSize(tsTessera& sheet, int32_t column) {
    VComputingPainter painter;
    const bool has_header = sheet.GetHeader(Axis::kColumns, column) != nullptr;
    const int32_t width = has_header ? sheet.GetNeededHeaderWidth(column, painter) : 0;
    return {width == 0 ? kStandardColumnWidth : width, sheet.GetHeaderSizes().height};
}

VExtent GetDefaultCellSize(const tsTessera& sheet, int32_t row) {
    const VExtent standard = sheet.GetHeaderSizes();
    // Takes the header's padding back out: a line of 15 gives a header of 21, and a row of 21 - 6
    // + 3 = 18.
    const int32_t height = standard.height - kColumnHeaderPadding + kRowPadding;
    const VText* title = TitleOf(sheet.GetHeader(Axis::kRows, row));
    if (!title) return {standard.width, height};
    VComputingPainter painter;
    SetPainterFromStyle(sheet.Styles().default_header.font, sheet.Styles().fonts, painter);
    return {WidthOf(*title, painter) + kRowHeaderPadding, height};
}
