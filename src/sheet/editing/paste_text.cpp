#include "sheet/editing/paste_text.h"

#include <algorithm>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "sheet/editing/copied_cells.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/grid_size.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/input/cell_entry.h"
#include "sheet/input/edit_text.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/store_in_host.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "values/strings/doubled.h"

namespace {

struct Field {
    tsCellPosition cell;
    std::wstring text;
    bool was_quoted;  ///< And so is a text, which has no other quotes than its own.
};

/// The length of a first field in quotes that has several lines, as other spreadsheets write such a text, or
/// begins with a quote of its own. 0 if there is none: any other quotes are a part of the text. They are
/// copied as they stand, so a ditto mark or an open quote must not take in the fields up to the next one.
size_t LengthOfQuotedField(std::wstring_view text) {
    constexpr std::wstring_view kSeparators = L"\t\r\n";
    if (!text.starts_with(L'"') || kSeparators.find(text.substr(1, 1)) != kSeparators.npos) return 0;
    const size_t end = FindClosingQuote(text);
    if (end == text.npos || text.substr(0, end).find(L'\t') != text.npos) return 0;
    const std::wstring_view behind = text.substr(end + 1, 1);
    const bool ends_field = behind.empty() || behind == L"\t" || behind == L"\r";
    const bool needs_quotes =
        text.starts_with(L"\"\"\"") || text.substr(0, end).find_first_of(kSeparators) != text.npos;
    return ends_field && needs_quotes ? end + 1 : 0;
}

std::wstring TextInQuotes(std::wstring_view field) {
    std::wstring text;
    for (size_t at = 1; at + 1 < field.size(); ++at) {
        // Lines are broken here as they are when they are typed, or equal texts would differ.
        text += field[at] == L'\n' ? L'\r' : field[at];
        const std::wstring_view pair = field.substr(at, 2);
        if (pair == L"\"\"" || pair == L"\r\n") ++at;
    }
    return text;
}

/// The fields that are not empty. Throws when a sheet cannot have the cell of one.
std::vector<Field> SplitIntoFields(std::wstring_view text, tsCellPosition start) {
    std::vector<Field> fields;
    for (tsCellPosition cell = start; !text.empty();) {
        const size_t quoted = LengthOfQuotedField(text);
        const size_t length = quoted > 0 ? quoted : std::min(text.find_first_of(L"\t\r"), text.size());
        if (length > 0) {
            RequirePossibleCell(cell);
            const std::wstring_view field = text.substr(0, length);
            fields.push_back({cell, quoted > 0 ? TextInQuotes(field) : std::wstring(field), quoted > 0});
        }
        text.remove_prefix(length);

        cell = text.starts_with(L'\t') ? tsCellPosition{cell.column + 1, cell.row}
                                       : tsCellPosition{start.column, cell.row + 1};
        text.remove_prefix(text.starts_with(L"\r\n") ? 2 : std::min<size_t>(1, text.size()));
    }
    return fields;
}

/// Enters a field, whose cell is `cell` by now. The host hears of each in turn, as if it were typed: what its
/// method fills in beside a cell must not come after the fields that follow.
MAY_RUN_HOST void EnterField(tsTessera& sheet, const Field& field, tsCellPosition cell,
                             tsMakeCurrent make_current, tsRecordFinder& records) {
    StWrittenCells written(sheet, tsReport::kYes, tsFitRows::kNo);
    auto text = std::make_unique<VText>(field.text);
    const tsCellData* content = sheet.GetContent(cell);
    if (content && content->ShowsHostData()) {
        StoreInHost(written, cell, std::move(text), make_current, cell == field.cell ? &records : nullptr);
        return;
    }
    std::unique_ptr<tsCellData> entered =
        field.was_quoted ? sheet.MakeCellFromValue(cell, std::move(text), tsEntry::kRaw)
                         : sheet.MakeCellFromValue(cell, ReadEditedText(sheet, cell, std::move(text)));
    StoreInSheet(written, cell, std::move(entered), make_current);
}

/// The smallest range that has the cells of all fields.
tsRange ExtentOf(std::span<const Field> fields) {
    tsRange extent = tsRange::OfCell(fields.front().cell);
    for (const Field& field : fields) extent = extent.Union(tsRange::OfCell(field.cell));
    return extent;
}

/// The cells whose data in the host cannot become what is pasted there.
MAY_RUN_HOST std::vector<tsRange> FindUnfitCells(tsTessera& sheet, std::span<const Field> fields) {
    std::vector<tsRange> unfit;
    for (const Field& field : fields) {
        if (sheet.ShowsHostData(field.cell) && !IsFitForHost(sheet, field.cell, VText(field.text)))
            unfit.push_back(tsRange::OfCell(field.cell));
    }
    return unfit;
}

/// Enters the fields. False if a method of the host has put an end to the document before all were entered.
MAY_RUN_HOST bool EnterFields(StEdit& edit, std::span<const Field> fields) {
    if (fields.empty()) return true;
    tsTessera& sheet = edit.GetSheet();
    const tsRange entered = ExtentOf(fields);
    GrowGridToHold(sheet, entered.BottomRight());

    tsRecordFinder records(sheet, {entered});
    bool has_lost_cells = false;
    for (const Field& field : fields) {
        const std::optional<tsCellPosition> moved = edit.Follow(field.cell);
        // Where a method has deleted a cell, the next one would come to its place.
        has_lost_cells |= !moved;
        const tsCellPosition cell = has_lost_cells ? field.cell : *moved;
        GrowGridToHold(sheet, cell);  // The method below may have made the grid smaller.
        EnterField(sheet, field, cell, tsMakeCurrent{&field == &fields.front() || &field == &fields.back()},
                   records);
        if (!edit.IsStillOpen()) return &field == &fields.back();
    }
    edit.Add(has_lost_cells ? entered : edit.Follow(entered));
    sheet.SetModified();
    return true;
}

}  // namespace

std::optional<tsMessage> PasteText(tsTessera& sheet, std::wstring_view text) {
    StEdit edit(sheet, tsReport::kNo);
    const tsCellPosition start = sheet.HasCurrentCell() ? sheet.GetCurrentCell() : tsCellPosition{1, 1};
    const std::vector<Field> fields = SplitIntoFields(text, start);
    if (fields.empty()) return std::nullopt;
    if (!edit.IsStillOpen() || !MayEdit(sheet, tsEditGate(sheet).WhyNotReachOver(ExtentOf(fields))))
        return std::nullopt;
    std::optional<tsMessage> why_not;
    const auto refused = std::ranges::find_if(fields, [&](const Field& field) MAY_RUN_HOST {
        why_not = WhyNotType(sheet, field.cell);
        if (why_not == tsMessage::kEntryNotTaken) why_not = tsMessage::kHostTookNotAll;
        return why_not.has_value();
    });
    if (why_not && sheet.UndoMgr().IsRecording()) return why_not;
    if (!MayPasteOver(sheet, FindUnfitCells(sheet, {fields.begin(), refused}))) return std::nullopt;
    if (!edit.Begin(tsObstacle::kNone)) return std::nullopt;
    return EnterFields(edit, {fields.begin(), refused}) ? why_not : tsMessage::kPasteCutShort;
}
