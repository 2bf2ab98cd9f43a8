/*
 * Compares lines, arcs, polygons and regions with exact bounds, corners and hit tests. Triangle
 * supplies the polygon shared by polygon and region tests, and PointsOf copies corners into a
 * vector that can be compared with a list. The region tests also move areas through Windows
 * handles and a byte form, and check which side owns the handle.
 */
#include <gtest/gtest.h>

#include "graphics/shapes/figures.h"
#include "graphics/shapes/polygon.h"
#include "graphics/shapes/region.h"
#include "support/canvas.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace oldpack {
namespace {

using Points = std::vector<VPoint>;

Points PointsOf(const VPolygon& polygon) {
    return {polygon.Points().begin(), polygon.Points().end()};
}

// Each relative point counts from the one before it, and Close repeats the first corner, so four
// points result: (10, 10), (20, 10), (20, 20) and (10, 10).
VPolygon Triangle() {
    VPolygon polygon;
    polygon.AddPoint(10, 10);
    polygon.AddPointRelative(10, 0);
    polygon.AddPointRelative(0, 10);
    polygon.Close();
    return polygon;
}

TEST(Line, KeepsItsDiagonalWhicheverEndComesFirst) {
    for (const VLine& line : {VLine(10, 50, 30, 20), VLine(30, 20, 10, 50)}) {
        EXPECT_EQ(line.Bounds(), VRect(10, 20, 20, 30));
        EXPECT_EQ(line.LeftEnd(), (VPoint{10, 50}));
        EXPECT_EQ(line.RightEnd(), (VPoint{30, 20}));
    }
    VLine line(10, 50, 30, 20);
    // The upper left corner (10, 20) stays, and the sign of the height picks the diagonal: 7 puts
    // the right end at y = 27, -7 the left end.
    line.SetSize(5, 7);
    EXPECT_EQ(line.RightEnd(), (VPoint{15, 27}));
    line.SetSize(5, -7);
    EXPECT_EQ(line.LeftEnd(), (VPoint{10, 27}));
}

TEST(Arc, AnglesAreBroughtIntoOneTurn) {
    // -90 + 360 gives 270, but -450 + 360 gives -90, because the sweep keeps its sign.
    const VArc arc({0, 0, 5, 5}, -90, -450);
    EXPECT_EQ(arc.StartAngle(), 270);
    EXPECT_EQ(arc.ArcAngle(), -90);
}

TEST(Polygon, CornersFollowItsBounds) {
    VPolygon polygon = Triangle();
    EXPECT_EQ(polygon.Bounds(), VRect(10, 10, 10, 10));
    polygon.SetBoundsFrom({0, 5, 25, 5});
    EXPECT_EQ(PointsOf(polygon), (Points{{0, 5}, {25, 5}, {25, 10}, {0, 5}}));
    polygon.SetEmpty();
    polygon.AddPoint(3, 4);
    EXPECT_EQ(PointsOf(polygon), (Points{{3, 4}}));
}

TEST(Polygon, IsStoredAndKeepsWhatArrivedOfACutStream) {
    VOwnedHandle stored;
    VHandleStream out(stored.Variable());
    out.OpenWriting();
    ASSERT_EQ(Triangle().SaveToStream(out), kNoError);
    out.CloseWriting();
    const VHandleLock bytes(stored);
    ASSERT_EQ(bytes.Size(), 6u + 4 * 8);

    // Without its last 3 bytes the fourth point is incomplete, so three points are kept and the
    // error is still reported.
    for (const uint32_t missing : {0, 3}) {
        SCOPED_TRACE(missing);
        VPtrStream in(bytes.Data(), bytes.Size() - missing);
        in.OpenReading();
        VPolygon loaded;
        EXPECT_EQ(loaded.LoadFromStream(in), missing ? kErrorEndOfStream : kNoError);
        Points expected = PointsOf(Triangle());
        if (missing) expected.pop_back();
        EXPECT_EQ(PointsOf(loaded), expected);
        in.CloseReading();
    }
}

TEST(Region, BoundsFollowTheArea) {
    VRegion region(VRect(0, 0, 10, 10));
    region.UnionRect({20, 20, 5, 5});
    region.SubtractRect({0, 0, 10, 4});
    EXPECT_EQ(region.Bounds(), VRect(0, 4, 25, 21));
    // This rectangle lies within the bounds but covers just the gap between x = 10 and x = 20.
    EXPECT_FALSE(region.Overlaps({10, 4, 10, 10}));

    // A region takes the new position but not the 1 by 1 size. It moves by 100 each way, so the
    // second square now starts at (120, 120).
    region.SetBoundsFrom({100, 104, 1, 1});
    EXPECT_EQ(region.Bounds(), VRect(100, 104, 25, 21));
    EXPECT_TRUE(region.ContainsPoint({122, 122}));

    region.Xor(VRegion(region));
    EXPECT_TRUE(region.IsEmpty());
    region.Xor(VRegion(10, 10, -5, -5));
    EXPECT_EQ(region.Bounds(), VRect(5, 5, 5, 5));
    EXPECT_FALSE(VRegion(VOval(5, 5, 20, 20)).ContainsLocalPoint({0, 0}));
}

TEST(Region, TakesTheAreaOfAnyFigureAndHandsItOver) {
    EXPECT_FALSE(VRegion(VRoundRect({0, 0, 20, 20}, {10, 10})).ContainsPoint({0, 0}));
    VRegion region;
    region = VRegion(Triangle());
    EXPECT_EQ(region.Bounds().Position(), (VPoint{10, 10}));
    EXPECT_TRUE(region.ContainsPoint({18, 12}));
    EXPECT_FALSE(region.ContainsPoint({12, 18}));

    const OwnedGdiObject<HRGN> handle(region.DetachHandle());
    EXPECT_TRUE(region.IsEmpty());
    EXPECT_TRUE(::PtInRegion(handle.get(), 18, 12));
    // Passing false leaves ownership with the local handle, which would otherwise be deleted
    // twice.
    region.SetHandle(handle.get(), false);
    EXPECT_TRUE(region.ContainsPoint({18, 12}));
    region.SetEmpty();
    EXPECT_FALSE(region.ContainsPoint({18, 12}));
}

TEST(Region, ChangesABorrowedHandleInPlaceAndLeavesItAlive) {
    const OwnedGdiObject<HRGN> handle(::CreateRectRgn(0, 0, 10, 10));
    // The temporary region is gone after this statement, so the next one can see the result only
    // through the shared handle.
    VRegion(handle.get(), false).IntersectRect({5, 5, 10, 10});
    EXPECT_EQ(VRegion(handle.get(), false).Bounds(), VRect(5, 5, 5, 5));
}

TEST(Region, ReadsItsStoredFormAndNothingElse) {
    VRegion region(VRect(0, 0, 4, 4));
    region.UnionRect({8, 8, 4, 4});
    std::vector<uint8_t> bytes = region.ToBytes();
    // 68 bytes: 4 in front, then 32 and 16 for each of the two rectangles.
    EXPECT_EQ(bytes.size(), 4u + 32 + 2 * 16);

    VRegion loaded;
    loaded.SetFromBytes(std::span(bytes).first(bytes.size() - 1));
    EXPECT_TRUE(loaded.IsEmpty());
    loaded.SetFromBytes(bytes);
    EXPECT_TRUE(::EqualRgn(loaded.GetHandle(), region.GetHandle()));
    EXPECT_EQ(loaded.Bounds(), region.Bounds());
}

}  // namespace
}  // namespace oldpack
