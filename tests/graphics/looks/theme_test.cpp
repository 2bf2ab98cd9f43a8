/*
 * Exercises the wrapper around the system's theme library: opening a class stacks it on the one
 * before, Restore() goes back, and calls without a theme or an entry have a fallback.
 */
#include "graphics/looks/theme.h"

#include <gtest/gtest.h>
#include <vssym32.h>

namespace oldpack {
namespace {

TEST(Theme, ClassesAreSharedAndStacked) {
    CXPTheme theme;
    if (!theme.OpenClass(nullptr, ThemeClass::kButton)) GTEST_SKIP() << "visual styles are off";
    const HTHEME button = theme.GetHandle();
    EXPECT_TRUE(theme.IsThemePartDefined(BP_CHECKBOX, 0));
    // A failed opening must leave the current handle in place, as the checks below still expect
    // it.
    for (const int32_t index : {-1, 19}) EXPECT_FALSE(theme.OpenClass(nullptr, ThemeClass{index}));

    ASSERT_TRUE(theme.OpenClassName(nullptr, L"EDIT"));
    EXPECT_NE(theme.GetHandle(), button);
    // A detached handle is the caller's to close. The stack below it survives, so Restore() still
    // finds the button class.
    EXPECT_EQ(CXPTheme::CloseThemeData(theme.DetachHandle()), S_OK);
    EXPECT_TRUE(theme.IsNull());
    theme.Restore();
    EXPECT_EQ(theme.GetHandle(), button);
    {
        CXPTheme other;
        other.OpenClass(nullptr, ThemeClass::kButton);
        EXPECT_EQ(other.GetHandle(), button);
        other.Restore();
        EXPECT_TRUE(other.IsNull());
    }
    // Nothing was called on this object, but the other one gave up the handle they shared.
    EXPECT_TRUE(theme.IsNull());
}

TEST(Theme, EntriesBindAgainAfterAnUnloadingAndMissingOnesFallBack) {
    ASSERT_TRUE(CXPTheme::LoadThemeLibrary());
    const DWORD properties = CXPTheme::GetThemeAppProperties();
    CXPTheme::UnloadThemeLibrary();
    // The first call after the unloading has to load the library again. It writes back the value
    // just read, so the process keeps its settings.
    CXPTheme::SetThemeAppProperties(properties);
    EXPECT_EQ(CXPTheme::GetThemeAppProperties(), properties);
    EXPECT_EQ(CXPTheme().GetThemeSysColor(COLOR_BTNFACE), ::GetSysColor(COLOR_BTNFACE));
    EXPECT_TRUE(CXPTheme::HasDrawThemeBackgroundEx());
    EXPECT_EQ(ThemeEntry("NoSuchEntry").Call<HRESULT(int)>(E_FAIL, 1), E_FAIL);
}

}  // namespace
}  // namespace oldpack
