/*
 * Supplies the tables of benchmarks: a label with the function that does the work, and for memory
 * a limit in bytes. As a rule a function prepares its sheet outside the stopwatch, times one
 * action, and then checks the cells, so that wrong work does not pass for quick work. Work that
 * uses up its sheet loops on WantsMore with a new sheet for each run; work that can be repeated
 * stays on one sheet, goes through TimeRepeatedly and is checked at the end.
 */
#include "benchmarks.h"

#include <algorithm>
#include <deque>
#include <filesystem>
#include <numeric>
#include <random>
#include <stdexcept>
#include <string>
#include <vector>

#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/window/area_window.h"
#include "edits.h"
#include "idioms.h"
#include "meters.h"
#include "recalculation.h"
#include "sample_sheets.h"
#include "sheet.h"

namespace bench {
namespace {

using devhost::Host;

/// About what the window shows.
constexpr int32_t kPageRows = 25;

void Require(bool right, const char* complaint) {
    if (!right) throw std::runtime_error(complaint);
}

// Only makes up a path, and deletes what lies there at the end; the file comes from the code that
// writes to it. Declare it before the sheets that use it: locals are destroyed in reverse, so the
// file goes last.
class TemporaryFile {
public:
    explicit TemporaryFile(const std::wstring& name = L"ledger", const wchar_t* extension = L".TES") {
        wchar_t folder[MAX_PATH + 1];
        ::GetTempPathW(std::size(folder), folder);
        // The process number keeps runs side by side apart. Within one process the name has to do
        // that, so Open calls its second file "other". Process 4711 gets benchmark-ledger4711.TES
        // by default.
        path_ = folder + (L"benchmark-" + name + std::to_wstring(::GetCurrentProcessId()) + extension);
    }
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;
    ~TemporaryFile() { ::DeleteFileW(path_.c_str()); }

