/*
 * Writes fields of the selected records into the sheet from the current cell on, one column for
 * each field and one row for each record. Size, limits and gate are checked first, then the values
 * of all fields are fetched. Only after that does the grid grow, and FillCellsFromArray fills
 * column by column within one Undo step.
 */
#include "sheet/editing/import_fields.h"

#include "host/engine/engine.h"
#include "model/cells/cell_move.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/fill_cells.h"
#include "sheet/editing/grid_size.h"
#include "sheet/events/language_errors.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/tessera.h"
#include "values/arrays/array_value.h"

void ImportRecordFields(tsTessera& sheet, int16_t table, std::span<const HostField> fields) {
    StEdit edit(sheet, tsReport::kNo);
    tsCellPosition cell = sheet.GetCurrentCell();
    const VAnswer<int32_t> size = gEngine->CountRecordsInSelection(table);
    RequireDirectly(!size.IsRefused(), kErrorCommandFailed);
    const int32_t count = *size;
    if (count < 1 || fields.empty() || !cell.IsCell()) return;
    // Three fields of 10 records from column 2, row 5 end at column 4, row 14.
    const tsCellPosition last = MovedCell(cell, {static_cast<int32_t>(fields.size()) - 1, count - 1});
    RequirePossibleCell(last);
    // Multiplied in 64 bits, because the product of fields and records can exceed 32 bits.
    RequireManageable(sheet, uint64_t{fields.size()} * count);
    const tsRange filled{cell.column, cell.row, last.column, last.row};
    if (!edit.Begin(tsEditGate(sheet).WhyNotStore(filled), tsUndoAction::kCellValue)) return;

    SaveEntries();
    // Fetched before the grid grows, so that a refusal ends the import with the cells still as
    // they were.
    std::optional<VHostArraySet> arrays =
        tsLinkedRange(1, table).FetchFields({fields.begin(), fields.end()}, {1, count});
    RequireDirectly(arrays.has_value(), kErrorCommandFailed);

    GrowGridToHold(sheet, last);
    for (int32_t number = 1; number <= arrays->Count(); ++number, ++cell.column) {
        const std::unique_ptr<VValue> values = gEngine->NewValueFromHostValue(*arrays->GetArray(number));
        if (!values || !values->IsArray()) {
            gEngine->Alert(LanguageErrorText(kErrorOutOfMemory));
            // The loop still advances the column, so later fields keep their places and the column
            // of this one keeps its old contents.
            continue;
        }
        const bool is_time = gEngine->GetFieldType(fields[number - 1]) == HostKind::kTime;
        const auto& array = static_cast<const VArrayValue&>(*values);
        // Records may hold what anybody has sent: a text in them is no formula to run, and 007 no number.
        FillCellsFromArray(edit, array,
                           {.start = cell,
                            .entry = tsEntry::kRaw,
                            .keeps_empty_texts = false,
                            .long_as_time = is_time,
                            .is_recorded = true});
    }
}
