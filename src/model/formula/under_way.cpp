#include "model/formula/under_way.h"

#include <algorithm>
#include <utility>

void tsUnderWay::Begin() {
    number_ = ++last_number_;
    outer_ = std::exchange(innermost_, this);
}

void tsUnderWay::End() {
    if (innermost_ != this) return;
    innermost_ = outer_;
    if (!outer_) times_made_again_ = 0;
    if (hangs_on_.empty()) return;
    read_early_.erase(number_);
    if (outer_) NoteReading(HangsOn());
}

tsUnderWay::Numbers tsUnderWay::HangsOn() const {
    Numbers others = hangs_on_;
    std::erase(others, number_);
    return others;
}

void tsUnderWay::NoteReading() const {
    read_early_.insert(number_);
    NoteReading({number_});
}

void tsUnderWay::NoteReading(const Numbers& numbers) {
    for (const uint64_t number : numbers) {
        if (!read_early_.contains(number)) continue;
        Numbers& all = innermost_->hangs_on_;
        const auto place = std::ranges::lower_bound(all, number);
        if (place == all.end() || *place != number) all.insert(place, number);
    }
}

bool tsUnderWay::IsGoodEnough(const Numbers& numbers) {
    constexpr int32_t kMostTimes = 50;
    if (read_early_.contains(numbers.back())) return true;
    return read_early_.contains(numbers.front()) && ++times_made_again_ > kMostTimes;
}
