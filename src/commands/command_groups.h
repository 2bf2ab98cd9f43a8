// The handlers of the language commands, a group to a file.
#pragma once

#include <span>

#include "abi/command_table.h"

class tsCommandCall;

/// Joins a handler to its row of "abi/command_table.h". A name that the table lacks does not compile.
struct tsCommandHandler {
    /// Fails by throwing `tsLanguageError`.
    using Function = void (*)(tsCommandCall& call);

    consteval tsCommandHandler(std::string_view name, Function handler)
        : number(CommandNumber(name)), function(handler) {}

    int32_t number;
    Function function;
};

using tsCommandGroup = std::span<const tsCommandHandler>;

// Each group is defined in the file of its name, and listed in dispatcher.cpp.
tsCommandGroup AllowedNameCommands();
tsCommandGroup AreaCommands();
tsCommandGroup AttributeCommands();
tsCommandGroup BorderCommands();
tsCommandGroup CallbackCommands();
tsCommandGroup CellArrayCommands();
tsCommandGroup CellBindingCommands();
tsCommandGroup CellNameCommands();
tsCommandGroup CellValueCommands();
tsCommandGroup ColorCommands();
tsCommandGroup ControlCommands();
tsCommandGroup DocumentCommands();
tsCommandGroup DragCommands();
tsCommandGroup EditingCommands();
tsCommandGroup FieldImportCommands();
tsCommandGroup LineCommands();
tsCommandGroup LinkedRangeCommands();
tsCommandGroup PaneCommands();
tsCommandGroup PictureCommands();
tsCommandGroup PrintCommands();
tsCommandGroup SelectionCommands();
tsCommandGroup StyleListCommands();
