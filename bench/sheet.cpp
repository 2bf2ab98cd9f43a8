/*
 * Carries out the operations of a sheet as numbered commands of the plug-in. Most go through Run,
 * which puts the area in front of the arguments and passes their addresses. The answers of
 * commands that change something are not looked at here. A failure comes to light in the next
 * Expect or ExpectTime, where Compare asks the host for alerts before it compares numbers, so a
 * series of changes should end with one of these.
 */
#include "sheet.h"

#include <cmath>
#include <stdexcept>

#include "abi/command_table.h"
#include "abi/host_value.h"
#include "abi/mac_layer/memory.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/services/alerts.h"
#include "formula_text.h"

namespace bench {
namespace {

constexpr int32_t kAskToSaveOption = 37;
constexpr int32_t kUndoRecordingOption = 39;
constexpr int32_t kColumnCountProperty = 0;
constexpr int32_t kRowCountProperty = 1;
constexpr int32_t kFirstRowShownProperty = 4;
constexpr int32_t kDestinationOption = 24;
constexpr int32_t kToFile = 5;
constexpr int32_t kPrintPreviewCommand = 112;
constexpr int32_t kAutoRecalcCommand = 119;
constexpr int32_t kSpareRows = 100;
constexpr int32_t kNativeFormat = 0;
// The width of these constants matters: Run passes only the address of an argument, which does not
// tell the plug-in its type. An int32_t in place of an int16_t would change what is handed over.
constexpr int16_t kScrollToCell = 2;
constexpr int16_t kFirstPaneRow = 1;
constexpr int16_t kReplaceSelection = 0;
constexpr int16_t kRemoveFromSelection = 2;
constexpr int16_t kNo = 0;
constexpr int16_t kYes = 1;
constexpr double kRelativeTolerance = 1e-9;

// Copies nothing, so the text has to last until the command returns. The length counts characters,
// not bytes, and no terminator is needed for it.
HostText Borrowed(std::wstring_view text) {
    return {.length = static_cast<int32_t>(text.size()), .chars = text.data()};
}

}  // namespace

// Arguments are taken by value, so that each has an address of its own for the length of the call.
// Their types go over as they are deduced here; a caller has to pass exactly the type that the
// command reads.
template <int32_t number, typename... Arguments>
int32_t Sheet::Run(void* result, Arguments... arguments) {
    void* addresses[] = {&area_, &arguments...};
    // The plug-in gets the address of `result` itself. It can follow the pointer in it to store a
    // real, or overwrite the pointer with a whole number, which the next line turns back into an
    // integer. Only the low 32 bits survive that.
    host_.GetPlugIn().Call(number, addresses, &result);
    return static_cast<int32_t>(reinterpret_cast<intptr_t>(result));
}

// Calls the plug-in directly, because Run would pass an area as the first argument and there is
// none yet. Prepare needs `area_` and so comes last.
Sheet::Sheet(devhost::Host& host, int32_t rows) : host_(host), owns_area_(true) {
    intptr_t area = 0;
    host_.GetPlugIn().Call(CommandNumber("NewOffscreenArea"), nullptr, &area);
    area_ = static_cast<uint32_t>(area);
    Prepare(rows);
}

// `owns_area_` stays false, so the destructor leaves the window's area alone.
Sheet::Sheet(devhost::Host& host, int32_t rows, uint32_t area) : host_(host), area_(area) {
    Prepare(rows);
}

Sheet::~Sheet() {
    if (owns_area_) Run<CommandNumber("DeleteOffscreenArea")>(nullptr);
}

// The spare rows take what goes below the data. For 400 rows the sheet gets 500, and the sum of a
// ledger goes into row 401.
void Sheet::Prepare(int32_t rows) {
    Run<CommandNumber("SetAreaOption")>(nullptr, kAskToSaveOption, 0);
    Run<CommandNumber("SetAreaOption")>(nullptr, kUndoRecordingOption, 0);
    Run<CommandNumber("SetSheetProperty")>(nullptr, kRowCountProperty, rows + kSpareRows);
}

void Sheet::SetNumber(int32_t column, int32_t row, double number) {
    Run<CommandNumber("SetCellReal")>(nullptr, column, row, number);
}

void Sheet::SetText(int32_t column, int32_t row, const FormulaText& text) {
    Run<CommandNumber("SetCellText")>(nullptr, column, row, Borrowed(text.View()));
}

void Sheet::SetTime(int32_t column, int32_t row, int32_t seconds) {
    Run<CommandNumber("SetCellTime")>(nullptr, column, row, seconds);
}

void Sheet::SetBoolean(int32_t column, int32_t row, bool value) {
    // Widened from a bool, since the command gets an address and not a converted value.
    Run<CommandNumber("SetCellBoolean")>(nullptr, column, row, static_cast<int32_t>(value));
}

void Sheet::SetFormula(int32_t column, int32_t row, const FormulaText& formula) {
    Run<CommandNumber("SetCellFormula")>(nullptr, column, row, Borrowed(formula.View()));
}

void Sheet::SetVariable(int32_t column, int32_t row, std::wstring_view name) {
    Run<CommandNumber("SetCellVariable")>(nullptr, column, row, Borrowed(name));
}

void Sheet::SetName(int32_t column, int32_t row, std::wstring_view name) {
    Run<CommandNumber("SetCellName")>(nullptr, column, row, Borrowed(name), /*mode=*/0);
}

double Sheet::GetNumber(int32_t column, int32_t row) {
    // This 0 is the answer if the command stores nothing, and an Expect of 0 would accept it
    // unless there was an alert.
    double number = 0;
    Run<CommandNumber("GetCellReal")>(&number, column, row);
    return number;
}

void Sheet::SetColumnCount(int32_t columns) {
    Run<CommandNumber("SetSheetProperty")>(nullptr, kColumnCountProperty, columns);
}

void Sheet::SortRows(int32_t columns, int32_t rows) {
    // The block goes from column 1, row 1 to the given column and row.
    Run<CommandNumber("SortByKey")>(nullptr, 1, 1, columns, rows, /*rows=*/kYes, /*key=*/1,
                                    /*descending=*/kNo);
}

void Sheet::InsertRow(int32_t before) {
    Run<CommandNumber("InsertRows")>(nullptr, before, 1);
}

void Sheet::DeleteColumn(int32_t column) {
    Run<CommandNumber("DeleteColumns")>(nullptr, column, 1);
}

void Sheet::InsertCell(int32_t column, int32_t row) {
    constexpr int32_t kShiftRight = 0;
    Run<CommandNumber("InsertCells")>(nullptr, column, row, /*count=*/1, kShiftRight);
}

void Sheet::DeleteCell(int32_t column, int32_t row) {
    constexpr int32_t kShiftLeft = 2;
    Run<CommandNumber("DeleteCells")>(nullptr, column, row, /*count=*/1, kShiftLeft);
}

// The command takes parallel arrays with an entry for each field. Fields 1 and 2 give the tables 1
// and 1, the numbers 1 and 2, and two empty methods. The arrays are kept in local variables so
// that they last through the call.
void Sheet::LinkFields(const std::vector<int32_t>& fields) {
    std::vector<devhost::Value> tables;
    std::vector<devhost::Value> numbers;
    for (const int32_t field : fields) {
        tables.push_back(devhost::Value::Long(1));
        numbers.push_back(devhost::Value::Long(field));
    }
    devhost::Value table_array = devhost::Value::Array(HostKind::kLongArray, tables);
    devhost::Value field_array = devhost::Value::Array(HostKind::kLongArray, numbers);
    devhost::Value methods = devhost::Value::TextArray(std::vector<std::wstring>(fields.size()));
    Run<CommandNumber("LinkFields")>(nullptr, /*table=*/1, table_array.Record(), field_array.Record(),
                                     methods.Record());
}

void Sheet::LinkArrays(const std::vector<std::wstring_view>& names) {
    devhost::Value list = devhost::Value::TextArrayOfViews(names);
    Run<CommandNumber("LinkArrays")>(nullptr, list.Record());
}

void Sheet::ToggleAutoRecalc() {
    RunAreaCommand(kAutoRecalcCommand);
}

void Sheet::RecordUndo() {
    Run<CommandNumber("SetAreaOption")>(nullptr, kUndoRecordingOption, 1);
}

void Sheet::RunAreaCommand(int32_t command) {
    Run<CommandNumber("RunAreaCommand")>(nullptr, command);
}

void Sheet::Select(int32_t left, int32_t top, int32_t right, int32_t bottom) {
    Run<CommandNumber("SelectRange")>(nullptr, left, top, right, bottom, kReplaceSelection);
}

void Sheet::Deselect(const std::vector<double>& rows) {
    // Each row becomes a range of one cell, so the same two arrays serve as left and top and again
    // as right and bottom. Rows 3 and 7 take out A3 and A7.
    devhost::Value columns = devhost::Value::RealArray(std::vector<double>(rows.size(), 1));
    devhost::Value lines = devhost::Value::RealArray(rows);
    Run<CommandNumber("SelectRanges")>(nullptr, columns.Record(), lines.Record(), columns.Record(),
                                       lines.Record(), kRemoveFromSelection);
}

bool Sheet::IsSelected(int32_t column, int32_t row) {
    return Run<CommandNumber("IsCellSelected")>(nullptr, column, row) != 0;
}

devhost::Value Sheet::Copy() {
    HostHandle block = nullptr;
    void* addresses[] = {&area_};
    // Not done by Run, which would cut the answer to 32 bits, while a handle is a pointer and may
    // need 64.
    host_.GetPlugIn().Call(CommandNumber("SelectionToBlob"), addresses, &block);
    HostValue blob(HostKind::kBlob);
    blob.blob = {mac::GetHandleSize(block), block};
    return devhost::Value::Adopt(blob);
}

// The handle is read without a look at the kind of the value, so `cells` has to be a blob, such as
// Copy returns.
void Sheet::Paste(const devhost::Value& cells) {
    Run<CommandNumber("BlobToSelection")>(nullptr, cells.Record().blob.handle, kYes, kYes, kYes, kYes);
}

void Sheet::PasteFromClipboard() {
    Run<CommandNumber("PasteIntoSelection")>(nullptr, kYes, kYes, kYes, kYes);
}

void Sheet::ScrollToRow(int32_t row) {
    Run<CommandNumber("ScrollArea")>(nullptr, 1, row, kScrollToCell);
}

int32_t Sheet::GetTopRow() {
    return Run<CommandNumber("GetPaneRowProperty")>(nullptr, kFirstPaneRow, kFirstRowShownProperty);
}

void Sheet::Save(const std::wstring& path) {
    Run<CommandNumber("SaveDocument")>(nullptr, Borrowed(path), /*template=*/kNo, /*replace=*/kYes,
                                       kNativeFormat);
}

void Sheet::Export(const std::wstring& path, int32_t format) {
    Run<CommandNumber("ExportDocument")>(nullptr, Borrowed(path), /*replace=*/kYes, format);
}

void Sheet::OpenCopy(const std::wstring& path) {
    Run<CommandNumber("OpenDocument")>(nullptr, Borrowed(path), /*template=*/kYes);
}

void Sheet::PrintToFile(const std::wstring& path) {
    // Comes before the print command, which is given no path of its own.
    Run<CommandNumber("SetPrintOption")>(nullptr, kDestinationOption, kToFile, Borrowed(path));
    Run<CommandNumber("PrintSheet")>(nullptr);
}

void Sheet::RunPrintPreview() {
    Run<CommandNumber("RunAreaCommand")>(nullptr, kPrintPreviewCommand);
}

void Sheet::Expect(int32_t column, int32_t row, double number) {
    // The cell is read before Compare collects the alerts, so an alert that the reading itself
    // causes counts as well.
    Compare(column, row, GetNumber(column, row), number);
}

// The time comes back as a whole number. A double holds any int32_t exactly, so Compare loses
// nothing.
void Sheet::ExpectTime(int32_t column, int32_t row, int32_t seconds) {
    Compare(column, row, Run<CommandNumber("GetCellTime")>(nullptr, column, row), seconds);
}

void Sheet::Compare(int32_t column, int32_t row, double found, double number) {
    // Alerts come first, as a failed command explains more than the wrong number that follows from
    // it. Only the first one goes into the message.
    if (const auto alerts = host_.Get<devhost::Alerts>().TakeShown(); !alerts.empty()) {
        throw std::runtime_error(devhost::Encode(alerts.front(), devhost::Encoding::kUtf8));
    }
    // The tolerance grows with the expected number: 400,000 may be off by 0.0004, while 0 has to
    // be met exactly. A NaN fails the comparison and so ends in the exception.
    if (std::abs(found - number) <= kRelativeTolerance * std::abs(number)) return;
    throw std::runtime_error("column " + std::to_string(column) + ", row " + std::to_string(row) + " holds " +
                             std::to_string(found) + ", not " + std::to_string(number));
}

}  // namespace bench
