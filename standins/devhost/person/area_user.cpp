#include "devhost/person/area_user.h"

#include <algorithm>
#include <array>

#include "abi/area_event.h"
#include "devhost/host.h"
#include "devhost/value.h"
#include "devhost/window/input_events.h"

namespace devhost {
namespace {

// Language commands, area options and properties of panes.
constexpr int32_t kGetAreaOption = 6;
constexpr int32_t kGetAreaCommandState = 32;
constexpr int32_t kGetPaneColumnProperty = 50;
constexpr int32_t kGetPaneRowProperty = 58;
constexpr int32_t kGetColumnWidth = 66;
constexpr int32_t kGetRowHeight = 76;
constexpr int32_t kColumnHeadersHeight = 21;
constexpr int32_t kRowHeadersWidth = 22;
constexpr int32_t kColumnHeadersShown = 23;
constexpr int32_t kRowHeadersShown = 24;
constexpr int32_t kZoom = 36;
constexpr int32_t kPixels = 3;
constexpr int32_t kScrollPosition = 6;

/// Along the first row of bars, which begins with the menus. Every title is wider than a step.
constexpr LONG kMenusY = 10;
constexpr LONG kFirstMenuX = 20;
constexpr LONG kMenuStep = 14;

/// Holds the modifier keys down for this thread.
class HeldKeys {
public:
    explicit HeldKeys(uint16_t modifiers) {
        ::GetKeyboardState(before_.data());
        std::array<BYTE, 256> keys = before_;
        const auto hold = [&](int key, uint16_t bit) { keys[key] = (modifiers & bit) != 0 ? 0x80 : 0; };
        hold(VK_CONTROL, kEventCommandKey);
        hold(VK_SHIFT, kEventShiftKey);
        hold(VK_MENU, kEventOptionKey);
        ::SetKeyboardState(keys.data());
    }
    HeldKeys(const HeldKeys&) = delete;
    HeldKeys& operator=(const HeldKeys&) = delete;
    ~HeldKeys() { ::SetKeyboardState(before_.data()); }

private:
    std::array<BYTE, 256> before_ = {};
};

/// Closes with Escape a list that a click or a key has opened, in which nobody chooses. Its loop runs no
/// timers of this thread. Only a list holds the mouse so long: whatever else takes its time, such as a
/// dialog, would pass the key on to the sheet, where it drops an entry.
class Impatience {
public:
    Impatience(HWND window, DWORD milliseconds) : window_(window) {
        ::CreateTimerQueueTimer(&timer_, nullptr, PressEscape, window, milliseconds, milliseconds, 0);
    }
    Impatience(const Impatience&) = delete;
    Impatience& operator=(const Impatience&) = delete;
    ~Impatience() {
        ::DeleteTimerQueueTimer(nullptr, timer_, INVALID_HANDLE_VALUE);
        // The key may have come too late for the list, and must not end anything else.
        for (MSG late; ::PeekMessageW(&late, window_, WM_KEYDOWN, WM_KEYDOWN, PM_REMOVE);) {
        }
    }

private:
    static void CALLBACK PressEscape(void* context, BOOLEAN) {
        const auto window = static_cast<HWND>(context);
        GUITHREADINFO input = {.cbSize = sizeof input};
        ::GetGUIThreadInfo(::GetWindowThreadProcessId(window, nullptr), &input);
        if (input.hwndCapture && !MenuUser::HasFoundMenu()) ::PostMessageW(window, WM_KEYDOWN, VK_ESCAPE, 0);
    }

