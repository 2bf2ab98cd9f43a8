// The host methods that programs register, the last error, and the commands of an area's menus.

#include <iterator>

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "sheet/area_command.h"
#include "sheet/events/host_hooks.h"
#include "sheet/events/language_errors.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/shared_state.h"
#include "views/commands/command.h"

namespace {

/// The area commands that programs may run, enable and disable.
constexpr std::pair<CommandID, CommandID> kOpenCommands[] = {
    {1, 7}, {10, 11}, {20, 20}, {30, 33}, {100, 136}, {139, 157}, {170, 215}, {217, 223}, {230, 235},
};
static_assert(std::end(kOpenCommands)[-1].second == area_command::kLast, "Beyond, none can be forbidden.");
/// The one other command that takes a method and tells its state.
constexpr int32_t kLastEditCommand = 8;
constexpr int32_t kEveryCommand = 0;

bool IsOpenCommand(int32_t number) {
    return std::ranges::any_of(kOpenCommands,
                               [&](const auto& run) { return IsBetween(number, run.first, run.second); });
}

CommandID CheckedCommand(int32_t number) {
    RequireDirectly(IsOpenCommand(number) || number == kLastEditCommand, kErrorNotAnAreaCommand);
    return static_cast<CommandID>(number);
}

int32_t CheckedEvent(int32_t number) {
    RequireDirectly(IsBetween(number, 0, tsSharedState::kEventCount - 1), kErrorBadChoice);
    return number;
}

std::wstring NameOf(const VEngineCallback* callback) {
    return callback ? callback->GetMethodName() : L"";
}

/// One method of the area that the call names, or of all areas.
void SetMethod(tsCommandCall& call, int32_t number, tsCallbackTable tsHostHooks::*own,
               tsCallbackTable& shared) {
    if (!call.NamesArea()) return shared.Set(number, call.Text(3));
    const tsAreaLocker sheet(call);
    (sheet->HostHooks().*own).Set(number, call.Text(3));
}

void GetMethod(tsCommandCall& call, int32_t number, tsCallbackTable tsHostHooks::*own,
               tsCallbackTable& shared) {
    if (!call.NamesArea()) return call.ReturnText(NameOf(shared.Find(number)));
    const tsAreaLocker sheet(call);
    call.ReturnText(NameOf((sheet->HostHooks().*own).Find(number)));
}

void SetEventMethod(tsCommandCall& call) {
    SetMethod(call, CheckedEvent(call.Long(2)), &tsHostHooks::events, tsSharedState::Get().EventMethods());
}

void GetEventMethod(tsCommandCall& call) {
    GetMethod(call, CheckedEvent(call.Long(2)), &tsHostHooks::events, tsSharedState::Get().EventMethods());
}

void SetCommandMethod(tsCommandCall& call) {
    SetMethod(call, CheckedCommand(call.Long(2)), &tsHostHooks::commands,
              tsSharedState::Get().CommandMethods());
}

void GetCommandMethod(tsCommandCall& call) {
    GetMethod(call, CheckedCommand(call.Long(2)), &tsHostHooks::commands,
              tsSharedState::Get().CommandMethods());
}

void SetErrorMethod(tsCommandCall& call) {
    const VText method = call.Text(1);
    tsSharedState::Get().SetErrorCallback(method.IsEmpty() ? nullptr
                                                           : std::make_unique<VEngineCallback>(method));
}

void GetErrorMethod(tsCommandCall& call) {
    call.ReturnText(NameOf(tsSharedState::Get().GetErrorCallback()));
}

// Takes no lock, which would clear the sheet's error.
void ReadLastError(tsCommandCall& call) {
    TSLanguageErrorKind error = tsSharedState::Get().GetLastError().code;
    if (call.NamesArea()) {
        const tsTessera* sheet = tsSharedState::FindSheet(call.Area());
        error = sheet ? sheet->GetError() : kErrorNoSuchArea;
    }
    call.SetLong(2, error);
    call.SetText(3, LanguageErrorText(error));
}

void RunAreaCommand(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet.Require(IsOpenCommand(call.Long(2)), kErrorNotAnAreaCommand);
    const auto id = static_cast<CommandID>(call.Long(2));
    const StTurn chosen(sheet.Area(), tsActor::kHostsMenu);
    // An editor keeps no history, and a program leaves it open. What is typed there is a step of the sheet's.
    if (id == command_id::kUndo) sheet->StoreEntry();
    if (sheet.Area().CanRunCommand(id)) sheet.Area().ExecuteAreaCommand(nullptr, id);
    sheet.Refresh();
}

void EnableAreaCommand(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int32_t number = call.Long(2);
    const bool allowed = call.Byte(3) != 0;
    if (number != kEveryCommand) {
        RequireDirectly(IsOpenCommand(number), kErrorNotAnAreaCommand);
        return sheet->SetAreaCommandAllowed(static_cast<CommandID>(number), allowed);
    }
    for (const auto& [first, last] : kOpenCommands) {
        for (CommandID id = first; id <= last; ++id) sheet->SetAreaCommandAllowed(id, allowed);
    }
    // Programs have no number for the display format, which goes with the others.
    sheet->SetAreaCommandAllowed(area_command::kDisplayFormat, allowed);
}

void GetAreaCommandState(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const CommandID id = CheckedCommand(call.Long(2));
    const VCommand* command = sheet.Area().FindCommand(id);
    // As `RunAreaCommand` has it: a person has less to undo, and the menus show that.
    call.SetInteger(3, sheet.Area().CanRunCommand(id));
    call.SetInteger(4, static_cast<int16_t>(command ? command->GetValueLong() : 0));
    call.SetText(5, command ? command->GetTitle() : L"");
}

}  // namespace

tsCommandGroup CallbackCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"SetEventMethod", SetEventMethod},       {"GetEventMethod", GetEventMethod},
        {"SetCommandMethod", SetCommandMethod},   {"GetCommandMethod", GetCommandMethod},
        {"SetErrorMethod", SetErrorMethod},       {"GetErrorMethod", GetErrorMethod},
        {"GetLastError", ReadLastError},          {"RunAreaCommand", RunAreaCommand},
        {"EnableAreaCommand", EnableAreaCommand}, {"GetAreaCommandState", GetAreaCommandState},
    };
    return kHandlers;
}
