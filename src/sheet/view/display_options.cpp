#include "sheet/view/display_options.h"

#include <algorithm>

#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "views/bars/dock_view.h"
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
    {kSelectionMode, 9, kErrorBadSelectionMode}, {kReturnKeyMode, 4, kErrorBadReturnKeyMode},
    {kArrowKeyMode, 3, kErrorBadArrowKeyMode},   {kDropMode, 2, kErrorBadDropMode},
    {kEnterAction, 2, kErrorBadEnterAction},     {kSortByTitleClick, 1, kErrorBadSortOption},
};

/// How an option is read and, unless it is read only, set.
struct Accessors {
    int32_t (*get)(tsTessera& sheet);
    void (*set)(tsTessera& sheet, int32_t value);
};

enum class Effect { kNone, kRedraw, kModified };

/// An option that is the variable which `Place` finds in a sheet.
template <Effect kEffect = Effect::kNone, typename Place>
constexpr Accessors Stored(Place) {
    return {[](tsTessera& sheet) -> int32_t { return *Place()(sheet); },
            [](tsTessera& sheet, int32_t value) {
                auto& variable = *Place()(sheet);
                const auto stored = static_cast<std::remove_reference_t<decltype(variable)>>(value);
                if (kEffect == Effect::kModified && variable != stored) sheet.SetModified();
                if (kEffect == Effect::kRedraw) sheet.RequestRedraw();
                variable = stored;
            }};
}

template <auto kMember, Effect kEffect = Effect::kNone>
constexpr Accessors kSetting = Stored<kEffect>([](tsTessera& sheet) { return &(sheet.Settings().*kMember); });

template <auto kMember>
constexpr Accessors kCellText = Stored([](tsTessera& sheet) {
    return &(sheet.Settings().cell_text.*kMember);
});

template <Axis kAxis>
constexpr Accessors kResizable = Stored([](tsTessera& sheet) { return &sheet.LineOptions(kAxis).resizable; });

template <Axis kAxis>
constexpr Accessors kGridLines = Stored<Effect::kRedraw>([](tsTessera& sheet) {
    return &sheet.Settings().grid_lines[kAxis].shown;
});

template <Axis kAxis>
constexpr Accessors kPaneCount{[](tsTessera& sheet) { return sheet.GetPaneCount(kAxis); }, nullptr};

template <Axis kAxis>
constexpr Accessors kHeaderSize{
    [](tsTessera& sheet) { return sheet.GetBandSize(HeaderOf(kAxis), Zoom::kUnzoomed); },
    [](tsTessera& sheet, int32_t size) {
        sheet.SetBandSize(HeaderOf(kAxis), size);
        sheet.ResizePanes();
    }};

template <Axis kAxis>
constexpr Accessors kHeadersShown{
    [](tsTessera& sheet) -> int32_t { return sheet.IsBandShown(HeaderOf(kAxis)); },
    [](tsTessera& sheet, int32_t show) {
        sheet.ShowHeaders(kAxis, show != 0, true, tsFrozenLayout::kLeave);
    }};

template <Axis kAxis>
constexpr Accessors kScrollBars{
    [](tsTessera& sheet) -> int32_t { return sheet.HasScrollBars(kAxis); },
    [](tsTessera& sheet, int32_t show) { sheet.SetScrollBars(kAxis, show != 0, Relayout::kYes); }};

/// Null when the sheet's area has no such bar.
VToolBar* FindBar(const tsTessera& sheet, tsDisplayOption option) {
    constexpr int32_t kBarIdOfOptionZero = 11976;
    const auto* dock = dynamic_cast<const VDockView*>(sheet.GetParent());
    if (!dock) return nullptr;
    if (option == kMenuBarShown) return dock->GetMenuToolBar();
    return dock->FindBar(static_cast<int16_t>(kBarIdOfOptionZero + static_cast<int32_t>(option)));
}

