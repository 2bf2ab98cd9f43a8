#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <iterator>
#include <string_view>

#include "core/framework.h"
#include "views/commands/command_id.h"

/// The commands of a sheet area's menus, bars and keys, which the host's programs can also run. The edit
/// commands and the expansion switch are the toolkit's: see `command_id`.
namespace area_command {

enum : CommandID {
#define AREA_COMMAND(name, number) name = number,
#include "sheet/area_commands.inc"
#undef AREA_COMMAND
    kFirstBorderPreset = kBordersBottom,
    kLastBorderPreset = kBordersNone,
};

struct NamedCommand {
    std::string_view name;  ///< Of the constant.
    CommandID command;
};

/// All area commands. Resource sources and the tests' scripts know them by these names, too.
inline constexpr NamedCommand kNamedCommands[] = {
#define AREA_COMMAND(name, number) {#name, number},
#include "sheet/area_commands.inc"
#undef AREA_COMMAND
};
static_assert(std::ranges::adjacent_find(kNamedCommands, std::greater_equal(), &NamedCommand::command) ==
                  std::end(kNamedCommands),
              "The commands go by their numbers, and no two share one.");
inline constexpr CommandID kLast = std::end(kNamedCommands)[-1].command;

/// The command that a person has chosen: of a group, the member that comes as its parameter.
[[nodiscard]] constexpr CommandID ChosenOf(CommandID command, int32_t parameter) {
    return command == kAlignment || command == kNumberFormat ? parameter : command;
}

/// A member of the group `kNumberFormat`, and the built-in format that it stands for.
struct FormatButton {
    CommandID command;
    uint16_t format;
};

inline constexpr FormatButton kFormatButtons[] = {{kFormatFirst, 3}, {kFormatSecond, 7}, {kFormatThird, 5}};

}  // namespace area_command

/// The frame ids of a sheet area's bars.
namespace area_bar {

enum : int16_t {
    kMenu = 12001,
    kStandard = 12002,
    kFormat = 12003,
    kFont = 12004,
    kBorder = 12005,
    kEntry = 12006,
    kMenuCompanion = 12007,  ///< Shown and hidden with the menu bar.
};

/// A bar, and the command that shows and hides it.
struct Switch {
    CommandID command;
    int16_t bar;
};

inline constexpr Switch kSwitches[] = {
    {area_command::kShowMenuBar, kMenu},     {area_command::kShowStandardBar, kStandard},
    {area_command::kShowFormatBar, kFormat}, {area_command::kShowFontBar, kFont},
    {area_command::kShowBorderBar, kBorder}, {area_command::kShowEntryBar, kEntry},
};

}  // namespace area_bar
