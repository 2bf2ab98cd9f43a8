#include "sheet/input/edit_text.h"

#include "host/plugin_strings.h"
#include "model/cells/cell_value.h"
#include "model/formula/syntax/name_tables.h"
#include "model/styles/display_format.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_column.h"
#include "sheet/tessera.h"
#include "values/hour.h"

namespace {

/// Whether the cell holds this very text, which an entry would take for a formula or strip of a quote.
bool NeedsQuotes(const tsTessera& sheet, tsCellPosition cell, std::wstring_view text) {
    const tsCellData* data = sheet.GetContent(cell);
    if (!data || !data->IsValue() || text.find_first_of(L"='\"") != 0) return false;
    const tsHeldValue::View held = static_cast<const tsCellValue*>(data)->GetValue();
    return held && held->GetKind() == ValueKind::kString && static_cast<const VString&>(*held) == text;
}

}  // namespace

VText GetEditingText(tsTessera& sheet, tsCellPosition cell, const VValue& content) {
    if (content.GetKind() == ValueKind::kString) {
        const VText text = TextOf(content);
        return NeedsQuotes(sheet, cell, text) ? VText(L'"' + text.ToWide() + L'"') : text;
    }
    const auto column = sheet.IsLinkedCell(cell) ? sheet.Links().GetColumn(cell.column) : nullptr;
    const bool is_time =
        content.GetKind() == ValueKind::kReal && column && column->GetHostType(sheet) == HostKind::kTime;
    return is_time ? TextOf(VHour(content.GetHour())) : EditTextOf(content);
}

std::wstring GetFunctionUsage(int16_t item) {
    return PlugInString(static_cast<int16_t>(tsFunctionList::kLocal), item);
}
