// Each figure is measured in a new process. In one that has held a sheet before, a small sheet fits into the
// memory that the heap has kept and a large one does not, and the ratio of their times then says nothing.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace bench {

/// `benchmark --measure NAME ROWS SECONDS` prints what `Measure` answers.
inline constexpr std::string_view kMeasureOption = "--measure";

/// The figure of the benchmark with that name: the milliseconds of one run, of which it makes as many as take
/// `seconds`, or the bytes of a cell. Throws std::runtime_error after a failed command or a wrong result.
[[nodiscard]] double Measure(const std::string& name, int32_t rows, double seconds);
[[nodiscard]] double MeasureInNewProcess(const std::string& name, int32_t rows, double seconds);

}  // namespace bench
