#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include <vector>

#include "core/object.h"
#include "values/strings/string_view.h"
#include "views/commands/command_id.h"
#include "views/frames/redraw_mode.h"
#include "views/frames/walk_list.h"
#include "views/frames/weak_ref.h"

namespace oldpack {

class VArrayValue;
class VCommand;
class VControl;
class VValue;

/// The values of a command that is switched on and off.
namespace command_value {

inline constexpr int32_t kOff = 0;
inline constexpr int32_t kOn = 1;
inline constexpr int32_t kMixed = 2;
inline constexpr int32_t kPressed = -100;    ///< While a push button is held.
inline constexpr int32_t kMixedGroup = -97;  ///< A group's value when every member is mixed.

}  // namespace command_value

/// A native menu or menu bar that shows commands and must hear when one changes.
class ICommandMenu {
public:
    virtual void UpdateNativeMenu(VCommand& changed) = 0;

protected:
    ~ICommandMenu() = default;
};

/// A numbered action of the user interface with its title, enabled flag and value, which the
/// controls and menus bound to it show.
///
/// A group command's value is the number of its selected member; each member's is on or off.
/// `sender`, where it is taken, is the control that caused a change and needs no refresh; it may
/// be null.
class VCommand : public VObject, public VWeakTarget {
public:
    explicit VCommand(CommandID id, const VStringView& title = L"", bool is_group = false);
    VCommand(const VCommand&) = delete;
    /// Takes the other's state and joins its group; the bindings stay as they are.
    VCommand& operator=(const VCommand& other);
    ~VCommand() override;

    [[nodiscard]] CommandID GetID() const { return id_; }
    void SetID(CommandID id) { id_ = id; }
    [[nodiscard]] const std::wstring& GetTitle() const { return title_; }
    /// Keeps at most 255 characters. Menus are told, controls are not.
    void SetTitle(const VStringView& title);
    [[nodiscard]] bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled, RedrawMode mode = RedrawMode::kInvalidate);

    /// May be null. Nobody is told of a change made through the pointer.
    [[nodiscard]] VValue* GetValue() const { return value_.get(); }
    [[nodiscard]] int32_t GetValueLong() const;
    [[nodiscard]] std::wstring GetValueText() const;
    [[nodiscard]] bool IsValueNull() const;
    [[nodiscard]] bool HasLongValue() const;

    /// Notifies everything before the change and, unless the mode is `kNone`, after it. Applies
    /// the rules of groups.
    void SetValue(std::unique_ptr<VValue> value, RedrawMode mode = RedrawMode::kInvalidate);
    /// Sets a copy of `value`. Given the command's own value, changed in place, it only notifies once and
    /// applies the rules of groups.
    void SetValue(const VValue& value, RedrawMode mode = RedrawMode::kInvalidate);
    /// The setters for a number and a text, and `ClearValue`, notify only when the value changes.
    void SetValueLong(VControl* sender, int32_t number, RedrawMode mode = RedrawMode::kInvalidate);
    void SetValueString(VControl* sender, const VStringView& text, RedrawMode mode = RedrawMode::kInvalidate);
    void ClearValue(VControl* sender, RedrawMode mode = RedrawMode::kInvalidate);

    /// The values from which a drop-down chooses, or null.
    [[nodiscard]] VArrayValue* GetChoiceList() const { return choices_; }
    void SetChoiceList(std::unique_ptr<VArrayValue> choices);
    /// The list stays the caller's, who keeps it alive.
    void BorrowChoiceList(VArrayValue* choices);
    [[nodiscard]] int32_t CountChoices() const;
    /// Choices count from 1; the text of any other index is empty.
    [[nodiscard]] std::wstring GetChoiceText(int32_t index) const;
    /// The value takes the kind of the list's elements.
    void SetValueFromChoice(VControl* sender, int32_t index, RedrawMode mode = RedrawMode::kInvalidate);
    /// The index of `value`, by default the command's own, or 0.
    [[nodiscard]] int32_t FindChoice(const VValue* value = nullptr) const;

    [[nodiscard]] bool IsGroup() const { return is_group_; }
    [[nodiscard]] VCommand* GetGroup() const { return group_; }
    void SetGroup(VCommand* group) { group_ = group; }
    /// Ignored unless this is a group command.
    void AddMember(VCommand& member);

    void AddDependent(VControl& control) { dependents_.Append(&control); }
    void RemoveDependent(VControl& control) { dependents_.Remove(&control); }
    [[nodiscard]] const VWalkList<VControl>& GetDependents() const { return dependents_; }
    void AddMenu(ICommandMenu& menu) { menus_.Append(&menu); }
    void RemoveMenu(ICommandMenu& menu) { menus_.Remove(&menu); }
    [[nodiscard]] const VWalkList<ICommandMenu>& GetMenus() const { return menus_; }

    /// Refreshes the dependent controls but the sender, then the menus.
    void NotifyChanged(VControl* sender, RedrawMode mode = RedrawMode::kInvalidate);

private:
    void ApplyGroupRules(VValue& value);
    void StoreLong(int32_t number);
    void UpdateMenus();

    CommandID id_;
    std::wstring title_;
    bool enabled_ = true;
    bool is_group_;
    std::unique_ptr<VValue> value_;
    VArrayValue* choices_ = nullptr;
    std::unique_ptr<VArrayValue> owned_choices_;
    VWeakRef<VCommand> group_;
    std::vector<VWeakRef<VCommand>> members_;
    VWalkList<VControl> dependents_;
    VWalkList<ICommandMenu> menus_;
};

}  // namespace oldpack
