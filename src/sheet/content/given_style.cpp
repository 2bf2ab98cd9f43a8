#include "sheet/content/given_style.h"

#include "sheet/tessera.h"

tsCellStyle GetGivenStyle(const tsTessera& sheet, tsCellPosition cell) {
    const tsRangeStyle* covering = sheet.Styles().range_styles.FindAt(cell);
    tsCellStyle style = covering ? covering->style : tsCellStyle();
    if (const tsStyleObject* own = OwnStyleOf(sheet.GetCell(cell))) OverlayCellStyle(style, own->GetStyle());
    return style;
}

bool LocksCells(const tsDocumentStyles& styles, const tsCellStyle& style) {
    const tsCellStyle given =
        styles.ResolveCellStyle(style, style.style_sheet == kIdNotSet ? tsCellStyle() : styles.default_cell);
    return given.locked == tsFlag::kOn || given.hidden == tsFlag::kOn;
}
