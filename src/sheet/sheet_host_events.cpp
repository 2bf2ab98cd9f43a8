/*
 * Tells the host's program what happens on a sheet, and lets its methods answer. Changes of the
 * current cell and the selection are stored first and reported afterwards through
 * CallHostAreaEvent, while changed cells are gathered in changed_cells_ and reported in one round.
 * A method may select, move, delete or close things itself, so the code settles its state before a
 * call and does not rely on earlier positions after it.
 */
#include <array>

#include "core/is_one_of.h"
#include "host/engine/engine.h"
#include "sheet/content/open_document.h"
#include "sheet/controls/cell_list.h"
#include "sheet/events/host_hooks.h"
#include "sheet/gate/locks.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_data.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/running_step.h"
#include "sheet/undo/undo_manager.h"
#include "values/numbers.h"
#include "views/bars/tool_bar.h"

namespace {

int32_t HeldModifierFlags() {
    const KeyModifiers held = KeyModifiers::Current();
    return (held.control ? kEventControlKey : 0) | (held.alt ? kEventOptionKey : 0) |
           (held.shift ? kEventShiftKey : 0);
}

/// How the host's programs know a key: a control character, minus the number of a function key, or 0.
int32_t TranslateKeyForHost(KeyCode key) {
    constexpr std::array kFunctionKeys{122, 120, 99, 118, 96, 97, 98, 100, 101, 109, 103, 111};
    // The index is the distance from F1, so the codes of F1 to F12 have to be consecutive. F1
    // gives -122 and F3 gives -99.
    if (key >= key::kF1 && key <= key::kF12) return -kFunctionKeys[key - key::kF1];

    constexpr std::pair<KeyCode, int32_t> kOtherKeys[] = {
        {key::kTab, 9},       {key::kReturn, 13},   {key::kHome, 1},      {key::kEnd, 4},
        {key::kPageUp, 11},   {key::kPageDown, 12}, {key::kLeft, 28},     {key::kRight, 29},
        {key::kUp, 30},       {key::kDown, 31},     {key::kBackspace, 8}, {key::kDelete, 127},
        {key::kEnter, 3},     {key::kEscape, 27},   {key::kHelp, 5},      {key::kPrint, -5},
        {key::kCancel, -107}, {key::kPause, -113},
    };
    for (const auto& [known, host_code] : kOtherKeys) {
        if (known == key) return host_code;
    }
    return 0;
}

// Also guards the index into forbidden_commands. A command outside this range cannot be forbidden
// there, and IsAreaCommandAllowed answers true for it.
bool IsAreaCommand(CommandID command) {
    return command >= 0 && command <= area_command::kLast;
}

/// Comes before the change, as a method that hears of the current cell may select something itself.
void PrepareSelection(tsTessera& sheet) {
    if (sheet.Pictures().SelectOnly(nullptr)) sheet.Invalidate();
    sheet.PersonsPlace().lost_current_cell = kNoCell;
    // `RunAreaCommand` goes on with what is selected. What a document brings along is no program's choice.
    if (!sheet.Turn().IsHostsMenus()) {
        sheet.PersonsPlace().is_programs_selection =
            !sheet.Turn().IsPersons() && sheet.Document().replacements == 0;
    }
}

}  // namespace

// A method set for this sheet takes precedence over the shared one for the same event. The result
// is null if neither exists.
VEngineCallback* FindEventMethod(const tsTessera& sheet, tsHostEvent event) {
    const auto code = static_cast<int32_t>(event);
    VEngineCallback* const own = sheet.HostHooks().events.Find(code);
    return own ? own : tsSharedState::Get().EventMethods().Find(code);
}

tsTessera* tsSheetOwner::GetSheet() const {
    return static_cast<tsTessera*>(GetContentView());
}

uint32_t tsTessera::GetAreaReference() const {
    const tsSheetOwner* area = GetArea();
    return area ? area->GetAreaReference() : 0;
}

