// Measures Tessera.dll through the dev host and prints the tables of docs/benchmarks.md.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <stdexcept>
#include <string>
#include <string_view>

#include "benchmarks.h"
#include "measurement.h"

namespace bench {
namespace {

constexpr char kUsage[] =
    "Usage: benchmark [ROWS [PART-OF-A-NAME]]    ROWS is 400 or more, by default 400000\n"
    "       benchmark --check-commands           fails if commands cost much more than their work\n";
constexpr std::string_view kCheckOption = "--check-commands";
constexpr int32_t kStandardRows = 400'000;
constexpr int32_t kRowsPerSlowRow = 10;

/// How much longer some work may take on a sheet that is `size_factor` times as large.
struct Growth {
    int32_t size_factor;
    double most_ratio;
};

constexpr Growth kWholeSheetGrowth = {4, 5.5};
constexpr Growth kLocalGrowth = {400, 2};
constexpr int32_t kFewestRows = kLocalGrowth.size_factor;

/// A time is the best of `count` rounds, whose work takes at least `seconds` each.
struct Rounds {
    int count;
    double seconds;
    double (*measure)(const std::string& name, int32_t rows, double seconds);
};

/// A round lasts 30 ticks of the clock or more.
constexpr Rounds kMeasuringRounds = {3, 0.5, MeasureInNewProcess};
/// For the fewest rows. It ends with the first tick, and so only checks the work.
constexpr Rounds kTrialRound = {1, 0.001, Measure};

class Report {
public:
    Report(int32_t rows, std::string_view filter)
        : rows_(rows), filter_(filter), rounds_(rows == kFewestRows ? kTrialRound : kMeasuringRounds) {}

    void PrintTimes(std::span<const TimeBenchmark> benchmarks, Growth growth, int32_t rows) const {
        const int32_t fewer_rows = rows / growth.size_factor;
        std::printf("| %-29s | %6d rows, ms | %6d rows, ms | Ratio | At most |\n", "Work", fewer_rows, rows);
        std::puts("|---|--:|--:|--:|---|");
        for (const TimeBenchmark& benchmark : benchmarks) {
            if (!IsWanted(benchmark.name)) continue;
            double small = std::numeric_limits<double>::max();
            double large = small;
            for (int round = 0; round < rounds_.count; ++round) {
                small = std::min(small, rounds_.measure(benchmark.name, fewer_rows, rounds_.seconds));
                large = std::min(large, rounds_.measure(benchmark.name, rows, rounds_.seconds));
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
            const double bytes = rounds_.measure(benchmark.name, rows_, /*seconds=*/0);
            std::printf("| %-29s | %5.0f | %7d%s |\n", benchmark.name, bytes, benchmark.most_bytes,
                        Verdict(bytes, benchmark.most_bytes));
        }
    }

private:
    static const char* Verdict(double figure, double limit) { return figure <= limit ? "" : ", missed"; }

    bool IsWanted(std::string_view name) const { return name.find(filter_) != name.npos; }

    int32_t rows_;
    std::string_view filter_;
    Rounds rounds_;
};

/// What a command costs shows in no growth, but in how work by commands compares with work without any. The
/// limits lie between what is measured and twice that.
struct Comparison {
    const char* by_commands;
    const char* other;
    double most_ratio;
};

constexpr Comparison kComparisons[] = {
    {"fill numbers", "open", 0.55},
    {"fill the ledger", "open", 3.5},
};

/// Both kinds of work take turns, as the machine may have more to do at times. On some machines the same work
/// takes half as long again in every other process, so that a ratio that is too high gets further rounds.
int CheckCommands() {
    constexpr int32_t kRows = 50'000;
    constexpr int kRounds = 5;
    constexpr int kMostRounds = 20;
    int missed = 0;
    for (const auto& [by_commands, other, most_ratio] : kComparisons) {
        double ours = std::numeric_limits<double>::max();
        double others = ours;
        for (int round = 0; round < kRounds || (round < kMostRounds && ours / others > most_ratio); ++round) {
            ours = std::min(ours, MeasureInNewProcess(by_commands, kRows, kMeasuringRounds.seconds));
            others = std::min(others, MeasureInNewProcess(other, kRows, kMeasuringRounds.seconds));
        }
        std::printf("\"%s\" takes %.2f times as long as \"%s\", and may take %g.\n", by_commands,
                    ours / others, other, most_ratio);
        missed += ours / others > most_ratio;
    }
    return missed > 0 ? 1 : 0;
}

int Run(int count, char** arguments) {
    if (count == 2 && arguments[1] == kCheckOption) return CheckCommands();
    if (count == 5 && arguments[1] == kMeasureOption) {
        std::printf("%g\n", Measure(arguments[2], std::atoi(arguments[3]), std::atof(arguments[4])));
        return 0;
    }
    const int32_t rows = count > 1 ? std::atoi(arguments[1]) : kStandardRows;
    if (count > 3 || rows < kFewestRows) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    const Report report(rows, count > 2 ? arguments[2] : "");
    report.PrintTimes(WholeSheetBenchmarks(), kWholeSheetGrowth, rows);
    report.PrintTimes(SlowBenchmarks(), kWholeSheetGrowth, rows / kRowsPerSlowRow);
    report.PrintTimes(LocalBenchmarks(), kLocalGrowth, rows);
    report.PrintMemory(MemoryBenchmarks());
    return 0;
}

}  // namespace
}  // namespace bench

/// A missed limit is only reported. A failed command or a wrong result ends the program with status 1.
int main(int count, char** arguments) {
    try {
        return bench::Run(count, arguments);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "benchmark: %s\n", error.what());
        return 1;
    }
}
