#include "robustness/cases.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

#include "robustness/watchdog.h"

namespace {

uint32_t Setting(const char* name, uint32_t otherwise) {
    const char* text = std::getenv(name);
    return text ? std::strtoul(text, nullptr, 10) : otherwise;
}

}  // namespace

void Case::Note(const std::string& line) {
    notes_ += line + '\n';
}

void RunCases(uint32_t short_batch, const std::function<void(Case&)>& run) {
    const uint32_t seed = Setting("TESSERA_SEED", 1);
    const uint32_t first = Setting("TESSERA_FIRST_CASE", 0);
    const uint32_t count = Setting("TESSERA_CASES", short_batch);
    Watchdog watchdog;
    for (uint32_t number = first; number - first < count; ++number) {
        Case current(seed, number);
        const auto report = [&] {
            std::printf("In case %u of seed %u:\n%s", number, seed, current.Notes().c_str());
            std::fflush(stdout);
        };
        watchdog.Run([&] { run(current); }, report);
        if (testing::Test::HasFailure()) return report();
    }
}
