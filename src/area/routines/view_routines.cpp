// The commands that change what an area shows.

#include <algorithm>

#include "area/routines/routine.h"
#include "core/may_run_host.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/printing/page_breaks.h"

namespace {

using namespace area_command;
using Request = tsAreaRequest;

/// By hand the area does this itself, before any command reaches the executor.
MAY_RUN_HOST void ToggleExpansion(Request& request) {
    using enum VPlugIn::SizeState;
    if (!request.area.IsBusy()) return;
    // The entry is stored before the size changes, while the area still has the size it was typed
    // in.
    request.sheet.StoreEntry();
    // The state is read once, ahead of both tests. Were it read again for the second, a request
    // that took effect at once could expand the area and collapse it again in the same command. A
    // state other than these three leads to no request.
    const VPlugIn::SizeState state = request.area.GetSizeState();
    if (state == kTooSmall || state == kNormal) request.area.RequestExpand();
    if (state == kExpanded) request.area.RequestCollapse();
}

MAY_RUN_HOST void ToggleBar(Request& request, int16_t bar) {
    request.area.ShowBar(bar, !request.area.IsBarShown(bar));
}

MAY_RUN_HOST void ToggleBarOfCommand(Request& request) {
    using area_bar::Switch;
    // The result of the search is used unchecked, so a command may be routed here only if
    // `kSwitches` has an entry for it. A new bar row in `kRoutines` needs one there too.
    ToggleBar(request, std::ranges::find(area_bar::kSwitches, request.command, &Switch::command)->bar);
}

MAY_RUN_HOST void ToggleMenuBar(Request& request) {
    // Without a menu tool bar the request is marked as not taken and nothing is toggled.
    request.taken = request.area.GetMenuToolBar() != nullptr;
    if (request.taken) ToggleBar(request, area_bar::kMenu);
}

MAY_RUN_HOST void ToggleBarOfParameter(Request& request) {
    // The range is tested before the cast to 16 bits, so a larger number cannot be cut down to one
    // that happens to name a bar. Both ends of the range count as bars.
    request.taken = request.parameter >= area_bar::kMenu && request.parameter <= area_bar::kEntry;
    if (request.taken) ToggleBar(request, static_cast<int16_t>(request.parameter));
}

template <Axis kAxis>
MAY_RUN_HOST void ToggleHeaders(Request& request) {
    tsTessera& sheet = request.sheet;
    sheet.ShowHeaders(kAxis, !sheet.IsBandShown(HeaderOf(kAxis)), /*force=*/false, tsFrozenLayout::kUpdate);
}

// The axis is the one along which the bars scroll, which is why the table pairs the vertical bars
// with `Axis::kRows` and the horizontal ones with `Axis::kColumns`.
template <Axis kAxis>
void ToggleScrollBars(Request& request) {
    request.sheet.SetScrollBars(kAxis, !request.sheet.HasScrollBars(kAxis), Relayout::kYes);
}

template <bool tsSheetSettings::*kShown>
void ToggleSetting(Request& request) {
    // This must be a reference: flipping a copy would leave the sheet's settings as they were.
    bool& shown = request.sheet.Settings().*kShown;
    shown = !shown;
    request.sheet.RequestRedraw();
}

MAY_RUN_HOST void SetZoom(Request& request) {
    // An open entry is stored first, so that the zoom does not change underneath it.
    request.sheet.StoreEntry();
    request.sheet.SetZoom(request.number);
}

MAY_RUN_HOST void FreezePanes(Request& request) {
    request.sheet.FreezePanes(/*restrict_editing=*/false);
}

constexpr tsAreaRoutine kRoutines[] = {
    {command_id::kToggleExpansion, ToggleExpansion, kAtAnyTime},
    {notice::kClose, ToggleBarOfParameter, kAtAnyTime},
    {kShowMenuBar, ToggleMenuBar, kAtAnyTime},
    {kShowEntryBar, ToggleBarOfCommand, kAtAnyTime},
    {kShowStandardBar, ToggleBarOfCommand, kAtAnyTime},
    {kShowFormatBar, ToggleBarOfCommand, kAtAnyTime},
    {kShowFontBar, ToggleBarOfCommand, kAtAnyTime},
    {kShowBorderBar, ToggleBarOfCommand, kAtAnyTime},

    {kShowColumnHeaders, ToggleHeaders<Axis::kColumns>, kAtAnyTime},
    {kShowRowHeaders, ToggleHeaders<Axis::kRows>, kAtAnyTime},
    {kShowVerticalScrollBars, ToggleScrollBars<Axis::kRows>, kAtAnyTime},
    {kShowHorizontalScrollBars, ToggleScrollBars<Axis::kColumns>, kAtAnyTime},
    {kShowGridLines, ToggleSetting<&tsSheetSettings::grid_lines_shown>, kAtAnyTime},
    {kShowReferences, ToggleSetting<&tsSheetSettings::references_shown>, kAtAnyTime},
    {kShowPictures, ToggleSetting<&tsSheetSettings::pictures_shown>, kAtAnyTime},
    {kShowPageBreaks, [](Request& r) { TogglePageBreakDisplay(r.sheet); }, kAtAnyTime},

    {kZoom, SetZoom, kAtAnyTime},
    {kFreezePanes, FreezePanes, kAtAnyTime},
    {kUnfreezePanes, [](Request& r) MAY_RUN_HOST { r.sheet.UnfreezePanes(); }, kAtAnyTime},
};

}  // namespace

// The span refers to the table without copying it. That holds for the whole run because
// `kRoutines` is a constant at namespace scope.
const std::span<const tsAreaRoutine> kViewRoutines = kRoutines;