    [[nodiscard]] const std::wstring& Path() const { return path_; }

private:
    std::wstring path_;
};

// ---- The whole sheet ----

/// Work that makes a sheet keeps them all to its end, so that each run takes new memory as the first does.
using KeptSheets = std::deque<Sheet>;

enum class Undo { kOff, kOn };

// The filler and the undo setting are template arguments because a table entry is a bare function
// pointer, with no room for captured state. The fillers of idioms.h check their results within the
// timed call, so reading the cells counts too.
template <void (*fill)(Sheet&, int32_t), Undo undo = Undo::kOn>
void Fill(Host& host, int32_t rows, Stopwatch& stopwatch) {
    for (KeptSheets sheets; stopwatch.WantsMore();) {
        Sheet& sheet = sheets.emplace_back(host, rows);
        if (undo == Undo::kOn) sheet.RecordUndo();
        stopwatch.Time([&] { fill(sheet, rows); });
    }
}

template <void (*fill)(Sheet&, int32_t, Order), Order order>
void InOrder(Sheet& sheet, int32_t rows) {
    fill(sheet, rows, order);
}

enum class Keys { kRandom, kSorted, kReversed, kEqual };

/// Every key is in its place, beside the row that it came from, and no row is there twice.
void CheckSorted(Sheet& sheet, const std::vector<int32_t>& keys) {
    std::vector<int32_t> sorted = keys;
    std::ranges::sort(sorted);
    std::vector<bool> seen(keys.size());
    for (int32_t row = 1; row <= std::ssize(keys); ++row) {
        // Column 2 holds the row that a key started in. Keys 3, 2, 1 must end with key 1 and
        // source 3 in the first row: index 2, and keys[2] is 1. A cell that reads 0 wraps to a
        // huge index, for which at() throws before keys is read unchecked.
        const size_t source = static_cast<size_t>(sheet.GetNumber(2, row)) - 1;
        // Equal keys may change places among themselves: this asks for the right key and an unused
        // source, not for a stable sort.
        Require(!seen.at(source) && keys[source] == sorted[row - 1], "the sort has torn a row apart");
        seen[source] = true;
        sheet.Expect(1, row, sorted[row - 1]);
    }
}

/// Sorts two columns: the keys, and the row that each was in.
template <Keys order>
void Sort(Host& host, int32_t rows, Stopwatch& stopwatch) {
    std::vector<int32_t> keys(rows, 1);
    if (order != Keys::kEqual) std::iota(keys.begin(), keys.end(), 1);
    if (order == Keys::kReversed) std::ranges::reverse(keys);
    // The generator has its default seed, so each call shuffles alike and runs can be compared.
    if (order == Keys::kRandom) std::shuffle(keys.begin(), keys.end(), std::mt19937());
    while (stopwatch.WantsMore()) {
        // A sorted sheet cannot serve again, as the next run would find its keys already in place.
        Sheet sheet(host, rows);
        for (int32_t row = 1; row <= rows; ++row) {
            sheet.SetNumber(1, row, keys[row - 1]);
            sheet.SetNumber(2, row, row);
        }
        stopwatch.Time([&] { sheet.SortRows(2, rows); });
        CheckSorted(sheet, keys);
    }
}

void InsertRowAtTop(Host& host, int32_t rows, Stopwatch& stopwatch) {
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    // The stopwatch decides how often the row is inserted, so CheckLedger has to be told how far
    // the ledger has moved down.
    int32_t inserted = 0;
    stopwatch.TimeRepeatedly([&] {
        sheet.InsertRow(1);
        ++inserted;
    });
    CheckLedger(sheet, rows, inserted);
}

void Save(Host& host, int32_t rows, Stopwatch& stopwatch) {
    const TemporaryFile file;
    {
        Sheet sheet(host, rows);
        FillLedger(sheet, rows);
        stopwatch.TimeRepeatedly([&] { sheet.Save(file.Path()); });
    }
    Sheet opened(host, 0);
    opened.OpenCopy(file.Path());
    CheckLedger(opened, rows);
}

void Open(Host& host, int32_t rows, Stopwatch& stopwatch) {
    const TemporaryFile file;
    const TemporaryFile other_file(L"other");
    Sheet saved(host, rows);
    FillLedger(saved, rows);
    saved.Save(file.Path());
    // Lets go of the first file, but not of its memory.
    saved.Save(other_file.Path());
    for (KeptSheets sheets; stopwatch.WantsMore();) {
        Sheet& sheet = sheets.emplace_back(host, 0);
        stopwatch.Time([&] { sheet.OpenCopy(file.Path()); });
        CheckLedger(sheet, rows);
    }
}

void Print(Host& host, int32_t rows, Stopwatch& stopwatch) {
    const TemporaryFile file;
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    stopwatch.TimeRepeatedly([&] { sheet.PrintToFile(file.Path()); });
    CheckLedger(sheet, rows);
    // Tells printed rows from an almost empty file: 1000 rows must give more than 100,000 bytes.
    constexpr uintmax_t kFewestBytesPerRow = 100;
    Require(std::filesystem::file_size(file.Path()) > rows * kFewestBytesPerRow, "the rows were not printed");
}

// The number goes to Sheet::Export, the extension into the file's name. The constants stand at
// namespace scope because a reference as a template argument needs an object with static storage.
struct ExchangeFormat {
    int32_t number;
    const wchar_t* extension;
};
constexpr ExchangeFormat kText{1, L".TXT"};
constexpr ExchangeFormat kSylk{2, L".SLK"};
constexpr ExchangeFormat kHtml{3, L".HTM"};

template <const ExchangeFormat& format>
void Export(Host& host, int32_t rows, Stopwatch& stopwatch) {
    const TemporaryFile file(L"ledger", format.extension);
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    stopwatch.TimeRepeatedly([&] { sheet.Export(file.Path(), format.number); });
    CheckLedger(sheet, rows);
}

template <const ExchangeFormat& format>
void Import(Host& host, int32_t rows, Stopwatch& stopwatch) {
    const TemporaryFile file(L"ledger", format.extension);
    Sheet exported(host, rows);
    FillLedger(exported, rows);
    exported.Export(file.Path(), format.number);
    for (KeptSheets sheets; stopwatch.WantsMore();) {
        Sheet& sheet = sheets.emplace_back(host, 0);
        stopwatch.Time([&] { sheet.OpenCopy(file.Path()); });
        // Looks at a cell in the last row, which an import that stopped early would not have
        // filled. The exported sheet itself supplies the expected value.
        sheet.Expect(4, rows, exported.GetNumber(4, rows));
    }
}

// ---- A few cells ----

void TurnPreviewPage(Host& host, int32_t rows, Stopwatch& stopwatch) {
    constexpr int32_t kRowsOfTwoPages = 120;
    constexpr int kTurnsPerVisit = 20;
    // Without a second page bNext would have nowhere to go. Even turns go forward and odd ones
    // back, so from the first page all 20 turns swing between two pages.
    rows = std::max(rows, kRowsOfTwoPages);
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    devhost::Forms& forms = host.Get<devhost::Forms>();
    while (stopwatch.WantsMore()) {
        // The steps are laid down first and carried out while RunPrintPreview runs. Steps around
        // each click start and stop the stopwatch, which leaves opening and closing the preview
        // out of the time.
        devhost::Visit& visit = forms.Expect(L"TSPrintPreview");
        for (int turn = 0; turn < kTurnsPerVisit; ++turn) {
            visit.Then([&](devhost::Form&) { stopwatch.Start(); })
                .Click(turn % 2 == 0 ? L"bNext" : L"bPrevious")
                .Then([&](devhost::Form&) { stopwatch.Stop(); });
        }
        visit.Escape();
        sheet.RunPrintPreview();
        forms.GiveUpExpected();
        Require(!forms.HasReports(), "the preview turned no page");
    }
}

void ChangeOneInput(Host& host, int32_t rows, Stopwatch& stopwatch) {
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    double quantity = 0;
    // The quantity rises with each run, so that none enters the value already there.
    stopwatch.TimeRepeatedly([&] { ChangeLedgerRow(sheet, rows / 2 + 1, ++quantity); });
}

/// A ledger in a window on the screen, scrolled to its middle.
class ShownLedger {
public:
    ShownLedger(Host& host, int32_t rows)
        : window_(host, L"Benchmark"), sheet_(host, rows, window_.Reference()), rows_(rows) {
        FillLedger(sheet_, rows);
        window_.Show();
        window_.Pump();
        ScrollTo(rows / 2 + 1);
    }

