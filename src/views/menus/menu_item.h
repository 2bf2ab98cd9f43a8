#pragma once

#include <memory>
#include <string>

#include "graphics/shapes/icon.h"
#include "views/menus/menu.h"
#include "views/menus/menu_marks.h"

namespace oldpack {

/// The widths of the four columns of an entry or a whole menu.
struct VMenuColumns {
    /// Between the text column and the shortcut.
    static constexpr int32_t kShortcutGap = 13;

    int32_t check = 0;
    int32_t text = 0;
    int32_t modifiers = 0;
    int32_t key = 0;
};

/// An entry of a text menu; see `VTextMenu::AddItem`.
class VMenuItem : public VMenuObject {
public:
    VMenuItem(VMenu& menu, CommandID command);

    [[nodiscard]] bool IsItem() const override { return true; }
    [[nodiscard]] virtual bool HasSubMenu() const { return false; }
    [[nodiscard]] virtual bool IsSeparator() const { return false; }
    [[nodiscard]] virtual bool IsOwnerDrawn() const { return false; }
    [[nodiscard]] virtual bool IsTextItem() const { return false; }

    [[nodiscard]] VCommand* GetCommand() const { return command_; }
    [[nodiscard]] CommandID GetCommandID() const;
    [[nodiscard]] virtual std::wstring GetText() const { return {}; }
    /// Both the menu and the entry have a command, and both are enabled.
    [[nodiscard]] bool IsEnabled() const;
    /// From the value of the command's group or, for a checkable entry, of the command.
    [[nodiscard]] virtual MenuMark GetMark() const;
    [[nodiscard]] const VShortcut* GetShortcut() const;

    /// Sent with the command's number when the entry is chosen.
    [[nodiscard]] int32_t GetParameter() const { return parameter_; }
    void SetParameter(int32_t parameter) { parameter_ = parameter; }
    [[nodiscard]] bool IsCheckable() const { return checkable_; }
    void SetCheckable(bool checkable) { checkable_ = checkable; }
    /// Without this flag the entry is drawn disabled, and a menu drawn whole does not hilite it.
    [[nodiscard]] bool IsEnabledFlag() const { return enabled_flag_; }
    void SetEnabledFlag(bool enabled) { enabled_flag_ = enabled; }
    [[nodiscard]] bool IsSmallFont() const { return small_font_; }
    void SetSmallFont(bool small_font) { small_font_ = small_font; }
    [[nodiscard]] LookKind GetLook() const { return look_; }
    virtual void SetLook(LookKind look) { look_ = look; }

    /// Sets the height, and answers the widths that the entry needs in the painter's font.
    virtual VMenuColumns Measure(VPainter& painter, int32_t line_height);
    [[nodiscard]] int32_t GetHeight() const { return height_; }
    /// With the painter's origin at the entry's top left corner.
    virtual void Draw(VPainter&, bool /*hilited*/, int32_t /*width*/, const VMenuColumns&) {}

    /// The sub-menu, made first if the entry makes it on demand; null without one.
    virtual VMenu* GetSubMenu(VPainter&) { return PeekSubMenu(); }
    [[nodiscard]] virtual VMenu* PeekSubMenu() const { return nullptr; }

protected:
    int32_t height_ = 0;

private:
    VWeakRef<VCommand> command_;
    int32_t parameter_ = 0;
    LookKind look_ = LookKind::kDefault;
    bool enabled_flag_ = true;
    bool checkable_ = false;
    bool small_font_ = false;
};

class VMenuItemLine : public VMenuItem {
public:
    explicit VMenuItemLine(VMenu& menu);

    [[nodiscard]] bool IsSeparator() const override { return true; }
    VMenuColumns Measure(VPainter& painter, int32_t line_height) override;
    void Draw(VPainter& painter, bool hilited, int32_t width, const VMenuColumns& columns) override;
};

/// An entry with a text of its own. With an icon it is owner-drawn.
class VMenuItemText : public VMenuItem {
public:
    VMenuItemText(VMenu& menu, CommandID command, const VStringView& text);
    ~VMenuItemText() override;

    void SetText(const VStringView& text) { text_ = text.View(); }
    void SetIcon(std::unique_ptr<VIcon> icon);

    [[nodiscard]] bool IsOwnerDrawn() const override { return icon_ != nullptr; }
    [[nodiscard]] bool IsTextItem() const override { return true; }
    [[nodiscard]] std::wstring GetText() const override { return text_; }
    VMenuColumns Measure(VPainter& painter, int32_t line_height) override;
    void Draw(VPainter& painter, bool hilited, int32_t width, const VMenuColumns& columns) override;

protected:
    /// What an entry without text shows in its place.
    [[nodiscard]] virtual int32_t GetCustomWidth(VPainter&) { return 0; }
    virtual void DrawCustom(VPainter&, bool /*hilited*/, int32_t /*width*/, const VMenuColumns&) {}

private:
    [[nodiscard]] int32_t IconOffset() const;
    void DrawCentred(VPainter& painter, VIcon& icon, int32_t x, IconMode mode) const;

    std::wstring text_;
    std::unique_ptr<VIcon> icon_;
};

/// An entry that shows its command's title.
class VMenuItemName : public VMenuItemText {
public:
    VMenuItemName(VMenu& menu, CommandID command) : VMenuItemText(menu, command, L"") {}

    [[nodiscard]] std::wstring GetText() const override;
};

/// An entry that opens a sub-menu, which it owns and whose owner is the entry's menu.
class VMenuItemSub : public VMenuItemText {
public:
    using VMenuItemText::VMenuItemText;

    void SetSubMenu(std::unique_ptr<VMenu> sub_menu) { sub_menu_ = std::move(sub_menu); }

    [[nodiscard]] bool HasSubMenu() const override { return true; }
    [[nodiscard]] VMenu* PeekSubMenu() const override { return sub_menu_.get(); }
    void SetLook(LookKind look) override;

protected:
    template <typename Menu, typename... Arguments>
    VMenu* EnsureSubMenu(Arguments... arguments) {
        if (!sub_menu_ && GetCommand()) {
            sub_menu_ = std::make_unique<Menu>(&GetMenu(), GetCommandID(), arguments...);
        }
        return sub_menu_.get();
    }

private:
    std::unique_ptr<VMenu> sub_menu_;
};

// Entries that make their sub-menu when it is first asked for, if they have a command.

class VMenuItemSubColor : public VMenuItemSub {
public:
    using VMenuItemSub::VMenuItemSub;

    VMenu* GetSubMenu(VPainter& painter) override;
};

class VMenuItemSubPattern : public VMenuItemSub {
public:
    using VMenuItemSub::VMenuItemSub;

    VMenu* GetSubMenu(VPainter& painter) override;
};

class VMenuItemSubFont : public VMenuItemSub {
public:
    VMenuItemSubFont(VMenu& menu, CommandID command, const VStringView& text, bool all_fonts)
        : VMenuItemSub(menu, command, text), all_fonts_(all_fonts) {}

    VMenu* GetSubMenu(VPainter& painter) override;

private:
    bool all_fonts_;
};

/// An entry that shows its sub-menu's title.
class VMenuItemSubText : public VMenuItemSub {
public:
    VMenuItemSubText(VMenu& menu, CommandID command, std::unique_ptr<VMenu> sub_menu);

    [[nodiscard]] std::wstring GetText() const override;
};

}  // namespace oldpack
