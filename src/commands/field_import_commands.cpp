// The commands that copy fields of a selection, or a report on them, into cells.
#include "commands/area_locker.h"
#include "commands/array_arguments.h"
#include "commands/blob_streams.h"
#include "commands/command_groups.h"
#include "documents/report/report_import.h"
#include "host/engine/engine.h"
#include "host/engine/engine_report.h"
#include "sheet/editing/fill_cells.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/links/sources/linked_range.h"
#include "values/arrays/array_value.h"
#include "values/strings/byte_string.h"

namespace {

// Passed as the limit when the title of a report is read from argument 12.
constexpr int32_t kLongestReportTitle = 255;

/// What a report computes over a field. Texts have no sum or average.
enum Statistic : int32_t { kNoStatistic = -1, kSum, kAverage };
/// The mode in which a report shows its summary rows only, and the one that does not repeat a group's value.
/// Any other is as 1.
enum ReportMode : int32_t { kSummaryOnly = 0, kWithoutRepeats = 2 };

// ImportFields matches these to the fetched arrays by position, so their order must stay the same
// from the request to the writing.
struct FieldImport {
    HostField field;
    tsArrayFill fill;
};

// After CheckedReportColumn, the statistic is kNoStatistic or a number below kReportStatisticCount
// that suits the type of the field.
struct ReportColumn {
    HostField field;
    int32_t statistic;
};

// Numbers read from arrays have 32 bits, and a HostField is built from 16-bit ones.
HostField FieldOf(int32_t table, int32_t field) {
    return {static_cast<int16_t>(table), static_cast<int16_t>(field)};
}

/// Only the low byte of these flags counts.
bool IsSet(int32_t flag) {
    // A flag of 256 counts as clear, because its low byte is 0, while 257 counts as set.
    return static_cast<uint8_t>(flag) != 0;
}

// Tables are numbered from 1, so 0 and negative numbers are refused along with those above the
// count.
void CheckTable(const tsAreaLocker& sheet, int16_t table) {
    sheet.Require(IsBetween(table, 1, gEngine->CountTables()), kErrorNoSuchTable);
}

/// Raises `when_unknown` for a field that does not exist.
HostKind CheckedType(const tsAreaLocker& sheet, HostField field, TSLanguageErrorKind when_unknown,
                     HostVariant variant = {}) {
    // Two failures are kept apart: a field without a type raises the caller's error, and one whose
    // type is undefined raises kErrorUnusableField whatever the caller chose.
    const std::optional<HostKind> type = gEngine->GetFieldType(field, variant);
    sheet.Require(type.has_value(), when_unknown);
    sheet.Require(type != HostKind::kUndefined, kErrorUnusableField);
    return *type;
}

int32_t CountRecords(const tsAreaLocker& sheet, int16_t table) {
    const VAnswer<int32_t> count = gEngine->CountRecordsInSelection(table);
    // A refused count is told apart from an empty selection, and has to be ruled out before the
    // value is read. Callers can rely on a result of at least 1, which they use as the end of a
    // range of records.
    sheet.Require(!count.IsRefused(), kErrorCommandFailed);
    sheet.Require(*count >= 1, kErrorEmptySelection);
    return *count;
}

// Works out where the values of one field go and asks whether they may be stored there, before
// anything is fetched. From column 2, row 5, a count of 10 going down takes rows 5 to 14 of column
// 2; otherwise it goes along row 5.
tsArrayFill CheckedFill(const tsAreaLocker& sheet, tsCellPosition start, bool down, int32_t count,
                        bool as_constants, HostKind type) {
    const Axis along = down ? Axis::kRows : Axis::kColumns;
    const tsArrayFill fill{.start = sheet.CheckedRun(start, along, count),
                           .along = along,
                           .entry = as_constants ? tsEntry::kRaw : tsEntry::kAsTyped,
                           .long_as_time = type == HostKind::kTime};
    // Asks about the whole run of cells at once, so a refusal comes before the first of them is
    // written.
    RequireEdit(*sheet, tsEditGate(*sheet).WhyNotStore(CellsToFill(fill, count)));
    return fill;
}

// Works in three steps: it fetches all fields together, turns them into array values, and then
// writes. A failure in the first two leaves the cells as they were.
void ImportFields(const tsAreaLocker& sheet, int16_t table, int32_t count,
                  const std::vector<FieldImport>& imports) {
    std::vector<HostField> fields;
    for (const FieldImport& wanted : imports) fields.push_back(wanted.field);
    // Asks for records 1 to `count`, the number that the target cells were checked for.
    std::optional<VHostArraySet> arrays = tsLinkedRange(1, table).FetchFields(fields, {1, count});
    sheet.Require(arrays && arrays->Count() == std::ssize(fields), kErrorCommandFailed);

    std::vector<std::unique_ptr<VValue>> columns;
    // The host's arrays are numbered from 1 and the vectors from 0, so array 1 belongs to
    // imports[0].
    for (int32_t number = 1; number <= arrays->Count(); ++number) {
        columns.push_back(gEngine->NewValueFromHostValue(*arrays->GetArray(number)));
        // The cast to VArrayValue in the last loop relies on this check.
        sheet.Require(columns.back() && columns.back()->IsArray(), kErrorCommandFailed);
    }
    StWrittenCells written(*sheet, tsReport::kNo, tsFitRows::kNo);
    for (size_t index = 0; index < columns.size(); ++index)
        FillCellsFromArray(written, static_cast<const VArrayValue&>(*columns[index]), imports[index].fill);
}

void FieldToCells(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int16_t table = call.Integer(6);
    const HostField field{call.Integer(7), call.Integer(8)};
    CheckTable(sheet, table);
    // The field may belong to another table than the one whose selection supplies the records, so
    // both are checked.
    CheckTable(sheet, field.table);
    const HostKind type = CheckedType(sheet, field, kErrorUnusableField);
    // Pictures are accepted here but not by FieldsToCells, which takes plain types alone.
    sheet.Require(IsPlainFieldType(type) || type == HostKind::kPictureField, kErrorBadFieldType);
    const int32_t count = CountRecords(sheet, table);
    const tsArrayFill fill =
        CheckedFill(sheet, call.Cell(3), call.Flag(2), count, IsSet(call.Integer(5)), type);
    ImportFields(sheet, table, count, {{field, fill}});
}

void FieldsToCells(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int16_t table = call.Integer(6);
    CheckTable(sheet, table);
    const int32_t count = CountRecords(sheet, table);

    // Checks the kind of an array before reading it, so that a wrong kind gets an error of its own
    // and not one about sizes.
    const auto numbers = [&](int argument) {
        sheet.Require(VEngine::IsNumericArrayKind(call.Array(argument)), kErrorBadArrayKind);
        return ReadLongs(call.Array(argument));
    };
    const std::vector<int32_t> tables = numbers(7);
    const std::vector<int32_t> fields = numbers(8);
    const std::vector<int32_t> flags = numbers(5);
    const std::vector<int32_t> columns = numbers(3);
    const std::vector<int32_t> rows = numbers(4);
    const size_t size = columns.size();
    sheet.Require(size >= 1, kErrorBadArraySize);
    // The array of columns sets the number of imports. Rows and tables must match it exactly,
    // while flags and fields may be longer, and what is left over is not read. With 3 columns, 4
    // flags and 5 fields pass, but 4 tables are refused.
    sheet.Require(
        rows.size() == size && flags.size() >= size && tables.size() == size && fields.size() >= size,
        kErrorArraySizesDiffer);

    std::vector<FieldImport> imports;
    // Each field and its target are checked here, before ImportFields writes the first cell, so a
    // bad last entry does not leave half an import behind.
    for (size_t index = 0; index < size; ++index) {
        const HostField field = FieldOf(tables[index], fields[index]);
        CheckTable(sheet, field.table);
        const HostKind type = CheckedType(sheet, field, kErrorBadFieldType);
        sheet.Require(IsPlainFieldType(type), kErrorBadFieldType);
        const tsCellPosition start{columns[index], rows[index]};
        // The direction and the number of records are shared by all the fields, but each has its
        // own start and its own flag for constants.
        imports.push_back({field, CheckedFill(sheet, start, call.Flag(2), count, IsSet(flags[index]), type)});
    }
    ImportFields(sheet, table, count, imports);
}

// The two report commands begin with the place, the table and the grouping field, and end with three
// settings.

HostField CheckedGroupField(const tsAreaLocker& sheet, const tsCommandCall& call,
                            TSLanguageErrorKind when_unknown) {
    sheet->CheckCellBounds(call.Cell(2));
    const HostField field{call.Integer(5), call.Integer(6)};
    CheckTable(sheet, call.Integer(4));
    CheckTable(sheet, field.table);
    // The grouping field is looked up under the alternate variant, while the report's other
    // columns use the default one.
    const HostKind type = CheckedType(sheet, field, when_unknown, HostVariant::kAlternate);
    sheet.Require(IsPlainFieldType(type), kErrorBadFieldType);
    return field;
}

ReportColumn CheckedReportColumn(const tsAreaLocker& sheet, HostField field, int32_t statistic) {
    CheckTable(sheet, field.table);
    // Runs from -1, which stands for no statistic, to one below the count.
    sheet.Require(IsBetween(statistic, kNoStatistic, kReportStatisticCount - 1), kErrorBadMode);
    const HostKind type = CheckedType(sheet, field, kErrorUnusableField);
    // A text field may still have no statistic, or one other than the sum and the average. A field
    // of another type must be one that can be totalled, even if no statistic is asked for.
    if (type == HostKind::kAlpha || type == HostKind::kText) {
        sheet.Require(statistic != kSum && statistic != kAverage, kErrorBadMode);
    } else {
        sheet.Require(CanBeTotalled(type), kErrorBadFieldType);
    }
    return {field, statistic};
}

/// A summary's grouping field gets the host's option when the title's presence is as `option_with_title`
/// says.
void InsertReportAtCell(const tsAreaLocker& sheet, const tsCommandCall& call, HostField group,
                        const std::vector<ReportColumn>& columns, bool option_with_title) {
    const int32_t mode = call.Long(11);
    const VText title = call.Text(12, kLongestReportTitle);

    VEngineReport report(call.Integer(4));
    const auto add = [&](HostField field, bool groups, bool option) {
        sheet.Require(report.AddField(field, groups, option), kErrorCommandFailed);
    };
    // The grouping field is added first and so has number 1. In summary mode, InsertReport passes
    // true and gets the option when there is a title; InsertReportOfFields passes false and gets
    // it when the title is empty. In other modes the option is off.
    add(group, true, mode == kSummaryOnly && title.IsEmpty() != option_with_title);
    if (mode == kSummaryOnly) {
        report.ShowElement(kReportDetails, false);
    } else {
        // Mode 2 turns the repetition off; 1, 7 or another number leaves it on.
        report.SetRepeat(1, mode != kWithoutRepeats);
    }
    report.ShowElement(kReportHeadings, false);
    report.ShowElement(kReportGrandTotal, false);
    report.SetTitle(1, 1, title);
    // Number 1 is the grouping field, so the count goes up before use and the first of the columns
    // gets 2. The number must keep step with the order of the calls to `add`, or a statistic would
    // land on the wrong column.
    for (int32_t number = 1; const ReportColumn& column : columns) {
        ++number;
        add(column.field, false, false);
        if (column.statistic != kNoStatistic) report.SetStatistic(number, 1, column.statistic);
    }

    const tsSylkInsertion insertion{.cell = call.Cell(2), .insert_rows = IsSet(call.Integer(10))};
    // The sheet is touched from here on; the report has been fully described by now.
    RaisingThroughSheet(sheet, [&] { InsertReportData(*sheet, report, insertion); });
    sheet.Refresh();
}

void InsertReport(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const HostField group = CheckedGroupField(sheet, call, kErrorBadFieldType);
    // The statistic is read as a long here, whereas InsertReportOfFields takes it from an array
    // and narrows it to 16 bits.
    const ReportColumn column = CheckedReportColumn(sheet, {call.Integer(8), call.Integer(9)}, call.Long(7));
    InsertReportAtCell(sheet, call, group, {column}, true);
}

void InsertReportOfFields(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const HostField group = CheckedGroupField(sheet, call, kErrorUnusableField);
    // The array of tables sets the number of columns, and the fields and statistics read below
    // must have just as many elements.
    const std::vector<int32_t> tables = ReadLongs(CheckNumericArray(*sheet, call.Array(8)));
    sheet.Require(!tables.empty(), kErrorBadArraySize);
    const auto one_for_each_table = [&](int argument) {
        std::vector<int32_t> numbers = ReadLongs(CheckNumericArray(*sheet, call.Array(argument)));
        sheet.Require(numbers.size() == tables.size(), kErrorArraySizesDiffer);
        return numbers;
    };
    const std::vector<int32_t> fields = one_for_each_table(9);
    const std::vector<int32_t> statistics = one_for_each_table(7);

    // All the columns are checked before the report is built, so a bad one leaves the sheet
    // unchanged.
    std::vector<ReportColumn> columns;
    for (size_t index = 0; index < tables.size(); ++index) {
        columns.push_back(CheckedReportColumn(sheet, FieldOf(tables[index], fields[index]),
                                              static_cast<int16_t>(statistics[index])));
    }
    InsertReportAtCell(sheet, call, group, columns, false);
}

}  // namespace

tsCommandGroup FieldImportCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"FieldToCells", FieldToCells},
        {"FieldsToCells", FieldsToCells},
        {"InsertReport", InsertReport},
        {"InsertReportOfFields", InsertReportOfFields},
    };
    return kHandlers;
}
