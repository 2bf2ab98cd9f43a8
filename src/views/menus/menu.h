#pragma once

#include <functional>
#include <string>

#include "core/object.h"
#include "graphics/geometry/rect.h"
#include "graphics/looks/look_types.h"
#include "views/commands/command.h"
#include "views/commands/command_owner.h"

namespace oldpack {

class VMenu;
class VMenuItem;

/// Entries count from 1 in list order. An entry's number is not its command's.
using MenuItemNumber = int32_t;

/// The item data of an owner-drawn native entry.
class VMenuObject {
public:
    explicit VMenuObject(VMenu& menu) : menu_(menu) {}
    VMenuObject(const VMenuObject&) = delete;
    VMenuObject& operator=(const VMenuObject&) = delete;
    virtual ~VMenuObject() = default;

    [[nodiscard]] virtual bool IsItem() const { return false; }
    [[nodiscard]] VMenu& GetMenu() const { return menu_; }

private:
    VMenu& menu_;
};

/// Stands for a whole owner-drawn menu, which is a single native entry.
class VMenuFull : public VMenuObject {
public:
    using VMenuObject::VMenuObject;

    /// Where the entry was last drawn in its menu window.
    VRect bounds;
};

/// A list of choices shown through a native menu. It executes nothing: a choice sets a command's value
/// and sends the command's number to the menu's owner.
class VMenu : public VObject, public ICommandOwner, public ICommandMenu, public VWeakTarget {
public:
    /// A pop-up is built for one showing. A resident menu, in a menu bar, follows its commands.
    enum class Use : bool { kResident, kPopUp };
    /// Whether the native menu will be, or hang in, another menu or a menu bar.
    enum class Nesting : bool { kTopLevel, kNested };
    /// The edge of a pop-up that lies at the given point.
    enum class Align : bool { kLeft, kRight };

    static constexpr MenuItemNumber kNothingHilited = -1;

    /// The owner, a frame, parent menu, menu bar or dialog, outlives the menu. Without a command of its
    /// own, a menu shows every entry disabled.
    VMenu(ICommandOwner* owner, CommandID command);
    VMenu(const VMenu&) = delete;
    VMenu& operator=(const VMenu&) = delete;
    ~VMenu() override;

    [[nodiscard]] VCommand* GetCommand() const { return command_; }
    [[nodiscard]] CommandID GetCommandID() const;
    void SetCommand(CommandID id) { command_ = FindCommand(id); }
    [[nodiscard]] const std::wstring& GetTitle() const { return title_; }
    void SetTitle(const VStringView& title) { title_ = title.View(); }
    virtual void SetLook(LookKind look) { look_ = look; }
    [[nodiscard]] LookKind GetLook() const { return look_; }
    virtual void SetSmallFont(bool small_font) { small_font_ = small_font; }
    [[nodiscard]] bool IsSmallFont() const { return small_font_; }
    /// Has the entries answer characters for their marks, until the menu is next shown as a pop-up.
    void SetNativeMarks(bool native) { native_marks_ = native; }
    [[nodiscard]] bool HasNativeMarks() const { return native_marks_; }

    [[nodiscard]] virtual bool IsTextMenu() const { return false; }
    /// Whether the framework draws and tracks the menu whole.
    [[nodiscard]] virtual bool IsCustom() const { return false; }
    [[nodiscard]] virtual int32_t CountItems() const { return 0; }
    [[nodiscard]] virtual VMenuItem* GetItem(MenuItemNumber) const { return nullptr; }

    // Choosing

