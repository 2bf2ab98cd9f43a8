/*
 * Checks, sets and reads the display options of a sheet by number. Setting checks the number, then
 * the value, and only then applies it; the application's defaults take the same value check but
 * pass over what fails. Options that are plain variables are found through one shared table, which
 * serves both writing and reading. The others, such as bars, headers, zoom and undo recording, go
 * through calls on the sheet or its area, with one switch for each direction, so a new option of
 * that kind needs a case in both.
 */
#include "sheet/view/display_options.h"

#include <algorithm>

#include "core/is_between.h"
#include "core/is_one_of.h"
#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "views/bars/tool_bar.h"

namespace {

using enum tsDisplayOption;

/// The options that take the values from 0 to a largest one.
struct Choice {
    tsDisplayOption option;
    int32_t largest;
    TSLanguageErrorKind error;
};

// The largest value is itself allowed, so `kDropMode` takes 0, 1 and 2. An option that is missing
// here takes any number, unless it is read-only.
constexpr Choice kChoices[] = {
    {kSelectionMode, 9, kErrorBadSelectionMode},   {kReturnKeyMode, 4, kErrorBadReturnKeyMode},
    {kArrowKeyMode, 3, kErrorBadArrowKeyMode},     {kDropMode, 2, kErrorBadDropMode},
    {kEnterAction, 2, kErrorBadEnterAction},       {kSortByTitleClick, 1, kErrorBadSortOption},
    {kColumnHeaderHeight, 32000, kErrorBadHeight}, {kRowHeaderWidth, 32000, kErrorBadWidth},
};

// For the grid lines and the selection in an inactive sheet, applying the option only stores a
// variable, so nothing would show the change without the redraw that this list asks for.
constexpr std::array kRedrawingOptions{kSelectionShown, kCurrentCellShown, kHorizontalGridLines,
                                       kVerticalGridLines, kSelectionShownWhileInactive};

/// The options whose change counts as one of the document.
constexpr std::array kModifyingOptions{kEditStartActions, kAllowedActions,   kReturnKeyMode,
                                       kArrowKeyMode,     kDragStartActions, kEnterAction};

/// The bar that the option shows, if it is for one.
std::optional<int16_t> BarOf(tsDisplayOption option) {
    // This relies on the bar options following one another in the order of the bars' own numbers:
    // the second option after `kMenuBarShown` becomes the second bar after `area_bar::kMenu`.
    if (option < kMenuBarShown || option > kEntryBarShown) return std::nullopt;
    return static_cast<int16_t>(area_bar::kMenu + static_cast<int32_t>(option) -
                                static_cast<int32_t>(kMenuBarShown));
}

/// Hands the setting to `use` if the option is one, and no more than that.
template <typename Use>
bool UseSetting(tsTessera& sheet, tsDisplayOption option, Use use) {
    // The settings have different types, so `use` has to accept any of them. It gets the variable
    // itself: `Apply` takes a reference and writes to it, while `GetDisplayOption` takes a copy.
    // An option listed here never reaches the switch of `GetDisplayOption`.
    tsSheetSettings& settings = sheet.Settings();
    switch (option) {
        case kRowHeaderClickToggles: use(sheet.Options().row_header_click_toggles); break;
        case kColumnsResizable: use(sheet.LineOptions(Axis::kColumns).resizable); break;
        case kRowsResizable: use(sheet.LineOptions(Axis::kRows).resizable); break;
        case kEditStartActions: use(settings.edit_start_actions); break;
        case kAllowedActions: use(settings.allowed_actions); break;
        case kReturnKeyMode: use(settings.return_key_mode); break;
        case kArrowKeyMode: use(settings.arrow_key_mode); break;
        case kDragStartActions: use(settings.drag_start_actions); break;
        case kDragSources: use(settings.drag_sources); break;
        case kDropMode: use(settings.drop_mode); break;
        case kEnterAction: use(settings.enter_action); break;
        case kRowSeparator: use(settings.cell_text.row_separator); break;
        case kColumnSeparator: use(settings.cell_text.column_separator); break;
        case kQuoteCharacter: use(settings.cell_text.quote); break;
        case kCopyHiddenLines: use(settings.cell_text.with_hidden_lines); break;
        case kSortByTitleClick: use(settings.sort_by_title_click); break;
        // Horizontal lines run along the edges of rows, so they belong to the row axis, and
        // vertical ones to the columns.
        case kHorizontalGridLines: use(settings.grid_lines[Axis::kRows].shown); break;
        case kVerticalGridLines: use(settings.grid_lines[Axis::kColumns].shown); break;
        case kAskToSave: use(settings.ask_to_save); break;
        case kSelectionShownWhileInactive: use(settings.selection_shown_while_inactive); break;
        default: return false;
    }
    return true;
}

MAY_RUN_HOST void SetHeaderSize(tsTessera& sheet, Axis axis, int32_t size) {
    sheet.SetBandSize(HeaderOf(axis), size);
    sheet.ResizePanes();
    // The height of the column headers takes its room from the rows, and the width of the row
    // headers from the columns, so it is the other axis whose frozen area is updated.
    sheet.UpdateFrozenArea(Across(axis));
}

MAY_RUN_HOST void SetSelectionMode(tsTessera& sheet, int32_t mode) {
    // The cast relies on the callers having checked the range.
    sheet.Options().selection_mode = static_cast<SelectionKind>(mode);
    // Only the mode without selection has to act on what is selected now; a change to another mode
    // leaves the selection alone.
    if (sheet.Options().selection_mode != SelectionKind::kNothing) return;
    sheet.DeselectAll(kChooseCell, RedrawMode::kNow);
    sheet.UpdateEntryBar();
}

// Checks nothing itself: both callers run `CheckDisplayOptionValue` first. The steps are not
// exclusive. A grid line option, for example, is stored by `UseSetting`, passes the switch by its
// default and is redrawn at the end.
MAY_RUN_HOST void Apply(tsTessera& sheet, tsDisplayOption option, int32_t value) {
    tsSheetOwner* area = sheet.GetArea();
    const bool on = value != 0;
    const std::optional<int16_t> bar = BarOf(option);
    // Without an area there is no bar to show, and the option is dropped without an error.
    if (bar && area) area->ShowBar(*bar, on);
    UseSetting(sheet, option, [&]<typename Setting>(Setting& setting) {
        // The number takes the type of the setting, so for a switch any value but 0 means on.
        const auto chosen = static_cast<Setting>(value);
        // The exchange stores the value in any case and returns the former one. Setting an option
        // to what it already is therefore does not mark the document as modified.
        if (std::exchange(setting, chosen) != chosen && IsOneOf(option, kModifyingOptions))
            sheet.SetModified();
    });
    switch (option) {
        case kSelectionMode: SetSelectionMode(sheet, value); break;
        case kSelectionShown: sheet.SetSelectionShown(on, RedrawMode::kInvalidate); break;
        case kCurrentCellShown: sheet.SetCurrentCellShown(on, ScrollIntoView::kNo); break;
        case kColumnHeaderHeight: SetHeaderSize(sheet, Axis::kColumns, value); break;
        case kRowHeaderWidth: SetHeaderSize(sheet, Axis::kRows, value); break;
        case kColumnHeadersShown: sheet.ShowHeaders(Axis::kColumns, on, true, tsFrozenLayout::kUpdate); break;
        case kRowHeadersShown: sheet.ShowHeaders(Axis::kRows, on, true, tsFrozenLayout::kUpdate); break;
        case kHostAreaOptions:
            if (area) area->SetHostOptionWord(static_cast<uint32_t>(value));
            break;
        case kHorizontalScrollBars: sheet.SetScrollBars(Axis::kHorizontal, on, Relayout::kYes); break;
        case kVerticalScrollBars: sheet.SetScrollBars(Axis::kVertical, on, Relayout::kYes); break;
        case kZoom: sheet.SetZoom(value); break;
        case kUndoRecording: on ? sheet.UndoMgr().Resume() : sheet.UndoMgr().Suspend(); break;
        default: break;
    }
    // This does not ask whether the value has changed, so setting the same value again redraws
    // too.
    if (IsOneOf(option, kRedrawingOptions)) sheet.RequestRedraw();
}

}  // namespace

