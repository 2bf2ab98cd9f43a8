/*
 * Checks an ordered list of pointers by spelling it out as text, one letter per item, while it is
 * edited, changed during a walk and destroyed during a walk.
 */
#include "views/frames/walk_list.h"

#include <gtest/gtest.h>

#include <string>

namespace oldpack {
namespace {

template <typename Range>
std::string Spell(const Range& letters) {
    std::string text;
    for (const char* letter : letters) text += *letter;
    return text;
}

class WalkListTest : public testing::Test {
protected:
    WalkListTest() {
        for (char* letter : {&a, &b, &c, &d}) list->Append(letter);
    }

    char a = 'a', b = 'b', c = 'c', d = 'd', e = 'e';
    std::unique_ptr<VWalkList<char>> list = std::make_unique<VWalkList<char>>();
};

TEST_F(WalkListTest, KeepsEachItemOnceAndInOrder) {
    // Appending an item already in the list is refused, and b keeps its place.
    EXPECT_FALSE(list->Append(&b));
    list->InsertBefore(&e, &b);
    EXPECT_EQ(list->At(1), &e);
    list->Remove(&c);
    list->Append(&c);

    EXPECT_EQ(Spell(*list), "aebdc");
    EXPECT_EQ(Spell(list->Backward()), "cdbea");
    EXPECT_EQ(Spell(list->After(&b)), "dc");
    EXPECT_EQ(list->At(4), &c);
    EXPECT_EQ(list->At(5), nullptr);
    EXPECT_EQ(list->Previous(&a), nullptr);
}

TEST_F(WalkListTest, WalkSkipsWhatIsRemovedOrAddedMeanwhile) {
    std::string seen;
    for (char* letter : *list) {
        seen += *letter;
        if (letter != &b) continue;
        // The walk stands on b when b and its successor c leave, yet it goes on to d; e, appended
        // meanwhile, is listed but not visited.
        list->Remove(&b);
        list->Remove(&c);
        list->Append(&e);
        EXPECT_EQ(Spell(*list), "ade");
    }
    EXPECT_EQ(seen, "abd");
    EXPECT_EQ(Spell(*list), "ade");
}

TEST_F(WalkListTest, WalkEndsWhenTheListIsDestroyed) {
    std::string seen;
    for (char* letter : list->Backward()) {
        seen += *letter;
        // The iterator outlives its list here, so the loop has to end after d.
        list.reset();
    }
    EXPECT_EQ(seen, "d");
}

}  // namespace
}  // namespace oldpack
