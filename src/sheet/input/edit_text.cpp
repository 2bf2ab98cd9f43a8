#include "sheet/input/edit_text.h"

#include "host/plugin_strings.h"
#include "model/cells/cell_value.h"
#include "model/formula/syntax/name_tables.h"
#include "model/styles/display_format.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_column.h"
#include "sheet/tessera.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"

namespace {

/// Whether the cell holds this very text, which an entry would take for a formula or strip of a quote.
bool NeedsQuotes(const tsTessera& sheet, tsCellPosition cell, std::wstring_view text) {
    const tsCellData* data = sheet.GetContent(cell);
    if (!data || !data->IsValue() || text.find_first_of(L"='\"") != 0) return false;
    const tsHeldValue::View held = static_cast<const tsCellValue*>(data)->GetValue();
    return held && held->GetKind() == ValueKind::kString && static_cast<const VString&>(*held) == text;
}

/// Null for a text that is no date with a time.
std::unique_ptr<VValue> ReadTimestamp(std::wstring_view text) {
    const size_t gap = text.find(L' ');
    if (gap == text.npos) return nullptr;
    const VDate date(VText(text.substr(0, gap)).GetDate());
    const int32_t time = VText(text.substr(gap + 1)).GetHour();
    if (!date.IsValid() || time < 0 || time >= kSecondsPerDay) return nullptr;
    return std::make_unique<VLong8>(date.GetSeconds() + time);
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
    return is_time ? TextOf(VHour(content.GetHour())) : TextToEdit(content);
}

std::unique_ptr<VValue> ReadEditedText(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<VValue> text) {
    const tsCellData* edited = sheet.GetContent(cell);
    const bool was_timestamp = edited && edited->IsValue() && sheet.GetValueKindAt(cell) == ValueKind::kLong8;
    if (!was_timestamp || text->GetKind() != ValueKind::kString) return text;
    std::unique_ptr<VValue> timestamp = ReadTimestamp(VStringView(static_cast<const VString&>(*text)));
    return timestamp ? std::move(timestamp) : std::move(text);
}

std::wstring GetFunctionUsage(int16_t item) {
    return PlugInString(static_cast<int16_t>(tsFunctionList::kLocal), item);
}
