#include "sheet/content/given_style.h"

#include "sheet/tessera.h"

tsCellStyle GetGivenStyle(const tsTessera& sheet, tsCellPosition cell) {
    const tsRangeStyle* covering = sheet.Styles().range_styles.FindAt(cell);
    tsCellStyle style = covering ? covering->style : tsCellStyle();
    if (const tsStyleObject* own = OwnStyleOf(sheet.GetCell(cell))) OverlayCellStyle(style, own->GetStyle());
    return style;
}
