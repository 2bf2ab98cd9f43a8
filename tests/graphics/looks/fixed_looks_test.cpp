// The Mac look and its two variants.
#include <gtest/gtest.h>

#include <set>

#include "graphics/looks/look_table.h"
#include "support/canvas.h"

namespace oldpack {
namespace {

using enum LookKind;
using enum LookState;

/// A string a row: the hexadecimal digit of a grey from 0x000000 to 0xFFFFFF, '.' untouched, else '?'.
Drawing Draw(LookKind look, LookPart part, LookState state, VExtent size) {
    // The backdrop has three unequal channels, so it is no multiple of 0x111111 and can't be taken
    // for a grey.
    Canvas canvas(size.width, size.height, MakeRGB(255, 240, 200));
    EXPECT_TRUE(LookHandlerForKind(look).DrawPart(canvas, part, state, {{}, size}, nullptr, {}));
    Drawing rows = canvas.Rows();
    for (int32_t y = 0; y < size.height; ++y) {
        for (int32_t x = 0; x < size.width; ++x) {
            // Only greys made of one repeated digit divide evenly: 0x666666 / 0x111111 = 6 gives
            // '6', and white gives 15, the last index of the string. Other pixels keep the
            // character that Rows() chose.
            if (canvas.At(x, y) % 0x111111 == 0) rows[y][x] = "0123456789ABCDEF"[canvas.At(x, y) / 0x111111];
        }
    }
    return rows;
}

TEST(FixedLooks, HaveTheirOwnColors) {
    // Index, then the colors of the Mac, print and alternative looks. In the rows where the Mac
    // look has no color the print look answers black, so a caller of the print look gets a usable
    // color there.
    const std::tuple<int32_t, ColorRef, ColorRef, ColorRef> colors[] = {
        {-1, kUndefinedColor, 0x000000, 0xFF0FFF},
        {11, 0x0000FF, 0x0000FF, 0x0000FF},
        {21, 0x666666, 0x666666, 0x888888},
        {30, 0xFFCC99, 0xAAAAAA, 0xFFCC99},
        {34, 0x666666, 0x666666, 0x993333},
        {37, kUndefinedColor, 0x000000, 0xEEEEEE},
        {46, kUndefinedColor, 0x000000, kUndefinedColor},
        {62, 0xFFCC99, 0xAAAAAA, 0xBBBBBB},
        {65, 0x888888, 0x888888, 0x888888},
        {66, kUndefinedColor, 0x000000, 0xFF0FFF}};
    for (const auto& [index, mac, print, alternative] : colors) {
        EXPECT_EQ(LookHandlerForKind(kMac).GetColor(LookColor{index}), mac) << index;
        EXPECT_EQ(LookHandlerForKind(kPrint).GetColor(LookColor{index}), print) << index;
        EXPECT_EQ(LookHandlerForKind(kCop).GetColor(LookColor{index}), alternative) << index;
    }
}

TEST(FixedLooks, HaveTheirOwnSizes) {
    const std::tuple<LookMetric, int32_t, int32_t> metrics[] = {{LookMetric::kProportionalThumb, 0, 0},
                                                                {LookMetric::kScrollBarWidth, 16, 16},
                                                                {LookMetric::kDropDownButtonWidth, 16, 22},
                                                                {LookMetric::kSpare11, 12, 0}};
    for (const auto& [metric, mac, alternative] : metrics) {
        SCOPED_TRACE(static_cast<int>(metric));
        EXPECT_EQ(LookHandlerForKind(kMac).GetMetric(metric), mac);
        EXPECT_EQ(LookHandlerForKind(kCop).GetMetric(metric), alternative);
    }
}

TEST(FixedLooks, DrawTheirFrames) {
    using enum LookPart;
    // Pressed, the dark edges lie at the top and left and the light ones at the bottom and right.
    EXPECT_EQ(Draw(kMac, kPushButton, kPressed, {5, 4}), (Drawing{"0000E", "0666E", "06DDE", "EEEEE"}));
    // The box itself is 4 by 3. Its shadow takes the last column from row 2 and the last row from
    // column 2, which leaves two corners untouched.
    EXPECT_EQ(Draw(kMac, kPopupBox, kNormal, {5, 4}), (Drawing{"0000.", "0FF0.", "00000", "..000"}));
    EXPECT_EQ(Draw(kCop, kPushButton, kNormal, {5, 5}),
              (Drawing{"66666", "6FFF0", "6FD90", "6F990", "60000"}));
    EXPECT_EQ(Draw(kCop, kToolButton, kDisabled, {2, 2}), (Drawing{"DD", "DD"}));
    // Nothing is drawn here, yet DrawPart returns true, as Draw() checks.
    EXPECT_EQ(Draw(kCop, kPushButton, kDisabledOn, {2, 2}), (Drawing{"..", ".."}));
    EXPECT_EQ(Draw(kCop, kGripper, kNormal, {7, 2}), (Drawing{"FBFBFBF", "BBBBBBB"}));
    EXPECT_EQ(Draw(kCop, kScrollTrackV, kNormal, {8, 3}), (Drawing{"A77777AA", "A7888ACA", "A78AABCA"}));
}

TEST(FixedLooks, DrawTheirArrowsAndCrosses) {
    using enum LookPart;
    const Drawing left = Draw(kPrint, kArrowLeft, kPressed, {16, 16});
    // The arrow's base is column 9: one pixel in row 4, and four in row 7, where the tip reaches
    // column 6.
    EXPECT_EQ(left[4], "6EEEEEEEE6EEEEE6");
    EXPECT_EQ(left[7], "6EEEEE6666EEEEE6");
    const Drawing down = Draw(kCop, kArrowDown, kOn, {16, 16});
    // Pointing down, the arrow shrinks by two pixels a row, from 8 in row 6 to 2 in row 9.
    EXPECT_EQ(down[6], "DFDD00000000DDAD");
    EXPECT_EQ(down[9], "DFDDDDD00DDDDDAD");
    for (const LookPart part : {kArrowLeft, kArrowRight, kArrowUp, kArrowDown})
        EXPECT_NE(Draw(kMac, part, kNormal, {16, 16}), Draw(kMac, part, kOn, {16, 16}));

    // The last row tells the two looks apart: the Mac mark reaches it at columns 4 and 16, in grey
    // since it is disabled, while the print mark leaves it empty.
    EXPECT_EQ(Draw(kMac, kCheckBox, kDisabledOn, {18, 14})[13], "....8...........8.");
    EXPECT_EQ(Draw(kPrint, kCheckBox, kOn, {18, 14})[13], "..................");
    EXPECT_EQ(Draw(kPrint, kCheckBox, kOn, {18, 14})[2], "....00FFFFFFFF00..");
}

TEST(FixedLooks, TheAlternativeOneHasAMarkForEachState) {
    // The set starts with an untouched drawing, so a mark that draws nothing fails to insert just
    // like a duplicate. The set is shared by both parts, hence all 18 marks must differ, check
    // boxes from radio buttons too.
    std::set<Drawing> marks = {Drawing(16, std::string(20, '.'))};
    for (const LookPart part : {LookPart::kCheckBox, LookPart::kRadioButton}) {
        for (const LookState state : {kNormal, kOn, kMixed, kPressed, kPressedOn, kPressedMixed, kDisabled,
                                      kDisabledOn, kDisabledMixed})
            EXPECT_TRUE(marks.insert(Draw(kCop, part, state, {20, 16})).second);
    }
}

}  // namespace
}  // namespace oldpack
