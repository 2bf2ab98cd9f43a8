/*
 * Shows one progress window with a message, a bar and a Cancel button. OpenProgressDialog creates
 * it, UpdateProgressDialog moves the bar and pumps the window's messages, and CloseProgressDialog
 * destroys it; they share `gProgress`. Posted input and repaints are handled while an update runs
 * the pump, so a busy caller has to update often for the window to respond.
 */
#include "abi/mac_layer/progress.h"

#include <algorithm>
#include <string>
#include <utility>

#include "abi/win32.h"

namespace mac {
namespace {

constexpr wchar_t kClassName[] = L"MacLayerProgress";
constexpr UINT kMacRomanCodePage = 10000;
constexpr SIZE kDialogSize = {320, 110};
constexpr RECT kMessagePlace = {16, 14, 304, 46};
constexpr RECT kBarPlace = {16, 50, 304, 62};
constexpr RECT kButtonPlace = {224, 74, 304, 98};

struct Progress {
    HWND window = nullptr;
    double fraction = 0;
    bool cancelled = false;
} gProgress;

void DrawBar(HDC dc) {
    const auto black = static_cast<HBRUSH>(::GetStockObject(BLACK_BRUSH));
    ::FillRect(dc, &kBarPlace, static_cast<HBRUSH>(::GetStockObject(WHITE_BRUSH)));
    ::FrameRect(dc, &kBarPlace, black);
    RECT done = kBarPlace;
    // Half done gives 16 + 288 * 0.5 = 160 as the right edge.
    done.right = done.left + static_cast<LONG>((done.right - done.left) * gProgress.fraction);
    ::FillRect(dc, &done, black);
}

// WM_CLOSE is not passed on, as the default handling would destroy the window while `gProgress`
// still refers to it. It sets the flag as Cancel does, and the caller learns of it from
// UpdateProgressDialog.
LRESULT CALLBACK HandleMessage(HWND window, UINT message, WPARAM word, LPARAM value) {
    if (message == WM_CLOSE || (message == WM_COMMAND && LOWORD(word) == IDCANCEL)) {
        gProgress.cancelled = true;
    } else if (message == WM_PAINT) {
        PAINTSTRUCT paint;
        // BeginPaint clears the update region. Without it PeekMessage would keep producing
        // WM_PAINT, and the loop in UpdateProgressDialog would not end.
        DrawBar(::BeginPaint(window, &paint));
        ::EndPaint(window, &paint);
    } else {
        return ::DefWindowProcW(window, message, word, value);
    }
    return 0;
}

void AddItem(const wchar_t* kind, const wchar_t* text, const RECT& place, intptr_t id) {
    const HWND item = ::CreateWindowExW(0, kind, text, WS_CHILD | WS_VISIBLE, place.left, place.top,
                                        place.right - place.left, place.bottom - place.top, gProgress.window,
                                        reinterpret_cast<HMENU>(id), nullptr, nullptr);
    ::SendMessageW(item, WM_SETFONT, reinterpret_cast<WPARAM>(::GetStockObject(DEFAULT_GUI_FONT)), FALSE);
}

}  // namespace

bool OpenProgressDialog(CountedText255 message) {
    if (gProgress.window) return false;
    const WNDCLASSW kind = {.lpfnWndProc = HandleMessage,
                            .hbrBackground = ::GetSysColorBrush(COLOR_BTNFACE),
                            .lpszClassName = kClassName};
    ::RegisterClassW(&kind);
    // The assignment also resets the `fraction` and `cancelled` left by an earlier dialog.
    gProgress = {::CreateWindowExW(WS_EX_TOPMOST, kClassName, L"", WS_POPUP | WS_DLGFRAME,
                                   (::GetSystemMetrics(SM_CXSCREEN) - kDialogSize.cx) / 2,
                                   (::GetSystemMetrics(SM_CYSCREEN) - kDialogSize.cy) / 2, kDialogSize.cx,
                                   kDialogSize.cy, nullptr, nullptr, nullptr, nullptr)};
    if (!gProgress.window) return false;

    // A Mac Roman character is one byte and becomes one UTF-16 unit, so the byte count is enough
    // for the buffer.
    std::wstring text(message.View().size(), 0);
    ::MultiByteToWideChar(kMacRomanCodePage, 0, message.View().data(), text.size(), text.data(), text.size());
    AddItem(L"STATIC", text.c_str(), kMessagePlace, 0);
    AddItem(L"BUTTON", L"Cancel", kButtonPlace, IDCANCEL);
    ::ShowWindow(gProgress.window, SW_SHOW);
    ::SetForegroundWindow(gProgress.window);
    return true;
}

bool UpdateProgressDialog(double fraction) {
    // True means carry on, so the work continues without a dialog.
    if (!gProgress.window) return true;
    gProgress.fraction = std::clamp(fraction, 0.0, 1.0);
    ::InvalidateRect(gProgress.window, &kBarPlace, FALSE);
    // The filter takes messages of this window and its children, the Cancel button included; those
    // of other windows stay queued.
    for (MSG message; ::PeekMessageW(&message, gProgress.window, 0, 0, PM_REMOVE);)
        ::DispatchMessageW(&message);
    return !gProgress.cancelled;
}

void CloseProgressDialog() {
    if (const HWND window = std::exchange(gProgress.window, nullptr)) ::DestroyWindow(window);
}

}  // namespace mac
