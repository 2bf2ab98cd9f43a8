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

constexpr Choice kChoices[] = {
    {kSelectionMode, 9, kErrorBadSelectionMode},   {kReturnKeyMode, 4, kErrorBadReturnKeyMode},
    {kArrowKeyMode, 3, kErrorBadArrowKeyMode},     {kDropMode, 2, kErrorBadDropMode},
    {kEnterAction, 2, kErrorBadEnterAction},       {kSortByTitleClick, 1, kErrorBadSortOption},
    {kColumnHeaderHeight, 32000, kErrorBadHeight}, {kRowHeaderWidth, 32000, kErrorBadWidth},
};

constexpr std::array kRedrawingOptions{kSelectionShown, kCurrentCellShown, kHorizontalGridLines,
                                       kVerticalGridLines, kSelectionShownWhileInactive};

int16_t BarOf(tsDisplayOption option) {
    return static_cast<int16_t>(area_bar::kMenu + static_cast<int32_t>(option) -
                                static_cast<int32_t>(kMenuBarShown));
}

bool IsBarShown(const tsSheetOwner* area, tsDisplayOption option) {
    const VToolBar* bar = area ? area->FindBar(BarOf(option)) : nullptr;
    return bar && bar->IsUserVisible();
}

/// For the settings whose change counts as one of the document.
template <typename Setting>
void Modify(tsTessera& sheet, Setting& setting, int32_t value) {
    if (std::exchange(setting, Setting{value}) != Setting{value}) sheet.SetModified();
}

void SetHeaderSize(tsTessera& sheet, Axis axis, int32_t size) {
    sheet.SetBandSize(HeaderOf(axis), size);
    sheet.ResizePanes();
    sheet.UpdateFrozenArea(Across(axis));
}

void RecordUndo(tsUndoMgr& undo, bool record) {
    if (record) {
        undo.Resume();
    } else {
        undo.Suspend();
    }
}

void SetSelectionMode(tsTessera& sheet, int32_t mode) {
    sheet.Options().selection_mode = static_cast<SelectionKind>(mode);
    if (sheet.Options().selection_mode != SelectionKind::kNothing) return;
    sheet.DeselectAll(kChooseCell, RedrawMode::kNow);
    sheet.UpdateEntryBar();
}

void Apply(tsTessera& sheet, tsDisplayOption option, int32_t value) {
    tsSheetSettings& settings = sheet.Settings();
    tsSheetOwner* area = sheet.GetArea();
    const bool on = value != 0;
    switch (option) {
        case kSelectionMode: SetSelectionMode(sheet, value); break;
        case kSelectionShown: sheet.SetSelectionShown(on, RedrawMode::kInvalidate); break;
        case kRowHeaderClickToggles: sheet.Options().row_header_click_toggles = on; break;
        case kCurrentCellShown: sheet.SetCurrentCellShown(on, ScrollIntoView::kNo); break;
        case kColumnsResizable: sheet.LineOptions(Axis::kColumns).resizable = on; break;
        case kRowsResizable: sheet.LineOptions(Axis::kRows).resizable = on; break;
        case kEditStartActions: Modify(sheet, settings.edit_start_actions, value); break;
        case kAllowedActions: Modify(sheet, settings.allowed_actions, value); break;
        case kReturnKeyMode: Modify(sheet, settings.return_key_mode, value); break;
        case kArrowKeyMode: Modify(sheet, settings.arrow_key_mode, value); break;
        case kPaneColumnCount:
        case kPaneRowCount: break;
        case kDragStartActions: Modify(sheet, settings.drag_start_actions, value); break;
        case kDragSources: settings.drag_sources = value; break;
        case kDropMode: settings.drop_mode = tsDropMode{value}; break;
        case kEnterAction: Modify(sheet, settings.enter_action, value); break;
        case kRowSeparator: settings.cell_text.row_separator = static_cast<wchar_t>(value); break;
        case kColumnSeparator: settings.cell_text.column_separator = static_cast<wchar_t>(value); break;
        case kQuoteCharacter: settings.cell_text.quote = static_cast<wchar_t>(value); break;
        case kCopyHiddenLines: settings.cell_text.with_hidden_lines = on; break;
        case kSortByTitleClick: settings.sort_by_title_click = tsLinkedSortMode{value}; break;
        case kColumnHeaderHeight: SetHeaderSize(sheet, Axis::kColumns, value); break;
        case kRowHeaderWidth: SetHeaderSize(sheet, Axis::kRows, value); break;
        case kColumnHeadersShown: sheet.ShowHeaders(Axis::kColumns, on, true, tsFrozenLayout::kUpdate); break;
        case kRowHeadersShown: sheet.ShowHeaders(Axis::kRows, on, true, tsFrozenLayout::kUpdate); break;
        case kMenuBarShown:
        case kToolBarShown:
        case kFormatBarShown:
        case kFontBarShown:
        case kBorderBarShown:
        case kEntryBarShown:
            if (area) area->ShowBar(BarOf(option), on);
            break;
        case kHorizontalGridLines: settings.grid_lines[Axis::kRows].shown = on; break;
        case kVerticalGridLines: settings.grid_lines[Axis::kColumns].shown = on; break;
        case kHostAreaOptions:
            if (area) area->SetHostOptionWord(static_cast<uint32_t>(value));
            break;
        case kHorizontalScrollBars: sheet.SetScrollBars(Axis::kHorizontal, on, Relayout::kYes); break;
        case kVerticalScrollBars: sheet.SetScrollBars(Axis::kVertical, on, Relayout::kYes); break;
        case kZoom: sheet.SetZoom(value); break;
        case kAskToSave: settings.ask_to_save = static_cast<uint8_t>(value); break;
        case kUndoRecording: RecordUndo(sheet.UndoMgr(), on); break;
        case kSelectionShownWhileInactive: settings.selection_shown_while_inactive = on; break;
    }
    if (IsOneOf(option, kRedrawingOptions)) sheet.RequestRedraw();
}

}  // namespace

