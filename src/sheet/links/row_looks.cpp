/*
 * Remembers how the rows looked that a list loses at its end, and gives those looks back once it
 * grows. Rows are stored relative to the list, from 0 for sizes, styles and locks and from 1 for
 * borders. Keep has to run while the rows are still in the sheet, CompareLineBelow before new ones
 * come, and GiveBack after they have. What has been given back leaves the stores, except in
 * borders_, while rows that stay away wait for further growth. Column changes shift the stores
 * along with the sheet.
 */
#include "sheet/links/row_looks.h"

#include <algorithm>
#include <set>
#include <utility>

#include "model/cells/cell_move.h"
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

/// Makes the lines between some cells those that others have, which lie so far above.
void CopyEdges(const tsEdgeList& from, tsEdgeList& to, Axis between, const tsRange& place, int32_t down) {
    tsRange target = place;
    target.Offset(0, down);
    const std::vector<tsRangeEdge> edges = FindEdges(from, between, place, down);
    // Those that have grown with the list stay in one piece.
    if (edges == FindEdges(to, between, target, 0)) return;
    // Where `from` has no line, `to` must lose its own, and setting the found edges alone would
    // leave it.
    to.SetEdges(between, target, {.style = kBorderNone});
    for (const tsRangeEdge& edge : edges) to.SetEdges(between, edge.range, edge.line);
}

/// Where the line below the list is kept as it was left: beyond all rows.
constexpr int32_t kLineBelow = kEndOfSheet - 1;

void KeepLineBelow(const tsEdgeList& from, tsEdgeList& to, int32_t row) {
    CopyEdges(from, to, Axis::kRows, tsRange::OfLines(Axis::kRows, row, row), kLineBelow - row);
}

/// The first columns of the runs of cells that have one line above them in both lists.
std::set<int32_t> FindRuns(const tsEdgeList& borders, int32_t row, const tsEdgeList& others,
                           int32_t other_row) {
    std::set<int32_t> starts{1};
    for (const auto& [list, place] : {std::pair(&borders, row), {&others, other_row}}) {
        for (const tsRangeEdge& edge :
             FindEdges(*list, Axis::kRows, tsRange::OfLines(Axis::kRows, place, place), 0)) {
            starts.insert(edge.range.left);
            // A line over columns 3 to 5 starts one run at 3 and the next at 6.
            starts.insert(MovedBound(edge.range.right, 1));
        }
    }
    return starts;
}

/// The lines between the cells of some columns, with the one that closes them.
tsRange LinesOf(Axis between, const tsLineSpan& columns) {
    const int32_t closing = between == Axis::kColumns ? 1 : 0;
    return tsRange::OfLines(Axis::kColumns, columns.first, MovedBound(columns.Last(), closing));
}

}  // namespace

