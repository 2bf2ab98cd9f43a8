/*
 * Takes the style sheet first off the range styles, then off each cell's own style.
 */
#include "sheet/content/remove_style_sheet.h"

#include "sheet/tessera.h"

void RemoveStyleSheet(tsTessera& sheet, const tsRange& range) {
    sheet.RemoveRangeStyles(range, kStyleMaskStyleSheet);
    tsStyleSharer sharer;
    for (const auto [position, cell] : sheet.CellsIn(range)) {
        const tsStyleRef& own = cell->GetStyleObject();
        // Cells whose own style names no style sheet are passed over and keep their style object.
        if (!own || own->GetStyle().style_sheet == kIdNotSet) continue;
        tsCellStyle kept = own->GetStyle();
        kept.style_sheet = kIdNotSet;
        sheet.SetCellStyleObject(position, CellStyleIsEmpty(kept) ? nullptr : sharer.ObjectFor(kept));
    }
}
