#include "graphics/looks/theme.h"

#include <uxtheme.h>

#include "graphics/gdi/system_library.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

/// In the order of `ThemeClass`.
constexpr const wchar_t* kClassNames[] = {L"BUTTON", L"TOOLBAR",  L"HEADER", L"SCROLLBAR",
                                          L"EDIT",   L"COMBOBOX", L"Rebar",  L"TREEVIEW"};

}  // namespace

bool SystemHasThemes() {
    const SystemVersion version = VSystem::GetSystemVersion();
    return version >= SystemVersion::kXP && version != SystemVersion::kServer2003;
}

struct CXPTheme::Library {
    template <class Function>
    Function* Bind(const char* name) {
        Function* const entry = module.Find<Function>(name);
        if (!entry) complete = false;
        return entry;
    }

    SystemLibrary module{L"UxTheme.dll"};
    bool complete = true;
    decltype(&::IsAppThemed) is_app_themed = Bind<decltype(::IsAppThemed)>("IsAppThemed");
    decltype(&::OpenThemeData) open = Bind<decltype(::OpenThemeData)>("OpenThemeData");
    decltype(&::CloseThemeData) close = Bind<decltype(::CloseThemeData)>("CloseThemeData");
    decltype(&::DrawThemeBackground) draw = Bind<decltype(::DrawThemeBackground)>("DrawThemeBackground");
    decltype(&::GetThemePartSize) measure = Bind<decltype(::GetThemePartSize)>("GetThemePartSize");
};

CXPTheme::CXPTheme() = default;

CXPTheme::~CXPTheme() {
    for (const HANDLE theme : open_classes_) {
        if (theme) library_->close(theme);
    }
}

const CXPTheme::Library& CXPTheme::Entries() {
    if (!library_) library_ = std::make_unique<Library>();
    return *library_;
}

bool CXPTheme::IsAppThemed() {
    return Entries().complete && Entries().is_app_themed();
}

HANDLE CXPTheme::OpenClass(ThemeClass theme_class) {
    const auto index = static_cast<size_t>(theme_class);
    HANDLE& theme = open_classes_[index];
    if (!theme && Entries().complete) theme = Entries().open(nullptr, kClassNames[index]);
    return theme;
}

void CXPTheme::DrawThemeBackground(HDC dc, ThemeElement element, const VRect& rect) {
    const RECT edges = rect.ToRECT();
    if (const HANDLE theme = OpenClass(element.theme_class))
        Entries().draw(theme, dc, element.part, element.state, &edges, nullptr);
}

std::optional<VExtent> CXPTheme::GetDrawnSize(HDC dc, ThemeElement element, std::optional<VRect> room) {
    return GetThemePartSize(dc, element, room, TS_DRAW);
}

std::optional<VExtent> CXPTheme::GetTrueSize(HDC dc, ThemeElement element, const VRect& room) {
    return GetThemePartSize(dc, element, room, TS_TRUE);
}

std::optional<VExtent> CXPTheme::GetThemePartSize(HDC dc, ThemeElement element, std::optional<VRect> room,
                                                  int kind) {
    const HANDLE theme = OpenClass(element.theme_class);
    if (!theme) return std::nullopt;
    RECT edges = room.value_or(VRect()).ToRECT();
    SIZE size = {};
    const HRESULT result = Entries().measure(theme, dc, element.part, element.state, room ? &edges : nullptr,
                                             static_cast<THEMESIZE>(kind), &size);
    if (FAILED(result)) return std::nullopt;
    return VExtent{size.cx, size.cy};
}

}  // namespace oldpack
