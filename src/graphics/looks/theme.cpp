/*
 * Hands out theme handles from one table shared by all CXPTheme objects, and draws or measures
 * elements with them. A class is opened on first use and stays in the table until
 * CloseCachedThemes. An object holds its current class, a stack of earlier ones and perhaps a
 * handle of its own, which goes before the class's. A successful OpenClass is to be paired with a
 * Restore, as DrawElement and Measure do.
 */
#include "graphics/looks/theme.h"

#include <utility>

#include "host/system/system.h"

namespace oldpack {
namespace {

/// The classes' names, in the order of `ThemeClass`.
constexpr const wchar_t* kClassNames[] = {
    L"",         L"BUTTON", L"TOOLBAR",    L"HEADER",  L"TAB",    L"SCROLLBAR", L"TRACKBAR",
    L"PROGRESS", L"EDIT",   L"COMBOBOX",   L"GLOBALS", L"Rebar",  L"TREEVIEW",  L"EXPLORERBAR",
    L"WINDOW",   L"SPIN",   L"NAVIGATION", L"MENU",    L"TOOLTIP"};
// This checks only the count; a new class also needs its name at the same position.
static_assert(std::size(kClassNames) == static_cast<size_t>(ThemeClass::kToolTip) + 1);

HTHEME gOpenClasses[std::size(kClassNames)];

}  // namespace

bool SystemHasThemes() {
    const SystemVersion version = VSystem::GetSystemVersion();
    return version >= SystemVersion::kXP && version != SystemVersion::kServer2003;
}

void CXPTheme::UnloadThemeLibrary() {
    // Closing goes through a library entry, which loads the library on demand, so closing after
    // the unloading would bring it back.
    CloseCachedThemes();
    ThemeEntry::UnloadModule();
}

void CXPTheme::CloseCachedThemes() {
    for (HTHEME& handle : gOpenClasses) {
        if (handle) CloseThemeData(std::exchange(handle, nullptr));
    }
}

bool CXPTheme::OpenClass(HWND window, ThemeClass theme_class) {
    const auto index = static_cast<size_t>(theme_class);
    if (index >= std::size(kClassNames)) return false;
    // The window counts only when the class is first opened; later calls get the handle in the
    // table.
    if (!gOpenClasses[index]) gOpenClasses[index] = OpenThemeData(window, kClassNames[index]);
    if (!gOpenClasses[index]) return false;
    saved_classes_.push_back(std::exchange(class_, theme_class));
    uncached_handle_.reset();
    return true;
}

bool CXPTheme::OpenClassName(HWND window, const wchar_t* class_list) {
    saved_classes_.push_back(class_);
    uncached_handle_ = OpenThemeData(window, class_list);
    return !IsNull();
}

void CXPTheme::Restore() {
    class_ = saved_classes_.empty() ? ThemeClass::kNone : saved_classes_.back();
    if (!saved_classes_.empty()) saved_classes_.pop_back();
    uncached_handle_.reset();
}

HTHEME CXPTheme::SetHandle(HTHEME handle) {
    Restore();
    return uncached_handle_.emplace(handle);
}

HTHEME CXPTheme::DetachHandle() {
    const HTHEME handle = GetHandle();
    // An override that holds null differs from none: the object now has no handle, where a reset
    // would bring back the class's.
    uncached_handle_.emplace(nullptr);
    return handle;
}

HTHEME CXPTheme::GetHandle() const {
    return uncached_handle_.value_or(gOpenClasses[static_cast<size_t>(class_)]);
}

void CXPTheme::DrawElement(HDC dc, ThemeElement element, const VRect& rect) {
    // A failed OpenClass has saved nothing, so no Restore may follow it.
    if (!OpenClass(nullptr, element.theme_class)) return;
    const RECT edges = rect.ToRECT();
    DrawThemeBackground(dc, element.part, element.state, &edges, nullptr);
    Restore();
}

std::optional<VExtent> CXPTheme::GetDrawnSize(HDC dc, ThemeElement element, std::optional<VRect> room) {
    return Measure(dc, element, room, TS_DRAW);
}

std::optional<VExtent> CXPTheme::GetTrueSize(HDC dc, ThemeElement element, const VRect& room) {
    return Measure(dc, element, room, TS_TRUE);
}

std::optional<VExtent> CXPTheme::Measure(HDC dc, ThemeElement element, std::optional<VRect> room,
                                         THEMESIZE kind) {
    if (!OpenClass(nullptr, element.theme_class)) return std::nullopt;
    RECT edges = room.value_or(VRect()).ToRECT();
    SIZE size = {};
    const HRESULT result =
        GetThemePartSize(dc, element.part, element.state, room ? &edges : nullptr, kind, &size);
    // This comes before the test of the result, so that a failure also takes the saved class off
    // the stack.
    Restore();
    if (FAILED(result)) return std::nullopt;
    return VExtent{size.cx, size.cy};
}

}  // namespace oldpack
