/*
 * Carries the failure of a language command as an exception that holds one number of the list.
 * `RequireDirectly` throws it for a condition that does not hold, and whoever catches it reads the
 * number back through `Kind`. The numbers are written out one by one, with gaps, so that adding or
 * removing an entry does not shift the others.
 */
#pragma once

#include <cstdint>
#include <exception>

/// Why a language command failed. The host's programs see these numbers; string list 12269 has their texts.
enum TSLanguageErrorKind : int32_t {
    // Stands for success. The exception's constructor does not refuse it, so whoever throws has to
    // pass one of the others.
    kErrorNone = 0,
    kErrorCommandFailed = 1,
    kErrorNotAnAreaCommand = 2,
    kErrorBadChoice = 5,
    kErrorNoSuchVariable = 6,
    kErrorBadArrayKind = 7,
    kErrorNotANumericArray = 8,
    kErrorNotATextArray = 9,
    kErrorBadArraySize = 10,
    kErrorArraySizesDiffer = 11,
    kErrorBadArgumentData = 12,
    kErrorNoPictureData = 13,
    kErrorNoSuchArea = 14,
    kErrorOutOfMemory = 18,
    kErrorFileAccess = 19,
    kErrorNotADocument = 20,
    kErrorBadLegacyHeader = 21,
    kErrorNotSylk = 22,
    kErrorBadDocumentKind = 23,
    // `ReadVersion` throws this when data has a version above the newest that its caller accepts,
    // such as 5 where 4 is the newest.
    kErrorNewerVersion = 24,
    // Thrown by `CheckData`, and so also for a stream that has failed or a count that the rest of
    // the stream cannot hold.
    kErrorDamagedData = 25,
    kErrorFileExists = 26,
    kErrorFileNotFound = 27,
    kErrorBadSelector = 28,
    kErrorReadOnlyOption = 29,
    kErrorBadSelectionMode = 30,
    kErrorBadSelectionAction = 31,
    kErrorBadReturnKeyMode = 32,
    kErrorBadArrowKeyMode = 33,
    kErrorBadEnterAction = 34,
    kErrorBadSortOption = 35,
    kErrorBadBorderLines = 36,
    kErrorBadBorderStyle = 37,
    kErrorBadDirection = 39,
    kErrorBadAlignment = 40,
    kErrorBadRotation = 41,
    kErrorBadHeaderItem = 43,
    kErrorBadDateTimeFormat = 44,
    kErrorBadPictureFormat = 45,
    kErrorBadPaletteIndex = 46,
    kErrorBadFlag = 47,
    kErrorBadDropMode = 48,
    kErrorNoSuchStyleSheet = 49,
    kErrorNoSuchFormat = 50,
    kErrorNoSuchFilter = 51,
    kErrorNoSuchFont = 52,
    kErrorNoSuchPicture = 53,
    kErrorBadPaneColumn = 55,
    kErrorBadPaneRow = 56,
    kErrorNoSplit = 57,
    kErrorBadColumnSplit = 58,
    kErrorBadRowSplit = 59,
    kErrorColumnOutside = 60,
    kErrorRowOutside = 61,
    kErrorCellIsLinked = 62,
    kErrorBadRange = 63,
    kErrorBadInsertCount = 64,
    kErrorBadFormula = 66,
    kErrorBadWidth = 67,
    kErrorBadHeight = 68,
    kErrorBadCellName = 69,
    kErrorCellNameInUse = 70,
    kErrorNotFirstLinkedRow = 72,
    kErrorOtherTableLinked = 73,
    kErrorBadCallbackType = 74,
    kErrorNoSuchField = 75,
    kErrorNoSuchTable = 76,
    kErrorUnusableField = 77,
    kErrorBadFieldType = 78,
    kErrorEmptySelection = 79,
    kErrorNoCurrentRecord = 80,
    kErrorNothingToPrint = 81,
    kErrorBadMode = 82,
    kErrorStyleSheetExists = 85,
    kErrorTouchesLinkedRange = 86,
    kErrorBadPrintOption = 89,
    kErrorNotPrintSettings = 90,
    kErrorCannotFreeze = 91,
    kErrorPanesFrozen = 92,
    kErrorLettersLost = 93,  ///< The file has been written all the same.
};

/// Ends a language command. The command dispatcher catches and reports it.
class tsLanguageError : public std::exception {
public:
    // Explicit, so that a bare error number does not turn into an exception unnoticed.
    explicit tsLanguageError(TSLanguageErrorKind kind) : kind_(kind) {}

    [[nodiscard]] TSLanguageErrorKind Kind() const { return kind_; }
    // The same text for every kind; only `Kind` tells them apart.
    [[nodiscard]] const char* what() const noexcept override { return "language error"; }

private:
    TSLanguageErrorKind kind_;
};

/// Raises the error directly unless the condition holds: only the package remembers it, and without an area.
inline void RequireDirectly(bool condition, TSLanguageErrorKind error) {
    // Code after the call can rely on the condition. With a count of 0, `RequireDirectly(count >
    // 0, kErrorBadInsertCount)` throws 64.
    if (!condition) throw tsLanguageError(error);
}
