#include "views/menus/menu_hook.h"

#include <utility>

#include "graphics/painter/painter_guards.h"
#include "host/system/key_state.h"
#include "views/menus/menu_item.h"
#include "views/windows/native_window.h"

namespace oldpack {
namespace {

constexpr wchar_t kMenuWindowClass[] = L"#32768";

/// The hook of the pop-up that is up, and the window procedure that it stands in front of.
struct PopUpState {
    VMenuHook* hook = nullptr;
    WNDPROC next = nullptr;
};
PopUpState gPopUp;

LRESULT CALLBACK MenuWindowProc(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    return gPopUp.hook->HandleMessage(gPopUp.next, window, message, wparam, lparam);
}

class WindowDC {
public:
    explicit WindowDC(HWND window) : window_(window), dc_(::GetDC(window)) {}
    WindowDC(const WindowDC&) = delete;
    WindowDC& operator=(const WindowDC&) = delete;
    ~WindowDC() { ::ReleaseDC(window_, dc_); }

    operator HDC() const { return dc_; }

private:
    HWND window_;
    HDC dc_;
};

/// Gives a palette display the colours that the colour menus show.
class CubePaletteScope {
public:
    explicit CubePaletteScope(HDC dc) : dc_(dc) {
        if (!(::GetDeviceCaps(dc, RASTERCAPS) & RC_PALETTE)) return;
        previous_ = ::SelectPalette(dc, CreateColourCubePalette(), FALSE);
        ::RealizePalette(dc);
    }
    CubePaletteScope(const CubePaletteScope&) = delete;
    CubePaletteScope& operator=(const CubePaletteScope&) = delete;
    ~CubePaletteScope() {
        if (previous_) ::DeleteObject(::SelectPalette(dc_, previous_, FALSE));
    }

private:
    HDC dc_;
    HPALETTE previous_ = nullptr;
};

void Draw(const DRAWITEMSTRUCT& request) {
    auto* object = reinterpret_cast<VMenuObject*>(request.itemData);
    if (!object) return;
    const VRect bounds(request.rcItem);
    const CubePaletteScope palette(request.hDC);
    VPainter painter(request.hDC, true);
    if (!object->IsItem()) {
        static_cast<VMenuFull*>(object)->bounds = bounds;
        // Windows also asks when it selects the entry, which would wipe the hilite.
        if (!(request.itemAction & ODA_DRAWENTIRE)) return;
        const StOrigin origin(painter, bounds.Position());
        VMenu& menu = object->GetMenu();
        menu.DrawMenu(painter, bounds.Size());
        menu.SetHilitedItem(VMenu::kNothingHilited);
        return;
    }

    auto& item = static_cast<VMenuItem&>(*object);
    painter.SetLookFont(item.IsSmallFont() ? LookFont::kMenu : LookFont::kMenuTitle);
    const bool hilited = (request.itemAction & ODA_SELECT) && (request.itemState & ODS_SELECTED);
    const StOrigin origin(painter, 0, bounds.top);
    item.GetMenu().DrawNativeItem(painter, item, bounds.width, hilited);
}

/// The frontmost menu window of this thread.
HWND FindMenuWindow() {
    HWND window = nullptr;
    do {
        window = ::FindWindowExW(nullptr, window, kMenuWindowClass, nullptr);
    } while (window && ::GetWindowThreadProcessId(window, nullptr) != ::GetCurrentThreadId());
    return window;
}

/// The owner-drawn menu that fills the window; null when the window shows ordinary entries.
VMenuFull* GetWholeMenu(HWND menu_window) {
    const auto menu = reinterpret_cast<HMENU>(::SendMessageW(menu_window, MN_GETHMENU, 0, 0));
    MENUITEMINFOW entry = {};
    entry.cbSize = sizeof entry;
    entry.fMask = MIIM_FTYPE | MIIM_DATA;
    if (!::GetMenuItemInfoW(menu, 0, TRUE, &entry) || !(entry.fType & MFT_OWNERDRAW)) return nullptr;
    auto* object = reinterpret_cast<VMenuObject*>(entry.dwItemData);
    return object && object->GetMenu().IsCustom() ? static_cast<VMenuFull*>(object) : nullptr;
}

MenuItemNumber TrackWholeMenu(VMenuFull& whole, HWND menu_window, VPoint screen_point) {
    const WindowDC dc(menu_window);
    const CubePaletteScope palette(dc);
    VPainter painter(dc, true);
    const StOrigin origin(painter, whole.bounds.Position());
    const VPoint point = MapWindowPoint(nullptr, menu_window, screen_point) - whole.bounds.Position();
    VMenu& menu = whole.GetMenu();
    return menu.TrackMouse(painter, whole.bounds.Size(), point, menu.GetHilitedItem());
}

}  // namespace

uint32_t VMenuHook::TrackPopup(HMENU menu, VPoint screen_point, HWND fallback_owner) {
    HWND owner = fallback_owner;
    if (const HWND active = ::GetActiveWindow()) {
        const HWND top_child = ::GetTopWindow(active);
        owner = top_child ? top_child : active;
    }
    if (!owner || gPopUp.hook) return 0;

    gPopUp = {this, GetWindowProcedure(owner)};
    SetWindowProcedure(owner, MenuWindowProc);
    const BOOL id = ::TrackPopupMenuEx(menu, TPM_RIGHTBUTTON | TPM_RETURNCMD, screen_point.x, screen_point.y,
                                       owner, nullptr);
    SetWindowProcedure(owner, std::exchange(gPopUp, {}).next);
    return static_cast<uint32_t>(id);
}

LRESULT VMenuHook::HandleMessage(WNDPROC next, HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    switch (message) {
        case WM_MEASUREITEM:
            if (auto& request = *reinterpret_cast<MEASUREITEMSTRUCT*>(lparam); request.CtlType == ODT_MENU) {
                Measure(window, request);
                return TRUE;
            }
            break;
        case WM_DRAWITEM:
            if (const auto& request = *reinterpret_cast<DRAWITEMSTRUCT*>(lparam);
                request.CtlType == ODT_MENU) {
                Draw(request);
                return TRUE;
            }
            break;
        case WM_ENTERIDLE:
            FollowPointer();
            if (give_up_ && give_up_()) ::EndMenu();
            break;
        case WM_EXITMENULOOP:
            cancelled_ = WasKeyDown(VK_ESCAPE);
            // The menu loop has swallowed the release of the press that opened the menu.
            ::SendMessageW(::GetActiveWindow(), WM_LBUTTONUP, 0, 0);
            break;
        case WM_PALETTECHANGED: return TRUE;
        case WM_SETCURSOR: return FALSE;
    }
    return CallWindowProcedure(next, window, message, wparam, lparam);
}

void VMenuHook::Measure(HWND window, MEASUREITEMSTRUCT& request) {
    auto* object = reinterpret_cast<VMenuObject*>(request.itemData);
    if (!object) return;
    VMenu& menu = object->GetMenu();

    VExtent size;
    if (object->IsItem()) {
        size = {menu.GetItemWidth(), static_cast<VMenuItem*>(object)->GetHeight()};
    } else {
        const WindowDC dc(window);
        VPainter painter(dc, true);
        size = menu.GetMenuSize(painter);
        menu.SetHilitedItem(VMenu::kNothingHilited);
    }
    // Windows adds the width of a check mark.
    request.itemWidth = std::max(size.width - ::GetSystemMetrics(SM_CXMENUCHECK), 0);
    request.itemHeight = size.height;
}

void VMenuHook::FollowPointer() {
    const VPoint pointer = GetPointerPosition();
    const HWND menu_window = FindMenuWindow();
    VMenuFull* const shown = GetWholeMenu(menu_window);
    RECT edges = {};
    ::GetWindowRect(menu_window, &edges);
    const bool is_inside = VRect(edges).ContainsPoint(pointer);
    VMenuFull* const previous = std::exchange(hovered_, is_inside ? shown : nullptr);
    // The one that the pointer has left loses its hilite, if it is still up.
    if (!shown || (!is_inside && shown != previous)) return;
    const MenuItemNumber hilited = TrackWholeMenu(*shown, menu_window, pointer);
    shown->GetMenu().SetHilitedItem(is_inside ? hilited : VMenu::kNothingHilited);
}

std::optional<WinMenuLine> VMenuHook::GetHoveredCell() const {
    if (!hovered_ || cancelled_ || hovered_->GetMenu().GetHilitedItem() < 1) return std::nullopt;
    return WinMenuLine{&hovered_->GetMenu(), hovered_->GetMenu().GetHilitedItem()};
}

void VMenuHook::ChooseHoveredCell() {
    if (const auto cell = std::exchange(*this, {}).GetHoveredCell()) cell->menu->SelectItem(cell->number);
}

int32_t PopUpStringList(VPoint screen_point, const std::vector<std::wstring>& texts) {
    const HMENU menu = ::CreatePopupMenu();
    UINT_PTR number = 0;
    for (const std::wstring& text : texts) ::AppendMenuW(menu, MF_STRING, ++number, text.c_str());

    const HWND owner = ::GetActiveWindow();
    ::SetForegroundWindow(owner);
    const BOOL chosen = ::TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, screen_point.x,
                                         screen_point.y, 0, owner, nullptr);
    ::DestroyMenu(menu);
    return chosen;
}

}  // namespace oldpack
