/*
 * Adjusts ranges when lines are inserted or deleted, cuts holes out of them, and stores them as
 * four longs. Bounds that shift by a count go through one saturating addition, which leaves the
 * end-of-sheet marker alone.
 */
#include "model/cells/range.h"

#include <algorithm>

#include "core/saturated.h"
#include "values/streams/stream.h"

int32_t tsLineSpan::Last() const {
    return MovedBound(first, count - 1);
}

int32_t MovedBound(int32_t bound, int32_t delta) {
    return bound == kEndOfSheet ? bound : Saturated(int64_t{bound} + delta);
}

void InsertInRange(tsRange& range, const tsLineSpan& inserted) {
    int32_t& first = range.First(inserted.axis);
    int32_t& last = range.Last(inserted.axis);
    // The last bound is moved first, because its test needs the first bound as it was. Two rows
    // inserted at 3 turn 3 to 5 into 3 to 7; inserted at 2, they turn it into 5 to 7.
    if (first > inserted.first || last >= inserted.first) last = MovedBound(last, inserted.count);
    if (first > inserted.first) first = MovedBound(first, inserted.count);
}

void DeleteFromRange(tsRange& range, const tsLineSpan& deleted) {
    int32_t& first = range.First(deleted.axis);
    int32_t& last = range.Last(deleted.axis);
    if (first > deleted.Last()) {
        first = MovedBound(first, -deleted.count);
        last = MovedBound(last, -deleted.count);
    } else if (last > deleted.Last()) {
        // Deleting rows 2 to 4 from 3 to 8 leaves 2 to 5: the survivors close up to where the
        // deletion began.
        first = std::min(first, deleted.first);
        last = MovedBound(last, -deleted.count);
    } else if (first >= deleted.first) {
        first = last = 0;
    } else {
        last = std::min(last, deleted.first - 1);
    }
}

std::vector<tsRange> PartsOutside(tsRange range, const tsRange& hole, Axis first_axis) {
    if (!range.Intersects(hole)) return {range};
    std::vector<tsRange> parts;
    for (const Axis axis : {first_axis, Across(first_axis)}) {
        if (range.First(axis) < hole.First(axis)) {
            parts.push_back(range.WithSpan(axis, range.First(axis), hole.First(axis) - 1));
            // Cutting the range back keeps the parts from overlapping: for a square of 1 to 10
            // with a hole of 4 to 6, columns first, the parts above and below span only columns 4
            // to 6.
            range.First(axis) = hole.First(axis);
        }
        if (range.Last(axis) > hole.Last(axis)) {
            parts.push_back(range.WithSpan(axis, hole.Last(axis) + 1, range.Last(axis)));
            range.Last(axis) = hole.Last(axis);
        }
    }
    return parts;
}

tsRange ReadRange(VStream& stream) {
    tsRange range{stream.GetLong(), stream.GetLong(), stream.GetLong(), stream.GetLong()};
    if (range.right < 0) range.right = kDefaultColumnCount;
    if (range.bottom < 0) range.bottom = kDefaultRowCount;
    return range;
}

void WriteRange(const tsRange& range, VStream& stream) {
    for (const int32_t bound : {range.left, range.top, range.right, range.bottom}) stream.PutLong(bound);
}
