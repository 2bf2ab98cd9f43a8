#pragma once

#include <memory>
#include <string>
#include <vector>

#include "abi/host_value.h"
#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "sheet/controls/control_settings.h"
#include "sheet/links/sources/linked_data.h"
#include "views/commands/command.h"

struct tsControlChange;

/// Binds a cell control to a variable of the host, for all panes that show the control: reads the value, and
/// writes what somebody chooses. A variable or a method that the sheet does not allow is left alone.
class tsControlBinding final : public tsLinkedData, public std::enable_shared_from_this<tsControlBinding> {
public:
    /// What the host holds for the control.
    struct HostState {
        std::unique_ptr<VValue> value;  ///< A button's, or the text of a combo box; may be null.
        int32_t choice = 0;             ///< The current element of a list.
        std::wstring chosen = {};       ///< The text of that element: a program may sort the list.
        /// The states in the whole array of which a button shows one element.
        std::vector<double> states = {};

        /// Whether the control shows the same of both.
        [[nodiscard]] bool Equals(const HostState& other) const;
        /// Whether a program has sorted the array since `former`. A button stays with its place there, which
        /// is now of something else.
        [[nodiscard]] bool IsSortedSince(const HostState& former) const;
    };

    /// Links the control to the host, and reads the variable. The sheet must outlive the link.
    tsControlBinding(tsTessera& sheet, tsControlSettings settings);

    /// For a control that was out of its sheet, as while its cell was moved.
    void LinkAgain();

    [[nodiscard]] tsTessera& GetSheet() const { return sheet_; }
    [[nodiscard]] const tsControlSettings& Settings() const { return settings_; }
    [[nodiscard]] VCommand& GetCommand() { return command_; }

    /// Writes the variable once a person has worked the control in `cell`, and queues the method on the area.
    /// What stood in the variable is one Undo away.
    MAY_RUN_HOST void Commit(tsCellPosition cell);

    /// Shows what the host holds now.
    void ReadVariable();
    /// What the host holds for the control now.
    [[nodiscard]] HostState GetHostState() const;
    /// What the host holds, without the states beside the control's own, of which there may be many.
    [[nodiscard]] HostState GetShownState() const;
    /// Writes a state that the host has held before, and shows it. False when the host does not take that.
    [[nodiscard]] bool PutBack(const HostState& state);

private:
    bool RegisterLink(const HostLink& link) override;
    [[nodiscard]] const tsVariableName* GetShownVariable() const override { return &variable_; }
    void HostDataChanged(tsTessera& sheet) override;

    [[nodiscard]] bool IsVariableAllowed() const;
    /// The variable, undefined unless it can and may be read. The answer shares its storage.
    [[nodiscard]] HostValue FetchVariable() const;
    [[nodiscard]] bool HasElement(const HostValue& array) const;

    [[nodiscard]] std::unique_ptr<VValue> ReadButtonValue(HostValue& variable) const;
    void ReadList(HostValue& variable);
    void ReadChoices(HostValue& variable);

    /// Whether there is a value to guard, to lose or to undo. A push button only runs its method.
    [[nodiscard]] bool HasValue() const { return settings_.kind != tsControlKind::kPushButton; }
    /// Whether the variable of a push button has no value. Then the button stores a 0, in which its method
    /// may count. It leaves any other variable alone.
    [[nodiscard]] bool LacksValue() const;
    /// Writes what somebody has chosen. Answers what takes that back; null if there is nothing to take back.
    std::shared_ptr<std::vector<tsControlChange>> StoreValue(tsCellPosition cell, const VValue& value);
    /// Shows the variable in place of what it does not get. A person is given back what they have typed.
    void ShowVariableAgain();
    /// Has the host hold a state. False when it does not take that.
    [[nodiscard]] bool WriteVariable(const HostState& state);
    /// Puts a button's state into its element of the array record. False when that does not suit the control.
    [[nodiscard]] bool StoreElement(HostValue& array, const HostState& state) const;
    /// Puts what is chosen and typed into the array record. False when that does not suit the control.
    [[nodiscard]] bool StoreChoice(HostValue& array, const HostState& state) const;
    /// The element with the text that a person has chosen or typed; 0 for none.
    [[nodiscard]] int32_t FindChosenElement();

    /// Has the area call the control's method, if there is one.
    void QueueMethod(tsCellPosition cell, std::shared_ptr<std::vector<tsControlChange>> choice) const;

    tsTessera& sheet_;
    const tsControlSettings settings_;
    const tsVariableName variable_;
    VCommand command_{tsControlSettings::kCommand};
};
