/*
 * Gives a script the plug-in's constants as variables of the host. Tables made at compile time
 * pair the spelling of each constant with its number, and `NameNumbers` sets a variable for each
 * pair, along with those of the area commands' own table.
 */
#include "support/script_names.h"

#include "commands/print_option.h"
#include "commands/sheet_property.h"
#include "devhost/services/variables.h"
#include "sheet/area_command.h"
#include "sheet/view/display_options.h"

namespace {

struct NamedNumber {
    // Still with its "k", which `NameNumbers` takes off: `kUndo` becomes `Undo`.
    std::wstring_view constant;
    int32_t number;
};

// A constant, of which scripts leave out the "k".
#define NAMED(constant) NamedNumber(L"" #constant, static_cast<int32_t>(constant))

// Built in a lambda to keep the `using` inside it. The constants have to be written without a
// scope, because `NAMED` makes the name from its argument as it is spelled: `command_id::kUndo`
// would become part of a variable's name.
constexpr auto kEditCommands = [] {
    using namespace oldpack::command_id;
    return std::array{NAMED(kUndo), NAMED(kRedo), NAMED(kCut), NAMED(kCopy), NAMED(kPaste), NAMED(kClear)};
}();

constexpr auto kAreaOptions = [] {
    using enum tsDisplayOption;
    return std::array{
        NAMED(kSelectionMode),  NAMED(kDragSources),     NAMED(kColumnHeaderHeight),
        NAMED(kRowHeaderWidth), NAMED(kRowHeadersShown), NAMED(kHostAreaOptions),
        NAMED(kZoom),           NAMED(kAskToSave),       NAMED(kUndoRecording),
    };
}();

constexpr auto kSheetProperties = [] {
    using enum tsSheetProperty;
    return std::array{NAMED(kColumnCount), NAMED(kRowCount), NAMED(kPictureCount), NAMED(kRestricted),
                      NAMED(kModified)};
}();

constexpr auto kPrintOptions = [] {
    using namespace print_option;
    return std::array{
        NAMED(kLeftMargin), NAMED(kPrinterLeft), NAMED(kLandscape),   NAMED(kScale),
        NAMED(kCopies),     NAMED(kPaperSource), NAMED(kDestination), NAMED(kDuplex),
        NAMED(kBinding),    NAMED(kJobName),     NAMED(kFirstPage),   NAMED(kLastPage),
    };
}();

}  // namespace

void NameNumbers(devhost::Variables& variables) {
    // Generic because the tables differ in length, and so are arrays of different types.
    const auto name = [&](const auto& numbers) {
        for (const auto& [constant, number] : numbers)
            variables.Set(constant.substr(1), devhost::Value::Long(number));
    };
    for (const auto& [constant, command] : area_command::kNamedCommands)
        variables.Set(std::wstring(constant.begin() + 1, constant.end()), devhost::Value::Long(command));
    name(kEditCommands);
    name(kAreaOptions);
    name(kSheetProperties);
    name(kPrintOptions);
}
