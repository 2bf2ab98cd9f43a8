#pragma once

#include <memory>
#include <string>
#include <vector>

#include "views/controls/control.h"

namespace oldpack {

class VIcon;

/// A button with a title, an icon or both. It is plain, auto-repeating, a toggle, or one of a group
/// whose command's value is the command number of the selected button.
class VPushButton : public VControl {
public:
    explicit VPushButton(VView* parent);
    /// From an 'XBUT' resource.
    VPushButton(VView* parent, const VControlSource& source);
    /// At (0, 0), sized to fit. The icon may be null and the title empty.
    VPushButton(VView* parent, VPainter& painter, std::unique_ptr<VIcon> icon, const VStringView& title,
                CommandID command);
    ~VPushButton() override;

    /// A tool-bar button lies flat until the pointer is over it.
    void SetToolBarButton(bool on) { style_.tool_bar_button = on; }
    /// Sends the command at the press and, after the double-click time, all the while it is held.
    void SetAutoRepeat(bool on) { style_.auto_repeat = on; }
    [[nodiscard]] bool IsAutoRepeat() const { return style_.auto_repeat; }
    void SetToggle(bool on) { style_.toggle = on; }
    void SetAlternateFont(bool on);
    [[nodiscard]] bool HasAlternateFont() const { return style_.alternate_font; }

    /// The first button to join a group becomes its selected one.
    void SetGroupCommand(CommandID id);
    [[nodiscard]] bool HasGroup() const { return group_ != nullptr; }
    [[nodiscard]] CommandID GetGroupCommandID() const;
    void SetNextInGroup(VPushButton* button) { next_in_group_ = button; }
    void SetPreviousInGroup(VPushButton* button) { previous_in_group_ = button; }
    [[nodiscard]] VPushButton* GetNextInGroup() const { return next_in_group_; }
    [[nodiscard]] VPushButton* GetPreviousInGroup() const { return previous_in_group_; }

    VFrame* Clone(VView* parent) const override;
    /// Shares the model's icons. Copying a group's buttons in order into one view rebuilds its links.
    void CopyFrom(const VFrame& model) override;
    VValue* GetValue() override { return GetLongValue(); }
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;
    void MouseEnter(VClic& click) override;
    void MouseLeave() override;
    [[nodiscard]] CursorID GetCursorAt(const VPoint&) override { return cursor::kDefault; }

protected:
    // `TrackPress`, `TrackToggle` and `TrackGroup` follow the mouse until its button is released, and tell
    // whether a command is to be sent.
    virtual bool TrackPress();
    virtual bool TrackToggle();
    virtual bool TrackGroup();

    /// Stores a number in the command's value without telling the command's other dependents.
    void StoreValue(int32_t number);

private:
    struct Style {
        bool alternate_font = false;
        bool auto_repeat = false;
        bool toggle = false;
        bool frameless = false;
        bool tool_bar_button = false;
    };

    struct Icons {
        std::shared_ptr<VIcon> normal;
        std::shared_ptr<VIcon> pressed;
        std::shared_ptr<VIcon> mixed;
        std::shared_ptr<VIcon> disabled;
    };

    void LoadIconSet(VResourceFile_base& file, int16_t id);
    void SizeToFit(VPainter& painter, int32_t icon_margin, const VStringView& title, const VRect& minimum);
    void SetHot(bool hot);
    [[nodiscard]] LookState CurrentState() const;
    void DrawIconFace(VPainter& painter, LookPart part, LookState state);

    void ShowValue(int32_t number);
    void FollowPointer(bool& inside);
    [[nodiscard]] std::vector<VPushButton*> GroupButtons();

    VWeakRef<VCommand> group_;
    VWeakRef<VPushButton> previous_in_group_;
    VWeakRef<VPushButton> next_in_group_;
    Icons icons_;
    Style style_;
    bool hot_ = false;
    /// Set while a toggle button that was on is being pressed.
    bool toggled_on_ = false;
};

/// A flat button that steps through a list of texts, one at each press.
class VSwitchButton : public VPushButton {
public:
    /// Takes the arguments of any constructor of `VPushButton`.
    template <typename... Arguments>
    explicit VSwitchButton(VView* parent, Arguments&&... arguments)
        : VPushButton(parent, std::forward<Arguments>(arguments)...) {
        SetFlat(true);
    }

    void AddChoice(const VStringView& text) { choices_.emplace_back(text.View()); }
    /// Choices count from 1; 0 is none.
    void SelectChoice(int32_t index);
    [[nodiscard]] int32_t GetCurrentChoice() const { return current_; }
    /// Selects the choice that the command's value names.
    void UpdateFromValue();

    bool MouseDown(VClic& click) override;

private:
    std::vector<std::wstring> choices_;
    int32_t current_ = 0;
};

}  // namespace oldpack
