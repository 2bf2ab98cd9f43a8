/*
 * Reads what a cell has been given, its range style overlaid by its own, and takes style sheets
 * off range styles and cell styles alike.
 */
#include "sheet/content/given_style.h"

#include "sheet/tessera.h"

tsCellStyle GetGivenStyle(const tsTessera& sheet, tsCellPosition cell) {
    const tsRangeStyle* covering = sheet.Styles().range_styles.FindAt(cell);
    tsCellStyle style = covering ? covering->style : tsCellStyle();
    if (const tsStyleObject* own = OwnStyleOf(sheet.GetCell(cell))) OverlayCellStyle(style, own->GetStyle());
    return style;
}

void RemoveStyleSheet(tsTessera& sheet, const tsRange& range) {
    sheet.RemoveRangeStyles(range, kStyleMaskStyleSheet);
    tsStyleSharer sharer;
    for (const auto [position, cell] : sheet.CellsIn(range)) {
        const tsStyleRef& own = cell->GetStyleObject();
        if (!own || own->GetStyle().style_sheet == kIdNotSet) continue;
        tsCellStyle kept = own->GetStyle();
        kept.style_sheet = kIdNotSet;
        // A cell whose style held only the style sheet ends with no style object, so that nothing
        // empty lies over its range style.
        sheet.SetCellStyleObject(position, CellStyleIsEmpty(kept) ? nullptr : sharer.ObjectFor(kept));
    }
}
