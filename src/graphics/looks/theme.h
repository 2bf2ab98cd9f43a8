#pragma once

#include <optional>
#include <vector>

#include "graphics/color.h"
#include "graphics/geometry/rect.h"
#include "graphics/looks/theme_library.h"

namespace oldpack {

/// Whether this version of Windows is one that comes with visual themes; they may be switched off.
bool SystemHasThemes();

enum class ThemeClass : int32_t {
    kNone,
    kButton,
    kToolBar,
    kHeader,
    kTab,
    kScrollBar,
    kTrackBar,
    kProgress,
    kEdit,
    kComboBox,
    kGlobals,
    kRebar,
    kTreeView,
    kExplorerBar,
    kWindow,
    kSpin,
    kNavigation,
    kMenu,
    kToolTip,
};

/// One picture of a visual theme. The numbers are those of <vssym32.h>.
struct ThemeElement {
    ThemeClass theme_class;
    int part;
    int state;
};

/// The way into the visual-styles library of Windows, which is loaded when it is first needed. An object has
/// a current theme handle. Each class is opened once for all objects, and closed when any of them goes.
class CXPTheme {
public:
    CXPTheme() = default;
    explicit CXPTheme(HTHEME handle) : uncached_handle_(handle) {}
    CXPTheme(HWND window, const wchar_t* class_list) { OpenClassName(window, class_list); }
    CXPTheme(const CXPTheme&) = delete;
    CXPTheme& operator=(const CXPTheme&) = delete;
    ~CXPTheme() { CloseCachedThemes(); }

    /// Loading is tried once, and again after an unloading. True when the library is loaded.
    static bool LoadThemeLibrary() { return ThemeEntry::LoadModule(); }
    /// Closes the classes first.
    static void UnloadThemeLibrary();
    static void CloseCachedThemes();
    static bool HasDrawThemeBackgroundEx() { return entry_DrawThemeBackgroundEx_.Bind() != nullptr; }

    // The current handle

    /// Saves the current class for `Restore`. False, with nothing changed, when the class can't be opened.
    bool OpenClass(HWND window, ThemeClass theme_class);
    /// Saves the current class even when it fails. The handle is the caller's to close.
    bool OpenClassName(HWND window, const wchar_t* class_list);
    /// Returns to the class saved last, or to none.
    void Restore();
    /// Restores first. The handle stays the caller's.
    HTHEME SetHandle(HTHEME handle);
    HTHEME DetachHandle();
    HTHEME GetHandle() const;
    bool IsNull() const { return GetHandle() == nullptr; }

    // Elements, in device coordinates. One that the theme lacks draws nothing and has no size.

    void DrawElement(HDC dc, ThemeElement element, const VRect& rect);
    /// The size that the element has when it is drawn, in `room` if that is given.
    std::optional<VExtent> GetDrawnSize(HDC dc, ThemeElement element,
                                        std::optional<VRect> room = std::nullopt);
    /// The size of the element's picture.
    std::optional<VExtent> GetTrueSize(HDC dc, ThemeElement element, const VRect& room);

    // The library's entries, under their own names, each with what it answers when it is missing. Those of
    // a theme get the current handle before the caller's arguments.

#define LIBRARY_ENTRY(name, fallback)                                          \
    static inline constinit ThemeEntry entry_##name##_{#name};                 \
    static auto name(auto... arguments) {                                      \
        return entry_##name##_.Call<decltype(::name)>(fallback, arguments...); \
    }
#define THEME_ENTRY(name, fallback)                                                         \
    static inline constinit ThemeEntry entry_##name##_{#name};                              \
    auto name(auto... arguments) const {                                                    \
        return entry_##name##_.Call<decltype(::name)>(fallback, GetHandle(), arguments...); \
    }

