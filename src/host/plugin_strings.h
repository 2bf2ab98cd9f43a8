// The plug-in's user-visible texts, which come from the string lists of its resource file.
#pragma once

#include <cstdint>
#include <string>

#include "core/framework.h"
#include "files/resources/resource_file.h"

/// Item `item`, counted from 1, of a string list; empty when there is none.
[[nodiscard]] std::wstring PlugInString(int16_t list, int16_t item);

inline constexpr int16_t kMessageList = 12260;

/// The items of the plug-in's list of messages.
enum class tsMessage : int16_t {
    kUntitled = 1,
    kSaveChanges = 2,
    kDefaultFormat = 11,
    kColumnWidth = 12,
    kRowHeight = 13,
    kMoveCellName = 14,
    kSampleText = 15,
    kAskFontSize = 16,
    kNone = 17,
    kUnchanged = 18,
    kNoPictureFields = 19,
    kNotAPictureField = 20,
    kPrintEmptyRanges = 21,
    kChooseWhatToCut = 22,
    kChooseWhatToCopy = 23,
    kChooseWhatToClear = 24,
    kAskStyleName = 25,
    kStyleNameInUse = 27,
    kDeleteStyle = 28,
    kReplaceTemplate = 29,
    kNoCellNames = 30,
    kError = 31,
    kBadTargetCell = 32,
    kReplaceCellLink = 33,
    kRepeat = 36,
    kCannotRepeat = 37,
    kInsertPageBreak = 38,
    kRemovePageBreak = 39,
    kInsertRowPageBreak = 40,
    kRemoveRowPageBreak = 41,
    kFields = 42,
    kCannotSaveTemplate = 43,
    kCannotOpenFile = 44,
    kNotSet = 45,
    kPasteDoesNotFit = 46,
    kCannotReadDocument = 47,
    kCellsAreLocked = 48,
    kHostTooOld = 50,
    kResourcesTooNew = 51,
    kReplaceFieldLinks = 52,
    kReplaceArrayLinks = 53,
    kVariableNotAllowed = 54,
    kHostDataHasChanged = 55,
    kCannotBeEmptied = 56,   ///< The names of the cells follow.
    kRecordHasChanged = 57,  ///< What was typed follows.
    kReplaceUnreadSheet = 58,
    kKeepSheetInFile = 59,
    kSortKeyOutside = 60,
    kCutPicturesSingly = 61,
    kClipboardIsBusy = 62,
    kLinksWouldCoverCells = 63,
    kCopiedNotAll = 64,
    kEntryNotKept = 65,  ///< The entry follows.
    kReplaceRecordsSheet = 66,
    kHostTookNotAll = 67,
    kPictureIsLocked = 68,
    kReplaceNewerSheet = 71,
    kCellLockedMeanwhile = 72,  ///< The entry follows.
    kIsOnClipboard = 73,        ///< In the place of an entry that an alert cannot show.
    kCopiedCellsNotRead = 74,
    kIsNotOnClipboard = 75,  ///< Before an entry that an alert cannot show whole.
    kRecordsHaveMoved = 76,
    kTooManyForOthers = 77,
    kRowsShowRecords = 78,
    kCellsShowRecords = 79,
    kPasteCutShort = 80,
    kControlsTakeNoText = 81,
    kNameReadsAsCell = 82,
    kNotPutBack = 83,      ///< What the host was to get back follows.
    kListEndsBefore = 84,  ///< The number of its rows follows.
    kDataNotForEntries = 85,
    kFormHasItsRecord = 86,
    kNothingFound = 87,
    kNothingToReplace = 88,
    kFoundUnseen = 89,  ///< The name of the cell follows.
    kNoCellName = 90,
    kEntryNotTaken = 91,  ///< The entry follows.
    kPrintWithoutAll = 92,
    kPastedNotTaken = 93,  ///< The names of the cells follow.
    kCutLeavesHidden = 94,
};

[[nodiscard]] inline std::wstring MessageText(tsMessage message) {
    return PlugInString(kMessageList, static_cast<int16_t>(message));
}
