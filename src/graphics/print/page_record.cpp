/*
 * Rescales the lengths of a page and compares page records. Both comparisons share the test for
 * paper and scale, and differ in which margins they look at.
 */
#include "graphics/print/page_record.h"

#include <algorithm>

#include "core/saturated.h"
#include "graphics/geometry/units.h"

namespace oldpack {
namespace {

int32_t RescaledLength(int32_t length, int32_t numerator, int32_t denominator) {
    // Multiplies in 64 bits, as 30,000,000 * 100 would overflow 32, and limits the quotient to the
    // range of `int32_t`. The denominator must not be 0.
    return Saturated(int64_t{length} * numerator / denominator);
}

bool SamePaper(const VPageRecord& a, const VPageRecord& b) {
    return a.paper_code == b.paper_code && a.landscape == b.landscape && a.paper == b.paper &&
           a.scale == b.scale;
}

}  // namespace

VExtent Rescaled(VExtent size, int32_t numerator, int32_t denominator) {
    return {RescaledLength(size.width, numerator, denominator),
            RescaledLength(size.height, numerator, denominator)};
}

VPageMargins Rescaled(const VPageMargins& margins, int32_t numerator, int32_t denominator) {
    const auto rescaled = [=](int32_t length) { return RescaledLength(length, numerator, denominator); };
    return {rescaled(margins.left), rescaled(margins.top), rescaled(margins.right), rescaled(margins.bottom)};
}

VPageMargins WiderMargins(const VPageMargins& a, const VPageMargins& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

bool SameRecord(const VPageRecord& a, const VPageRecord& b) {
    // The chosen margins and the resolutions don't count here.
    return SamePaper(a, b) && a.printer_margins == b.printer_margins;
}

bool SameRecordToMillimetre(const VPageRecord& a, const VPageRecord& b) {
    // Margins are cut to millimetres before they are compared: 1010 and 1090 both give 10 and
    // match, but 1099 and 1100 don't.
    return SamePaper(a, b) &&
           Rescaled(a.margins, 1, kUnitsPerMillimetre) == Rescaled(b.margins, 1, kUnitsPerMillimetre);
}

}  // namespace oldpack
