#pragma once

#include <span>
#include <string_view>

#include "devhost/value.h"

namespace devhost {

class Host;

/// A command of scripts that the host runs itself.
struct HostCommand {
    std::string_view name;
    size_t fewest_arguments;
    size_t most_arguments;
    /// Throws ScriptMistake.
    Value (*run)(Host& host, std::span<const Value> arguments);
};

/// Null for an unknown name.
[[nodiscard]] const HostCommand* FindHostCommand(std::string_view name);

}  // namespace devhost
