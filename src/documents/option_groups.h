// The layout of an option block, which the form editor keeps with an area: the data type and its version,
// then a block that holds a block for each group, with a number of 32 bits for each of its options.
#pragma once

#include <optional>
#include <span>

#include "abi/four_cc.h"
#include "core/framework.h"
#include "sheet/settings.h"
#include "sheet/view/display_options.h"

namespace oldpack {
class VStream;
}

struct tsStoredOption {
    tsDisplayOption option;
    /// What the designer is offered.
    int32_t standard;
    bool is_flag = false;
};

struct tsOptionGroup {
    OSType tag;
    std::span<const tsStoredOption> options;
};

inline constexpr OSType kOptionsTag = FourCC("TSAP");
inline constexpr OSType kViewGroupTag = FourCC("PRO1");
/// The group whose numbers are followed by two string arrays: the drag signatures and the drop signatures.
inline constexpr OSType kDragGroupTag = FourCC("PRO3");

namespace option_groups {

using enum tsDisplayOption;

constexpr tsStoredOption Flag(tsDisplayOption option, bool standard = true) {
    return {option, standard, true};
}

/// The standard sizes of the headers depend on their font.
inline constexpr tsStoredOption kView[] = {Flag(kToolBarShown),
                                           Flag(kFormatBarShown),
                                           Flag(kBorderBarShown),
                                           Flag(kFontBarShown),
                                           Flag(kEntryBarShown),
                                           Flag(kMenuBarShown),
                                           Flag(kHorizontalScrollBars),
                                           Flag(kVerticalScrollBars),
                                           Flag(kHorizontalGridLines),
                                           Flag(kVerticalGridLines),
                                           Flag(kRowHeadersShown),
                                           {kRowHeaderWidth, 0},
                                           Flag(kColumnHeadersShown),
                                           {kColumnHeaderHeight, 0},
                                           Flag(kSelectionShown),
                                           Flag(kCurrentCellShown),
                                           Flag(kSelectionShownWhileInactive)};
inline constexpr tsStoredOption kEditing[] = {
    Flag(kUndoRecording), Flag(kRowHeaderClickToggles),
    {kDropMode, 0},       Flag(kColumnsResizable),
    Flag(kRowsResizable), {kArrowKeyMode, 0},
    {kEnterAction, 0},    {kReturnKeyMode, static_cast<int32_t>(tsReturnMode::kWithControl)}};
inline constexpr int32_t kAnySelection = 9;
inline constexpr tsStoredOption kDragging[] = {
    {kSelectionMode, kAnySelection}, {kDragSources, 0}, {kHostAreaOptions, 0}};
inline constexpr tsStoredOption kActions[] = {{kAllowedActions, allowed_action::kStandard},
                                              {kEditStartActions, edit_start::kStandard},
                                              {kDragStartActions, click_kind::kPlain}};
inline constexpr tsStoredOption kCellText[] = {Flag(kCopyHiddenLines, false),
                                               Flag(kAskToSave),
                                               {kColumnSeparator, L'\t'},
                                               {kRowSeparator, L'\r'},
                                               {kQuoteCharacter, 0}};

}  // namespace option_groups

inline constexpr tsOptionGroup kOptionGroups[] = {{kViewGroupTag, option_groups::kView},
                                                  {FourCC("PRO2"), option_groups::kEditing},
                                                  {kDragGroupTag, option_groups::kDragging},
                                                  {FourCC("PRO4"), option_groups::kActions},
                                                  {FourCC("PRO5"), option_groups::kCellText}};

/// Reads the first two numbers, and leaves the stream in the byte order of its data. Nothing for data of
/// another type.
[[nodiscard]] std::optional<int32_t> ReadOptionBlockVersion(VStream& stream, OSType data_type);
