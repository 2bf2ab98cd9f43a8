#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace devhost {

/// What the dev host is asked to do.
struct CommandLine {
    static constexpr char kUsage[] =
        "usage: devhost [DOCUMENT]\n"
        "       devhost --script FILE\n"
        "       devhost --window --script FILE [DOCUMENT]\n"
        "       devhost --screenshot OUT.png [--script FILE] [DOCUMENT]\n";

    /// Nothing unless the arguments have one of these forms.
    [[nodiscard]] static std::optional<CommandLine> Parse(std::span<const std::wstring> arguments);

    [[nodiscard]] bool HasArea() const { return window || screenshot || !script; }

    bool window = false;
    std::optional<std::wstring> script;
    std::optional<std::wstring> screenshot;
    std::optional<std::wstring> document;
};

/// The arguments of the running program, without its name.
[[nodiscard]] std::vector<std::wstring> ProgramArguments();

}  // namespace devhost
