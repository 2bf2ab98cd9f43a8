#pragma once

#include <memory>
#include <string>
#include <vector>

#include "abi/host_value.h"
#include "model/cells/range.h"
#include "sheet/controls/control_settings.h"
#include "sheet/links/sources/linked_data.h"
#include "views/commands/command.h"

struct tsControlChange;

/// What the views of one cell control share: the value that they show, and its way to and from the host. A
/// variable or a method that the sheet does not allow is left alone.
class tsControlBinding final : public tsLinkedData, public std::enable_shared_from_this<tsControlBinding> {
public:
    /// What the host holds for the control.
    struct HostState {
        std::unique_ptr<VValue> value;  ///< A button's, or the text of a combo box; may be null.
        int32_t choice = 0;             ///< The current element of a list.
        std::wstring chosen = {};       ///< Its text: a program may sort the list.
        /// All states of the array of which a button shows one.
        std::vector<double> states = {};

        /// Whether the control shows the same.
        [[nodiscard]] bool Equals(const HostState& other) const;
        /// Whether a program has sorted that array since. A button stays with its place there, which is now
        /// of something else.
        [[nodiscard]] bool IsSortedSince(const HostState& former) const;
    };

    /// Links itself, and reads the variable. The sheet must outlive the link.
    tsControlBinding(tsTessera& sheet, tsControlSettings settings);

    [[nodiscard]] tsTessera& GetSheet() const { return sheet_; }
    [[nodiscard]] const tsControlSettings& Settings() const { return settings_; }
    [[nodiscard]] VCommand& GetCommand() { return command_; }

    /// The user has worked the control at `cell`: writes the variable, and queues the method on the area.
    /// What stood in the variable is one Undo away.
    void Commit(tsCellPosition cell);

    /// Shows what the host holds now.
    void ReadVariable();
    [[nodiscard]] HostState GetHostState() const;
    /// Without the states beside its own, of which there may be many.
    [[nodiscard]] HostState GetShownState() const;
    /// Writes a state that the host held before. False when it does not take that.
    [[nodiscard]] bool PutBack(const HostState& state);

private:
    bool RegisterLink(const HostLink& link) override;
    [[nodiscard]] const tsVariableName* GetShownVariable() const override { return &variable_; }
    void HostDataChanged(tsTessera& sheet) override;

    [[nodiscard]] bool IsVariableAllowed() const;
    /// Undefined unless the variable can and may be read. It shares the variable's storage.
    [[nodiscard]] HostValue FetchVariable() const;
    [[nodiscard]] bool HasElement(const HostValue& array) const;

    [[nodiscard]] std::unique_ptr<VValue> ReadButtonValue(HostValue& variable) const;
    void ReadList(HostValue& variable);
    void ReadChoices(HostValue& variable);

    /// False for a push button, which only runs its method: there is nothing to guard, to lose or to undo.
    [[nodiscard]] bool HasValue() const { return settings_.kind != tsControlKind::kPushButton; }
    /// A push button stores a 0 then, in which its method may count. Any other variable it leaves alone.
    [[nodiscard]] bool LacksValue() const;
    /// Answers what takes that back, if there is anything.
    std::shared_ptr<std::vector<tsControlChange>> StoreValue(tsCellPosition cell, const VValue& value);
    /// In place of what the variable does not get. The person is given back what they have typed.
    void ShowVariableAgain();
    /// False when the host does not take the state.
    [[nodiscard]] bool WriteVariable(const HostState& state);
    /// These change the record, and answer false when it does not suit the control.
    [[nodiscard]] bool StoreElement(HostValue& array, const HostState& state) const;
    [[nodiscard]] bool StoreChoice(HostValue& array, const HostState& state) const;
    /// The element with the text that the user has chosen or typed; 0 for none.
    [[nodiscard]] int32_t FindChosenElement();

    void QueueMethod(tsCellPosition cell, std::shared_ptr<std::vector<tsControlChange>> choice) const;

    tsTessera& sheet_;
    const tsControlSettings settings_;
    const tsVariableName variable_;
    VCommand command_{tsControlSettings::kCommand};
};
