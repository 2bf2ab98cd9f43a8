#include "model/formula/under_way.h"

#include <algorithm>
#include <utility>

void tsUnderWay::Begin(const tsUnderWay* awaiting) {
    number_ = ++last_number_;
    first_awaiting_ = awaiting ? awaiting->first_awaiting_ : number_;
    outer_ = std::exchange(innermost_, this);
}

void tsUnderWay::End() {
    if (number_ == 0) return;
    // The host's processes take turns, each on a stack of its own, so a newer one may go on.
    tsUnderWay** place = &innermost_;
    while (*place != this) place = &(*place)->outer_;
    *place = outer_;
    if (!innermost_) times_made_again_ = 0;
    if (!read_early_.empty()) read_early_.erase(number_);
    if (outer_ && !hangs_on_.empty()) outer_->Add(hangs_on_);
    number_ = 0;
}

void tsUnderWay::NoteReading() const {
    read_early_.insert(number_);
    NoteReading({number_});
}

void tsUnderWay::NoteReading(const Numbers& numbers) {
    if (innermost_) innermost_->Add(numbers);
}

void tsUnderWay::Add(const Numbers& numbers) {
    for (const uint64_t number : numbers) {
        if (IsAwaitedBy(number) || !read_early_.contains(number)) continue;
        const auto place = std::ranges::lower_bound(hangs_on_, number);
        if (place == hangs_on_.end() || *place != number) hangs_on_.insert(place, number);
    }
}

bool tsUnderWay::IsGoodEnough(const Numbers& numbers) {
    constexpr int32_t kMostTimes = 50;
    if (read_early_.contains(numbers.back())) return true;
    return read_early_.contains(numbers.front()) && ++times_made_again_ > kMostTimes;
}
