#include "sheet/links/row_looks.h"

#include <algorithm>

#include "sheet/tessera.h"

namespace {

std::vector<tsRangeEdge> FindEdges(const tsEdgeList& borders, Axis between, const tsRange& place,
                                   int32_t down) {
    std::vector<tsRangeEdge> found;
    for (const tsEdgeList::Edges::Id id : borders.GetEdges(between).FindIntersecting(place)) {
        tsRangeEdge& edge = found.emplace_back(*borders.GetEdges(between).Find(id));
        edge.range = edge.range.Intersection(place);
        edge.range.Offset(0, down);
    }
    return found;
}

/// Makes the borders of some rows those that others have, which lie so far above. `closing` is 1 for rows
/// whose last bottom line counts too.
void CopyBorders(const tsEdgeList& from, tsEdgeList& to, tsRange rows, int32_t down, int32_t closing) {
    for (const Axis between : {Axis::kColumns, Axis::kRows}) {
        if (between == Axis::kRows) rows.bottom += closing;
        tsRange target = rows;
        target.Offset(0, down);
        const std::vector<tsRangeEdge> edges = FindEdges(from, between, rows, down);
        // Those that have grown with the list stay in one piece.
        if (edges == FindEdges(to, between, target, 0)) continue;
        to.SetEdges(between, target, {.style = kBorderNone});
        for (const tsRangeEdge& edge : edges) to.SetEdges(between, edge.range, edge.line);
    }
}

}  // namespace

void tsRowLooks::Keep(const tsTessera& sheet, const tsLineSpan& list, int32_t count) {
    const tsRange rows = tsRange::OfLines(Axis::kRows, list.first + count, list.Last());
    // The line below them is that of the rows which have gone before, if there are any.
    CopyBorders(sheet.Edges(), borders_, rows, 1 - list.first, end_ > list.count ? 0 : 1);
    end_ = std::max(end_, list.count);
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

    CopyBorders(borders_, sheet.Edges(), tsRange::OfLines(Axis::kRows, count + 1, end), list.first - 1,
                end < end_ ? 0 : 1);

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
