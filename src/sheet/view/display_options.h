// The numbered settings through which the host's programs and an area's option block shape a sheet's view.
#pragma once

#include <cstdint>

#include "core/may_run_host.h"
#include "model/language_error.h"

class tsTessera;

/// The options by their numbers.
enum class tsDisplayOption : int32_t {
    kSelectionMode = 0,
    kSelectionShown = 1,
    kRowHeaderClickToggles = 2,
    kCurrentCellShown = 3,
    kColumnsResizable = 4,
    kRowsResizable = 5,
    kEditStartActions = 6,
    kAllowedActions = 7,
    kReturnKeyMode = 8,
    kArrowKeyMode = 9,
    kPaneColumnCount = 10,  ///< Read only.
    kPaneRowCount = 11,     ///< Read only.
    kDragStartActions = 12,
    kDragSources = 13,
    kDropMode = 14,
    kEnterAction = 15,
    kRowSeparator = 16,
    kColumnSeparator = 17,
    kQuoteCharacter = 18,
    kCopyHiddenLines = 19,
    kSortByTitleClick = 20,
    kColumnHeaderHeight = 21,
    kRowHeaderWidth = 22,
    kColumnHeadersShown = 23,
    kRowHeadersShown = 24,
    kMenuBarShown = 25,
    kToolBarShown = 26,
    kFormatBarShown = 27,
    kFontBarShown = 28,
    kBorderBarShown = 29,
    kEntryBarShown = 30,
    kHorizontalGridLines = 31,
    kVerticalGridLines = 32,
    kHostAreaOptions = 33,
    kHorizontalScrollBars = 34,
    kVerticalScrollBars = 35,
    kZoom = 36,
    kAskToSave = 37,
    kUndoRecording = 39,  ///< Set to 1 to record, but reads 0 while recording.
    kSelectionShownWhileInactive = 40,
};

/// Whether there is an option with this number.
[[nodiscard]] bool IsDisplayOption(int32_t number);

/// Why the option cannot take the value, or `kErrorNone`. A number that is no option refuses nothing.
[[nodiscard]] TSLanguageErrorKind CheckDisplayOptionValue(tsDisplayOption option, int32_t value);

/// Sets an option. Raises `kErrorBadSelector` through the sheet for a number that is no option, or else what
/// `CheckDisplayOptionValue` answers.
MAY_RUN_HOST void SetDisplayOption(tsTessera& sheet, tsDisplayOption option, int32_t value);
/// The option's value. Raises `kErrorBadSelector` through the sheet for a number that is no option.
[[nodiscard]] int32_t GetDisplayOption(tsTessera& sheet, tsDisplayOption option);

/// Sets the options for which the package has a default.
MAY_RUN_HOST void ApplyDefaultDisplayOptions(tsTessera& sheet);
