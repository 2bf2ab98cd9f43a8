/*
 * Times edits and their undoing. The functions that undo work in rounds: they make the edit
 * untimed, time the kUndo command, and check that the cells are back. The last three prepare one
 * ledger, record undo from then on, and repeat an edit that should leave its values as they were,
 * so one CheckLedger at the end holds however many runs the stopwatch asks for.
 */
#include "edits.h"

#include <stdexcept>

#include "devhost/host.h"
#include "devhost/pasteboards/pasteboards.h"
#include "devhost/window/area_window.h"
#include "meters.h"
#include "sample_sheets.h"
#include "sheet.h"

namespace bench {
namespace {

constexpr int32_t kUndo = 1;
constexpr int32_t kBold = 196;
constexpr int32_t kBorderPreset = 203;
constexpr int32_t kClearAll = 234;
constexpr int32_t kRowStep = 10;
/// So wide that its style is kept as a range's.
constexpr int32_t kRowWidth = 8;

}  // namespace

void PasteStyledRows(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    while (stopwatch.WantsMore()) {
        Sheet sheet(host, rows);
        sheet.RecordUndo();
        for (int32_t column = 1; column <= kRowWidth; ++column) sheet.SetNumber(column, 1, column);
        sheet.Select(1, 1, kRowWidth, 1);
        sheet.RunAreaCommand(kBold);
        sheet.RunAreaCommand(kBorderPreset);
        const devhost::Value first_row = sheet.Copy();
        stopwatch.Time([&] {
            // Pastes at rows 10, 20 and so on. The check below looks at the last of them, 1230 for
            // 1234 rows, where column 8 must hold 8 as in the first row. This needs at least ten
            // rows.
            for (int32_t row = kRowStep; row <= rows; row += kRowStep) {
                sheet.Select(1, row, kRowWidth, row);
                sheet.Paste(first_row);
            }
        });
        sheet.Expect(kRowWidth, rows - rows % kRowStep, kRowWidth);
    }
}

void UndoColumnDeletion(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    while (stopwatch.WantsMore()) {
        Sheet sheet(host, rows);
        FillNumbers(sheet, rows);
        const double last = sheet.GetNumber(1, rows);
        sheet.RecordUndo();
        sheet.DeleteColumn(1);
        stopwatch.Time([&] { sheet.RunAreaCommand(kUndo); });
        sheet.Expect(1, rows, last);
    }
}

void UndoClearing(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    while (stopwatch.WantsMore()) {
        Sheet sheet(host, rows);
        FillLedger(sheet, rows);
        sheet.RecordUndo();
        sheet.Select(1, 1, 4, rows);
        sheet.RunAreaCommand(kClearAll);
        // Makes sure that the cells were really cleared; otherwise an undo that did nothing would
        // pass the check below.
        sheet.Expect(4, rows, 0);
        stopwatch.Time([&] { sheet.RunAreaCommand(kUndo); });
        CheckLedger(sheet, rows);
    }
}

void UndoTextPaste(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    std::wstring lines;
    for (int32_t row = 1; row <= rows; ++row)
        lines += std::to_wstring(row) + L"\tLamp\t" + std::to_wstring(2 * row) + L'\r';
    devhost::AreaWindow window(host, L"Benchmark");
    Sheet sheet(host, rows, window.Reference());
    window.Show();
    window.Pump();
    sheet.RecordUndo();
    while (stopwatch.WantsMore()) {
        host.Get<devhost::Pasteboards>().Clipboard().PutText(lines);
        sheet.Select(1, 1, 1, 1);
        sheet.PasteFromClipboard();
        sheet.Expect(3, rows, 2 * rows);
        stopwatch.Time([&] { sheet.RunAreaCommand(kUndo); });
        // Also the precondition of the next round, which pastes into the same sheet: were the
        // texts still there, its check of the paste would prove nothing.
        sheet.Expect(3, rows, 0);
    }
}

void RemoveManyRanges(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    std::vector<double> removed;
    for (int32_t row = kRowStep; row <= rows; row += kRowStep) removed.push_back(row);
    Sheet sheet(host, rows);
    stopwatch.TimeRepeatedly([&] {
        // Selects everything anew in each run, so that Deselect has the same rows to take out
        // again. As it comes last, the selection checked below has the gaps: row 10 is out, row 11
        // is in.
        sheet.Select(1, 1, 2, rows);
        sheet.Deselect(removed);
    });
    if (sheet.IsSelected(1, kRowStep) || !sheet.IsSelected(1, kRowStep + 1))
        throw std::runtime_error("the wrong cells are selected");
}

void StyleOneCell(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    sheet.RecordUndo();
    sheet.Select(1, rows / 2 + 1, 1, rows / 2 + 1);
    stopwatch.TimeRepeatedly([&] { sheet.RunAreaCommand(kBold); });
    CheckLedger(sheet, rows);
}

void PasteOneCell(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    sheet.RecordUndo();
    sheet.Select(1, rows / 2 + 1, 1, rows / 2 + 1);
    sheet.RunAreaCommand(kBold);
    const devhost::Value cell = sheet.Copy();
    // Pastes the cell onto itself, so its value stays the same after any number of runs.
    stopwatch.TimeRepeatedly([&] { sheet.Paste(cell); });
    CheckLedger(sheet, rows);
}

void ShiftOneRow(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    sheet.RecordUndo();
    stopwatch.TimeRepeatedly([&] {
        // The pair must stay together and name the same place, as a lone insertion would shift the
        // ledger a little further with each run.
        sheet.InsertCell(1, rows / 2 + 1);
        sheet.DeleteCell(1, rows / 2 + 1);
    });
    CheckLedger(sheet, rows);
}

}  // namespace bench
