#include "area/area_turn.h"

#include "core/is_one_of.h"
#include "host/engine/engine.h"
#include "model/formula/own_changes.h"
#include "sheet/events/host_hooks.h"
#include "sheet/events/language_errors.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sources/forgotten_changes.h"
#include "sheet/links/sources/linked_data.h"
#include "sheet/links/sources/record_choice.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// Within an event, the focus comes back from a dialog or an alert, unless a method that hears of the event
/// has opened a form. To look again after each would run formulas' methods again, which may alert too.
bool HasBeenAway(const tsSheetOwner& area) {
    return !StOwnChanges::AreUnderWay() &&
           (!area.IsDoing(tsSheetOwner::Activity::kEvent) || StHearingMethod::IsRunning());
}

/// Events in which somebody does something, and waits for it. An alert within another one may bring that
/// about again, and so itself.
constexpr bool IsPersonsAct(AreaEvent code) {
    using enum AreaEvent;
    return IsOneOf(code, {kMouseDown, kMouseUp, kKeyDown, kAutoKey, kDrop, kUndo, kCut, kCopy, kPaste, kClear,
                          kSelectAll, kRedo});
}

}  // namespace

tsAreaTurn::tsAreaTurn(tsSheetOwner& area, AreaEvent code)
    : code_(code),
      // Whoever comes back has been to a form, or to its buttons.
      is_back_(code == AreaEvent::kTakeFocus && HasBeenAway(area)),
      scope_(area, tsSheetOwner::Activity::kEvent) {
    if (code != AreaEvent::kUpdate) tsForgottenChanges::TakeUp();
    if (is_back_) tsLinkedData::ReportChangesOfRelations();
    if (code == AreaEvent::kIdle) tsLinkedData::HearDueReports();
    if (!IsQuiet(code)) tsLinkedData::HearAllReports();
    if (!IsQuiet(code) && !area.HasClosed() && area.GetSheet()) {
        area.GetSheet()->HostHooks().transient_flags.reset();
        area.GetSheet()->Editor().EventBegins();
    }
    refusals_.emplace();
}

void tsAreaTurn::Handle(const std::function<void()>& handle) const {
    IsPersonsAct(code_) ? static_cast<void>(AlertingOfErrors(handle)) : handle();
    if (StOwnChanges::HasHostRun()) tsLinkedData::RememberStates();
}

void tsAreaTurn::TellOfLosses(tsTessera* sheet) const {
    const std::wstring not_stored = sheet ? sheet->UndoMgr().TakeNotPutBack() : std::wstring();
    if (const std::wstring lost = TakeLostEntries(); !lost.empty()) {
        GiveBackEntry(tsMessage::kEntryNotKept, VText(lost));
    } else if (refusals_->Any()) {
        const std::wstring text = MessageText(tsMessage::kHostTookNotAll);
        const bool are_named = !not_stored.empty() && VEngine::CanAlertShow(text + L' ' + not_stored);
        gEngine->Alert(are_named ? text + L' ' + not_stored : text);
    }
}
