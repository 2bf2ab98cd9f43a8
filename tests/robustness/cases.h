// Runs numbered, repeatable cases under a watchdog. The environment can change the batch:
//
//   TESSERA_CASES        how many cases each test runs, in place of its short batch
//   TESSERA_SECONDS      ends each test's cases after so long, and prints how many there were
//   TESSERA_SEED         chooses other cases; 1 unless set
//   TESSERA_FIRST_CASE   the number to begin with, to repeat a case that failed
#pragma once

#include <cstdint>
#include <functional>
#include <iterator>
#include <random>
#include <string>

/// One case. What it draws depends on nothing but the seed and its number.
class Case {
public:
    Case(uint32_t seed, uint32_t number) : number_(number), random_(uint64_t{seed} << 32 | number) {}

    [[nodiscard]] uint32_t Number() const { return number_; }

    size_t Below(size_t limit) { return random_() % limit; }
    bool OneIn(size_t count) { return Below(count) == 0; }
    template <typename Items>
    const auto& OneOf(const Items& items) {
        return items[Below(std::size(items))];
    }

    /// Adds a line to what is printed if the case fails, crashes or hangs.
    void Note(const std::string& line);
    [[nodiscard]] const std::string& Notes() const { return notes_; }

private:
    uint32_t number_;
    std::mt19937_64 random_;
    std::string notes_;
};

/// Stops at the first case that fails, and soon after one that damages a heap. One that hangs or takes memory
/// beyond reason ends the program with a backtrace.
void RunCases(uint32_t short_batch, const std::function<void(Case&)>& run);
