// The window's messages on their way to the text services.

#include <cstdlib>

#include "host/system/key_state.h"
#include "text/engine/text_host.h"

namespace oldpack {
namespace {

/// What the text services answer for a key that they have no use for.
constexpr HRESULT kKeyIgnored = 0x40201;

}  // namespace

LRESULT CTxtWinHost::HandleMessage(UINT message, WPARAM wparam, LPARAM lparam) {
    if (const std::optional<LRESULT> answer = HandleSettingMessage(message, wparam, lparam)) return *answer;

    const bool is_sunken = Has(text_option::kSunkenBorder);
    switch (message) {
        case WM_SIZE: OnSize({LOWORD(lparam), HIWORD(lparam)}); return 0;
        case WM_SHOWWINDOW: OnShowWindow(wparam != 0); return 0;
        case WM_MOUSEWHEEL: OnMouseWheel(GET_WHEEL_DELTA_WPARAM(wparam) / WHEEL_DELTA); return 0;
        case WM_ERASEBKGND: return 0;
        case WM_SYSCOLORCHANGE:
            if (has_system_background_) SetBackgroundColor(std::nullopt);
            TxInvalidateRect(nullptr, TRUE);
            break;
        case WM_WINDOWPOSCHANGING:
            if (is_sunken) InvalidateOuterBorder();
            [[fallthrough]];
        case WM_NCCALCSIZE: return ::DefWindowProcW(window_, message, wparam, lparam);
        case WM_NCPAINT:
            ::DefWindowProcW(window_, message, wparam, lparam);
            if (is_sunken) {
                const HDC dc = TxGetDC();
                DrawSunkenBorder(dc);
                TxReleaseDC(dc);
            }
            return 0;
        case WM_GETDLGCODE: {
            if (lparam) is_in_dialog_ = true;
            const bool wants_all_keys = Has(text_option::kMultiLine) || (lparam && wparam == VK_BACK);
            return DLGC_WANTARROWS | DLGC_WANTTAB | DLGC_WANTCHARS | (saves_selection_ ? 0 : DLGC_HASSETSEL) |
                   (wants_all_keys ? DLGC_WANTALLKEYS : 0);
        }
        case WM_KEYDOWN:
            if (is_in_dialog_ && HandleDialogKey(wparam)) return 0;
            break;
        case WM_CHAR:
            if (is_in_dialog_ && IsDialogCharacter(wparam)) return 0;
            break;
    }

    LRESULT result = 0;
    const HRESULT outcome = services_ ? services_->TxSendMessage(message, wparam, lparam, &result) : S_FALSE;
    const bool is_left_over = outcome == S_FALSE || outcome == kKeyIgnored;
    return is_left_over && window_ ? ::DefWindowProcW(window_, message, wparam, lparam) : result;
}

void CTxtWinHost::OnSize(VExtent size) {
    if (is_window_shown_) return SetClientSize(size);
    client_size_ = size;
    is_size_pending_ = true;
}

void CTxtWinHost::OnShowWindow(bool shown) {
    is_window_shown_ = shown;
    if (shown && std::exchange(is_size_pending_, false))
        Announce(TXTBIT_CLIENTRECTCHANGE | TXTBIT_EXTENTCHANGE);
}

void CTxtWinHost::OnMouseWheel(int32_t notches) {
    UINT lines = 0;
    ::SystemParametersInfoW(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    if (lines == WHEEL_PAGESCROLL) return ScrollPages(-notches);
    Send(EM_LINESCROLL, 0, -LPARAM{lines} * notches);
}

void CTxtWinHost::ScrollPages(int64_t count) {
    for (int64_t left = std::abs(count); left > 0; --left) {
        const LRESULT first_line = Send(EM_GETFIRSTVISIBLELINE);
        Send(EM_SCROLL, count < 0 ? SB_PAGEUP : SB_PAGEDOWN);
        if (Send(EM_GETFIRSTVISIBLELINE) == first_line) break;
    }
}

bool CTxtWinHost::HandleDialogKey(WPARAM virtual_key) const {
    const HWND dialog = ::GetParent(window_);
    switch (virtual_key) {
        case VK_TAB: ::SendMessageW(dialog, WM_NEXTDLGCTL, WasKeyDown(VK_SHIFT), 0); return true;
        case VK_ESCAPE: ::PostMessageW(dialog, WM_CLOSE, 0, 0); return true;
        case VK_RETURN:
            if (!IsDialogCharacter(L'\r')) return false;
            PressDefaultButton();
            return true;
    }
    return false;
}

bool CTxtWinHost::IsDialogCharacter(WPARAM character) const {
    if (WasKeyDown(VK_CONTROL)) return false;
    return character == L'\t' ||
           ((character == L'\r' || character == L'\n') && !Has(text_option::kWantReturn));
}

void CTxtWinHost::PressDefaultButton() const {
    // Moving the focus may end the editing, and this host with it.
    const HWND window = window_;
    const HWND dialog = ::GetParent(window);
    const WORD id = LOWORD(::SendMessageW(dialog, DM_GETDEFID, 0, 0));
    const HWND button = id != 0 ? ::GetDlgItem(dialog, id) : nullptr;
    if (!button) return;
    ::SendMessageW(dialog, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(button), TRUE);
    if (::GetFocus() != window) ::PostMessageW(button, WM_KEYDOWN, VK_RETURN, 0);
}

}  // namespace oldpack