void ShowBar(tsTessera& sheet, tsDisplayOption option, bool show) {
    VToolBar* bar = FindBar(sheet, option);
    if (!bar) return;
    bar->SetUserVisible(show);
    bar->SetVisible(show);
    static_cast<VDockView*>(sheet.GetParent())->LayoutDockedViews();
    if (option == kEntryBarShown && show) sheet.UpdateEntryBar();
}

template <tsDisplayOption kOption>
constexpr Accessors kBar{[](tsTessera& sheet) -> int32_t {
                             const VToolBar* bar = FindBar(sheet, kOption);
                             return bar && bar->IsUserVisible();
                         },
                         [](tsTessera& sheet, int32_t show) { ShowBar(sheet, kOption, show != 0); }};

void SetSelectionMode(tsTessera& sheet, int32_t mode) {
    sheet.Options().selection_mode = static_cast<SelectionKind>(mode);
    if (sheet.Options().selection_mode != SelectionKind::kNothing) return;
    sheet.DeselectAll(kChooseCell, RedrawMode::kNow);
    sheet.UpdateEntryBar();
}

void ShowSelection(tsTessera& sheet, int32_t show) {
    sheet.SetSelectionShown(show != 0, RedrawMode::kInvalidate);
    sheet.RequestRedraw();
}

void ShowCurrentCell(tsTessera& sheet, int32_t show) {
    sheet.SetCurrentCellShown(show != 0, ScrollIntoView::kNo);
    sheet.RequestRedraw();
}

int32_t GetHostAreaOptions(tsTessera& sheet) {
    return sheet.GetArea() ? static_cast<int32_t>(sheet.GetArea()->GetHostOptionWord()) : 0;
}

void SetHostAreaOptions(tsTessera& sheet, int32_t word) {
    if (tsSheetOwner* area = sheet.GetArea()) area->SetHostOptionWord(static_cast<uint32_t>(word));
}

void RecordUndo(tsTessera& sheet, int32_t record) {
    record != 0 ? sheet.UndoMgr().Resume() : sheet.UndoMgr().Suspend();
}

struct Option {
    tsDisplayOption option;
    Accessors accessors;
};

using Settings = tsSheetSettings;

