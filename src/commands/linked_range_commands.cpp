// The commands that link columns to arrays, fields and methods of the host.
#include "commands/area_locker.h"
#include "commands/array_arguments.h"
#include "commands/command_groups.h"
#include "host/engine/engine.h"
#include "sheet/editing/replace_columns.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// The number of records that a further array must have elements for; nothing while there are none to count.
std::optional<int32_t> RefreshedRecordCount(tsSheetLinks& links) {
    // Comes first, so that the range and its count are read as they are now and not as they were
    // before the refresh.
    links.Refresh();
    return links.GetRange() ? links.GetRange()->GetRecordCount() : std::nullopt;
}

// With 2 frozen rows this gives 3; without frozen lines it gives 1.
int32_t FirstUnfrozenLine(const tsTessera& sheet, Axis axis) {
    return sheet.IsFrozen() ? sheet.Settings().frozen[axis].count + 1 : 1;
}

/// Further columns of the source that the range shows come after its own; others replace them.
int32_t NextLinkedColumn(const tsSheetLinks& links, tsLinkedSource source) {
    // If the range ends at column 4 and has the same source, the next column is 5. A matching
    // source is taken to mean that there is a range, so the range is not tested here.
    return links.GetSource() == source ? links.GetRange()->GetLastColumn() + 1 : 1;
}

void AppendColumns(tsTessera& sheet, tsLinkedSource source, int16_t table, const tsLinkedColumns& columns) {
    tsSheetLinks& links = sheet.Links();
    int32_t needed = sheet.GetColumnCount();
    // The columns carry their own places, so the grid is widened to the furthest one before they
    // are attached. With 5 columns and links for 6 and 7, it grows to 7; it is not made narrower.
    for (const auto& column : columns) needed = std::max(needed, column->GetColumn());
    if (needed > sheet.GetColumnCount()) sheet.SetColumnCount(needed);
    // Arrays start below the frozen rows, while records start in row 1.
    const int32_t first_row = source == tsLinkedSource::kArrays ? FirstUnfrozenLine(sheet, Axis::kRows) : 1;
    // A range has one source: arrays arriving at a range of records, or the reverse, replace its
    // columns instead of joining them.
    if (links.GetRange() && links.GetSource() != source)
        return ReplaceLinkedColumns(sheet, first_row, table, columns);
    links.AttachColumns(first_row, table, columns);
}

void CheckInsertionPlace(const tsAreaLocker& sheet, tsCellPosition place) {
    const auto& range = sheet->Links().GetRange();
    // Columns can join an existing range only in its own first row, as all of them share that row.
    sheet.Require(!range || range->GetFirstRow() == place.row, kErrorNotFirstLinkedRow);
    // The row just below the grid is allowed: with 10 rows, 1 to 11 pass. The sum is made in 64
    // bits so that it cannot overflow.
    sheet.Require(IsBetween(place.row, 1, int64_t{sheet->GetRowCount()} + 1), kErrorRowOutside);
    sheet.Require(IsBetween(place.column, 1, sheet->GetColumnCount()), kErrorColumnOutside);
}

void CheckInsertionCount(const tsAreaLocker& sheet, int64_t count) {
    // Refuses an empty insertion and keeps the widened grid within the lines that can be linked.
    // InsertColumns relies on this when it narrows the number of columns to 32 bits.
    sheet.Require(IsBetween(count, 1, kLastLinkableLine - sheet->GetColumnCount()), kErrorBadInsertCount);
}

// No step of Undo, which would take the records away from the formulas that a program writes beside them
// next. The older steps follow the columns.
void InsertColumns(tsTessera& sheet, tsCellPosition place, int16_t table, const tsLinkedColumns& columns) {
    // Stands outside the block below, so an entry that is finished here is not caught by the
    // suspension.
    sheet.FinishFormula();
    {
        // The block ends the suspension as soon as the columns are in, and attaching them runs
        // without it.
        const StUndoSuspension no_undo(sheet.UndoMgr());
        sheet.InsertLines(Axis::kColumns, place.column, static_cast<int32_t>(columns.size()),
                          AdjustSelection::kYes);
    }
    sheet.Links().AttachColumns(place.row, table, columns);
}

