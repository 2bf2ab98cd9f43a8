#include <algorithm>

#include "area/file_menu.h"
#include "area/routines/routine.h"
#include "core/may_run_host.h"
#include "core/scope_exit.h"
#include "dialogs/editing/clip_board_dialog.h"
#include "dialogs/links/choose_table_dialog.h"
#include "dialogs/pictures/picture_dialog.h"
#include "forms/dialog/dialog_subject.h"
#include "host/system/system.h"
#include "sheet/content/sheet_document.h"
#include "sheet/controls/cell_list.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/events/host_hooks.h"
#include "sheet/events/language_errors.h"
#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/links/sources/linked_data.h"
#include "sheet/shared_state.h"
#include "values/numbers.h"
#include "values/strings/text_parsing.h"
#include "views/commands/command.h"

namespace {

/// Null for a command without one.
const tsAreaRoutine* FindRoutine(CommandID command) {
    for (const auto routines :
         {kDocumentRoutines, kEditRoutines, kLineRoutines, kLinkRoutines, kStyleRoutines, kViewRoutines}) {
        const auto found = std::ranges::find(routines, command, &tsAreaRoutine::command);
        if (found != routines.end()) return &*found;
    }
    return nullptr;
}

/// Unlike the methods of events, those of commands get Ctrl as the command key.
int32_t CommandModifierFlags() {
    const KeyModifiers held = KeyModifiers::Current();
    return (held.control ? kEventCommandKey : 0) | (held.shift ? kEventShiftKey : 0) |
           (VSystem::IsCapsLockOn() ? kEventCapsLock : 0) | (held.alt ? kEventOptionKey : 0);
}

/// What a person has chosen, while a method runs in place of that command.
const tsAreaRequest* gReplaced = nullptr;

CommandID ChosenBy(const tsAreaRequest& request) {
    return area_command::ChosenOf(request.command, request.parameter);
}

/// False when there is none.
MAY_RUN_HOST bool RunMethodInPlaceOf(const tsAreaRequest& request) {
    const ScopeExit has_run([outer = std::exchange(gReplaced, &request)] { gReplaced = outer; });
    return request.area.RunCommandCallback(ChosenBy(request));
}

/// A method that passes the command on means what the person has chosen, in whichever area.
tsAreaRequest MakeRequest(tsPlugIn& area, VObject* sender, CommandID command, int32_t parameter) {
    tsTessera& sheet = *area.GetSheet();
    if (gReplaced && sheet.Turn().IsHostsMenus() && ChosenBy(*gReplaced) == command) {
        return {area,
                sheet,
                sender,
                gReplaced->command,
                gReplaced->parameter,
                gReplaced->number,
                gReplaced->text,
                gReplaced->choice};
    }
    tsAreaRequest request{area, sheet, sender, command, parameter};
    // Not through `FindCommand`, which may bring the value back in line with the sheet.
    if (const VCommand* source = area.Commands().GetCommand(command); source && source->GetValue()) {
        request.text = source->GetValueText();
        const bool is_typed = source->GetValue()->GetKind() == ValueKind::kString;
        request.number = is_typed ? ParseSize(request.text) : source->GetValueLong();
        request.choice = source->FindChoice();
    }
    return request;
}

}  // namespace

VEngineCallback* tsPlugIn::FindCommandCallback(CommandID command) const {
    if (GetSheet() && !GetSheet()->Turn().AreMethodsCalled()) return nullptr;
    VEngineCallback* own = GetSheet() ? GetSheet()->HostHooks().commands.Find(command) : nullptr;
    return own ? own : tsSharedState::Get().CommandMethods().Find(command);
}

bool tsPlugIn::HasCommandCallback(CommandID command) const {
    return FindCommandCallback(command) != nullptr;
}

bool tsPlugIn::RunCommandCallback(CommandID command) {
    if (!HasCommandCallback(command)) return false;
    const StHostMethod running(*Turn(), tsReason::kAsked);
    std::ignore = FindCommandCallback(command)->CallFunction(VLong(static_cast<int32_t>(GetAreaReference())),
                                                             VLong(command), VLong(CommandModifierFlags()));
    tsLinkedData::ReportChangesOfRelations();
    return true;
}

bool tsPlugIn::ExecuteAreaCommand(VObject* sender, CommandID command, int32_t parameter) {
    tsTessera* sheet = GetSheet();
    if (!sheet) return false;
    const CommandID chosen = area_command::ChosenOf(command, parameter);
    // Whatever leads to it, such as a key or another command.
    if (sheet->Turn().DoLocksHold() && !sheet->IsAreaCommandAllowed(chosen)) {
        VSystem::Beep();
        return true;
    }
    const Use use(*this);
    const ScopeExit done([this] { RequestCommandUpdate(); });

    tsAreaRequest request = MakeRequest(*this, sender, command, parameter);
    if (command != area_command::kRepeat) sheet->SetRepeatCommand({});
    const tsAreaRoutine* routine = FindRoutine(request.command);
    const auto has = [routine](tsRoutineFlags flag) { return (routine->flags & flag) != 0; };
    // The turn of a program by itself leaves an entry open.
    std::optional<StTurn> programs_turn;
    if (routine && has(kLeavesEntry) && sheet->Turn().IsHostsMenus())
        programs_turn.emplace(*this, tsActor::kProgram);
    // A method that takes the command's place may do anything.
    if (routine && (!has(kWhileTyping) || (HasCommandCallback(chosen) && !has(kForEntry)))) {
        StoreCellList(*sheet);
        // One that hears of the entry may have opened a document for which the command is not meant.
        if (!PrepareForCommand(*sheet)) return request.taken;
    }
    if (!RunMethodInPlaceOf(request)) {
        if (!routine) return false;
        if (!has(kKeepsSelection)) LeaveHiddenSelection(*sheet);
        const StDialogSubject subject([sheet] { return sheet->Document().serial_number; });
        if (!has(kNeedsShownCells) || SeesSelection(*sheet))
            RunReportingErrors(*sheet, [&] { routine->run(request); });
    }
    return request.taken;
}

bool tsPlugIn::RunDialog(VDialOrbis& dialog) {
    const tsTessera& sheet = *GetSheet();
    std::optional<StTurn> persons_turn(std::in_place, *this, tsActor::kPerson);
    const bool confirmed = dialog.Run();
    persons_turn.reset();
    ReportDialogOutcome(sheet, confirmed);
    return confirmed;
}

std::optional<tsContentFlags> tsPlugIn::AskContentFlags(tsMessage prompt) {
    tsClipBoardDialog dialog(*GetSheet(), prompt);
    return RunDialog(dialog) ? std::optional(dialog.GetChoices()) : std::nullopt;
}

std::optional<int16_t> tsPlugIn::AskTable(int16_t offered) {
    tsChooseTableDialog dialog(offered);
    return RunDialog(dialog) ? std::optional(dialog.GetTable()) : std::nullopt;
}

void tsPlugIn::EditPicture(tsPicture& picture) {
    const Use use(*this);
    tsPictureDialog(*GetSheet(), picture).Run();
    RequestCommandUpdate();
}
