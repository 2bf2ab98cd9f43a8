#pragma once

#include <memory>
#include <vector>

#include "views/menus/menu.h"
#include "views/menus/menu_hook.h"
#include "views/menus/menu_lines.h"

namespace oldpack {

class VComputingPainter;
class VFrame;
class VResourceFile_base;

/// A row of menus that takes the place of the main window's own. It records the user's choice and sends no
/// command.
class VMenuBar : public VObject, public ICommandOwner, public ICommandMenu {
public:
    /// The owner, which may be null, has the menus' commands. With a file, `ReadBar` makes the menus.
    explicit VMenuBar(VFrame* owner, VResourceFile_base* file = nullptr, int16_t id = 0);
    VMenuBar(const VMenuBar&) = delete;
    VMenuBar& operator=(const VMenuBar&) = delete;
    /// Hides the bar, and releases the native menus of its menus.
    ~VMenuBar() override;

    /// Appends the text menus that an 'XMBR' resource lists.
    void ReadBar(VResourceFile_base& file, int16_t id);
    /// Before the bar is first shown.
    void AddMenu(VMenu& menu) { menus_.emplace_back(&menu); }
    void AddMenu(std::unique_ptr<VMenu> menu);

    /// Each `Hide` gives the main window back the menu that the matching `Show` found there.
    void Show();
    void Hide();
    /// Shows the bar without remembering the menu that it replaces: `Hide` then leaves none.
    void Install();
    [[nodiscard]] HMENU GetNativeMenu() const { return native_menu_; }
    /// What was chosen last; without a menu until then.
    [[nodiscard]] const WinMenuLine& GetPendingChoice() const { return pending_; }

    /// Enables the title of the menu that has the command, and brings its entries up to date.
    void UpdateNativeMenu(VCommand& changed) override;

    [[nodiscard]] VCommand* FindCommand(CommandID id) const override;
    [[nodiscard]] const VShortcut* FindShortcut(CommandID id) const override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    VPainter* BeginDraw() override;
    void EndDraw() override;
    [[nodiscard]] mac::Port GetPort() const override { return nullptr; }
    [[nodiscard]] HWND GetNativeWindow() const override { return nullptr; }

private:
    static LRESULT CALLBACK MenuBarWindowProc(HWND window, UINT message, WPARAM wparam, LPARAM lparam);

    void BuildNativeMenu();
    void Uninstall();
    /// False for a command that is not from the bar's menus.
    bool RecordChoice(WPARAM wparam, LPARAM lparam);

    VWeakRef<VFrame> owner_;
    std::vector<VWeakRef<VMenu>> menus_;
    std::vector<std::unique_ptr<VMenu>> owned_menus_;
    std::vector<HMENU> previous_menus_;
    std::unique_ptr<VComputingPainter> painter_;
    HMENU native_menu_ = nullptr;
    VMenuHook hook_;
    WinMenuLine pending_;
};

}  // namespace oldpack
