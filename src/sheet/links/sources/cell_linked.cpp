/*
 * Holds what cells bound to host data have in common. Display text, the value for the host and
 * drawing start from the value that the concrete cell supplies; without one, the text is empty,
 * the host's value stays untouched and nothing is drawn.
 */
#include "sheet/links/sources/cell_linked.h"

#include "host/engine/engine.h"
#include "model/sheet_access.h"
#include "model/styles/display_format.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

VText tsCellLinked::GetDisplayText(tsTessera& sheet, tsCellPosition position, const tsCellStyle& style) {
    VText text;
    if (const std::unique_ptr<VValue> value = GetValueCopy(sheet, position)) {
        tsValueFormatter(style.formats, sheet.Styles().custom_formats).FormatCellValue(*value, text);
    }
    return text;
}

void tsCellLinked::GetHostValue(tsTessera& sheet, HostValue& out) {
    if (const std::unique_ptr<VValue> value = GetValueCopy(sheet, position_)) {
        gEngine->ValueToHostValue(*value, out);
    }
}

void tsCellLinked::Draw(const tsCellDrawing& drawing) {
    if (drawing.show_names) return drawing.sheet.DrawCellText(drawing, GetLinkName());
    if (const std::unique_ptr<VValue> value = GetShownValue(drawing.sheet)) {
        drawing.sheet.DrawCellText(drawing, *value);
    }
}

void tsCellLinked::AttachToView(VCellView& grid, tsCellPosition position) {
    auto& sheet = static_cast<tsTessera&>(grid);
    // The position is set before the link exists, because a change notice uses it to find the cell
    // to redraw and the range to report.
    position_ = position;
    Link(sheet);
    sheet.Links().AddLinkedCell(*this);
}

void tsCellLinked::DetachFromView(VCellView& grid, tsCellPosition) {
    // Reverses AttachToView: the sheet drops its pointer to this cell before the link is undone.
    static_cast<tsTessera&>(grid).Links().RemoveLinkedCell(*this);
    Unlink();
}

void tsCellLinked::HostDataChanged(tsTessera& sheet) {
    sheet_access::InvalidateCell(sheet, position_);
    sheet.ContentChanged(tsRange::OfCell(position_));
}
