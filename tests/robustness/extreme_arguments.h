// Arguments for the language commands, as a script writes them. `$s` is the area.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "abi/command_table.h"
#include "robustness/cases.h"

/// A call of a command that a furnished area with the sample database accepts, if the command is available.
struct SoundCall {
    std::vector<std::string> arguments;
    /// A script that has to run before it.
    std::string_view prelude = {};
};

[[nodiscard]] SoundCall SoundCallOf(const CommandInfo& command);

/// Mostly at or beyond a limit, and never one that opens a dialog of Windows. `index` counts from 0.
[[nodiscard]] std::string MakeArgument(Case& current, const CommandInfo& command, size_t index);

/// Gives their values to the variables that those arguments name.
void SetArgumentVariables();

/// Whether an area command would wait for somebody to answer a dialog of Windows.
[[nodiscard]] bool AsksTheUser(int32_t area_command_id);