constexpr Option kOptions[] = {
    {kSelectionMode,
     {[](tsTessera& sheet) { return static_cast<int32_t>(sheet.Options().selection_mode); },
      SetSelectionMode}},
    {kSelectionShown, {[](tsTessera& sheet) -> int32_t { return sheet.IsSelectionShown(); }, ShowSelection}},
    {kRowHeaderClickToggles,
     Stored([](tsTessera& sheet) { return &sheet.Options().row_header_click_toggles; })},
    {kCurrentCellShown,
     {[](tsTessera& sheet) -> int32_t { return sheet.IsCurrentCellShown(); }, ShowCurrentCell}},
    {kColumnsResizable, kResizable<Axis::kColumns>},
    {kRowsResizable, kResizable<Axis::kRows>},
    {kEditStartActions, kSetting<&Settings::edit_start_actions, Effect::kModified>},
    {kAllowedActions, kSetting<&Settings::allowed_actions, Effect::kModified>},
    {kReturnKeyMode, kSetting<&Settings::return_key_mode, Effect::kModified>},
    {kArrowKeyMode, kSetting<&Settings::arrow_key_mode, Effect::kModified>},
    {kPaneColumnCount, kPaneCount<Axis::kColumns>},
    {kPaneRowCount, kPaneCount<Axis::kRows>},
    {kDragStartActions, kSetting<&Settings::drag_start_actions, Effect::kModified>},
    {kDragSources, kSetting<&Settings::drag_sources>},
    {kDropMode, kSetting<&Settings::drop_mode>},
    {kEnterAction, kSetting<&Settings::enter_action, Effect::kModified>},
    {kRowSeparator, kCellText<&tsCellTextForm::row_separator>},
    {kColumnSeparator, kCellText<&tsCellTextForm::column_separator>},
    {kQuoteCharacter, kCellText<&tsCellTextForm::quote>},
    {kCopyHiddenLines, kCellText<&tsCellTextForm::with_hidden_lines>},
    {kSortByTitleClick, kSetting<&Settings::sort_by_title_click>},
    {kColumnHeaderHeight, kHeaderSize<Axis::kColumns>},
    {kRowHeaderWidth, kHeaderSize<Axis::kRows>},
    {kColumnHeadersShown, kHeadersShown<Axis::kColumns>},
    {kRowHeadersShown, kHeadersShown<Axis::kRows>},
    {kMenuBarShown, kBar<kMenuBarShown>},
    {kToolBarShown, kBar<kToolBarShown>},
    {kFormatBarShown, kBar<kFormatBarShown>},
    {kFontBarShown, kBar<kFontBarShown>},
    {kBorderBarShown, kBar<kBorderBarShown>},
    {kEntryBarShown, kBar<kEntryBarShown>},
    {kHorizontalGridLines, kGridLines<Axis::kRows>},
    {kVerticalGridLines, kGridLines<Axis::kColumns>},
    {kHostAreaOptions, {GetHostAreaOptions, SetHostAreaOptions}},
    {kHorizontalScrollBars, kScrollBars<Axis::kHorizontal>},
    {kVerticalScrollBars, kScrollBars<Axis::kVertical>},
    {kZoom,
     {[](tsTessera& sheet) { return sheet.GetZoomPercent(); },
      [](tsTessera& sheet, int32_t percent) { sheet.SetZoom(percent); }}},
    {kAskToSave, kSetting<&Settings::ask_to_save>},
    {kUndoRecording,
     {[](tsTessera& sheet) -> int32_t {
          return sheet.UndoMgr().IsSuspended() || sheet.UndoMgr().GetDepth() < 1;
      },
      RecordUndo}},
    {kSelectionShownWhileInactive, kSetting<&Settings::selection_shown_while_inactive, Effect::kRedraw>},
};

const Accessors* FindAccessors(tsDisplayOption option) {
    const Option* found = std::ranges::find(kOptions, option, &Option::option);
    return found == std::end(kOptions) ? nullptr : &found->accessors;
}

const Accessors& RequireAccessors(tsTessera& sheet, tsDisplayOption option) {
    const Accessors* accessors = FindAccessors(option);
    if (!accessors) sheet.RaiseError(kErrorBadSelector);
    return *accessors;
}

}  // namespace

bool IsDisplayOption(int32_t number) {
    return FindAccessors(tsDisplayOption{number}) != nullptr;
}

TSLanguageErrorKind CheckDisplayOptionValue(tsDisplayOption option, int32_t value) {
    if (const Accessors* accessors = FindAccessors(option); accessors && !accessors->set)
        return kErrorReadOnlyOption;
    const Choice* choice = std::ranges::find(kChoices, option, &Choice::option);
    return choice != std::end(kChoices) && (value < 0 || value > choice->largest) ? choice->error
                                                                                  : kErrorNone;
}

void SetDisplayOption(tsTessera& sheet, tsDisplayOption option, int32_t value) {
    const Accessors& accessors = RequireAccessors(sheet, option);
    if (const TSLanguageErrorKind error = CheckDisplayOptionValue(option, value)) sheet.RaiseError(error);
    accessors.set(sheet, value);
}

int32_t GetDisplayOption(tsTessera& sheet, tsDisplayOption option) {
    return RequireAccessors(sheet, option).get(sheet);
}

void ApplyDefaultDisplayOptions(tsTessera& sheet) {
    const auto& defaults = tsSharedState::Get().Options().default_properties;
    for (const auto& [option, accessors] : kOptions) {
        const auto number = static_cast<size_t>(option);
        if (number >= defaults.size() || !defaults[number]) continue;
        const auto value = static_cast<int32_t>(*defaults[number]);
        if (CheckDisplayOptionValue(option, value) == kErrorNone) accessors.set(sheet, value);
    }
}
