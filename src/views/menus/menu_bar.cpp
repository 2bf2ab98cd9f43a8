/*
 * Puts a row of menus into the main window and notes what the user picks there. `Show` and
 * `Install` build the native bar at first use and divert the main window's procedure to
 * `MenuBarWindowProc`, which finds the bar now shown and lets it record the choice in `pending_`.
 * Bars share the diversion through `gInstalledBars`, and it ends when the last of them is
 * uninstalled. Menus have to be added before the native bar is built, since it is filled once.
 */
#include "views/menus/menu_bar.h"

#include <algorithm>

#include "graphics/painter/computing_painter.h"
#include "host/system/system.h"
#include "views/frames/frame.h"
#include "views/menus/text_menu.h"
#include "views/toolkit_resources.h"
#include "views/windows/native_window.h"

namespace oldpack {
namespace {

constexpr size_t kResourceHeadSize = 64;
constexpr WPARAM kFirstSystemCommand = 0xF000;

/// The main window is hooked while there are any.
std::vector<VMenuBar*> gInstalledBars;
// The window's procedure from before the hook; null while there is no hook.
WNDPROC gMainProcedure = nullptr;

UINT StateOf(const VMenu& menu) {
    return menu.GetCommand() && menu.GetCommand()->IsEnabled() ? MF_ENABLED : MF_GRAYED | MF_DISABLED;
}

}  // namespace

VMenuBar::VMenuBar(VFrame* owner, VResourceFile_base* file, int16_t id) : owner_(owner) {
    if (file) ReadBar(*file, id);
}

VMenuBar::~VMenuBar() {
    while (!previous_menus_.empty()) Hide();
    // Takes down a bar that `Install` put up, for which nothing was remembered.
    Hide();
    // `Hide` returns early when another menu is showing, so this makes sure that no pointer to the
    // bar stays in `gInstalledBars`.
    Uninstall();
    // The menus destroy their own native menus.
    while (native_menu_ && ::RemoveMenu(native_menu_, 0, MF_BYPOSITION)) {
    }
    // `DestroyMenu` takes sub-menus along, hence the emptying first.
    if (native_menu_) ::DestroyMenu(native_menu_);
    for (VMenu* menu : menus_) {
        if (!menu) continue;
        if (menu->GetCommand()) menu->GetCommand()->RemoveMenu(*this);
        menu->ReleaseNativeMenu();
    }
}

void VMenuBar::ReadBar(VResourceFile_base& file, int16_t id) {
    VResourceReader resource(file, FourCC("XMBR"), id);
    resource.Skip(kResourceHeadSize);
    for (int32_t left = resource.RecordCount(sizeof(int16_t)); left > 0; --left) {
        AddMenu(std::make_unique<VTextMenu>(this, command_id::kNone, &file, resource.I16()));
    }
}

void VMenuBar::AddMenu(std::unique_ptr<VMenu> menu) {
    AddMenu(*owned_menus_.emplace_back(std::move(menu)));
}

void VMenuBar::BuildNativeMenu() {
    native_menu_ = ::CreateMenu();
    VComputingPainter painter;
    // Dropping deleted menus now makes an index in `menus_` equal to the position in the native
    // bar, on which `UpdateNativeMenu` relies.
    std::erase(menus_, nullptr);
    for (VMenu* menu : menus_) {
        menu->BuildNativeMenu(painter, VMenu::Use::kResident, VMenu::Nesting::kNested);
        ::AppendMenuW(native_menu_, MF_POPUP | StateOf(*menu),
                      reinterpret_cast<UINT_PTR>(menu->GetNativeMenu()), menu->GetTitle().c_str());
        if (menu->GetCommand()) menu->GetCommand()->AddMenu(*this);
    }
}

void VMenuBar::Show() {
    previous_menus_.push_back(::GetMenu(gSystem->GetMainWindow()));
    Install();
}

void VMenuBar::Install() {
    const HWND window = gSystem->GetMainWindow();
    if (!native_menu_) BuildNativeMenu();
    // One hook serves all bars. Hooking again would make `MenuBarWindowProc` its own predecessor,
    // and it would call itself without end.
    if (!gMainProcedure) gMainProcedure = SetWindowProcedure(window, MenuBarWindowProc);
    if (std::ranges::count(gInstalledBars, this) == 0) gInstalledBars.push_back(this);
    ::SetMenu(window, native_menu_);
}

void VMenuBar::Hide() {
    const HWND window = gSystem->GetMainWindow();
    HMENU previous = nullptr;
    if (!previous_menus_.empty()) {
        previous = previous_menus_.back();
        previous_menus_.pop_back();
    } else if (!native_menu_ || ::GetMenu(window) != native_menu_) {
        // With nothing remembered, a menu that is not this bar's is left in place.
        return;
    }
    ::SetMenu(window, previous);
    // After two calls of `Show` the first `Hide` finds this bar remembered: it stays up and keeps
    // its hook until the second.
    if (previous != native_menu_) Uninstall();
}

void VMenuBar::Uninstall() {
    std::erase(gInstalledBars, this);
    hook_.Reset();
    if (gInstalledBars.empty() && gMainProcedure) {
        SetWindowProcedure(gSystem->GetMainWindow(), std::exchange(gMainProcedure, nullptr));
    }
}

void VMenuBar::UpdateNativeMenu(VCommand& changed) {
    const auto found = std::ranges::find_if(
        menus_, [&changed](const VMenu* menu) { return menu && menu->GetCommand() == &changed; });
    if (!native_menu_ || found == menus_.end()) return;
    ::EnableMenuItem(native_menu_, static_cast<UINT>(found - menus_.begin()),
                     MF_BYPOSITION | StateOf(**found));
    ::DrawMenuBar(gSystem->GetMainWindow());
    (*found)->UpdateNativeMenu(changed);
}

LRESULT CALLBACK VMenuBar::MenuBarWindowProc(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    // With another menu in the window no bar matches, and messages go straight on to the former
    // procedure.
    const auto shown = std::ranges::find(gInstalledBars, ::GetMenu(window), &VMenuBar::native_menu_);
    if (shown != gInstalledBars.end()) {
        switch (message) {
            case WM_COMMAND:
                // A recorded choice ends here; the former procedure does not see it.
                if ((*shown)->RecordChoice(wparam, lparam)) return 0;
                break;
            case WM_INITMENU: (*shown)->hook_.Reset(); break;
            case WM_DRAWITEM:
            case WM_MEASUREITEM:
            case WM_ENTERIDLE:
                return (*shown)->hook_.HandleMessage(gMainProcedure, window, message, wparam, lparam);
        }
    }
    return CallWindowProcedure(gMainProcedure, window, message, wparam, lparam);
}

// An accelerator's 0x00010005 is above 0xF000 like the system commands, so one comparison turns
// both away.
bool VMenuBar::RecordChoice(WPARAM wparam, LPARAM lparam) {
    // Controls name their window, and accelerators set the high word.
    if (lparam != 0 || wparam >= kFirstSystemCommand) return false;
    std::optional<WinMenuLine> choice = WinMenuLine::LookUp(LOWORD(wparam));
    // An identifier that stands for no entry falls back on the hook's hovered cell.
    if (!choice) choice = hook_.GetHoveredCell();
    if (choice) pending_ = *choice;
    return choice.has_value();
}

VCommand* VMenuBar::FindCommand(CommandID id) const {
    return owner_ ? owner_->FindCommand(id) : nullptr;
}

const VShortcut* VMenuBar::FindShortcut(CommandID id) const {
    return owner_ ? owner_->FindShortcut(id) : nullptr;
}

bool VMenuBar::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    return owner_ && owner_->Notify(sender, code, argument);
}

VPainter* VMenuBar::BeginDraw() {
    // One painter at a time: until `EndDraw` a second caller gets null.
    if (painter_) return nullptr;
    painter_ = std::make_unique<VComputingPainter>();
    return painter_.get();
}

void VMenuBar::EndDraw() {
    painter_.reset();
}

}  // namespace oldpack