// With a list of rows 5 to 14 and a `count` of 6, rows 11 to 14 are kept: as 6 to 9 in sizes_,
// cells_ and parts_, and as 7 to 10 in borders_.
void tsRowLooks::Keep(const tsTessera& sheet, const tsLineSpan& list, int32_t count) {
    const tsRange rows = tsRange::OfLines(Axis::kRows, list.first + count, list.Last());
    const auto keep = [&](Axis between, const tsRange& place) {
        CopyEdges(sheet.Edges(), borders_, between, place, 1 - list.first);
    };
    // Has to come first, since it needs the old end_ and the old reference line at kLineBelow,
    // which are both replaced further down.
    CompareLineBelow(sheet, list);
    for (const Axis between : kBothAxes) keep(between, rows);
    // The line below them is that of the rows which have gone before, if there are any.
    if (end_ <= list.count)
        keep(Axis::kRows, tsRange::OfLines(Axis::kRows, rows.bottom + 1, rows.bottom + 1));
    // The rows are deleted from a copy, so that the line then found at rows.top is the one below
    // the shortened list. It becomes the reference for the next comparison.
    tsEdgeList left = sheet.Edges();
    left.DeleteLines({Axis::kRows, rows.top, list.count - count});
    KeepLineBelow(left, borders_, rows.top);
    // A list that shrinks from 10 rows to 6 and then to 3 still has 10 here.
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

// A line that differs from the reference at kLineBelow is taken as drawn since, so it replaces the
// line that closes the rows that are away. Where both are equal, the older closing line stays.
void tsRowLooks::CompareLineBelow(const tsTessera& sheet, const tsLineSpan& list) {
    const int32_t below = list.first + list.count;
    const std::set<int32_t> runs = FindRuns(sheet.Edges(), below, borders_, kLineBelow);
    for (auto run = runs.begin(); run != runs.end(); ++run) {
        // FindRuns has split the columns where either line changes, so the first cell of a run
        // answers for all of it.
        const tsBorderLine line = sheet.Edges().GetLineAt(Axis::kRows, {*run, below});
        if (line == borders_.GetLineAt(Axis::kRows, {*run, kLineBelow})) continue;
        // Without any rows, it is the line above the list too, and may have come or gone as that.
        if (list.count == 0 && !line.IsSet()) continue;
        // While rows are away, it is drawn below them too.
        const int32_t row = list.count == 0 ? 1 : end_ + 1;
        const int32_t last = std::next(run) == runs.end() ? kEndOfSheet : *std::next(run) - 1;
        borders_.SetEdges(Axis::kRows, {*run, row, last, row}, line);
    }
}

void tsRowLooks::GiveBack(tsTessera& sheet, const tsLineSpan& list, int32_t count) {
    // The list has never had the rows beyond these.
    const int32_t end = std::min(end_, list.count);
    if (end <= count) return;
    // With end_ at 10, a list from row 5 that grows from 6 rows to 8 gets rows 11 and 12 back, and
    // the other two stay stored.
    const tsRange rows = tsRange::OfLines(Axis::kRows, list.first + count, list.first + end - 1);
    GiveBackSizes(sheet, rows, list.first);
    GiveBackCellStyles(sheet, rows, list.first);
    GiveBackBorders(sheet, list, count);
    GiveBackRangeStyles(sheet, rows, list.first);
    // Locks come last, because GiveBackRangeStyles may clear and rewrite the styles of the same
    // ranges.
    GiveBackLocks(sheet, rows, list.first);
}

void tsRowLooks::NoteLocks(const tsLineSpan& list, const tsRange& cells, const tsCellStyle& locks) {
    const bool go_on = cells.top <= list.Last() && cells.bottom > list.Last();
    // With a single row, a change to one cell would look like one to the whole list, so that case
    // does not count.
    const bool are_all = list.count > 1 && cells.top <= list.first && cells.bottom == list.Last();
    if (end_ <= list.count || (!go_on && !are_all) || CellStyleIsEmpty(locks)) return;
    const tsRange away{cells.left, list.count, cells.right, end_ - 1};
    // Each is to come back by itself, as the rest of it may hold though this does not.
    for (const tsStyledPart& former : std::exchange(locks_, {})) {
        for (const tsRange& part : PartsOutside(former.range, away)) locks_.push_back({part, former.style});
        const tsRange common = former.range.Intersection(away);
        if (!common.IsEmpty() && !CellStyleMatches(*former.style, locks))
            locks_.push_back({common, former.style});
    }
    locks_.push_back({away, locks});
}

void tsRowLooks::GiveBackSizes(tsTessera& sheet, const tsRange& rows, int32_t list_start) {
    const int32_t end = rows.bottom + 1 - list_start;
    for (const auto& [row, size, shown] : sizes_) {
        if (row >= end) continue;
        sheet.ResizeLine(Axis::kRows, list_start + row, size);
        sheet.ShowLine(Axis::kRows, list_start + row, shown);
    }
    std::erase_if(sizes_, [&](const Size& size) { return size.row < end; });
}

void tsRowLooks::GiveBackCellStyles(tsTessera& sheet, const tsRange& rows, int32_t list_start) {
    const int32_t end = rows.bottom + 1 - list_start;
    // The rows have come with the styles of the one above.
    for (const tsStyleCell& spread : sheet.SaveCellStyles(rows))
        sheet.SetCellStyleObject(spread.cell, nullptr);
    for (const auto& [cell, style] : cells_) {
        if (cell.row < end) sheet.SetCellStyleObject({cell.column, list_start + cell.row}, style);
    }
    std::erase_if(cells_, [&](const tsStyleCell& own) { return own.cell.row < end; });
}

void tsRowLooks::GiveBackBorders(tsTessera& sheet, const tsLineSpan& list, int32_t count) {
    const int32_t end = std::min(end_, list.count);
    tsEdgeList borders = borders_;
    // Rows that stay away are cut out, so the closing line moves up to those that return: with
    // `end` 8 and end_ 10 it goes from 11 to 9. The copy leaves borders_ whole for later.
    if (end < end_) borders.DeleteLines({Axis::kRows, end + 1, end_ - end});
    const auto give_back = [&](Axis between, int32_t first, int32_t last, int32_t down) {
        CopyEdges(borders, sheet.Edges(), between, tsRange::OfLines(Axis::kRows, first, last), down);
    };
    give_back(Axis::kColumns, count + 1, end, list.first - 1);
    give_back(Axis::kRows, count + 1, end, list.first - 1);
    give_back(Axis::kRows, end + 1, end + 1, list.Last() - end);
    // The line now below the list becomes the reference, so that the next comparison does not take
    // it for a new one.
    KeepLineBelow(sheet.Edges(), borders_, list.first + list.count);
}

void tsRowLooks::GiveBackRangeStyles(tsTessera& sheet, const tsRange& rows, int32_t list_start) {
    tsDocumentStyles& styles = sheet.Styles();
    for (tsStyledPart& part : parts_) {
        tsRange range = part.range;
        range.Offset(0, list_start);
        range = range.Intersection(rows);
        const bool has_changed =
            styles.range_styles.ForEachPart(range, [&](const tsRange&, const tsCellStyle* style) {
                return style ? !part.style || *style != *part.style : part.style.has_value();
            });
        // Ranges that have grown with the list stay in one piece.
        if (has_changed) {
            // Without the clearing, attributes that the stored style lacks would remain from the
            // present one.
            styles.range_styles.ClearAttributes(styles.default_cell, range, kStyleMaskAll);
            if (part.style)
                styles.range_styles.ApplyStyle(styles.default_cell, range, *part.style, styles.style_sheets);
        }
        // Cut off from the top: with rows up to relative 7 given back, a part 6 to 9 becomes 8 to
        // 9, and 6 to 7 ends up empty and is erased.
        part.range.top = std::max(part.range.top, rows.bottom + 1 - list_start);
    }
    std::erase_if(parts_, [](const tsStyledPart& part) { return part.range.top > part.range.bottom; });
}

void tsRowLooks::GiveBackLocks(tsTessera& sheet, const tsRange& rows, int32_t list_start) {
    for (tsStyledPart& lock : std::exchange(locks_, {})) {
        tsRange range = lock.range;
        range.Offset(0, list_start);
        // An Undo may have taken it back.
        const auto is_there = [&](int32_t row) {
            return CellStyleMatches(*lock.style, sheet.GetCellStyle({range.left, row}));
        };
        // The first column of the range answers for all. The lock has to hold in the row above the
        // returned ones or in the one below them, or it is forgotten. Row 1 stands in where there
        // is none above.
        if (!is_there(std::max(rows.top - 1, 1)) && !is_there(rows.bottom + 1)) continue;
        range = range.Intersection(rows);
        if (!range.IsEmpty()) sheet.ApplyStyle(range, *lock.style);
        lock.range.top = std::max(lock.range.top, rows.bottom + 1 - list_start);
        if (lock.range.top <= lock.range.bottom) locks_.push_back(std::move(lock));
    }
}

void tsRowLooks::ColumnsInserted(const tsLineSpan& inserted) {
    for (tsStyledPart& lock : locks_) InsertInRange(lock.range, inserted);
    for (tsStyleCell& own : cells_) own.cell = CellAfter(own.cell, inserted);
    for (tsStyledPart& part : parts_) InsertInRange(part.range, inserted);
    borders_.InsertLines(inserted);
}

void tsRowLooks::ColumnsDeleted(const tsLineSpan& deleted) {
    for (tsStyledPart& lock : locks_) DeleteFromRange(lock.range, deleted);
    std::erase_if(locks_, [](const tsStyledPart& lock) { return lock.range.right == 0; });
    // Cells in the deleted columns go before the others move, or a moved one could be erased: when
    // 3 and 4 are deleted, column 6 becomes 4.
    std::erase_if(cells_, [&](const tsStyleCell& own) {
        return own.cell.column >= deleted.first && own.cell.column <= deleted.Last();
    });
    for (tsStyleCell& own : cells_) {
        if (own.cell.column > deleted.Last()) own.cell.column -= deleted.count;
    }
    for (tsStyledPart& part : parts_) DeleteFromRange(part.range, deleted);
    std::erase_if(parts_, [](const tsStyledPart& part) { return part.range.right == 0; });
    borders_.DeleteLines(deleted);
}

tsColumnLooks tsRowLooks::GetColumns(const tsLineSpan& columns) const {
    const tsRange place = tsRange::OfLines(Axis::kColumns, columns.first, columns.Last());
    // Column 5 of a block that begins at 3 becomes 3, so PutBackColumns can set it in at another
    // place.
    const int32_t left = 1 - columns.first;
    tsColumnLooks looks;
    for (const auto& [cell, style] : cells_) {
        if (cell.column >= columns.first && cell.column <= columns.Last())
            looks.cells.push_back({{cell.column + left, cell.row}, style});
    }
    for (const auto& [range, style] : parts_) {
        if (std::max(range.left, place.left) > std::min(range.right, place.right)) continue;
        looks.parts.push_back({{std::max(range.left, place.left) + left, range.top,
                                std::min(range.right, place.right) + left, range.bottom},
                               style});
    }
    for (const Axis between : kBothAxes) {
        looks.borders[between] = FindEdges(borders_, between, LinesOf(between, columns), 0);
        for (tsRangeEdge& edge : looks.borders[between]) edge.range.Offset(left, 0);
    }
    return looks;
}

void tsRowLooks::PutBackColumns(const tsColumnLooks& looks, const tsLineSpan& columns) {
    const int32_t right = columns.first - 1;
    for (const auto& [cell, style] : looks.cells) cells_.push_back({{cell.column + right, cell.row}, style});
    for (const auto& [range, style] : looks.parts) {
        parts_.push_back({range, style});
        parts_.back().range.Offset(right, 0);
    }
    for (const Axis between : kBothAxes) {
        // Clears the place with its closing line first, so that no lines from the insertion mix
        // with the stored ones.
        borders_.SetEdges(between, LinesOf(between, columns), {.style = kBorderNone});
        for (tsRangeEdge edge : looks.borders[between]) {
            edge.range.Offset(right, 0);
            borders_.SetEdges(between, edge.range, edge.line);
        }
    }
}
