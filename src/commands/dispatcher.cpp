// The way of a language command from the package to its handler, and of its failure back to the host.

#include "commands/dispatcher.h"

#include "commands/command_call.h"
#include "commands/command_groups.h"
#include "host/engine/engine.h"
#include "model/formula/own_changes.h"
#include "model/host_refusals.h"
#include "sheet/events/language_errors.h"
#include "sheet/links/sources/linked_data.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"

namespace {

constexpr int32_t kGetLastError = CommandNumber("GetLastError");
constexpr int32_t kHighestNumber = std::end(kCommandTable)[-1].number;

// clang-format off
constexpr std::array kGroups = {
    AllowedNameCommands,
    AreaCommands,
    AttributeCommands,
    BorderCommands,
    CallbackCommands,
    CellArrayCommands,
    CellBindingCommands,
    CellNameCommands,
    CellValueCommands,
    ColorCommands,
    ControlCommands,
    DocumentCommands,
    DragCommands,
    EditingCommands,
    FieldImportCommands,
    LineCommands,
    LinkedRangeCommands,
    PaneCommands,
    PictureCommands,
    PrintCommands,
    SelectionCommands,
    StyleListCommands,
};
// clang-format on

struct Route {
    tsCommandHandler::Function handler = nullptr;
    ArgumentKind result = ArgumentKind::kNone;
};

std::vector<Route> MakeRoutes() {
    std::vector<Route> routes(kHighestNumber + 1);
    for (const CommandInfo& command : kCommandTable) routes[command.number].result = command.ResultKind();
    for (const auto group : kGroups) {
        for (const tsCommandHandler& handler : group()) routes[handler.number].handler = handler.function;
    }
    return routes;
}

Route RouteOf(int32_t number) {
    static const std::vector<Route> routes = MakeRoutes();
    return number >= 0 && number <= kHighestNumber ? routes[number] : Route();
}

TSLanguageErrorKind Run(tsCommandHandler::Function handler, tsCommandCall& call) {
    if (!handler) return kErrorCommandFailed;
    const StHostRefusals refusals;
    try {
        // What formulas' methods do may hold reports up, but nobody else waits for them.
        if (!StOwnChanges::AreUnderWay()) tsLinkedData::HearAllReports();
        handler(call);
        return refusals.Any() ? kErrorCommandFailed : kErrorNone;
    } catch (const tsLanguageError& error) {
        return error.Kind();
    } catch (...) {
        // Whatever else there is, such as a lack of memory.
        return kErrorCommandFailed;
    }
}

/// A number is left as the host gave it.
void ReturnEmptyResult(ArgumentKind kind, tsCommandCall& call) try {
    switch (kind) {
        case ArgumentKind::kText: return call.ReturnText(L"");
        case ArgumentKind::kBlob: return call.ReturnBlob(gEngine->NewHandle(0));
        case ArgumentKind::kDate: return call.ReturnDate({});
        case ArgumentKind::kPicture: return call.ReturnPicture(nullptr);
        default: return;
    }
} catch (const tsLanguageError&) {
    // The host takes no result at all, and has been told of an error.
}

}  // namespace

void DispatchCommand(int32_t number, void* const* arguments, void* result) {
    tsSharedState::LastError& last_error = tsSharedState::Get().GetLastError();
    if (number != kGetLastError) last_error = {};

    const Route route = RouteOf(number);
    tsCommandCall call(arguments, result);
    const TSLanguageErrorKind error = Run(route.handler, call);
    if (error == kErrorNone) {
        if (number != kGetLastError) last_error = {};
        return;
    }
    last_error.code = error;
    const tsSharedState::LastError own_error = last_error;
    ReportLastError();
    // Whoever has run the command asks for its error, and not for that of one which the method has run.
    last_error = own_error;
    if (tsTessera* sheet = tsSharedState::FindSheet(own_error.area)) sheet->KeepError(error);
    ReturnEmptyResult(route.result, call);
}
