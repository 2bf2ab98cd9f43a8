/*
 * Gets one figure for a named benchmark, in this process or in a new one. Measure starts the
 * plug-in in a host of its own, looks the name up among the time benchmarks and then the memory
 * benchmarks, and runs the first match. MeasureInNewProcess has benchmark.exe do the same and
 * reads the printed figure from a pipe.
 */
#include "measurement.h"

#include <cstdio>
#include <optional>
#include <stdexcept>

#include "benchmarks.h"
#include "devhost/host.h"
#include "meters.h"
#include "sheet.h"

namespace bench {
namespace {

// The benchmark decides what counts as a run. It has to complete at least one, or the division is
// 0 by 0.
double MillisecondsPerRun(devhost::Host& host, const TimeBenchmark& benchmark, int32_t rows, double seconds) {
    Stopwatch stopwatch(seconds);
    benchmark.run(host, rows, stopwatch);
    return 1000 * stopwatch.SecondsPerRun();
}

// The sheet exists before the first count, so the figure leaves out what an empty one takes.
// Growth of 8,000,000 bytes over 400,000 rows gives 20.
double BytesPerCell(devhost::Host& host, const MemoryBenchmark& benchmark, int32_t rows) {
    Sheet sheet(host, rows);
    const int64_t before = CountPrivateBytes();
    benchmark.fill(sheet, rows);
    return static_cast<double>(CountPrivateBytes() - before) / rows;
}

/// What the command prints; nothing if it fails.
std::optional<double> FigureFrom(const std::wstring& command) {
    std::FILE* const output = ::_wpopen(command.c_str(), L"r");
    double figure = 0;
    const bool answered = output && std::fscanf(output, "%lf", &figure) == 1;
    // The pipe is closed before `answered` is looked at, so that this also happens when no number
    // came. A number from a process with a status other than 0 is dropped.
    return output && ::_pclose(output) == 0 && answered ? std::optional(figure) : std::nullopt;
}

}  // namespace

double Measure(const std::string& name, int32_t rows, double seconds) {
    devhost::Host host(devhost::PlugInLibrary::Load(devhost::ProgramFolder() + L"Tessera.dll"));
    if (!host.GetPlugIn().Start()) throw std::runtime_error("the plug-in refused to start");

    for (const auto benchmarks : {WholeSheetBenchmarks(), SlowBenchmarks(), LocalBenchmarks()}) {
        for (const TimeBenchmark& benchmark : benchmarks) {
            if (benchmark.name == name) return MillisecondsPerRun(host, benchmark, rows, seconds);
        }
    }
    for (const MemoryBenchmark& benchmark : MemoryBenchmarks()) {
        if (benchmark.name == name) return BytesPerCell(host, benchmark, rows);
    }
    throw std::runtime_error("there is no such benchmark");
}

double MeasureInNewProcess(const std::string& name, int32_t rows, double seconds) {
    // The name needs quotes because it may hold spaces, as "fill numbers" does.
    const std::string arguments = std::string(kMeasureOption) + " \"" + name + "\" " + std::to_string(rows) +
                                  " " + std::to_string(seconds);
    // The command interpreter takes the outermost quotes off.
    const std::wstring command = L"\"\"" + devhost::ProgramFolder() + L"benchmark.exe\" " +
                                 std::wstring(arguments.begin(), arguments.end()) + L"\"";
    // On a loaded machine, Wine now and then fails to start a program.
    for (int tries = 3; tries > 0; --tries) {
        if (const std::optional<double> figure = FigureFrom(command)) return *figure;
    }
    throw std::runtime_error('"' + name + "\" failed");
}

}  // namespace bench
