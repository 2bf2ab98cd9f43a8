/*
 * Handles the rare cases of nested computations: one that ends out of turn or was read too early,
 * and results that hang on it.
 */
#include "model/formula/under_way.h"

#include <algorithm>

void tsUnderWay::EndAmongOthers() {
    // The host's processes take turns, each on a stack of its own, so a newer one may go on.
    tsUnderWay** place = &innermost_;
    while (*place != this) place = &(*place)->outer_;
    *place = outer_;
    // Goes before `Add`, which skips numbers not in this set, so the outer one does not inherit a
    // number that has just ended.
    read_early_.erase(number_);
    if (outer_) outer_->Add(hangs_on_);
}

void tsUnderWay::NoteReading() const {
    read_early_.insert(number_);
    NoteReading({number_});
}

void tsUnderWay::Add(const Numbers& numbers) {
    for (const uint64_t number : numbers) {
        if (IsAwaitedBy(number) || !read_early_.contains(number)) continue;
        auto before = hangs_on_.before_begin();
        auto next = hangs_on_.begin();
        while (next != hangs_on_.end() && *next < number) before = next++;
        // Keeps the list ascending and without duplicates: 5 goes between 3 and 8.
        if (next == hangs_on_.end() || *next != number) hangs_on_.insert_after(before, number);
    }
}

bool tsUnderWay::IsGoodEnough(const Numbers& numbers) {
    constexpr int32_t kMostTimes = 50;
    if (read_early_.contains(std::ranges::max(numbers))) return true;
    return read_early_.contains(numbers.front()) && ++times_made_again_ > kMostTimes;
}
