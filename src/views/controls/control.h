#pragma once

#include <string>

#include "views/commands/command.h"
#include "views/frames/view.h"

namespace oldpack {

/// Where a control finds its description. Without a file or an id it gets none.
struct VControlSource {
    /// Measures titles and makes icons.
    VPainter& painter;
    VResourceFile_base* file = nullptr;
    int16_t id = 0;
    /// `kNone` takes the command that the resource names.
    CommandID command = command_id::kNone;

    [[nodiscard]] bool NamesResource() const { return file != nullptr && id != 0; }
};

/// A view bound to a command, whose value and enabled flag it shows and whose number it sends up
/// the tree when pressed. When the pointer rests on it, the command's title shows as a help tag.
class VControl : public VView {
public:
    explicit VControl(VView* parent, CommandID command = command_id::kNone);
    ~VControl() override;

    /// A number that names no command leaves the control unbound.
    void SetCommand(CommandID id);
    [[nodiscard]] VCommand* GetCommand() const { return command_; }
    [[nodiscard]] CommandID GetCommandID() const;

    /// The command's value, made first if it has none of the control's kind; null when unbound.
    virtual VValue* GetValue();
    /// The value as text.
    [[nodiscard]] virtual std::wstring CopyValue();

    /// The command calls these two when it changes.
    virtual void Refresh(RedrawMode mode);
    virtual void SetEnabled(bool enabled, RedrawMode mode);
    [[nodiscard]] bool IsEnabled() const { return enabled_; }

    /// The tool bar that holds the control has moved.
    virtual void ParentMoved() {}
    /// Something of its own that a kind of control may offer; the standard ones have none.
    [[nodiscard]] virtual void* GetControlHook() const { return nullptr; }

    /// A flat control is drawn in its neutral state, without its value.
    void SetFlat(bool flat) { flat_ = flat; }
    [[nodiscard]] bool IsFlat() const { return flat_; }
    void SetHelpTagsEnabled(bool enabled) { help_tag_ = enabled ? HelpTag::kIdle : HelpTag::kOff; }
    [[nodiscard]] bool HelpTagsEnabled() const { return help_tag_ != HelpTag::kOff; }

    void CopyFrom(const VFrame& model) override;
    [[nodiscard]] bool IsControl() const override { return true; }
    void SetVisible(bool shown) override;
    [[nodiscard]] bool CanTakeFocus() const override { return enabled_ && VView::CanTakeFocus(); }
    bool MouseDown(VClic& click) override;
    void MouseEnter(VClic& click) override;
    void MouseMove(VClic& click) override;
    void MouseLeave() override;
    void Idle(bool after_user_event) override;

protected:
    /// `GetValue` for controls whose value is a number: one of another kind is converted.
    VValue* GetLongValue();
    /// `GetValue` for controls whose value is a text: one of another kind is converted. A command without a
    /// value gets `initial`.
    VValue* GetTextValue(const std::wstring& initial = {});
    /// Disabled without a command or when the control is; else the state that has the value's number.
    [[nodiscard]] LookState GetValueState() const;
    /// Sends the command's number up the tree, if there is a command. The handler may delete the
    /// control.
    void SendCommand();
    /// Every press calls this: no tag shows until the pointer moves again.
    void DismissHelpTag();

    /// Set by `Refresh`, for controls that cache their picture; only they clear it.
    bool needs_refresh_ = false;

private:
    enum class HelpTag : uint8_t { kIdle, kArmed, kShown, kDone, kOff };

    void Bind(VCommand* command);
    void ShowHelpTagIfRested();
    void RetireHelpTag();

    VWeakRef<VCommand> command_;
    uint32_t rest_start_ = 0;
    HelpTag help_tag_ = HelpTag::kIdle;
    bool enabled_ = true;
    bool flat_ = false;
};

}  // namespace oldpack
