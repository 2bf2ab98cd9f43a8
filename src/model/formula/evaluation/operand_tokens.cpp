/*
 * Turns the tokens that stand for a value or for cells into operands. EvalValueToken picks the
 * case by the token's code: constants are built on the spot, host data is left to the host
 * routines, and names and references are resolved against a sheet. References come out as a cell
 * or a range whose content is still unread. CellOperand and RangeOperand do the decoding for plain
 * and qualified references alike, and a reference that cannot be decoded becomes an operand with
 * its error.
 */
#include "model/formula/evaluation/operand_tokens.h"

#include <numbers>

#include "model/cells/cell_names.h"
#include "model/formula/evaluation/host_routines.h"
#include "model/sheet_access.h"
#include "values/strings/text.h"

namespace {

using enum TSFormulaToken;

tsOperand EvalCellName(tsTessera& sheet, std::wstring_view name) {
    const std::optional<tsCellPosition> cell = sheet_access::GetCellNames(sheet).FindCellByName(VText(name));
    if (!cell) return tsFormulaError::kOutsideSheet;
    return tsCellRef{&sheet, *cell};
}

// Works on copies of the corners, so the token stays as it is for the next run. RangeOperand does
// not make this change itself.
tsOperand EvalCellRange(tsTessera& sheet, tsCellPosition origin, tsToken token) {
    tsTokenCellRef corners[] = {token.Reference(0), token.Reference(1)};
    for (tsTokenCellRef& corner : corners) {
        // In a range, a linked row that is neither the first nor the last counts as row 0.
        if (corner.IsLinkedRow() && !corner.DesignatedRow(origin.row, {}))
            corner.row = {0, tsRefMode::kAbsolute};
    }
    return RangeOperand(sheet, origin, corners[0], corners[1]);
}

tsOperand EvalQualified(tsCall& call) {
    const tsToken token = call.Token();
    // Stays the position of the formula's own cell, even when the area belongs to another sheet,
    // so relative references are counted from there.
    const tsCellPosition origin = call.Origin();
    tsTessera* sheet = sheet_access::FindSheetByAreaName(token.Text(), call.Sheet());
    if (!sheet) return tsFormulaError::kUnknownArea;
    switch (token.Code()) {
        case kQualifiedCellRef: return CellOperand(*sheet, origin, token.Reference());
        case kQualifiedCellRange: return EvalCellRange(*sheet, origin, token);
        // The first text of the token is the area's name and the second the cell's. Any code but
        // the two above is taken for a cell name.
        default: return EvalCellName(*sheet, token.Text(1));
    }
}

// Zero seconds give a default date record instead of being converted to a day like other values.
tsOperand EvalDate(int64_t seconds) {
    return seconds == 0 ? tsOperand::Date({}) : tsOperand::DateOfSeconds(seconds);
}

}  // namespace

tsOperand EvalValueToken(tsCall& call) {
    const tsToken token = call.Token();
    switch (token.Code()) {
        case kTrue: return tsOperand::Boolean(true);
        case kFalse: return tsOperand::Boolean(false);
        case kPi: return tsOperand::Real(std::numbers::pi);
        case kString: return tsOperand::Text(token.Text());
        case kNumber: return tsOperand::Real(token.Number());
        case kDate: return EvalDate(token.DateSeconds());
        case kTime: return tsOperand::Time(token.TimeSeconds());
        case kInterprocessVariable: return EvalInterprocessVariable(call);
        case kProcessVariable: return EvalProcessVariable(call);
        case kField: return EvalField(call);
        case kCellName: return EvalCellName(call.Sheet(), token.Text());
        case kCellRef: return CellOperand(call.Sheet(), call.Origin(), token.Reference());
        case kCellRange: return EvalCellRange(call.Sheet(), call.Origin(), token);
        // Every code without a case above ends up here and is treated as qualified, so a new kind
        // of value token needs its own case.
        default: return EvalQualified(call);
    }
}

// Decodes against the extent of the sheet that is referred to, which need not be the formula's
// own.
tsOperand CellOperand(tsTessera& sheet, tsCellPosition origin, const tsTokenCellRef& reference) {
    const auto [cell, error] = DecodeReference(reference, origin, sheet_access::GetExtent(sheet));
    if (error != tsFormulaError::kNone) return error;
    return tsCellRef{&sheet, cell};
}

tsOperand RangeOperand(tsTessera& sheet, tsCellPosition origin, const tsTokenCellRef& first,
                       const tsTokenCellRef& second) {
    tsSheetExtent extent = sheet_access::GetExtent(sheet);
    // Changes a local copy, so linked rows follow the rules for ranges here while single cells
    // keep theirs in CellOperand.
    extent.linked_rows = extent.linked_rows.OfRange();
    const tsDecodedReference corners[] = {DecodeReference(first, origin, extent),
                                          DecodeReference(second, origin, extent)};
    // When both corners fail, the error of the first one is reported.
    for (const tsDecodedReference& corner : corners) {
        if (corner.error != tsFormulaError::kNone) return corner.error;
    }
    // Puts the corners in order, so B5:A2 gives the same block as A2:B5.
    return tsCellRange{&sheet, tsRange::Between(corners[0].cell, corners[1].cell)};
}
