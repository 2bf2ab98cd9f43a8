#pragma once

#include <algorithm>
#include <cstdint>
#include <list>
#include <string>

namespace oldpack {

/// A command that an area knows by its number alone.
struct VUserCommand {
    uint32_t number;
    std::string name;
};

/// An area's user commands, in the order in which they came.
class VUserCommandList {
public:
    /// Takes the place of the command with the same number, but goes to the end.
    void Add(VUserCommand command) {
        Remove(command.number);
        commands_.push_back(std::move(command));
    }
    void Remove(uint32_t number) {
        std::erase_if(commands_, [number](const VUserCommand& known) { return known.number == number; });
    }
    /// Null when there is none.
    [[nodiscard]] const VUserCommand* Find(uint32_t number) const {
        const auto found = std::ranges::find(commands_, number, &VUserCommand::number);
        return found == commands_.end() ? nullptr : &*found;
    }
    [[nodiscard]] const std::list<VUserCommand>& GetCommands() const { return commands_; }

private:
    std::list<VUserCommand> commands_;
};

}  // namespace oldpack
