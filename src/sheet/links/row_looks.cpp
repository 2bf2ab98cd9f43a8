#include "sheet/links/row_looks.h"

#include <algorithm>

#include "sheet/tessera.h"

void tsRowLooks::Keep(const tsTessera& sheet, const tsLineSpan& list, int32_t count) {
    end_ = std::max(end_, list.count);
    const tsRange rows = tsRange::OfLines(Axis::kRows, list.first + count, list.Last());
    for (const auto [row, record] : sheet.Lines(Axis::kRows).GetRecords().Between(rows.top, rows.bottom))
        sizes_.push_back({row - list.first, record->GetSize(), record->IsShown()});
    for (tsStyleCell& own : sheet.SaveCellStyles(rows)) {
        own.cell.row -= list.first;
        cells_.push_back(std::move(own));
    }
    sheet.Styles().range_styles.ForEachPart(rows, [&](tsRange part, const tsCellStyle* style) {
        part.Offset(0, -list.first);
        parts_.push_back({part, style ? std::optional(*style) : std::nullopt});
        return false;
    });
}

void tsRowLooks::GiveBack(tsTessera& sheet, const tsLineSpan& list, int32_t count) {
    const int32_t end = std::min(end_, list.count);
    if (end <= count) return;
    for (const auto& [row, size, shown] : sizes_) {
        if (row >= end) continue;
        sheet.ResizeLine(Axis::kRows, list.first + row, size);
        sheet.ShowLine(Axis::kRows, list.first + row, shown);
    }
    std::erase_if(sizes_, [&](const Size& size) { return size.row < end; });

    // The rows have come with the styles of the one above.
    const tsRange rows = tsRange::OfLines(Axis::kRows, list.first + count, list.first + end - 1);
    for (const tsStyleCell& spread : sheet.SaveCellStyles(rows))
        sheet.SetCellStyleObject(spread.cell, nullptr);
    for (const auto& [cell, style] : cells_) {
        if (cell.row < end) sheet.SetCellStyleObject({cell.column, list.first + cell.row}, style);
    }
    std::erase_if(cells_, [&](const tsStyleCell& own) { return own.cell.row < end; });

    tsDocumentStyles& styles = sheet.Styles();
    for (Part& part : parts_) {
        tsRange range = part.range;
        range.Offset(0, list.first);
        range = range.Intersection(rows);
        const bool has_changed =
            styles.range_styles.ForEachPart(range, [&](const tsRange&, const tsCellStyle* style) {
                return style ? !part.style || *style != *part.style : part.style.has_value();
            });
        // Ranges that have grown with the list stay in one piece.
        if (has_changed) {
            styles.range_styles.ClearAttributes(styles.default_cell, range, kStyleMaskAll);
            if (part.style)
                styles.range_styles.ApplyStyle(styles.default_cell, range, *part.style, styles.style_sheets);
        }
        part.range.top = std::max(part.range.top, end);
    }
    std::erase_if(parts_, [](const Part& part) { return part.range.top > part.range.bottom; });
}