/// From four arguments: the table, then arrays of tables, of fields and, optionally, of method names.
std::vector<tsRecordSource> ReadRecordSources(const tsAreaLocker& sheet, const tsCommandCall& call,
                                              int first) {
    const int16_t table = call.Integer(first);
    const auto& range = sheet->Links().GetRange();
    // Table 0 is what the array commands pass, so a range with it accepts any table here. A range
    // of table 3 accepts 3 alone.
    sheet.Require(!range || range->GetTable() == 0 || range->GetTable() == table, kErrorOtherTableLinked);
    sheet.Require(IsBetween(table, 1, gEngine->CountTables()), kErrorNoSuchTable);

    const std::vector<int32_t> tables = ReadLongs(CheckNumericArray(*sheet, call.Array(first + 1)));
    const std::vector<int32_t> fields = ReadLongs(CheckNumericArray(*sheet, call.Array(first + 2)));
    // An argument that is not an array of texts means that no methods are given, and is no error.
    // If there are methods, there must be one for each field.
    const bool has_methods = VEngine::IsTextArrayKind(call.Array(first + 3));
    const std::vector<VText> methods = has_methods ? ReadTexts(call.Array(first + 3)) : std::vector<VText>();
    sheet.Require(fields.size() == tables.size() && (!has_methods || methods.size() == tables.size()),
                  kErrorArraySizesDiffer);

    std::vector<tsRecordSource> sources(tables.size());
    for (size_t index = 0; index < sources.size(); ++index) {
        sources[index].field = {static_cast<int16_t>(tables[index]), static_cast<int16_t>(fields[index])};
        if (has_methods) sources[index].method = methods[index];
    }
    // Without a count, no record would show, and the program would read blank cells.
    sheet.Require(!gEngine->CountRecordsInSelection(table).IsRefused(), kErrorCommandFailed);
    return sources;
}

void LinkArrays(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const std::vector<VText> names = ReadTexts(CheckTextArray(*sheet, call.Array(2)));
    sheet.Require(!names.empty(), kErrorColumnOutside);

    tsSheetLinks& links = sheet->Links();
    constexpr tsLinkedSource kSource = tsLinkedSource::kArrays;
    // Without a range, the first array goes behind the frozen columns. With one, it follows the
    // range's last column if that shows arrays, and otherwise takes column 1 and replaces what is
    // there.
    const int32_t first =
        links.GetRange() ? NextLinkedColumn(links, kSource) : FirstUnfrozenLine(*sheet, Axis::kColumns);
    // A range of another source is about to be replaced, so its record count sets no size for the
    // new arrays.
    const std::optional<int32_t> size =
        links.GetSource() == kSource ? RefreshedRecordCount(links) : std::nullopt;
    AppendColumns(*sheet, kSource, 0, MakeArrayColumns(*sheet, first, names, size));
    sheet.UpdateCommands();
}

void InsertArrayColumns(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition place = call.Cell(2);
    CheckInsertionPlace(sheet, place);
    const std::vector<VText> names = ReadTexts(CheckTextArray(*sheet, call.Array(4)));
    CheckInsertionCount(sheet, std::ssize(names));
    // Unlike LinkArrays, this does not ask for the source: the new columns join the range that
    // exists, so its record count holds for them whatever it shows.
    const std::optional<int32_t> size = RefreshedRecordCount(sheet->Links());
    InsertColumns(*sheet, place, 0, MakeArrayColumns(*sheet, place.column, names, size));
    sheet.UpdateCommands();
}

void LinkFields(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int16_t table = call.Integer(2);
    // The table is argument 2 here as well: ReadRecordSources reads and checks it again, and takes
    // the arrays from arguments 3 to 5.
    const std::vector<tsRecordSource> sources = ReadRecordSources(sheet, call, 2);
    const int32_t first = NextLinkedColumn(sheet->Links(), tsLinkedSource::kRecords);
    AppendColumns(*sheet, tsLinkedSource::kRecords, table, MakeRecordColumns(table, first, sources));
    sheet.UpdateCommands();
}

void InsertFieldColumns(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition place = call.Cell(2);
    const int16_t table = call.Integer(4);
    CheckInsertionPlace(sheet, place);
    // The place takes up arguments 2 and 3, so the table is argument 4 and its arrays are 5 to 7.
    // All of this is checked before a column is inserted.
    const std::vector<tsRecordSource> sources = ReadRecordSources(sheet, call, 4);
    CheckInsertionCount(sheet, std::ssize(sources));
    InsertColumns(*sheet, place, table, MakeRecordColumns(table, place.column, sources));
    sheet.UpdateCommands();
}

void RemoveLinkedColumns(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int32_t first = call.Long(2);
    const int32_t count = call.Long(3);
    // Worked out in 64 bits, since a large count could overflow 32. A first of 3 and a count of 2
    // give 4.
    const int64_t last = int64_t{first} + count - 1;
    // The last column must be in the grid, unless the sum is exactly kEndOfSheet, which is let
    // through whatever the width of the grid.
    sheet.Require(count >= 0 && AreLinesInGrid(*sheet, Axis::kColumns, first, 1) &&
                      (last == kEndOfSheet || IsBetween(last, 1, sheet->GetColumnCount())),
                  kErrorColumnOutside);
    // Comes after the checks, so a count of 0 with a column outside the grid still raises the
    // error.
    if (count == 0) return;
    sheet->Links().CloseUpLinkedColumns(first, count);
    sheet.UpdateCommands();
}

void RefreshLinkedRange(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet->Links().Refetch();
    sheet.UpdateCommands();
}

}  // namespace

tsCommandGroup LinkedRangeCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"LinkArrays", LinkArrays},
        {"InsertArrayColumns", InsertArrayColumns},
        {"LinkFields", LinkFields},
        {"InsertFieldColumns", InsertFieldColumns},
        {"RemoveLinkedColumns", RemoveLinkedColumns},
        {"RefreshLinkedRange", RefreshLinkedRange},
    };
    return kHandlers;
}
