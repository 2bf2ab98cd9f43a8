/*
 * Pins down how rectangles treat negative sizes, shared edges, the ends of the 32-bit range and
 * the 16-bit form.
 */
#include "graphics/geometry/rect.h"

#include <gtest/gtest.h>

#include "abi/event_record.h"
#include "support/canvas.h"

namespace oldpack {
namespace {

TEST(Rect, OnlyConstructionMakesASizePositive) {
    VRect rect(10, 10, -5, -3);
    EXPECT_EQ(rect, VRect(10, 10, 5, 3));
    // Both sides move in by 3, so 5 - 6 = -1 stays negative and counts as empty.
    rect.Inset(3, 0);
    EXPECT_EQ(rect.width, -1);
    EXPECT_TRUE(rect.IsEmpty());
}

TEST(Rect, FarEdgesAreOutsideYetTouchingOverlaps) {
    const VRect rect(0, 0, 10, 10);
    EXPECT_TRUE(rect.ContainsPoint({0, 9}));
    EXPECT_FALSE(rect.ContainsPoint({10, 5}));
    EXPECT_TRUE(rect.Overlaps({10, 10, 5, 5}));
    EXPECT_FALSE(rect.Overlaps({11, 0, 5, 5}));
    EXPECT_EQ(VRect(rect).Intersect({10, 2, 5, 5}), VRect());
    EXPECT_EQ(VRect(rect).Intersect({7, 2, 5, 5}), VRect(7, 2, 3, 5));
    // An empty rectangle still adds its corner at 0, 0 to the union.
    EXPECT_EQ(VRect(5, 5, 2, 2).Union({}), VRect(0, 0, 7, 7));
}

TEST(Rect, ArithmeticStopsAtTheEndsOfTheRange) {
    const VRect huge(100, 100, INT32_MAX, INT32_MAX);
    // The far edge, 100 + INT32_MAX, does not fit into 32 bits and must not wrap to a negative
    // number.
    EXPECT_TRUE(huge.ContainsPoint({INT32_MAX - 1, 100}));
    EXPECT_EQ(VRect(huge).Intersect({0, 0, 110, 120}), VRect(100, 100, 10, 20));
}

TEST(Rect, SixteenBitFormIsCutToItsPlane) {
    EXPECT_EQ(VRect(VRect(1, 2, 3, 4).ToMacRect()), VRect(1, 2, 3, 4));
    EXPECT_EQ(VRect(VRect(40000, 10, 10, 10).ToMacRect()), VRect());
    EXPECT_EQ(VRect(VRect(-40000, -40000, 80000, 80000).ToMacRect()), kWholePlane);
}

}  // namespace
}  // namespace oldpack
