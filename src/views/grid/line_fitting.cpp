/*
 * Passes a change of total size on to the lines behind a given one, and leaves what they didn't
 * take to the last.
 */
#include "views/grid/line_fitting.h"

#include <algorithm>

namespace oldpack {
namespace {

int32_t SizeOf(const VGridLines& lines, int32_t line) {
    return lines.GetSize(line, Zoom::kUnzoomed);
}

// The size comes in 64 bits and is cut to 0 through `INT16_MAX` before it is narrowed, so a large
// sum can't wrap.
void SetWithinReason(VGridLines& lines, int32_t line, int64_t size) {
    lines.SetSize(line, static_cast<int32_t>(std::clamp<int64_t>(size, 0, INT16_MAX)));
}

/// Gives a line its part of `change`, by its share of `total`, and answers how much it took.
int32_t TakeShare(VGridLines& lines, int32_t line, int32_t change, int32_t total) {
    const int32_t size = SizeOf(lines, line);
    // Guards the division; a line of size 0 also stays at 0.
    if (total == 0 || size == 0) return 0;
    const auto share = static_cast<int32_t>(int64_t{change} * size / total);
    SetWithinReason(lines, line, lines.GetSizeLimits(line, Zoom::kUnzoomed).Clamp(size + share));
    // Measured from the stored size, so that what clamping held back stays in the caller's
    // remainder.
    return SizeOf(lines, line) - size;
}

void TakeRest(VGridLines& lines, int32_t line, int32_t change) {
    if (change != 0) SetWithinReason(lines, line, int64_t{SizeOf(lines, line)} + change);
}

}  // namespace

void DistributeAfter(VGridLines& lines, int32_t line, int32_t change) {
    const int32_t last = lines.GetCount();
    if (line >= last) return;
    const int32_t total = lines.GetExtent(Zoom::kUnzoomed) - lines.GetEnd(line, Zoom::kUnzoomed);
    while (++line < last && change != 0) change -= TakeShare(lines, line, change, total);
    TakeRest(lines, last, change);
}

}  // namespace oldpack
