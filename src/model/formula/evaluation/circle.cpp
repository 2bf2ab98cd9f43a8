/*
 * Keeps the open circles of one evaluator as a stack of depth ranges, and unites those that turn
 * out to be one. `Join` widens or creates the last circle when a formula reads one that is under
 * way, `NoteReading` remembers which cells its formulas have read, and `Leave` shrinks it as
 * frames end, until its outermost formula closes it. United circles stay alive as parts that point
 * to the larger one through `whole_`.
 */
#include "model/formula/evaluation/circle.h"

#include <algorithm>
#include <utility>

const tsCircle& tsCircle::Whole() const {
    const tsCircle* circle = this;
    while (circle->whole_) circle = circle->whole_.get();
    return *circle;
}

tsOpenCircles::~tsOpenCircles() {
    // Formulas share ownership of their circle and may outlive this object, whose address must not
    // be compared with later.
    for (const auto& circle : circles_) circle->open_among_ = nullptr;
}

void tsOpenCircles::Join(int32_t reader, int32_t awaited) {
    std::shared_ptr<tsCircle> joint;
    // With circles at depths 1 to 2 and 4 to 5, a reader at 6 that awaits 3 takes in only the
    // second, which becomes 3 to 6. Awaiting 2 would unite both into 1 to 6.
    while (!circles_.empty() && circles_.back()->innermost_ >= awaited) {
        joint = joint ? Unite(std::move(joint), circles_.back()) : circles_.back();
        circles_.pop_back();
    }
    if (!joint) {
        joint = std::make_shared<tsCircle>();
        joint->open_among_ = this;
        joint->outermost_ = awaited;
    }
    joint->outermost_ = std::min(joint->outermost_, awaited);
    joint->innermost_ = reader;
    circles_.push_back(std::move(joint));
}

bool tsOpenCircles::Join(int32_t reader, const tsCircle& circle) {
    const tsCircle& whole = circle.Whole();
    if (whole.open_among_ != this) return false;
    Join(reader, whole.innermost_);
    return true;
}

/// The one with more parts stays, so that no chain of parts gets long.
std::shared_ptr<tsCircle> tsOpenCircles::Unite(std::shared_ptr<tsCircle> a, std::shared_ptr<tsCircle> b) {
    if (a->parts_ < b->parts_) a.swap(b);
    a->parts_ += b->parts_;
    a->outermost_ = std::min(a->outermost_, b->outermost_);
    a->may_last_ &= b->may_last_;
    // The smaller map is merged into the larger, which moves fewer entries.
    if (a->read_.size() < b->read_.size()) a->read_.swap(b->read_);
    a->read_.merge(b->read_);
    b->read_.clear();
    b->open_among_ = nullptr;
    b->whole_ = a;
    return a;
}

int32_t tsOpenCircles::NoteReading(tsTessera* sheet, const tsRange& cells) {
    auto& read = circles_.back()->read_;
    const auto is_in_column = [&](auto place) {
        return place != read.end() && place->first.sheet == sheet && place->first.column == cells.left;
    };
    auto next = read.upper_bound({sheet, cells.left, cells.top});
    auto known = next == read.begin() ? read.end() : std::prev(next);
    // The new stretch starts out empty, ending above its top, so that the steps below treat it
    // like a known one. One that ends just above the top is extended instead: 1 to 5 and a reading
    // of 6 to 8 give 1 to 8.
    if (!is_in_column(known) || known->second < cells.top - 1)
        known = read.emplace_hint(next, tsCircle::Place{sheet, cells.left, cells.top}, cells.top - 1);
    bool is_known = known->second >= cells.bottom;
    for (; is_in_column(next) && next->first.row <= cells.bottom + 1; next = read.erase(next)) {
        // A stretch that begins right below the bottom is merged too, but does not count as having
        // read the bottom cell.
        is_known |= next->first.row <= cells.bottom && next->second >= cells.bottom;
        known->second = std::max(known->second, next->second);
    }
    known->second = std::max(known->second, cells.bottom);
    return is_known ? known->second : 0;
}

void tsOpenCircles::Leave(int32_t depth, bool lasts) {
    if (!Include(depth)) return;
    tsCircle& circle = *circles_.back();
    circle.may_last_ &= lasts;
    if (circle.outermost_ < depth) {
        // The frame below is now the last one and belongs to the circle as well, so `Include` must
        // hold for its depth.
        --circle.innermost_;
        return;
    }
    circle.lasts_ = circle.may_last_;
    circle.open_among_ = nullptr;
    circle.read_.clear();
    circles_.pop_back();
}
