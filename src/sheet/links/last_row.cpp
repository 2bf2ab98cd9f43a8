#include "sheet/links/last_row.h"

#include <utility>

#include "sheet/content/follow_change.h"
#include "sheet/content/given_style.h"
#include "sheet/gate/locks.h"
#include "sheet/tessera.h"

tsLastRow::tsLastRow(const tsTessera& sheet, const tsLineSpan& rows, std::vector<tsRangeList*> areas)
    : row_(rows.first), areas_(std::move(areas)) {
    for (tsRangeList* area : areas_) area->LeaveLinkedRows(rows);
    borders_.CopyFrom(sheet.Edges(), tsRange::OfLines(Axis::kRows, rows.first, rows.Last()));
    if (rows.count > 1) borders_.DeleteLines({Axis::kRows, rows.first + 1, rows.count - 1});

    const tsRange cells = tsRange::OfLines(Axis::kRows, row_, row_);
    const tsDocumentStyles& styles = sheet.Styles();
    styles_.CopyFrom(styles.range_styles, cells);
    for (const auto& [cell, own] : sheet.SaveCellStyles(cells))
        styles_.ApplyStyle(styles.default_cell, tsRange::OfCell(cell), GetGivenStyle(sheet, cell),
                           styles.style_sheets);
}

void tsLastRow::Follow(const tsSheetChange& change) {
    FollowLines(styles_, change);
    FollowLines(borders_, change);
}

void tsLastRow::ApplyStyle(const tsTessera& sheet, const tsRange& cells, const tsCellStyle& style) {
    const tsDocumentStyles& styles = sheet.Styles();
    styles_.ApplyStyle(styles.default_cell, cells.WithSpan(Axis::kRows, row_, row_), style,
                       styles.style_sheets);
}

bool tsLastRow::IsLockedIn(const tsTessera& sheet, const tsRange& cells) const {
    const tsDocumentStyles& styles = sheet.Styles();
    return styles_.ForEachPart(
        cells.WithSpan(Axis::kRows, row_, row_), [&](const tsRange&, const tsCellStyle* style) {
            return IsLocked(styles.ResolveCellStyle(style ? *style : tsCellStyle(), styles.default_cell));
        });
}

void tsLastRow::PassTo(tsTessera& sheet, const tsLineSpan& rows) {
    for (tsRangeList* area : areas_) area->TakeInLinkedRows(rows);

    const tsRange cells = tsRange::OfLines(Axis::kRows, rows.first, rows.Last());
    sheet.ClearStyles(cells);
    styles_.GetEntries().ForEach([&](const tsRangeStyle& entry) {
        sheet.ApplyStyle(entry.range.WithSpan(Axis::kRows, rows.first, rows.Last()), entry.style);
    });

    // A line between two rows goes on between the others.
    borders_.InsertLines({Axis::kRows, row_, rows.count - 1});
    borders_.MoveCells(tsRange::OfLines(Axis::kRows, row_, row_ + rows.count - 1), {1, rows.first},
                       tsMoveKind::kBlock, {kEndOfSheet - 1, kEndOfSheet - 1});
    sheet.Edges().CopyFrom(borders_, cells);
}

void tsLastRow::Forget() {
    for (tsRangeList* area : areas_) area->ForgetLinkedRows();
}