    // RDW_UPDATENOW has the window painted before the call returns; otherwise the painting could
    // fall outside the timing. The nulls stand for the whole client area.
    void Redraw() { ::RedrawWindow(window_.Handle(), nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW); }
    /// From the last page to the first.
    void ScrollPage() { ScrollTo(top_row_ + 2 * kPageRows > rows_ ? 1 : top_row_ + kPageRows); }
    void Check() {
        Require(sheet_.GetTopRow() == top_row_, "the window shows the wrong rows");
        Require(RedrawReachesCells(), "the window was not drawn");
        CheckLedger(sheet_, rows_);
    }

private:
    void ScrollTo(int32_t row) {
        top_row_ = row;
        sheet_.ScrollToRow(row);
        // The area would wait for a later idle event to ask for this.
        Redraw();
    }

    bool RedrawReachesCells() {
        constexpr POINT kAmongCells = {200, 400};
        constexpr COLORREF kStain = RGB(255, 0, 255);
        const HDC context = ::GetDC(window_.Handle());
        ::SetPixel(context, kAmongCells.x, kAmongCells.y, kStain);
        // The stain must be seen before its absence can prove a redraw. For a point outside the
        // clipping region GetPixel gives CLR_INVALID, which differs from kStain, so the second
        // test alone would pass with nothing drawn.
        const bool stained = ::GetPixel(context, kAmongCells.x, kAmongCells.y) == kStain;
        Redraw();
        const bool cleaned = ::GetPixel(context, kAmongCells.x, kAmongCells.y) != kStain;
        ::ReleaseDC(window_.Handle(), context);
        return stained && cleaned;
    }