    HWND window_;
    HANDLE timer_ = nullptr;
};

bool IsRightButton(uint16_t modifiers) {
    return (modifiers & kEventControlKey) != 0;
}

}  // namespace

void AreaUser::Type(std::wstring_view text) {
    for (const wchar_t character : text) {
        if (character == L'\t' || character == L'\r') {
            Press(character == L'\t' ? VK_TAB : VK_RETURN);
            continue;
        }
        const SHORT key = ::VkKeyScanW(character);
        const bool is_on_keyboard = key != -1 && (HIBYTE(key) & ~1) == 0;
        SendKey(is_on_keyboard ? LOBYTE(key) : VK_PACKET, character,
                is_on_keyboard && HIBYTE(key) != 0 ? kEventShiftKey : 0);
    }
}

void AreaUser::Press(UINT virtual_key, uint16_t modifiers) {
    SendKey(virtual_key, 0, modifiers);
}

void AreaUser::SendKey(UINT virtual_key, wchar_t character, uint16_t modifiers) {
    const HeldKeys held(modifiers);
    // A key opens it at once, and each further letter of a text opens it again.
    const Impatience impatience(window_.Handle(), /*milliseconds=*/100);
    const MSG pressed = WholeMessage(window_.Handle(), WM_KEYDOWN, virtual_key, 1);
    MSG typed = pressed;
    if (character != 0) {
        typed.message = WM_CHAR;
        typed.wParam = character;
    }
    window_.SendInput({pressed, typed});
    MSG released = pressed;
    released.message = WM_KEYUP;
    window_.SendInput({released, released});
    window_.Pump();
}

void AreaUser::Click(POINT where, uint16_t modifiers) {
    PressButton(where, modifiers);
    ReleaseButton(where, modifiers);
}

void AreaUser::PressButton(POINT where, uint16_t modifiers) {
    SendButton(IsRightButton(modifiers) ? WM_RBUTTONDOWN : WM_LBUTTONDOWN, where, modifiers);
}

void AreaUser::ReleaseButton(POINT where, uint16_t modifiers) {
    SendButton(IsRightButton(modifiers) ? WM_RBUTTONUP : WM_LBUTTONUP, where, modifiers);
    window_.Pump();
}

void AreaUser::SendButton(UINT message, POINT where, uint16_t modifiers) {
    const HeldKeys held(modifiers);
    const Impatience impatience(window_.Handle(), /*milliseconds=*/1500);
    MSG click = WholeMessage(window_.Handle(), message, 0, MAKELPARAM(where.x, where.y));
    click.time = ::GetTickCount();
    window_.SendInput({click, click});
}

int32_t AreaUser::Ask(int32_t language_command, int32_t subject) const {
    uint32_t area = window_.Reference();
    void* arguments[] = {&area, &subject};
    intptr_t answer = 0;
    host_.GetPlugIn().Call(language_command, arguments, &answer);
    return static_cast<int32_t>(answer);
}

int32_t AreaUser::AskPane(int32_t language_command, int32_t property) const {
    uint32_t area = window_.Reference();
    int16_t pane = 1;
    void* arguments[] = {&area, &pane, &property};
    intptr_t answer = 0;
    host_.GetPlugIn().Call(language_command, arguments, &answer);
    return static_cast<int32_t>(answer);
}

// The sheet begins below the bars, whose height only the plug-in knows, and ends with the window.
void AreaUser::ClickCell(int32_t column, int32_t row, uint16_t modifiers) {
    RECT client = {};
    ::GetClientRect(window_.Handle(), &client);
    const auto size_if = [&](int32_t shown, int32_t size) { return Ask(kGetAreaOption, shown) ? size : 0; };
    LONG x = size_if(kRowHeadersShown, Ask(kGetAreaOption, kRowHeadersWidth)) -
             AskPane(kGetPaneColumnProperty, kScrollPosition);
    // The height of a pane leaves the headers out, also while they are hidden.
    const int32_t headers = Ask(kGetAreaOption, kColumnHeadersHeight);
    LONG y = client.bottom - AskPane(kGetPaneRowProperty, kPixels) - headers +
             size_if(kColumnHeadersShown, headers) - AskPane(kGetPaneRowProperty, kScrollPosition);
    // A line is zoomed on its own, and its size then truncated.
    const double zoom = Ask(kGetAreaOption, kZoom) / 100.0;
    const auto size_of = [&](int32_t get_size, int32_t line) {
        return static_cast<LONG>(Ask(get_size, line) * zoom);
    };
    for (int32_t before = 1; before < column; ++before) x += size_of(kGetColumnWidth, before);
    for (int32_t before = 1; before < row; ++before) y += size_of(kGetRowHeight, before);
    Click({x + size_of(kGetColumnWidth, column) / 2, y + size_of(kGetRowHeight, row) / 2}, modifiers);
}

std::wstring AreaUser::TitleOf(int32_t command) const {
    uint32_t area = window_.Reference();
    int16_t is_enabled = 0;
    int16_t value = 0;
    Value title = Value::Text(L"");
    void* arguments[] = {&area, &command, &is_enabled, &value, title.Record().bytes};
    host_.GetPlugIn().Call(kGetAreaCommandState, arguments);
    return title.AsText();
}

MenuChoice AreaUser::Choose(int32_t command) {
    std::wstring entry = TitleOf(command);
    MenuChoice outcome = MenuChoice::kNoMenu;
    // The places that are known may be those of another area with other menus.
    for (const bool are_known : {!menus_.places.empty(), false}) {
        if (!are_known) FindMenus();
        std::vector<LONG> menus = menus_.places;
        std::ranges::partition(menus, [&](LONG menu) { return menu == menus_.place_of_entry[entry]; });
        for (const LONG menu : menus) {
            // What can be undone may be another thing once the click has reached the area.
            MenuUser user(window_.Handle(), [&] { return entry = TitleOf(command); });
            outcome = user.Choose([&] { Click({menu, kMenusY}); });
            if (outcome == MenuChoice::kNoMenu) break;
            if (outcome == MenuChoice::kNoEntry) continue;
            menus_.place_of_entry[entry] = menu;
            return outcome;
        }
    }
    return outcome;
}

bool AreaUser::Offers(int32_t command) {
    if (menus_.places.empty()) FindMenus();
    return menus_.place_of_entry.contains(TitleOf(command));
}

void AreaUser::FindMenus() {
    menus_ = {};
    std::wstring last_menu;
    for (LONG x = kFirstMenuX;; x += kMenuStep) {
        MenuUser user(window_.Handle(), [] { return L""; });
        if (user.Choose([&] { Click({x, kMenusY}); }) == MenuChoice::kNoMenu || user.Entries().empty())
            return;
        // One title may be wider than two steps.
        const std::wstring& menu = user.Entries().front().title;
        if (std::exchange(last_menu, menu) == menu) continue;
        menus_.places.push_back(x);
        for (const MenuUser::Entry& entry : user.Entries()) menus_.place_of_entry[entry.title] = x;
    }
}

void AreaUser::LeaveAndReturn() {
    window_.Area().Send(AreaEvent::kGiveUpFocus);
    window_.Pump();
    window_.Area().Focus();
}

void AreaUser::SwitchAwayAndBack() {
    for (const bool active : {false, true}) {
        window_.Area().Activate(active);
        window_.Pump();
    }
}

void AreaUser::TurnPageAndBack() {
    constexpr int16_t kOwnPage = 1;
    constexpr int16_t kOtherPage = 2;
    window_.Area().ShowPage(kOtherPage, kOwnPage);
    window_.Pump();
    window_.Area().ShowPage(kOwnPage, kOtherPage);
    window_.Pump();
    window_.Area().Focus();
}

}  // namespace devhost
