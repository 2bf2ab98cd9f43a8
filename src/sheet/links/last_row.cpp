/*
 * Carries the look of a linked list over the time in which it has no rows. The constructor reduces
 * the row to what differs from its columns, and later changes are worked into that difference, so
 * the columns may change meanwhile without being overruled by an old copy of themselves. `PassTo`
 * first gives new rows the styles of their columns, then lays the difference over them and
 * stretches the borders. The areas are not owned and must outlive the object; they wait for rows
 * from the constructor until `PassTo` or `Forget`.
 */
#include "sheet/links/last_row.h"

#include <utility>

#include "sheet/content/follow_change.h"
#include "sheet/content/given_style.h"
#include "sheet/gate/locks.h"
#include "sheet/tessera.h"

namespace {

/// The last cells of some columns, which have what the columns were given as a whole.
tsRange EndOf(const tsRange& cells) {
    return cells.WithSpan(Axis::kRows, kEndOfSheet, kEndOfSheet);
}

/// A style sheet replaces all that was there.
tsCellStyle WithStyle(tsCellStyle cell, const tsCellStyle& style) {
    if (style.style_sheet != kIdNotSet) cell = {};
    OverlayCellStyle(cell, style);
    return cell;
}

/// What a cell has beyond its column. With another style sheet, that is all. `kNoStyleSheet` takes off the
/// column's.
tsCellStyle OwnPartOf(tsCellStyle cell, tsCellStyle column, const tsCellStyle& default_cell) {
    // Both ways to have no style sheet are made one, so that the comparison sees no difference
    // between them.
    if (cell.style_sheet == kNoStyleSheet) cell.style_sheet = kIdNotSet;
    if (cell.style_sheet != column.style_sheet) {
        // A style sheet of its own replaces the column's look, so the whole style is kept. A cell
        // without one, in a column that has one, is marked instead, and `PassTo` takes the sheet
        // off by that mark.
        if (cell.style_sheet != kIdNotSet) return cell;
        cell.style_sheet = kNoStyleSheet;
    }
    // Both sides are completed from the default cell, so that an attribute left open equals one
    // set to the default. What the two share is then taken out: if the column is bold and red and
    // the cell bold and blue, only the blue remains.
    MergeCellStyle(cell, default_cell);
    MergeCellStyle(column, default_cell);
    IntersectCellStyle(column, cell);
    RemoveCellStyleAttributes(cell, column);
    return cell;
}

struct Looks {
    tsCellStyle cell;
    tsCellStyle column;
};

/// What the cells of a row have beyond their columns. `get_looks` gets the style of a column, and what `row`
/// has there, or null, and answers which looks to compare.
template <typename GetLooks>
tsRangeStyleList OwnPartsOf(const tsTessera& sheet, const tsRangeStyleList& row, const tsRange& cells,
                            const GetLooks& get_looks) {
    const tsDocumentStyles& styles = sheet.Styles();
    tsRangeStyleList own;
    // Two walks are nested: the row is cut where its own style changes, and each piece again where
    // the style of the columns does. So `get_looks` sees one style on either side. The false from
    // the inner walk lets the outer one go on.
    row.ForEachPart(cells, [&](const tsRange& part, const tsCellStyle* in_row) {
        return styles.range_styles.ForEachPart(
            EndOf(part), [&](const tsRange& columns, const tsCellStyle* of_columns) {
                const Looks looks = get_looks(of_columns ? *of_columns : tsCellStyle(), in_row);
                const tsCellStyle rest = OwnPartOf(looks.cell, looks.column, styles.default_cell);
                // Nothing is stored where the row equals its columns, and later walks over the
                // list get null there.
                if (!CellStyleIsEmpty(rest))
                    own.Add({columns.WithSpan(Axis::kRows, cells.top, cells.bottom), rest});
                return false;
            });
    });
    return own;
}

}  // namespace

tsLastRow::tsLastRow(const tsTessera& sheet, const tsLineSpan& rows, std::vector<tsRangeList*> areas)
    : row_(rows.first), areas_(std::move(areas)) {
    for (tsRangeList* area : areas_) area->LeaveLinkedRows(rows);
    borders_.CopyFrom(sheet.Edges(), tsRange::OfLines(Axis::kRows, rows.first, rows.Last()));
    // Closes the borders up to one row. For rows 5 to 8, the three lines from 6 on are deleted,
    // and what lies below moves up to row 5.
    if (rows.count > 1) borders_.DeleteLines({Axis::kRows, rows.first + 1, rows.count - 1});

    const tsRange cells = tsRange::OfLines(Axis::kRows, row_, row_);
    const tsDocumentStyles& styles = sheet.Styles();
    tsRangeStyleList row;
    row.CopyFrom(styles.range_styles, cells);
    // The styles of single cells go over those of ranges, which gives the full look from which the
    // columns' part is then taken.
    for (const auto& [cell, own] : sheet.SaveCellStyles(cells))
        row.ApplyStyle(styles.default_cell, tsRange::OfCell(cell), GetGivenStyle(sheet, cell),
                       styles.style_sheets);
    // Null means here that the row has no style at all, even if its column has one. In
    // `ApplyStyle` null means that the row looks like its column.
    styles_ = OwnPartsOf(sheet, row, cells, [](const tsCellStyle& column, const tsCellStyle* in_row) {
        return Looks{in_row ? *in_row : tsCellStyle(), column};
    });
}