    /// Shows the menu at a screen point until the user chooses or gives up. A choice goes to
    /// `SelectItem` of the menu that holds the entry, which may be a sub-menu. `give_up` is asked whenever
    /// the menu is idle; true closes it without a choice.
    void TrackPopup(VPoint screen_point, Align align = Align::kLeft, std::function<bool()> give_up = {});
    /// Shows the menu as `TrackPopup` does. A text menu shows the default cursor first.
    void ShowPopup(VPoint screen_point, Align align = Align::kLeft);
    /// The base makes the entry's number the value of the menu's command, and sends that command.
    virtual void SelectItem(MenuItemNumber number);
    bool SendCommand(CommandID id, int32_t parameter = 0) { return Notify(this, id, parameter); }
    /// The entry last chosen from the pop-up; 0 before any.
    [[nodiscard]] MenuItemNumber GetChosenItem() const { return chosen_item_; }
    [[nodiscard]] MenuItemNumber GetHilitedItem() const { return hilited_item_; }
    void SetHilitedItem(MenuItemNumber number) { hilited_item_ = number; }

    // The native menu

    /// Builds it or, when it is built, brings it up to date.
    virtual void BuildNativeMenu(VPainter& painter, Use use, Nesting nesting) = 0;
    virtual void ReleaseNativeMenu();
    void UpdateNativeMenu(VCommand&) override {}
    [[nodiscard]] HMENU GetNativeMenu() const { return native_menu_; }
    /// The width of the owner-drawn entries.
    [[nodiscard]] virtual int32_t GetItemWidth() const { return 0; }
    virtual void DrawNativeItem(VPainter&, VMenuItem&, int32_t /*width*/, bool /*hilited*/) {}

    // Drawing and tracking the menu whole

    /// Lays the menu out for the room it has.
    virtual VExtent GetMenuSize(VPainter&, int32_t /*available_height*/ = INT32_MAX) { return {}; }
    virtual void DrawMenu(VPainter&, VExtent) {}
    virtual void DrawItem(VPainter&, int32_t /*width*/, MenuItemNumber, bool /*hilited*/) {}
    /// A raised panel.
    virtual void DrawBackground(VPainter& painter, VExtent size);
    /// Moves the hilite from `hilited` to the entry under the point, and answers that entry.
    virtual MenuItemNumber TrackMouse(VPainter&, VExtent, VPoint, MenuItemNumber /*hilited*/) { return 0; }
    [[nodiscard]] virtual VRect GetItemRect(MenuItemNumber) const { return {}; }

    // All of these ask the owner.

    [[nodiscard]] VCommand* FindCommand(CommandID id) const override;
    [[nodiscard]] const VShortcut* FindShortcut(CommandID id) const override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    VPainter* BeginDraw() override;
    void EndDraw() override;
    [[nodiscard]] mac::Port GetPort() const override;
    [[nodiscard]] HWND GetNativeWindow() const override;

protected:
    /// Makes the empty native menu unless there is one. A resident menu then follows its own command.
    void EnsureNativeMenu(Use use);
    /// Has `UpdateNativeMenu` called for the command's changes until the native menu is released.
    void Follow(VCommand* command);
    /// The identifier by which Windows reports the choice of an entry; 0 when they have run out.
    [[nodiscard]] uint16_t NewNativeID(MenuItemNumber number);
    /// A menu too tall for the screen is broken into columns of nearly equal length.
    [[nodiscard]] bool StartsColumn(MenuItemNumber number) const;

    // For menus that are drawn whole

    void SelectFont(VPainter& painter) const;
    /// The top and left edges are outside.
    [[nodiscard]] static bool IsInside(VExtent size, VPoint point);
    /// Redraws both entries if they differ, and answers `to`.
    MenuItemNumber MoveHilite(VPainter& painter, int32_t width, MenuItemNumber from, MenuItemNumber to);

private:
    ICommandOwner* owner_;
    VWeakRef<VCommand> command_;
    std::wstring title_;
    HMENU native_menu_ = nullptr;
    std::vector<uint16_t> native_ids_;
    std::vector<VWeakRef<VCommand>> followed_;
    LookKind look_ = LookKind::kDefault;
    bool small_font_ = false;
    bool native_marks_ = false;
    MenuItemNumber hilited_item_ = 0;
    MenuItemNumber chosen_item_ = 0;
};

}  // namespace oldpack
