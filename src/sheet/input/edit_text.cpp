#include "sheet/input/edit_text.h"

#include "host/plugin_strings.h"
#include "model/formula/syntax/name_tables.h"
#include "model/styles/display_format.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_column.h"
#include "sheet/tessera.h"
#include "values/hour.h"

VText GetEditingText(tsTessera& sheet, tsCellPosition cell, const VValue& content) {
    const auto column = sheet.IsLinkedCell(cell) ? sheet.Links().GetColumn(cell.column) : nullptr;
    const bool is_time =
        content.GetKind() == ValueKind::kReal && column && column->GetHostType(sheet) == HostKind::kTime;
    return is_time ? TextOf(VHour(content.GetHour())) : EditTextOf(content);
}

std::wstring GetFunctionUsage(int16_t item) {
    return PlugInString(static_cast<int16_t>(tsFunctionList::kLocal), item);
}
