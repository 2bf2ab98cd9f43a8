/*
 * Checks references that walk a tree of nested lists as if it were one flat sequence. The fixture
 * hangs one list below b and another below y, and Walk turns a start and a series of moves into a
 * string of names. Each test compares such strings, where an exclamation mark shows that a move
 * hit an edge.
 */
#include "core/containers/item_ref.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/containers/array_list.h"

namespace oldpack {
namespace {

/// a, b (x, y (1)), c
class ItemRef : public testing::Test {
protected:
    ItemRef() {
        for (const char name : {'a', 'b', 'c'}) top_.AddItem(name);
        for (const char name : {'x', 'y'}) middle_.AddItem(name);
        bottom_.AddItem('1');
        // The order matters: flat position 4 is y only once x and y hang below b at 2.
        top_.MakeItemRef(2)->AttachChildValue(middle_);
        top_.MakeItemRef(4)->AttachChildValue(bottom_);
    }

    /// The item's name, and "!" at an edge.
    static std::string Name(const VItemRef& ref) {
        const auto& deepest = static_cast<const VItemRefOf<char>&>(ref.Deepest());
        return deepest.GetList().GetItem(deepest.GetPosition()) + std::string(ref.IsAtEdge() ? "!" : "");
    }

    // Gives the starting item first, then the item after each move, so n moves yield n + 1 names.
    std::string Walk(int32_t start, const std::vector<SeekMode>& moves) {
        const auto ref = top_.MakeItemRef(start);
        std::string names = Name(*ref);
        for (const SeekMode move : moves) names += Name(ref->SeekTop(move));
        return names;
    }

    VArrayListOf<char> top_;
    VArrayListOf<char> middle_;
    VArrayListOf<char> bottom_;
};

TEST_F(ItemRef, CountsFlatPositionsDepthFirst) {
    EXPECT_EQ(top_.GetTotalCount(), 6);
    std::string names;
    // Positions 0 and 7 lie outside the six items and settle on the nearest one, marked as an
    // edge.
    for (int32_t position = 0; position <= 7; ++position) names += Walk(position, {});
    EXPECT_EQ(names, "a!abxy1cc!");
    EXPECT_EQ(top_.MakeItemRef(5)->GetLevel(), 3);

    VArrayListOf<char> empty;
    EXPECT_EQ(empty.MakeItemRef(1)->GetPosition(), 0);
    EXPECT_TRUE(empty.MakeItemRef(1)->IsAtEdge());
}

TEST_F(ItemRef, Moves) {
    using enum SeekMode;
    EXPECT_EQ(Walk(1, std::vector(6, kNext)), "abxy1cc!");
    EXPECT_EQ(Walk(6, std::vector(6, kPrevious)), "c1yxbaa!");
    // A move without a target keeps the item and marks the edge; the next move that succeeds
    // clears the mark.
    EXPECT_EQ(Walk(3, {kNextSibling, kNextSibling, kFirstSibling, kPreviousSibling, kLastSibling}),
              "xyy!xx!y");
    // From y there is no next sibling, so the reference climbs past b to c. The child of y is
    // skipped.
    EXPECT_EQ(Walk(3, {kNextSiblingOrClimb, kNextSiblingOrClimb}), "xyc");
    EXPECT_EQ(Walk(5, {kPreviousSiblingOrClimb, kPreviousSiblingOrClimb}), "1xa");
    EXPECT_EQ(Walk(2, {kDescend, kDescend, kAscend, kAscend}), "bxx!bb!");
    // Going to the last descendant passes through y to its child 1, not just one level down.
    EXPECT_EQ(Walk(2, {kDescendToLast, kAscend, kTop}), "b1ya");
}

TEST_F(ItemRef, ACloneMovesAlone) {
    const auto ref = top_.MakeItemRef(4);
    const auto clone = ref->Clone();
    // Position 1 counts within the deepest list, giving x; as a flat position it would be a.
    EXPECT_EQ(Name(clone->Seek(1, SeekMode::kDeepestPosition)), "x");
    EXPECT_EQ(Name(*ref), "y");
}

}  // namespace
}  // namespace oldpack
