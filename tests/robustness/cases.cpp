/*
 * Runs a batch of numbered cases and stops at the first sign of trouble. Each case draws from a
 * generator of its own, runs through one shared watchdog and collects notes, which are printed if
 * it fails. The heaps are validated after every 500 cases and after the last, so damage may show
 * only some hundreds of cases after it was done.
 */
#include "robustness/cases.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "robustness/watchdog.h"

namespace {

constexpr uint32_t kCasesPerHeapCheck = 500;

uint32_t Setting(const char* name, uint32_t otherwise) {
    const char* text = std::getenv(name);
    return text ? std::strtoul(text, nullptr, 10) : otherwise;
}

/// With `WINEDEBUG=warn+heap` this finds a byte written beyond any block that is still in use.
bool HeapsAreSound() {
    std::vector<HANDLE> heaps(::GetProcessHeaps(0, nullptr));
    ::GetProcessHeaps(static_cast<DWORD>(heaps.size()), heaps.data());
    return std::ranges::all_of(heaps, [](HANDLE heap) { return ::HeapValidate(heap, 0, nullptr); });
}

}  // namespace

void Case::Note(const std::string& line) {
    notes_ += line + '\n';
}

void RunCases(uint32_t short_batch, const std::function<void(Case&)>& run) {
    const uint32_t seed = Setting("TESSERA_SEED", 1);
    const uint32_t first = Setting("TESSERA_FIRST_CASE", 0);
    const uint32_t count = Setting("TESSERA_CASES", short_batch);
    const std::chrono::seconds time(Setting("TESSERA_SECONDS", UINT32_MAX));
    const auto start = std::chrono::steady_clock::now();
    Watchdog watchdog;
    // The unsigned difference counts the cases done, so the numbers may wrap: from 4294967295 with
    // a count of 2, that case runs and then case 0.
    for (uint32_t number = first; number - first < count; ++number) {
        Case current(seed, number);
        const auto report = [&] {
            std::printf("In case %u of seed %u:\n%s", number, seed, current.Notes().c_str());
            std::fflush(stdout);
        };
        watchdog.Run([&] { run(current); }, report);
        if (testing::Test::HasFailure()) return report();
        const uint32_t done = number - first + 1;
        const bool is_time_up = std::chrono::steady_clock::now() - start > time;
        if (done % kCasesPerHeapCheck == 0 || done == count || is_time_up) {
            // A failed ASSERT_TRUE also returns from RunCases, so the batch ends here.
            ASSERT_TRUE(HeapsAreSound()) << "after case " << number << " of seed " << seed;
        }
        if (is_time_up) return void(std::printf("%u cases have run.\n", done));
    }
}
