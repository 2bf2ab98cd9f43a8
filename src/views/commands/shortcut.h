#pragma once

#include <string>
#include <vector>

#include "views/commands/command_id.h"
#include "views/input/key_switch.h"

namespace oldpack {

class VResourceFile_base;

/// A key pattern that stands for a command.
class VShortcut : public VKeySwitch {
public:
    VShortcut(CommandID command, KeyCode key, KeyModifiers modifiers, bool flag = false)
        : VKeySwitch(0, key, modifiers), command_(command), flag_(flag) {}

    [[nodiscard]] CommandID GetCommandID() const { return command_; }
    /// Whether the key switches the command's value before it sends the command.
    [[nodiscard]] bool GetFlag() const { return flag_; }
    [[nodiscard]] bool SameCommand(const VShortcut& other) const { return command_ == other.command_; }
    /// As menus show it: "Ctrl+Shift+Z".
    [[nodiscard]] std::wstring GetText() const;

private:
    CommandID command_;
    bool flag_;
};

/// The shortcuts of an area or a dialog. A search answers the first that fits, or null.
class VShortcutList {
public:
    void Add(const VShortcut& shortcut) { shortcuts_.push_back(shortcut); }
    [[nodiscard]] size_t Count() const { return shortcuts_.size(); }
    [[nodiscard]] const VShortcut* FindByCommand(CommandID command) const;
    [[nodiscard]] const VShortcut* FindByKey(const VKeySwitch& key) const;

private:
    std::vector<VShortcut> shortcuts_;
};

/// From an 'XKEY' resource; empty when it is missing.
[[nodiscard]] VShortcutList LoadShortcutList(VResourceFile_base& file, int16_t id);

}  // namespace oldpack