// Returns true only if a method ran and answered with the Boolean true. False can therefore mean
// that it declined, that it gave another kind of value, or that no method was called at all, as
// while a document is being replaced.
bool tsTessera::CallHostAreaEvent(tsHostEvent event, tsCellPosition cell, uint16_t detail, KeyCode key) {
    // A method has closed the form in the midst of a command. Nobody would keep what others write there now.
    if (const tsSheetOwner* area = GetArea(); area && area->HasClosed()) return false;
    if (document_->replacements > 0) return false;
    if (!FindEventMethod(*this, event)) return false;

    const VLong modifiers(HeldModifierFlags());
    if (event == tsHostEvent::kKeyDown) {
        // The key is not among the arguments of the method, so it has to be in the status variable
        // before the call.
        gEngine->SetStringListVariable(StatusVariable::kSheetStatus, VLong(TranslateKeyForHost(key)));
    }
    gEngine->SignalChanges();
    // The host's program may have taken it away meanwhile.
    VEngineCallback* const method = FindEventMethod(*this, event);
    if (!method) return false;
    // Only a click asks a method for something. Whoever moves about, or presses the keys for Undo, does not
    // mean what it writes then.
    using enum tsHostEvent;
    const tsReason reason = IsOneOf(event, {kClick, kContextClick, kDoubleClick, kDropped}) ? tsReason::kAsked
                            : event == kCellChanged                                         ? tsReason::kEdit
                                                                                            : tsReason::kNews;
    // Stays in force until the function returns, so the report of changed relations below still
    // runs under it.
    const StHostMethod running(*turn_, reason);
    const std::unique_ptr<VValue> answer = method->CallFunction(
        VLong(static_cast<int32_t>(GetAreaReference())), VLong(static_cast<int32_t>(event)), modifiers,
        VLong(cell.column), VLong(cell.row), VLong(detail));
    // Not for the others: to look around must not fetch the records of a list with each step.
    if (IsOneOf(event, {kContextClick, kDoubleClick, kDropped})) tsLinkedData::ReportChangesOfRelations();
    return answer && answer->GetKind() == ValueKind::kBoolean && answer->GetBoolean();
}

// Only gathers the cell. The method hears of it when SendCellChangedEvents runs.
void tsTessera::NoteChangedCell(tsCellPosition cell) {
    if (Turn().AreMethodsCalled()) changed_cells_.insert(cell);
}

bool tsTessera::SendCellChangedEvents() {
    if (!Turn().AreMethodsCalled()) return false;
    // The list is emptied before the first call, so cells that a method changes meanwhile wait for
    // a later round instead of altering this loop. It is emptied even if no method listens, and
    // those cells are then never reported.
    const auto cells = std::exchange(changed_cells_, {});
    if (cells.empty() || !FindEventMethod(*this, tsHostEvent::kCellChanged)) return false;
    // A method that hears of one may move or delete the others.
    const StCellMoves moves(*this);
    for (const tsCellPosition changed : cells) {
        // A cell that has moved is reported at its new position, and one that no longer exists is
        // skipped.
        const std::optional<tsCellPosition> cell = moves.Follow(changed);
        if (!cell) continue;
        if (StRunningStep* step = undo_->GetRunningStep()) step->NoteTold(*cell);
        CallHostAreaEvent(tsHostEvent::kCellChanged, *cell);
        // Leaves without the steps after the loop, which use members of the sheet. The answer is
        // still true, as a method has been called.
        if (!moves.IsStillOpen()) return true;
    }
    if (StRunningStep* step = undo_->GetRunningStep()) step->NoteTold(kNoCell);
    links_->MethodsHaveAnswered();
    return true;
}

// Does nothing for a command that is no area command or that the sheet does not know. Otherwise
// the command, the record of forbidden commands and the listing of the bar it switches change
// together, so that they agree.
void tsTessera::SetAreaCommandAllowed(CommandID command, bool allowed) {
    VCommand* found = IsAreaCommand(command) ? FindCommand(command) : nullptr;
    if (!found) return;
    found->SetEnabled(allowed);
    host_hooks_->forbidden_commands[command] = !allowed;
    for (const auto& [switch_command, id] : area_bar::kSwitches) {
        VToolBar* bar = switch_command == command && GetArea() ? GetArea()->FindBar(id) : nullptr;
        if (bar) bar->SetListed(allowed);
    }
}

