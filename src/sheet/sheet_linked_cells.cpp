// What a sheet tells of its bound cells and its linked range.

#include <algorithm>

#include "sheet/gate/edit_gate.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/links/sources/cell_variable.h"
#include "sheet/tessera.h"

namespace {

// Asks the edit gate about this one cell before anything changes. On a refusal the cell keeps its
// content, and the new binding, owned by this call, is destroyed on return.
bool Bind(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<tsCellLinked> binding) {
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotStore(tsRange::OfCell(cell)))) return false;
    sheet.ReplaceContent(cell, std::move(binding), tsReport::kNo);
    return true;
}

/// Of the first rows.
tsRange ExtentOf(const tsLinkedRange& range, int32_t row_count) {
    if (range.IsEmpty()) return {};
    // The count includes the first row: first row 5 and 3 rows give a last row of 7. With no rows
    // the bottom is 0, so the columns stay known while no row is covered.
    return {range.GetFirstColumn(), range.GetFirstRow(), range.GetLastColumn(),
            row_count > 0 ? range.GetFirstRow() - 1 + row_count : 0};
}

}  // namespace

bool tsTessera::SetFieldCell(tsCellPosition cell, HostField field) {
    return Bind(*this, cell, std::make_unique<tsCellField>(field));
}

bool tsTessera::SetVariableCell(tsCellPosition cell, const VStringView& name) {
    return Bind(*this, cell, std::make_unique<tsCellVariable>(name));
}

bool tsTessera::IsLinkedRow(int32_t row) const {
    return links_->GetRange() && links_->GetRange()->HasRow(row);
}

bool tsTessera::IsLinkedColumn(int32_t column) const {
    return links_->GetColumn(column) != nullptr;
}

// The same content object answers for every linked cell, so callers have to hand it the position
// too.
tsCellData* tsTessera::GetLinkedContent(tsCellPosition cell) const {
    return IsLinkedRow(cell.row) && IsLinkedColumn(cell.column) ? &links_->GetContent() : nullptr;
}

tsRange tsTessera::GetLinkedExtent() const {
    const auto& range = links_->GetRange();
    return range ? ExtentOf(*range, range->GetRowCount()) : tsRange();
}

// Differs from the linked extent only in the count, which stops at the last record.
tsRange tsTessera::GetRecordExtent() const {
    const auto& range = links_->GetRange();
    return range ? ExtentOf(*range, range->GetLastRecord()) : tsRange();
}

// The extent is one block from first to last column and may span columns that are not linked. With
// links in columns 2 and 5, cells in columns 3 to 4 meet the block, yet the answer is false.
bool tsTessera::HasLinkedCellsIn(const tsRange& cells) const {
    if (!links_->GetRange()) return false;
    const tsRange common = GetLinkedExtent().Intersection(cells);
    return !common.IsEmpty() &&
           std::ranges::any_of(links_->GetRange()->GetColumns(), [&](const auto& column) {
               return column->GetColumn() >= common.left && column->GetColumn() <= common.right;
           });
}
