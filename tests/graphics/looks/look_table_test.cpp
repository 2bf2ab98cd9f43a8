/*
 * Checks which handler the table gives for a kind, by address since callers share the handlers,
 * and which colors and fonts the classic look has at and beyond the ends of their ranges.
 */
#include "graphics/looks/look_table.h"

#include <gtest/gtest.h>

#include "graphics/looks/windows_look.h"

namespace oldpack {
namespace {

TEST(LookTable, UnknownKindsGetTheSystemLook) {
    for (const int32_t kind : {-1, 0, 8})
        EXPECT_EQ(&LookHandlerForKind(LookKind{kind}), &LookHandlerForKind(LookKind::kSystem));
    EXPECT_NE(&LookHandlerForKind(LookKind::kWindows), &LookHandlerForKind(LookKind::kWindows2));
    EXPECT_EQ(GetCurrentLookHandler(), &LookHandlerForKind(LookKind::kSystem));
    // No frame is needed to ask for a font.
    EXPECT_EQ(GetLookFont(nullptr, LookFont::kSerif).value().name, L"Times New Roman");
}

TEST(WindowsLook, HasFixedSystemAndUndefinedColors) {
    const VWinLookHandler look;
    EXPECT_EQ(look.GetColor(LookColor::kMagenta), MakeRGB(255, 15, 255));
    EXPECT_EQ(look.GetColor(LookColor::kToolTip), ::GetSysColor(COLOR_INFOBK));
    // Index 71 still has a color and 72 does not; the other indices below are -1 and gaps inside
    // the range.
    EXPECT_EQ(look.GetColor(LookColor{71}), ::GetSysColor(COLOR_WINDOWTEXT));
    for (const int32_t index : {-1, 37, 58, 63, 64, 72})
        EXPECT_EQ(look.GetColor(LookColor{index}), kUndefinedColor);
}

TEST(WindowsLook, HasEightFonts) {
    const VWinLookHandler look;
    EXPECT_EQ(look.GetFont(nullptr, LookFont::kSerif).value().name, L"Times New Roman");
    // Accepts sizes from 7 to 11, not one exact value.
    EXPECT_NEAR(look.GetFont(nullptr, LookFont::kField).value().size, 9, 2);
    EXPECT_FALSE(look.GetFont(nullptr, LookFont{8}));
    EXPECT_FALSE(look.GetFont(nullptr, LookFont{-1}));
}

}  // namespace
}  // namespace oldpack
