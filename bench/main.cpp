// Measures Tessera.dll through the dev host and prints the tables of docs/benchmarks.md.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <stdexcept>
#include <string_view>

#include "benchmarks.h"
#include "devhost/host.h"
#include "meters.h"
#include "sheet.h"

namespace bench {
namespace {

constexpr char kUsage[] =
    "Usage: benchmark [ROWS [PART-OF-A-NAME]]    ROWS is 400 or more, by default 400000\n";
constexpr int32_t kStandardRows = 400'000;
constexpr int kRounds = 3;
/// A round at the standard size lasts at least this long.
constexpr double kRoundSeconds = 0.5;

/// How much longer some work may take on a sheet that is `size_factor` times as large.
struct Growth {
    int32_t size_factor;
    double most_ratio;
};

constexpr Growth kWholeSheetGrowth = {4, 5.5};
constexpr Growth kLocalGrowth = {400, 2};

class Report {
public:
    Report(devhost::Host& host, int32_t rows, std::string_view filter)
        : host_(host), rows_(rows), filter_(filter) {}

    void PrintTimes(std::span<const TimeBenchmark> benchmarks, Growth growth) const {
        const int32_t fewer_rows = rows_ / growth.size_factor;
        std::printf("| %-29s | %6d rows, ms | %6d rows, ms | Ratio | At most |\n", "Work", fewer_rows, rows_);
        std::puts("|---|--:|--:|--:|---|");
        for (const TimeBenchmark& benchmark : benchmarks) {
            if (!IsWanted(benchmark.name)) continue;
            double small = std::numeric_limits<double>::max();
            double large = small;
            for (int round = 0; round < kRounds; ++round) {
                small = std::min(small, MillisecondsOf(benchmark, fewer_rows));
                large = std::min(large, MillisecondsOf(benchmark, rows_));
            }
            std::printf("| %-29s | %15.4g | %15.4g | %5.2f | %7g%s |\n", benchmark.name, small, large,
                        large / small, growth.most_ratio, Verdict(large / small, growth.most_ratio));
            std::fflush(stdout);
        }
        std::puts("");
    }

    void PrintMemory(std::span<const MemoryBenchmark> benchmarks) const {
        std::printf("| %-29s | Bytes | At most |\n|---|--:|---|\n", "Undo off");
        for (const MemoryBenchmark& benchmark : benchmarks) {
            if (!IsWanted(benchmark.name)) continue;
            Sheet sheet(host_, rows_);
            const int64_t before = CountHeapBytes();
            benchmark.fill(sheet, rows_);
            const double bytes = static_cast<double>(CountHeapBytes() - before) / rows_;
            std::printf("| %-29s | %5.0f | %7d%s |\n", benchmark.name, bytes, benchmark.most_bytes,
                        Verdict(bytes, benchmark.most_bytes));
        }
    }

private:
    static const char* Verdict(double figure, double limit) { return figure <= limit ? "" : ", missed"; }

    bool IsWanted(std::string_view name) const { return name.find(filter_) != name.npos; }

    double MillisecondsOf(const TimeBenchmark& benchmark, int32_t rows) const {
        Stopwatch stopwatch(kRoundSeconds * rows_ / kStandardRows);
        benchmark.run(host_, rows, stopwatch);
        return 1000 * stopwatch.SecondsPerRun();
    }

    devhost::Host& host_;
    int32_t rows_;
    std::string_view filter_;
};

void Run(int32_t rows, std::string_view filter) {
    devhost::Host host(devhost::PlugInLibrary::Load(devhost::ProgramFolder() + L"Tessera.dll"));
    if (!host.GetPlugIn().Start()) throw std::runtime_error("the plug-in refused to start");

    const Report report(host, rows, filter);
    report.PrintTimes(WholeSheetBenchmarks(), kWholeSheetGrowth);
    report.PrintTimes(LocalBenchmarks(), kLocalGrowth);
    report.PrintMemory(MemoryBenchmarks());
}

}  // namespace
}  // namespace bench

/// A missed limit is only reported. A failed command or a wrong result ends the program with status 1.
int main(int count, char** arguments) {
    const int32_t rows = count > 1 ? std::atoi(arguments[1]) : bench::kStandardRows;
    if (count > 3 || rows < bench::kLocalGrowth.size_factor) {
        std::fputs(bench::kUsage, stderr);
        return 2;
    }
    try {
        bench::Run(rows, count > 2 ? arguments[2] : "");
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "benchmark: %s\n", error.what());
        return 1;
    }
}