bool IsDisplayOption(int32_t number) {
    return IsBetween(number, 0, static_cast<int32_t>(kAskToSave)) ||
           tsDisplayOption{number} == kUndoRecording ||
           tsDisplayOption{number} == kSelectionShownWhileInactive;
}

TSLanguageErrorKind CheckDisplayOptionValue(tsDisplayOption option, int32_t value) {
    if (option == kPaneColumnCount || option == kPaneRowCount) return kErrorReadOnlyOption;
    const Choice* choice = std::ranges::find(kChoices, option, &Choice::option);
    return choice != std::end(kChoices) && (value < 0 || value > choice->largest) ? choice->error
                                                                                  : kErrorNone;
}

void SetDisplayOption(tsTessera& sheet, tsDisplayOption option, int32_t value) {
    if (!IsDisplayOption(static_cast<int32_t>(option))) sheet.RaiseError(kErrorBadSelector);
    if (const TSLanguageErrorKind error = CheckDisplayOptionValue(option, value)) sheet.RaiseError(error);
    Apply(sheet, option, value);
}

int32_t GetDisplayOption(tsTessera& sheet, tsDisplayOption option) {
    const tsSheetSettings& settings = sheet.Settings();
    const tsSheetOwner* area = sheet.GetArea();
    switch (option) {
        case kSelectionMode: return static_cast<int32_t>(sheet.Options().selection_mode);
        case kSelectionShown: return sheet.IsSelectionShown();
        case kRowHeaderClickToggles: return sheet.Options().row_header_click_toggles;
        case kCurrentCellShown: return sheet.IsCurrentCellShown();
        case kColumnsResizable: return sheet.LineOptions(Axis::kColumns).resizable;
        case kRowsResizable: return sheet.LineOptions(Axis::kRows).resizable;
        case kEditStartActions: return settings.edit_start_actions;
        case kAllowedActions: return settings.allowed_actions;
        case kReturnKeyMode: return static_cast<int32_t>(settings.return_key_mode);
        case kArrowKeyMode: return settings.arrow_key_mode;
        case kPaneColumnCount: return sheet.GetPaneCount(Axis::kColumns);
        case kPaneRowCount: return sheet.GetPaneCount(Axis::kRows);
        case kDragStartActions: return settings.drag_start_actions;
        case kDragSources: return settings.drag_sources;
        case kDropMode: return static_cast<int32_t>(settings.drop_mode);
        case kEnterAction: return static_cast<int32_t>(settings.enter_action);
        case kRowSeparator: return settings.cell_text.row_separator;
        case kColumnSeparator: return settings.cell_text.column_separator;
        case kQuoteCharacter: return settings.cell_text.quote;
        case kCopyHiddenLines: return settings.cell_text.with_hidden_lines;
        case kSortByTitleClick: return static_cast<int32_t>(settings.sort_by_title_click);
        case kColumnHeaderHeight: return sheet.GetBandSize(HeaderOf(Axis::kColumns), Zoom::kUnzoomed);
        case kRowHeaderWidth: return sheet.GetBandSize(HeaderOf(Axis::kRows), Zoom::kUnzoomed);
        case kColumnHeadersShown: return sheet.IsBandShown(HeaderOf(Axis::kColumns));
        case kRowHeadersShown: return sheet.IsBandShown(HeaderOf(Axis::kRows));
        case kMenuBarShown:
        case kToolBarShown:
        case kFormatBarShown:
        case kFontBarShown:
        case kBorderBarShown:
        case kEntryBarShown: return IsBarShown(area, option);
        case kHorizontalGridLines: return settings.grid_lines[Axis::kRows].shown;
        case kVerticalGridLines: return settings.grid_lines[Axis::kColumns].shown;
        case kHostAreaOptions: return area ? static_cast<int32_t>(area->GetHostOptionWord()) : 0;
        case kHorizontalScrollBars: return sheet.HasScrollBars(Axis::kHorizontal);
        case kVerticalScrollBars: return sheet.HasScrollBars(Axis::kVertical);
        case kZoom: return sheet.GetZoomPercent();
        case kAskToSave: return settings.ask_to_save;
        case kUndoRecording: return sheet.UndoMgr().IsSuspended() || sheet.UndoMgr().GetDepth() < 1;
        case kSelectionShownWhileInactive: return settings.selection_shown_while_inactive;
    }
    sheet.RaiseError(kErrorBadSelector);
}

void ApplyDefaultDisplayOptions(tsTessera& sheet) {
    const auto& defaults = tsSharedState::Get().Options().default_properties;
    for (int32_t number = 0; number < std::ssize(defaults); ++number) {
        if (!defaults[number]) continue;
        const tsDisplayOption option{number};
        const auto value = static_cast<int32_t>(*defaults[number]);
        if (option == kUndoRecording && value == 0) {
            sheet.UndoMgr().StartSuspended();
        } else if (CheckDisplayOptionValue(option, value) == kErrorNone) {
            Apply(sheet, option, value);
        }
    }
}