bool tsTessera::IsAreaCommandAllowed(CommandID command) const {
    return !IsAreaCommand(command) || !host_hooks_->forbidden_commands[command];
}

void tsTessera::StoreCurrentCell(VCellPosition cell) {
    // Has to be read before the base class stores the new cell. The event comes last, so a method
    // already finds the previous cell, the new one and the entry bar up to date.
    host_hooks_->previous_current_cell = GetCurrentCell();
    persons_place_.lost_current_cell = kNoCell;
    VCellView::StoreCurrentCell(cell);
    // Whoever types in a combo box goes on there, wherever the host's program puts the current cell.
    if (cell.IsCell() && !Turn().IsProgramAtWork()) LeaveCellList(*this, cell);
    editor_->UpdateEntryBar();
    persons_place_.entry_refused = false;
    CallHostAreaEvent(tsHostEvent::kCurrentCellChanged, cell);
}

void tsTessera::SetSelection(const VCellRange& range, SelectionChange change, VCellPosition current,
                             RedrawMode mode) {
    // Taking a range out of the selection needs no limit. In the other cases LimitSelection may
    // refuse, and then the selection stays as it was and no event is sent.
    const auto allowed = change == SelectionChange::kRemove ? std::optional(VCellRangeList{range})
                                                            : LimitSelection(*this, {range}, current);
    if (!allowed) return;
    PrepareSelection(*this);
    VCellView::SetSelection(allowed->front(), change, current, mode);
    if (mode != RedrawMode::kNone) Invalidate(mode);
    CallHostAreaEvent(tsHostEvent::kSelectionChanged);
}

void tsTessera::SetSelectionList(VCellRangeList ranges, SelectionChange change, VCellPosition current,
                                 RedrawMode mode) {
    auto allowed = LimitSelection(*this, std::move(ranges), current);
    if (!allowed) return;
    PrepareSelection(*this);
    VCellView::SetSelectionList(*std::move(allowed), change, current, mode);
    if (mode == RedrawMode::kNow) Invalidate(mode);
    CallHostAreaEvent(tsHostEvent::kSelectionChanged);
}

// Looks at each range by itself: B2:D2 spans columns but not rows, while A1 and C1 selected as two
// ranges span neither.
PerAxis<bool> tsTessera::GetSelectionSpans() const {
    PerAxis<bool> spans{};
    for (const tsRange& range : GetSelection()) {
        spans[Axis::kColumns] |= range.right > range.left;
        spans[Axis::kRows] |= range.bottom > range.top;
    }
    return spans;
}

// An empty list clears the selection and loads no record.
void tsTessera::SelectRanges(const tsRangeList& ranges) {
    const VCellRangeList cells = ranges.GetRanges();
    if (cells.empty()) return DeselectAll(kChooseCell, RedrawMode::kNow);
    const tsCellPosition first = FindShownCell(*this, cells);
    SetSelectionList(cells, SelectionChange::kReplace, first, RedrawMode::kNow);
    ScrollToCurrentCell();
    // Asks for the current cell anew instead of using `first`, as a method that heard of the
    // selection may have moved it.
    Links().LoadRecordOf(GetCurrentCell());
}

CursorID tsTessera::GetCellAreaCursor(VCellScrolledView& /*view*/, VPoint point) {
    constexpr CursorID kCellCursor = 12256;
    // Extents are exclusive: with columns 200 pixels wide in all, x = 199 is over the cells and x
    // = 200 is not.
    const bool over_cells =
        point.x < Columns().GetExtent(Zoom::kZoomed) && point.y < Rows().GetExtent(Zoom::kZoomed);
    return over_cells ? Pictures().GetCursor(point, kCellCursor) : cursor::kDefault;
}
