#include "sheet/editing/convert_to_values.h"

#include <vector>

#include "graphics/pictures/image_data.h"
#include "model/cells/cell_empty.h"
#include "model/cells/cell_value.h"
#include "model/formula/calc_request.h"
#include "model/host_refusals.h"
#include "model/sheet_value.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/gate/user_messages.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/undo_linked_range.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// The formulas and bound cells, and the positions of the linked range. What lies beneath its columns comes
/// back.
std::vector<tsCellPosition> ChangeablePositions(tsTessera& sheet) {
    std::vector<tsCellPosition> positions;
    for (const auto [position, cell] : sheet.AllCells()) {
        if ((cell->IsFormula() || cell->ShowsHostData()) && !sheet.IsLinkedCell(position))
            positions.push_back(position);
    }
    if (const auto& range = sheet.Links().GetRange()) {
        for (const auto& column : range->GetColumns()) {
            for (int32_t row = range->GetFirstRow(); row <= range->GetLastRow(); ++row) {
                const tsCellPosition cell{column->GetColumn(), row};
                const tsCellData* beneath = sheet.GetCellData(cell);
                if (!beneath || !beneath->IsFilled(sheet)) positions.push_back(cell);
            }
        }
    }
    return positions;
}

/// Whether there is nothing to copy or to store. So it is with what the host gives for a field without a
/// picture.
bool IsEmptyValue(const VValue& value) {
    const auto* picture = dynamic_cast<const VImageData*>(&value);
    return value.GetKind() == ValueKind::kEmpty ||
           (picture && picture->GetSize() == VExtent() && !picture->Clone());
}

std::unique_ptr<tsCellData> ConstantFor(std::unique_ptr<VValue> value) {
    value = ConvertToSheetValue(std::move(value));
    if (!value || IsEmptyValue(*value)) return std::make_unique<tsCellEmpty>();
    return std::make_unique<tsCellValue>(std::move(value));
}

}  // namespace

void ConvertToValues(tsTessera& sheet) {
    StEdit edit(sheet, tsReport::kNo, tsFitRows::kNo);
    // All values are read before any is replaced, since formulas are computed as they are read.
    const StUnreadData unread;
    std::vector<tsCellPosition> positions;
    std::vector<std::unique_ptr<tsCellData>> constants;
    {
        const StCalcRequest request;
        ComputeFormulas(sheet, {tsRange::WholeSheet()});
        // A formula's method may have opened another, whose formulas nobody means.
        if (!edit.IsStillOpen()) return;
        positions = ChangeablePositions(sheet);
        VCellRangeList cells;
        for (const tsCellPosition cell : positions) cells.push_back(tsRange::OfCell(cell));
        if (!edit.Begin(tsEditGate(sheet).WhyNotChange(cells), tsUndoAction::kCellValue)) return;
        if (sheet.Turn().DoLocksHold() && sheet.Pictures().HasLockedSource())
            return AlertUser(sheet, tsMessage::kPictureIsLocked);
        const StPrefetchedRows rows(sheet, tsRange::WholeSheet());
        for (const tsCellPosition cell : positions)
            constants.push_back(ConstantFor(GetPlainValue(sheet, cell)));
    }

    // Blanks in place of what the host does not give now would stay.
    RequireDirectly(!unread.Any(), kErrorCommandFailed);

    if (sheet.Links().GetRange()) {
        sheet.UndoMgr().Add<tsUndoLinkedRange>();
        sheet.Links().ExchangeRange(nullptr);
    }
    for (size_t index = 0; index < positions.size(); ++index)
        StoreInSheet(edit, positions[index], std::move(constants[index]));
    sheet.Pictures().DetachSources();
    sheet.SetModified();
}