    // Must come before sheet_, which is built from its Reference() and destroyed first.
    devhost::AreaWindow window_;
    Sheet sheet_;
    int32_t rows_;
    int32_t top_row_ = 1;
};

template <void (ShownLedger::*work)()>
void InWindow(Host& host, int32_t rows, Stopwatch& stopwatch) {
    ShownLedger ledger(host, rows);
    stopwatch.TimeRepeatedly([&] { (ledger.*work)(); });
    ledger.Check();
}

}  // namespace

std::span<const TimeBenchmark> WholeSheetBenchmarks() {
    // Static, because the span only points at the array and outlives the call.
    static constexpr TimeBenchmark kBenchmarks[] = {
        {"fill numbers", Fill<FillNumbers>},
        {"fill numbers, undo off", Fill<FillNumbers, Undo::kOff>},
        {"fill the ledger", Fill<FillLedger>},
        {"fill the chain", Fill<FillChain>},
        {"fill the windows", Fill<FillWindows>},
        {"totals by rows", Fill<InOrder<FillRunningTotals, Order::kByRows>>},
        {"totals by columns", Fill<InOrder<FillRunningTotals, Order::kByColumns>>},
        {"shares by rows", Fill<InOrder<FillShares, Order::kByRows>>},
        {"shares by columns", Fill<InOrder<FillShares, Order::kByColumns>>},
        {"look-ups by rows", Fill<InOrder<FillLookups, Order::kByRows>>},
        {"look-ups by columns", Fill<InOrder<FillLookups, Order::kByColumns>>},
        {"searches by rows", Fill<InOrder<FillSearches, Order::kByRows>>},
        {"searches by columns", Fill<InOrder<FillSearches, Order::kByColumns>>},
        {"totals, formulas first", Fill<InOrder<FillRunningTotals, Order::kFormulasFirst>>},
        {"fill a chain with a name", Fill<FillNamedChain>},
        {"fill a failing chain", Fill<FillFailingChain>},
        {"look-ups of texts", Fill<FillTextLookups>},
        {"searches for beginnings", Fill<FillTextSearches>},
        {"totals of times", Fill<FillTimeTotals>},
        {"deviations by columns", Fill<FillDeviations>},
        {"search the host's records", SearchRecords},
        {"search an array of the host", SearchArray},
        {"change a cell with many readers", ChangeUnderManyReaders},
        {"read a circle cell by cell", ReadCircle},
        {"totals from each row down", Fill<FillRemainders>},
        {"totals of two columns", Fill<FillTotalsOfTwoColumns>},
        {"searches from each row down", Fill<FillNextRows>},
        {"searches beside a variable", Fill<FillSearchesBesideVariable>},
        {"counts of booleans", Fill<FillBooleanCounts>},
        {"a chain with a name, by hand", Fill<FillNamedChainByHand>},
        {"a failing chain, by hand", Fill<FillFailingChainByHand>},
        {"sort random keys", Sort<Keys::kRandom>},
        {"sort sorted keys", Sort<Keys::kSorted>},
        {"sort reversed keys", Sort<Keys::kReversed>},
        {"sort equal keys", Sort<Keys::kEqual>},
        {"insert a row at the top", InsertRowAtTop},
        {"paste styled rows", PasteStyledRows},
        {"undo a column's deletion", UndoColumnDeletion},
        {"undo clearing formulas", UndoClearing},
        {"undo a pasted text", UndoTextPaste},
        {"remove many ranges", RemoveManyRanges},
        {"save", Save},
        {"open", Open},
        {"export text", Export<kText>},
        {"export SYLK", Export<kSylk>},
        {"export HTML", Export<kHtml>},
        {"import text", Import<kText>},
        {"import SYLK", Import<kSylk>},
    };
    return kBenchmarks;
}

// FillTotalsToTheRight takes the row count that Fill passes on as a number of columns, so the size
// given here sets its width.
std::span<const TimeBenchmark> SlowBenchmarks() {
    static constexpr TimeBenchmark kBenchmarks[] = {
        {"print to a file", Print},
        {"totals to the right", Fill<FillTotalsToTheRight>},
        {"searches among failures", Fill<FillSearchesAmongFailures>},
    };
    return kBenchmarks;
}

std::span<const TimeBenchmark> LocalBenchmarks() {
    static constexpr TimeBenchmark kBenchmarks[] = {
        {"change an input, read its row", ChangeOneInput},
        {"style a cell, with undo", StyleOneCell},
        {"paste a cell, with undo", PasteOneCell},
        {"insert and delete a cell, with undo", ShiftOneRow},
        {"redraw the window", InWindow<&ShownLedger::Redraw>},
        {"scroll a page", InWindow<&ShownLedger::ScrollPage>},
        {"turn a page of the preview", TurnPreviewPage},
    };
    return kBenchmarks;
}

// The fillers have to put one cell in each row, or a figure per cell would be off.
// FillUnlikeFormulas does so in column A.
std::span<const MemoryBenchmark> MemoryBenchmarks() {
    static constexpr MemoryBenchmark kBenchmarks[] = {
        {"memory of a number cell", FillNumbers, 120},
        {"memory of a formula cell", FillChain, 400},
        {"the same with code of its own", FillUnlikeFormulas, 400},
    };
    return kBenchmarks;
}

}  // namespace bench
