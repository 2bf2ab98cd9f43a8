// What the cells of a sheet show: their own contents, or records in the linked range.

#include <algorithm>

#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

// Linked content hides what the cell itself stores. Null means that the cell has neither.
tsCellData* tsTessera::GetContent(tsCellPosition cell) const {
    tsCellData* linked = GetLinkedContent(cell);
    return linked ? linked : GetCellData(cell);
}

bool tsTessera::ShowsHostData(tsCellPosition cell) const {
    const tsCellData* content = GetContent(cell);
    return content && content->ShowsHostData();
}

// The content gets the position as well, because one linked content object stands for many cells.
ValueKind tsTessera::GetValueKindAt(tsCellPosition cell) {
    tsCellData* content = GetContent(cell);
    return content ? content->GetValueKind(*this, cell) : ValueKind::kEmpty;
}

std::unique_ptr<VValue> tsTessera::GetCellValueCopy(tsCellPosition cell) {
    tsCellData* content = GetContent(cell);
    return content ? content->GetValueCopy(*this, cell) : nullptr;
}

std::unique_ptr<VValue> tsTessera::GetCellContentValue(tsCellPosition cell) {
    tsCellData* content = GetContent(cell);
    return content ? content->GetContentValue(*this, cell) : nullptr;
}

// Unlike the other readers, this does not stop at linked content: when that yields no number, the
// cell's own stored content is asked. A caller can thus get a number that the cell does not show.
std::optional<double> tsTessera::GetCellNumber(tsCellPosition cell) {
    if (tsCellData* linked = GetLinkedContent(cell)) {
        if (const std::optional<double> number = linked->GetNumber(*this, cell)) return number;
    }
    tsCellData* stored = GetCellData(cell);
    return stored ? stored->GetNumber(*this, cell) : std::nullopt;
}

VText tsTessera::GetCellText(tsCellPosition cell) {
    return GetCellTextWithStyle(cell, GetCellStyle(cell));
}

// Formats with the style it is given, which need not be the cell's own. A cell without content
// gives an empty text, whatever the style.
VText tsTessera::GetCellTextWithStyle(tsCellPosition cell, const tsCellStyle& style) {
    tsCellData* content = GetContent(cell);
    return content ? content->GetDisplayText(*this, cell, style) : VText();
}

// A position that is no cell is not looked up. It passes a null own style, and the result then
// rests on the other styles and the defaults.
tsCellStyle tsTessera::GetCellStyle(tsCellPosition cell, tsStyleDefaults defaults) const {
    return styles_.EffectiveStyle(cell, cell.IsCell() ? OwnStyleOf(GetCell(cell)) : nullptr, defaults);
}

// ---- The linked range

bool tsTessera::IsLinkedRow(int32_t row) const {
    return links_->GetRange() && links_->GetRange()->HasRow(row);
}

bool tsTessera::IsLinkedColumn(int32_t column) const {
    return links_->GetColumn(column) != nullptr;
}

// Both tests must hold: a row of the range in a column without a link still shows the cell's own
// content.
tsCellData* tsTessera::GetLinkedContent(tsCellPosition cell) const {
    return IsLinkedRow(cell.row) && IsLinkedColumn(cell.column) ? &links_->GetContent() : nullptr;
}

tsRange tsTessera::GetLinkedExtent() const {
    const auto& range = links_->GetRange();
    if (!range || range->IsEmpty()) return {};
    // A range without rows keeps its columns but gets 0 as its bottom, so it covers no cell.
    return {range->GetFirstColumn(), range->GetFirstRow(), range->GetLastColumn(),
            range->GetRowCount() > 0 ? range->GetLastRow() : 0};
}

// The span holds a first row and a count, not a last row: first row 4 and last record 10 mean rows
// 4 to 13. Without a range the count is 0, so callers need no separate test for one.
tsLineSpan tsTessera::GetRecordRows() const {
    const auto& range = links_->GetRange();
    if (!range || range->IsEmpty()) return {Axis::kRows, 1, 0};
    return {Axis::kRows, range->GetFirstRow(), range->GetLastRecord()};
}

bool tsTessera::HasLinkedCellsIn(const tsRange& cells) const {
    if (!links_->GetRange()) return false;
    const tsRange common = GetLinkedExtent().Intersection(cells);
    // The overlap alone is not enough, since a column between the first and the last may have no
    // link.
    return !common.IsEmpty() &&
           std::ranges::any_of(links_->GetRange()->GetColumns(), [&](const auto& column) {
               return column->GetColumn() >= common.left && column->GetColumn() <= common.right;
           });
}

// Only a range that reaches the end of the sheet is looked up. For one with a fixed bottom the
// answer is false at once.
bool tsTessera::AreNextRowsLocked(const tsRange& columns) const {
    const tsLastRow* row = columns.bottom == kEndOfSheet ? links_->FindLastRowIn(columns) : nullptr;
    return row && row->IsLockedIn(*this, columns);
}

// One selected cell inside the linked rows does not count, but it does as soon as the selection
// has a second range, even one elsewhere. Columns play no part: a block beside the linked columns
// counts if it shares their rows.
bool tsTessera::SelectionTouchesLinkedRange() const {
    const std::optional<tsLineSpan> list = links_->GetRows();
    if (!list || list->count == 0) return false;
    const tsRange linked_rows = tsRange::OfLines(Axis::kRows, list->first, list->Last());
    const VCellRangeList& selection = GetSelection();
    return std::ranges::any_of(selection, [&](const tsRange& range) {
        return range.Intersects(linked_rows) && (selection.size() > 1 || !range.IsSingleCell());
    });
}
