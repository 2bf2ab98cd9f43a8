#pragma once

#include <cstdint>
#include <span>

namespace devhost {
class Host;
}

namespace bench {

class Sheet;
class Stopwatch;

struct TimeBenchmark {
    const char* name;
    /// Times the work on a sheet of that many rows, until the stopwatch has enough.
    void (*run)(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);
};

struct MemoryBenchmark {
    const char* name;
    /// Fills one cell a row.
    void (*fill)(Sheet& sheet, int32_t rows);
    int32_t most_bytes;
};

/// Work on the whole sheet, whose time may grow with it.
[[nodiscard]] std::span<const TimeBenchmark> WholeSheetBenchmarks();
/// The same, but so slow for each row, or column, that it gets a tenth of them.
[[nodiscard]] std::span<const TimeBenchmark> SlowBenchmarks();
/// Work on a few cells, whose time should not depend on the rest.
[[nodiscard]] std::span<const TimeBenchmark> LocalBenchmarks();
[[nodiscard]] std::span<const MemoryBenchmark> MemoryBenchmarks();

}  // namespace bench