bool IsDisplayOption(int32_t number) {
    // The two options named by themselves are accepted in addition to the run of numbers that
    // starts at 0.
    return IsBetween(number, 0, static_cast<int32_t>(kAskToSave)) ||
           tsDisplayOption{number} == kUndoRecording ||
           tsDisplayOption{number} == kSelectionShownWhileInactive;
}

TSLanguageErrorKind CheckDisplayOptionValue(tsDisplayOption option, int32_t value) {
    // The pane counts can be read, but they follow from how the sheet is split and cannot be set
    // here.
    if (option == kPaneColumnCount || option == kPaneRowCount) return kErrorReadOnlyOption;
    const Choice* choice = std::ranges::find(kChoices, option, &Choice::option);
    // An option that is not in the table ends at `std::end` and passes. For `kReturnKeyMode` 4
    // passes, while 5 and -1 give its own error.
    return choice != std::end(kChoices) && (value < 0 || value > choice->largest) ? choice->error
                                                                                  : kErrorNone;
}

void SetDisplayOption(tsTessera& sheet, tsDisplayOption option, int32_t value) {
    // The number has to be checked first, because the value check lets unknown options through.
    if (!IsDisplayOption(static_cast<int32_t>(option))) sheet.RaiseError(kErrorBadSelector);
    // The condition relies on `kErrorNone` being zero.
    if (const TSLanguageErrorKind error = CheckDisplayOptionValue(option, value)) sheet.RaiseError(error);
    Apply(sheet, option, value);
}

