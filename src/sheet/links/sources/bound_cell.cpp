/*
 * Gives cells that are bound to a value of the host their common behaviour. Numbers, texts and
 * host values are made from GetValueCopy, which the derived cell supplies, and drawing from the
 * value that it wants shown. Attaching links the cell and enters it among the sheet's bound cells;
 * detaching undoes both in reverse order.
 */
#include "sheet/links/sources/bound_cell.h"

#include "core/is_one_of.h"
#include "host/engine/engine.h"
#include "model/sheet_access.h"
#include "model/styles/display_format.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

std::optional<double> tsBoundCell::GetNumber(tsTessera& sheet, tsCellPosition position) {
    const std::unique_ptr<VValue> value = GetValueCopy(sheet, position);
    // Other kinds, such as text, give nothing instead of zero.
    const bool is_number =
        value && IsOneOf(value->GetKind(), {ValueKind::kReal, ValueKind::kWord, ValueKind::kLong});
    return is_number ? std::optional(value->GetReal()) : std::nullopt;
}

VText tsBoundCell::GetDisplayText(tsTessera& sheet, tsCellPosition position, const tsCellStyle& style) {
    VText text;
    if (const std::unique_ptr<VValue> value = GetValueCopy(sheet, position)) {
        tsValueFormatter(style.formats, sheet.Styles().custom_formats).FormatCellValue(*value, text);
    }
    return text;
}

// Leaves `out` as it was when there is no value.
void tsBoundCell::GetHostValue(tsTessera& sheet, HostValue& out) {
    if (const std::unique_ptr<VValue> value = GetValueCopy(sheet, position_)) {
        gEngine->ValueToHostValue(*value, out);
    }
}

void tsBoundCell::Draw(const tsCellDrawing& drawing) {
    if (drawing.show_names) return drawing.sheet.DrawCellText(drawing, GetLinkName());
    if (const std::unique_ptr<VValue> value = GetShownValue(drawing.sheet)) {
        drawing.sheet.DrawCellText(drawing, *value);
    }
}

void tsBoundCell::AttachToView(VCellView& grid, tsCellPosition position) {
    auto& sheet = static_cast<tsTessera&>(grid);
    // Set before linking, since a change reported by the host redraws the cell at this position.
    position_ = position;
    Link(sheet);
    sheet.Links().AddBoundCell(*this);
}

void tsBoundCell::DetachFromView(VCellView& grid, tsCellPosition) {
    static_cast<tsTessera&>(grid).Links().RemoveBoundCell(*this);
    Unlink();
}

void tsBoundCell::HostDataChanged(tsTessera& sheet) {
    sheet_access::InvalidateCell(sheet, position_);
    sheet.ContentChanged(tsRange::OfCell(position_));
}
