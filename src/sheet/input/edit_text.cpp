/*
 * Turns a cell's content into text for the editors, and an edited text back into a value. The way
 * back depends on the constant and the time format that the cell has at that moment, so
 * ReadEditedText has to run before the new content replaces the old.
 */
#include "sheet/input/edit_text.h"

#include "host/plugin_strings.h"
#include "model/cells/cell_value.h"
#include "model/formula/syntax/name_tables.h"
#include "model/styles/display_format.h"
#include "sheet/content/entered_text.h"
#include "sheet/links/entry_check.h"
#include "sheet/tessera.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"

namespace {

/// Null for a text that is no date with a time.
std::unique_ptr<VValue> ReadTimestamp(std::wstring_view text) {
    constexpr size_t kLongest = 60;
    if (text.size() > kLongest) return nullptr;
    // Both may hold blanks of their own.
    for (size_t gap = text.find(L' '); gap != text.npos; gap = text.find(L' ', gap + 1)) {
        // Each blank is tried as the border, and the first one with a valid date before it and a
        // time after it wins. A time of 10:30 adds 37800 seconds to the date's.
        const VDate date(VText(text.substr(0, gap)).GetDate());
        const int32_t time = VText(text.substr(gap + 1)).GetHour();
        if (date.IsValid() && time >= 0 && time < kSecondsPerDay)
            return std::make_unique<VLong8>(date.GetSeconds() + time);
    }
    return nullptr;
}

}  // namespace

VText GetEditingText(tsTessera& sheet, tsCellPosition cell, const VValue& content) {
    if (content.GetKind() != ValueKind::kString) return TextToEdit(content);
    // The content has to be the cell's own: the constant found here is cast to a string because
    // the content is one.
    if (const tsHeldValue::View held = ConstantIn(sheet.GetContent(cell)))
        return VText(EntryFor(sheet, cell, static_cast<const VString&>(*held).ToWide()));
    return TextOf(content);
}

std::unique_ptr<VValue> ReadEditedText(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<VValue> text) {
    const auto* entry = dynamic_cast<const VString*>(text.get());
    const tsCellData* edited = sheet.GetContent(cell);
    if (!entry || (edited && edited->ShowsHostData()) || KeepsEntriesAsText(sheet, cell)) return text;
    const tsHeldValue::View constant = ConstantIn(edited);
    const ValueKind kind = constant ? constant->GetKind() : ValueKind::kEmpty;
    std::unique_ptr<VValue> read;
    // A text that cannot be read as a timestamp leaves `read` null, and is handed back as it came.
    if (kind == ValueKind::kLong8) {
        read = ReadTimestamp(VStringView(*entry));
    } else if ((kind == ValueKind::kHour || IsTimeFormat(sheet.GetCellStyle(cell).formats.date_time)) &&
               SpellsValueOfKind(*entry, ValueKind::kHour)) {
        read = std::make_unique<VHour>(entry->GetHour());
    }
    return read ? std::move(read) : std::move(text);
}

std::wstring GetFunctionUsage(int16_t item) {
    return PlugInString(kFunctionNameList, item);
}