int32_t GetDisplayOption(tsTessera& sheet, tsDisplayOption option) {
    int32_t value = 0;
    if (UseSetting(sheet, option, [&](auto setting) { value = static_cast<int32_t>(setting); })) return value;
    const tsSheetOwner* area = sheet.GetArea();
    if (const std::optional<int16_t> number = BarOf(option)) {
        const VToolBar* bar = area ? area->FindBar(*number) : nullptr;
        // A missing area or bar reads as 0, just like a hidden bar.
        return bar && bar->IsUserVisible();
    }
    switch (option) {
        case kSelectionMode: return static_cast<int32_t>(sheet.Options().selection_mode);
        case kSelectionShown: return sheet.IsSelectionShown();
        case kCurrentCellShown: return sheet.IsCurrentCellShown();
        case kPaneColumnCount: return sheet.GetPaneCount(Axis::kColumns);
        case kPaneRowCount: return sheet.GetPaneCount(Axis::kRows);
        // Header sizes are read unzoomed, so the answer does not vary with `kZoom`.
        case kColumnHeaderHeight: return sheet.GetBandSize(HeaderOf(Axis::kColumns), Zoom::kUnzoomed);
        case kRowHeaderWidth: return sheet.GetBandSize(HeaderOf(Axis::kRows), Zoom::kUnzoomed);
        case kColumnHeadersShown: return sheet.IsBandShown(HeaderOf(Axis::kColumns));
        case kRowHeadersShown: return sheet.IsBandShown(HeaderOf(Axis::kRows));
        case kHostAreaOptions: return area ? static_cast<int32_t>(area->GetHostOptionWord()) : 0;
        case kHorizontalScrollBars: return sheet.HasScrollBars(Axis::kHorizontal);
        case kVerticalScrollBars: return sheet.HasScrollBars(Axis::kVertical);
        case kZoom: return sheet.GetZoomPercent();
        case kUndoRecording: return sheet.UndoMgr().IsSuspended() || sheet.UndoMgr().GetDepth() < 1;
        // No value is returned after this, so it relies on `RaiseError` not coming back.
        default: sheet.RaiseError(kErrorBadSelector);
    }
}

void ApplyDefaultDisplayOptions(tsTessera& sheet) {
    const auto& defaults = tsSharedState::Get().Options().default_properties;
    // The position in the list is the option's number, and an empty entry leaves that option as it
    // is.
    for (int32_t number = 0; number < std::ssize(defaults); ++number) {
        if (!defaults[number]) continue;
        const tsDisplayOption option{number};
        const auto value = static_cast<int32_t>(*defaults[number]);
        // Undo recording that is off by default starts out suspended, instead of being suspended
        // through `Apply`.
        if (option == kUndoRecording && value == 0) {
            sheet.UndoMgr().StartSuspended();
        } else if (CheckDisplayOptionValue(option, value) == kErrorNone) {
            Apply(sheet, option, value);
        }
    }
}
