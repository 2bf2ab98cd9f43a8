#pragma once

#include <cstdint>

#include "core/framework.h"
#include "views/commands/command_id.h"

/// The commands of a sheet area's menus, bars and keys, which the host's programs can also run. The edit
/// commands and the expansion switch are the toolkit's: see `command_id`.
namespace area_command {

enum : CommandID {
    kAbout = 10,
    kHelp = 11,
    kAlignment = 80,     ///< The group of `kAlignStandard` to `kAlignRight`.
    kNumberFormat = 81,  ///< The group of `kFormatFirst` to `kFormatThird`.

    kNewDocument = 100,
    kOpenDocument = 101,
    kSave = 102,
    kSaveAs = 103,
    kTemplates = 104,
    kExport = 105,
    kSaveSelection = 106,
    kClearSavedSelection = 107,
    kRestoreSelection = 108,
    kDocumentInfo = 109,
    kPageSetup = 110,
    kPrintSettings = 111,
    kPrintPreview = 112,
    kPrintCellListing = 113,
    kPrint = 114,
    kSetPrintArea = 115,
    kClearPrintArea = 116,
    kSelectPrintArea = 117,
    kPreferences = 118,
    kAutoRecalc = 119,
    kRecalculate = 120,
    kConvertToValues = 121,

    kRepeat = 122,
    kPasteSpecial = 123,
    kMoveCells = 124,
    kFind = 125,
    kFindAgain = 126,
    kReplace = 127,
    kReplaceAgain = 128,
    kGoToName = 129,
    kGoToLastCell = 130,
    kSort = 131,
    kSortAscending = 132,
    kSortDescending = 133,
    kFillDown = 134,
    kFillRight = 135,
    kDeleteCells = 136,

    kZoom = 139,
    kShowMenuBar = 140,
    kShowEntryBar = 141,
    kShowColumnHeaders = 142,
    kShowRowHeaders = 143,
    kShowGridLines = 144,
    kShowVerticalScrollBars = 145,
    kShowHorizontalScrollBars = 146,
    kShowPageBreaks = 147,
    kShowReferences = 148,
    kShowPictures = 149,
    kShowStandardBar = 150,
    kShowFormatBar = 151,
    kShowFontBar = 152,
    kShowBorderBar = 153,

    kInsertCells = 154,
    kInsertColumns = 155,
    kInsertRows = 156,
    kLinkedRange = 157,
    kDisplayFormat = 160,
    kCellNames = 170,
    kFreezePanes = 171,
    kUnfreezePanes = 172,

    kColumnWidth = 173,
    kFitColumns = 174,
    kDefaultColumnWidth = 175,
    kRowHeight = 176,
    kFitRows = 177,
    kDefaultRowHeight = 178,
    kHideColumns = 179,
    kShowColumns = 180,
    kHideRows = 181,
    kShowRows = 182,

    kHideContents = 183,
    kShowContents = 184,
    kLockCells = 185,
    kUnlockCells = 186,
    kCellStyle = 187,
    kDefaultStyles = 188,
    kAlignStandard = 189,
    kAlignLeft = 190,
    kAlignCenter = 191,
    kAlignRight = 192,
    kFontName = 193,
    kFontSize = 194,
    kStyleSheet = 195,
    kBold = 196,
    kItalic = 197,
    kUnderline = 198,
    kFormatFirst = 199,
    kFormatSecond = 200,
    kFormatThird = 201,

    kCellBorders = 202,
    kFirstBorderPreset = 203,
    kLastBorderPreset = 208,
    kBorderLineStyle = 209,
    kBorderLineColor = 210,
    kColumnPageBreak = 211,
    kRowPageBreak = 212,

    kImportFields = 213,
    kImportReport = 214,
    kLinkCells = 215,
    kPastePictureField = 217,
    kLinkRecords = 218,
    kLinkArrays = 219,

    kCancelEntry = 221,
    kAcceptEntry = 222,
    kEntry = 223,

    kClearFormulas = 230,
    kClearValues = 231,
    kClearStyles = 232,
    kClearBorders = 233,
    kClearAll = 234,
    kClearSpecial = 235,

    kLast = kClearSpecial,
};

/// The command that a person has chosen: of a group, the member that comes as its parameter.
[[nodiscard]] constexpr CommandID ChosenOf(CommandID command, int32_t parameter) {
    return command == kAlignment || command == kNumberFormat ? parameter : command;
}

/// A member of the group `kNumberFormat`, and the built-in format that it stands for.
struct FormatButton {
    CommandID command;
    uint16_t format;
};

inline constexpr FormatButton kFormatButtons[] = {{kFormatFirst, 3}, {kFormatSecond, 7}, {kFormatThird, 5}};

}  // namespace area_command

/// The frame ids of a sheet area's bars.
namespace area_bar {

enum : int16_t {
    kMenu = 12001,
    kStandard = 12002,
    kFormat = 12003,
    kFont = 12004,
    kBorder = 12005,
    kEntry = 12006,
    kMenuCompanion = 12007,  ///< Shown and hidden with the menu bar.
};

/// A bar, and the command that shows and hides it.
struct Switch {
    CommandID command;
    int16_t bar;
};

inline constexpr Switch kSwitches[] = {
    {area_command::kShowMenuBar, kMenu},     {area_command::kShowStandardBar, kStandard},
    {area_command::kShowFormatBar, kFormat}, {area_command::kShowFontBar, kFont},
    {area_command::kShowBorderBar, kBorder}, {area_command::kShowEntryBar, kEntry},
};

}  // namespace area_bar
