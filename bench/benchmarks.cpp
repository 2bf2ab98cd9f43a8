#include "benchmarks.h"

#include <algorithm>
#include <numeric>
#include <random>
#include <string>
#include <vector>

#include "devhost/host.h"
#include "devhost/window/area_window.h"
#include "meters.h"
#include "sample_sheets.h"
#include "sheet.h"

namespace bench {
namespace {

using devhost::Host;

/// About what the window shows.
constexpr int32_t kPageRows = 25;

class TemporaryFile {
public:
    TemporaryFile() {
        wchar_t folder[MAX_PATH + 1];
        ::GetTempPathW(std::size(folder), folder);
        path_ = folder + (L"benchmark-" + std::to_wstring(::GetCurrentProcessId()) + L".TES");
    }
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;
    ~TemporaryFile() { ::DeleteFileW(path_.c_str()); }

    [[nodiscard]] const std::wstring& Path() const { return path_; }

private:
    std::wstring path_;
};

// ---- The whole sheet ----

template <void (*fill)(Sheet&, int32_t)>
void Fill(Host& host, int32_t rows, Stopwatch& stopwatch) {
    while (stopwatch.WantsMore()) {
        Sheet sheet(host, rows);
        stopwatch.Time([&] { fill(sheet, rows); });
    }
}

enum class Keys { kRandom, kSorted, kEqual };

/// Sorts two columns: the keys, and the row that each was in.
template <Keys order>
void Sort(Host& host, int32_t rows, Stopwatch& stopwatch) {
    std::vector<int32_t> keys(rows, 1);
    if (order != Keys::kEqual) std::iota(keys.begin(), keys.end(), 1);
    if (order == Keys::kRandom) std::shuffle(keys.begin(), keys.end(), std::mt19937());
    while (stopwatch.WantsMore()) {
        Sheet sheet(host, rows);
        for (int32_t row = 1; row <= rows; ++row) {
            sheet.SetNumber(1, row, keys[row - 1]);
            sheet.SetNumber(2, row, row);
        }
        stopwatch.Time([&] { sheet.SortRows(2, rows); });
        sheet.Expect(1, rows, std::ranges::max(keys));
        sheet.Expect(1, rows, keys.at(static_cast<size_t>(sheet.GetNumber(2, rows)) - 1));
    }
}

void InsertRowAtTop(Host& host, int32_t rows, Stopwatch& stopwatch) {
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    int32_t inserted = 0;
    stopwatch.TimeRepeatedly([&] {
        sheet.InsertRow(1);
        ++inserted;
    });
    CheckLedger(sheet, rows, inserted);
}

void Save(Host& host, int32_t rows, Stopwatch& stopwatch) {
    const TemporaryFile file;
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    stopwatch.TimeRepeatedly([&] { sheet.Save(file.Path()); });
    CheckLedger(sheet, rows);
}

void Open(Host& host, int32_t rows, Stopwatch& stopwatch) {
    const TemporaryFile file;
    {
        Sheet saved(host, rows);
        FillLedger(saved, rows);
        saved.Save(file.Path());
    }
    while (stopwatch.WantsMore()) {
        Sheet sheet(host, 0);
        stopwatch.Time([&] { sheet.Open(file.Path()); });
        CheckLedger(sheet, rows);
    }
}

// ---- A few cells ----

void ChangeOneInput(Host& host, int32_t rows, Stopwatch& stopwatch) {
    Sheet sheet(host, rows);
    FillLedger(sheet, rows);
    double quantity = 0;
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

    void Redraw() { ::RedrawWindow(window_.Handle(), nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW); }
    /// From the last page to the first.
    void ScrollPage() { ScrollTo(top_row_ + 2 * kPageRows > rows_ ? 1 : top_row_ + kPageRows); }
    void Check() { CheckLedger(sheet_, rows_); }

private:
    void ScrollTo(int32_t row) {
        top_row_ = row;
        sheet_.ScrollToRow(row);
        // The area would wait for a later idle event to ask for this.
        Redraw();
    }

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
    static constexpr TimeBenchmark kBenchmarks[] = {
        {"fill numbers", Fill<FillNumbers>},
        {"fill the ledger", Fill<FillLedger>},
        {"fill the chain", Fill<FillChain>},
        {"fill the windows", Fill<FillWindows>},
        {"sort random keys", Sort<Keys::kRandom>},
        {"sort sorted keys", Sort<Keys::kSorted>},
        {"sort equal keys", Sort<Keys::kEqual>},
        {"insert a row at the top", InsertRowAtTop},
        {"save", Save},
        {"open", Open},
    };
    return kBenchmarks;
}

std::span<const TimeBenchmark> LocalBenchmarks() {
    static constexpr TimeBenchmark kBenchmarks[] = {
        {"change an input, read its row", ChangeOneInput},
        {"redraw the window", InWindow<&ShownLedger::Redraw>},
        {"scroll a page", InWindow<&ShownLedger::ScrollPage>},
    };
    return kBenchmarks;
}

std::span<const MemoryBenchmark> MemoryBenchmarks() {
    static constexpr MemoryBenchmark kBenchmarks[] = {
        {"memory of a number cell", FillNumbers, 120},
        {"memory of a formula cell", FillChain, 400},
    };
    return kBenchmarks;
}

}  // namespace bench
