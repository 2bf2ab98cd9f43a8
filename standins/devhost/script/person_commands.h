#pragma once

#include <span>

#include "devhost/script/host_commands.h"

namespace devhost {

/// The commands with which a script does what a person does.
[[nodiscard]] std::span<const HostCommand> PersonCommands();

}  // namespace devhost
