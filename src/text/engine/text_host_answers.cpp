// What the text services ask of their host.

#include <algorithm>

#include "text/engine/text_host.h"

namespace oldpack {
namespace {

constexpr int32_t kHimetricPerInch = 2540;

bool IsInActiveWindow(HWND window) {
    const HWND active = ::GetActiveWindow();
    // The parent of a top-level window is its owner.
    while (window && window != active) window = ::GetParent(window);
    return window != nullptr;
}

}  // namespace

HDC CTxtWinHost::TxGetDC() {
    // Without a window, the screen's: the text is laid out for it whenever it changes.
    return ::GetDC(window_);
}

INT CTxtWinHost::TxReleaseDC(HDC dc) {
    return ::ReleaseDC(window_, dc);
}

bool CTxtWinHost::HasScrollBar(INT bar) const {
    return window_ &&
           Has(bar == SB_HORZ ? text_option::kHorizontalScrollBar : text_option::kVerticalScrollBar);
}

BOOL CTxtWinHost::TxShowScrollBar(INT bar, BOOL show) {
    return HasScrollBar(bar) && ::ShowScrollBar(window_, bar, show);
}

BOOL CTxtWinHost::TxEnableScrollBar(INT bar, INT arrows) {
    return HasScrollBar(bar) && ::EnableScrollBar(window_, bar, arrows);
}

BOOL CTxtWinHost::TxSetScrollRange(INT bar, LONG minimum, INT maximum, BOOL redraw) {
    if (!HasScrollBar(bar)) return FALSE;
    const bool is_empty_range = minimum == 0 && maximum == 1;
    const int64_t page = is_empty_range ? 0 : bar == SB_HORZ ? client_size_.width : client_size_.height;
    SCROLLINFO info = {};
    info.cbSize = sizeof info;
    info.fMask = SIF_RANGE | SIF_PAGE | SIF_DISABLENOSCROLL;
    info.nMin = minimum;
    info.nMax = maximum;
    info.nPage = static_cast<UINT>(std::min(page, int64_t{maximum} - minimum + 1));
    ::SetScrollInfo(window_, bar, &info, redraw);
    return TRUE;
}

BOOL CTxtWinHost::TxSetScrollPos(INT bar, INT position, BOOL redraw) {
    return HasScrollBar(bar) && ::SetScrollPos(window_, bar, position, redraw);
}

void CTxtWinHost::TxInvalidateRect(LPCRECT rect, BOOL erase) {
    if (window_) ::InvalidateRect(window_, rect, erase);
}

void CTxtWinHost::TxViewChange(BOOL) {
    if (window_ && !drawn_size_) ::UpdateWindow(window_);
}

BOOL CTxtWinHost::TxCreateCaret(HBITMAP bitmap, INT width, INT height) {
    if (!window_) return FALSE;
    TxShowCaret(FALSE);
    has_new_caret_ = true;
    return ::CreateCaret(window_, bitmap, width, height);
}

BOOL CTxtWinHost::TxShowCaret(BOOL show) {
    return window_ && (show ? ::ShowCaret(window_) : ::HideCaret(window_));
}

BOOL CTxtWinHost::TxSetCaretPos(INT x, INT y) {
    if (!window_) return TRUE;
    TxShowCaret(FALSE);
    // Rounding puts the start of a line a pixel off.
    const BOOL moved = ::SetCaretPos(x == -1 || x == 1 ? 0 : x, y);
    TxShowCaret(TRUE);
    return moved;
}

BOOL CTxtWinHost::TxSetTimer(UINT id, UINT timeout) {
    return window_ && ::SetTimer(window_, id, timeout, nullptr);
}

void CTxtWinHost::TxKillTimer(UINT id) {
    if (window_) ::KillTimer(window_, id);
}

void CTxtWinHost::TxScrollWindowEx(INT dx, INT dy, LPCRECT scrolled, LPCRECT clip, HRGN update_region,
                                   LPRECT update_rect, UINT flags) {
    if (Has(text_option::kSunkenBorder)) {
        // The border must not scroll along.
        TxInvalidateRect(nullptr, FALSE);
    } else if (window_) {
        ::ScrollWindowEx(window_, dx, dy, scrolled, clip, update_region, update_rect, flags);
    }
}

void CTxtWinHost::TxSetCapture(BOOL capture) {
    if (!window_) return;
    if (capture) {
        ::SetCapture(window_);
    } else {
        ::ReleaseCapture();
    }
}

void CTxtWinHost::TxSetFocus() {
    if (IsInActiveWindow(window_)) ::SetFocus(window_);
}

void CTxtWinHost::TxSetCursor(HCURSOR cursor, BOOL) {
    ::SetCursor(cursor);
}

BOOL CTxtWinHost::TxScreenToClient(LPPOINT point) {
    return window_ && ::ScreenToClient(window_, point);
}

BOOL CTxtWinHost::TxClientToScreen(LPPOINT point) {
    return window_ && ::ClientToScreen(window_, point);
}

HRESULT CTxtWinHost::TxActivate(LONG*) {
    return S_OK;
}

HRESULT CTxtWinHost::TxDeactivate(LONG) {
    if (window_) ::DestroyCaret();
    return S_OK;
}

// Not all text services heed a view inset, so the insets are taken off the client rectangle instead.
HRESULT CTxtWinHost::TxGetClientRect(LPRECT rect) {
    *rect = GetFormattingRect().ToRECT();
    return S_OK;
}

HRESULT CTxtWinHost::TxGetViewInset(LPRECT inset) {
    *inset = {};
    return S_OK;
}

HRESULT CTxtWinHost::TxGetCharFormat(const CHARFORMATW** format) {
    *format = &char_format_;
    return S_OK;
}

HRESULT CTxtWinHost::TxGetParaFormat(const PARAFORMAT** format) {
    *format = &para_format_;
    return S_OK;
}

COLORREF CTxtWinHost::TxGetSysColor(int index) {
    return index == COLOR_WINDOW ? background_ : ::GetSysColor(index);
}

HRESULT CTxtWinHost::TxGetBackStyle(TXTBACKSTYLE* style) {
    *style = Has(text_option::kTransparent) ? TXTBACK_TRANSPARENT : TXTBACK_OPAQUE;
    return S_OK;
}

HRESULT CTxtWinHost::TxGetMaxLength(DWORD* length) {
    *length = static_cast<DWORD>(max_length_);
    return S_OK;
}

HRESULT CTxtWinHost::TxGetScrollBars(DWORD* bars) {
    *bars =
        ES_AUTOVSCROLL | ES_AUTOHSCROLL | ES_DISABLENOSCROLL | (GetWindowStyle() & (WS_HSCROLL | WS_VSCROLL));
    return S_OK;
}

HRESULT CTxtWinHost::TxGetPasswordChar(wchar_t* character) {
    *character = Has(text_option::kPassword) ? password_char_ : 0;
    return S_OK;
}

HRESULT CTxtWinHost::TxGetAcceleratorPos(LONG* position) {
    *position = accelerator_position_;
    return S_OK;
}

// An extent that differs from the size drawn in would zoom the text.
HRESULT CTxtWinHost::TxGetExtent(LPSIZEL extent) {
    const VExtent size = drawn_size_.value_or(GetFormattingRect().Size());
    const int32_t resolution = GetScreenResolution();
    *extent = {::MulDiv(size.width, kHimetricPerInch, resolution),
               ::MulDiv(size.height, kHimetricPerInch, resolution)};
    return S_OK;
}

HRESULT CTxtWinHost::OnTxCharFormatChange(const CHARFORMATW*) {
    return S_OK;
}

HRESULT CTxtWinHost::OnTxParaFormatChange(const PARAFORMAT* format) {
    static_cast<PARAFORMAT&>(para_format_) = *format;
    para_format_.cbSize = sizeof para_format_;
    return S_OK;
}

HRESULT CTxtWinHost::TxGetPropertyBits(DWORD mask, DWORD* bits) {
    *bits = GetPropertyBits() & mask;
    return S_OK;
}

HRESULT CTxtWinHost::TxNotify(DWORD code, void* record) {
    if (code == EN_LINK && window_) listener_.LinkTouched(*static_cast<const ENLINK*>(record));
    if (code == EN_REQUESTRESIZE) {
        // The text services ask for the rectangle that they know, which lies within the insets.
        const RECT& wanted = static_cast<const REQRESIZE*>(record)->rc;
        client_size_ = {wanted.right + insets_.right, wanted.bottom + insets_.bottom};
    }
    return S_OK;
}

HIMC CTxtWinHost::TxImmGetContext() {
    return ::ImmGetContext(window_);
}

void CTxtWinHost::TxImmReleaseContext(HIMC context) {
    ::ImmReleaseContext(window_, context);
}

HRESULT CTxtWinHost::TxGetSelectionBarWidth(LONG* width) {
    *width = selection_bar_width_;
    return S_OK;
}

}  // namespace oldpack