    LIBRARY_ENTRY(OpenThemeData, nullptr)
    LIBRARY_ENTRY(CloseThemeData, E_FAIL)
    LIBRARY_ENTRY(SetWindowTheme, E_FAIL)
    LIBRARY_ENTRY(IsThemeActive, FALSE)
    LIBRARY_ENTRY(IsAppThemed, FALSE)
    LIBRARY_ENTRY(GetWindowTheme, nullptr)
    LIBRARY_ENTRY(EnableThemeDialogTexture, E_FAIL)
    LIBRARY_ENTRY(IsThemeDialogTextureEnabled, FALSE)
    LIBRARY_ENTRY(GetThemeAppProperties, 0)
    LIBRARY_ENTRY(SetThemeAppProperties, 0)
    LIBRARY_ENTRY(GetCurrentThemeName, E_FAIL)
    LIBRARY_ENTRY(GetThemeDocumentationProperty, E_FAIL)
    LIBRARY_ENTRY(DrawThemeParentBackground, E_FAIL)
    LIBRARY_ENTRY(EnableTheming, E_FAIL)

    THEME_ENTRY(DrawThemeBackground, E_FAIL)
    THEME_ENTRY(DrawThemeBackgroundEx, LoadThemeLibrary() ? S_FALSE : E_FAIL)
    THEME_ENTRY(DrawThemeText, E_FAIL)
    THEME_ENTRY(GetThemeBackgroundContentRect, E_FAIL)
    THEME_ENTRY(GetThemeBackgroundExtent, E_FAIL)
    THEME_ENTRY(GetThemePartSize, E_FAIL)
    THEME_ENTRY(GetThemeTextExtent, E_FAIL)
    THEME_ENTRY(GetThemeTextMetrics, E_FAIL)
    THEME_ENTRY(GetThemeBackgroundRegion, E_FAIL)
    THEME_ENTRY(HitTestThemeBackground, E_FAIL)
    THEME_ENTRY(DrawThemeEdge, E_FAIL)
    THEME_ENTRY(DrawThemeIcon, E_FAIL)
    THEME_ENTRY(IsThemePartDefined, FALSE)
    THEME_ENTRY(IsThemeBackgroundPartiallyTransparent, FALSE)
    THEME_ENTRY(GetThemeColor, E_FAIL)
    THEME_ENTRY(GetThemeMetric, E_FAIL)
    THEME_ENTRY(GetThemeString, E_FAIL)
    THEME_ENTRY(GetThemeBool, E_FAIL)
    THEME_ENTRY(GetThemeInt, E_FAIL)
    THEME_ENTRY(GetThemeEnumValue, E_FAIL)
    THEME_ENTRY(GetThemePosition, E_FAIL)
    THEME_ENTRY(GetThemeFont, E_FAIL)
    THEME_ENTRY(GetThemeRect, E_FAIL)
    THEME_ENTRY(GetThemeMargins, E_FAIL)
    THEME_ENTRY(GetThemeIntList, E_FAIL)
    THEME_ENTRY(GetThemePropertyOrigin, E_FAIL)
    THEME_ENTRY(GetThemeFilename, E_FAIL)
    THEME_ENTRY(GetThemeSysColor, kWhiteRGB)
    THEME_ENTRY(GetThemeSysColorBrush, nullptr)
    THEME_ENTRY(GetThemeSysBool, FALSE)
    THEME_ENTRY(GetThemeSysSize, 0)
    THEME_ENTRY(GetThemeSysFont, E_FAIL)
    THEME_ENTRY(GetThemeSysString, E_FAIL)
    THEME_ENTRY(GetThemeSysInt, E_FAIL)

#undef LIBRARY_ENTRY
#undef THEME_ENTRY

private:
    std::optional<VExtent> Measure(HDC dc, ThemeElement element, std::optional<VRect> room, THEMESIZE kind);

    ThemeClass class_ = ThemeClass::kNone;
    /// When set, it is current in place of the class's handle.
    std::optional<HTHEME> uncached_handle_;
    std::vector<ThemeClass> saved_classes_;
};

}  // namespace oldpack
