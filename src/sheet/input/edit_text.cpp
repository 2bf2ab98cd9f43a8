#include "sheet/input/edit_text.h"

#include "host/plugin_strings.h"
#include "model/formula/syntax/name_tables.h"
#include "model/styles/display_format.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_column.h"
#include "sheet/tessera.h"

VText GetEditingText(tsTessera& sheet, tsCellPosition cell, const VValue& content) {
    if (content.GetKind() == ValueKind::kString) return TextOf(content);

    tsStyleFormats formats = sheet.GetCellStyle(cell).formats;
    ResetStyleFormats(formats);
    const auto column = sheet.IsLinkedCell(cell) ? sheet.Links().GetColumn(cell.column) : nullptr;
    formats.real_as_time = column && column->GetHostType(sheet) == HostKind::kTime;

    VText text;
    tsValueFormatter(formats, sheet.Styles().custom_formats).FormatCellValue(content, text);
    return text;
}

std::wstring GetFunctionUsage(int16_t item) {
    return PlugInString(static_cast<int16_t>(tsFunctionList::kLocal), item);
}