void tsLastRow::Follow(const tsSheetChange& change) {
    FollowLines(styles_, change);
    FollowLines(borders_, change);
}

void tsLastRow::ApplyStyle(const tsTessera& sheet, const tsRange& cells, const tsCellStyle& style) {
    const tsRange row = cells.WithSpan(Axis::kRows, row_, row_);
    // If whole columns get the style, it is added on both sides of the comparison and drops out of
    // the difference. For a few rows it is added to the cell alone, and stays as the row's own.
    const bool are_whole_columns = cells.bottom == kEndOfSheet;
    const auto looks = [&](const tsCellStyle& column, const tsCellStyle* own) {
        const tsCellStyle cell = own ? WithStyle(column, *own) : column;
        // The columns are about to get it, too.
        return Looks{WithStyle(cell, style), are_whole_columns ? WithStyle(column, style) : column};
    };
    // The new parts are complete before they replace the old ones, from which they are worked out.
    styles_.CopyFrom(OwnPartsOf(sheet, styles_, row, looks), row);
}

void tsLastRow::ClearStyles(const tsRange& cells) {
    styles_.ClearAttributes({}, cells.WithSpan(Axis::kRows, row_, row_), kStyleMaskAll);
}

bool tsLastRow::IsLockedIn(const tsTessera& sheet, const tsRange& cells) const {
    const tsRange row = cells.WithSpan(Axis::kRows, row_, row_);
    // The first part that is locked or hidden ends the walk, and its true becomes the answer.
    return styles_.ForEachPart(row, [&](const tsRange&, const tsCellStyle* own) {
        const tsCellStyle style = sheet.Styles().ResolveCellStyle(own ? *own : tsCellStyle(), {});
        return style.locked == tsFlag::kOn || style.hidden == tsFlag::kOn;
    });
}

// Meant to be called once, as the borders are stretched and moved in place and no longer lie at
// `row_` afterwards.
void tsLastRow::PassTo(tsTessera& sheet, const tsLineSpan& rows) {
    for (tsRangeList* area : areas_) area->TakeInLinkedRows(rows);

    const tsRange cells = tsRange::OfLines(Axis::kRows, rows.first, rows.Last());
    const auto in_rows = [&](const tsRange& range) {
        return range.WithSpan(Axis::kRows, rows.first, rows.Last());
    };
    sheet.ClearStyles(cells);
    tsRangeStyleList& styles = sheet.Styles().range_styles;
    // Gathered in a list of its own, so that the sheet's styles are not changed while they are
    // walked through.
    tsRangeStyleList of_columns;
    styles.ForEachPart(EndOf(cells), [&](const tsRange& columns, const tsCellStyle* style) {
        if (style) of_columns.Add({in_rows(columns), *style});
        return false;
    });
    styles.CopyFrom(of_columns, cells);
    styles_.GetEntries().ForEach([&](const tsRangeStyle& entry) {
        // The mark from `OwnPartOf`: the column's sheet, which the rows have just been given, must
        // go before the rest is applied.
        if (entry.style.style_sheet == kNoStyleSheet) RemoveStyleSheet(sheet, in_rows(entry.range));
        sheet.ApplyStyle(in_rows(entry.range), entry.style);
    });

    // A line between two rows goes on between the others.
    borders_.InsertLines({Axis::kRows, row_, rows.count - 1});
    // With three new rows, two lines have been inserted at `row_`, so the block is three rows high
    // and is moved as a whole to the first new row.
    borders_.MoveCells(tsRange::OfLines(Axis::kRows, row_, row_ + rows.count - 1), {1, rows.first},
                       tsMoveKind::kBlock, {kEndOfSheet - 1, kEndOfSheet - 1});
    for (const Axis between : kBothAxes) {
        borders_.GetEdges(between).ForEach(
            [&](const tsRangeEdge& edge) { sheet.Edges().SetEdges(between, edge.range, edge.line); });
    }
}

void tsLastRow::Forget() {
    for (tsRangeList* area : areas_) area->ForgetLinkedRows();
}
