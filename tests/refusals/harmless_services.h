#pragma once

#include "abi/services.h"

using enum Service;

/// What the work with a record does not call while nothing is refused. Without these a person sees or gets
/// less, but the record keeps what it holds.
constexpr Service kHarmlessServices[] = {
    // Structure, records, expressions, methods, reports and templates
    kDescribeTable, kGetFieldValueEx, kComputeFieldValue, kField413, kField412, kTable44, kTable43, kField36,
    kAskForQuery, kAskForSort, kTable4, kTable3, kTable1, kSortSelection, kSortArrays, kGetDefaultTable,
    kFieldToDisplayed, kTableToDisplayed, kGetFieldFromId, kGetFieldId, kFieldFromDisplayed,
    kTableFromDisplayed, kHasDisplayedNumbers, kGetFieldLink, kChooseFieldOfTable, kChooseField,
    kGetMethodName, kSwapExpression, kExecuteExpression, kCompileExpression, kEvaluateText,
    kCheckVariableName, kHostDataExists, kSavePackageData, kLoadPackageData, kWriteHostData, kReadHostData,
    kRunMethod, kGetMethodNumber, kDesignReport, kLoadReport, kDisposeReport, kGetReportData, kNewReport,
    kAddReportField, kSetReportProperty,
    // What is copied, drawn or printed
    kNewPicture, kSetPictureStreamData, kGetPictureStreamData, kScrapHasData, kGetScrapData, kPutScrapData,
    kGetScrapPicture, kClearScrap, kUpdateArea, kRedrawArea, kSetAreaExpanded, kStartDrag, kSetAreaList,
    kGetAreaList, kSetAreaOptions, kGetAreaOptions, kMayDropOnArea, kGetAreaRect, kGetAreaDropFlags,
    kNewPictureFromMetafile, kPicture668, kCopyPicture, kGetPictureTypedData, kGetPictureFieldData,
    kSetPictureFieldData, kNewPictureFromPict, kGetPictureData, kDrawPicture, kPictureToMetafile,
    kGetClipboard, kPasteboard659, kPasteboard658, kPutScrapPicture, kSetPasteboardValue, kGetPasteboardValue,
    kGetScrapTypes, kGetDragPasteboard, kGetScrapDataSize, kGetPrinterDC, kOpenPrintJob, kAnnounceDialog,
    kGetPrinterName, kSetPrinterName,
    // Forms, alerts and questions
    kEnableObject, kBeginFormUpdate, kEndFormUpdate, kEndForm, kAlert, kConfirm, kChooseColor,
    kFinishEditFormula, kRequest, kShowHelpTip, kOpenUrl, kEditFormula, kObject594, kObject590, kObject589,
    kObject588, kObject587, kCountListItems, kFindElement, kList416, kGetElementLongText, kSetElementLongText,
    kClearLongTextArray, kSetElementReal, kClearRealArray, kSelectFieldInList, kSetElementPicture, kList244,
    kDeleteElements, kCountElements, kSetElementLong, kClearLongArray, kGetFieldListSelection,
    kReleaseFieldList, kShowFieldList, kSetElementText, kClearTextArray, kFillArrayFromResource,
    kGetElementLong, kGetElementText, kGetElementReal, kObject529, kObject528, kGetEditedText, kObject447,
    kObject428, kObject406, kObject399, kObject398, kSetObjectRect, kGotoObject, kObject340, kGetObjectLong,
    kSetObjectLong, kShowObject, kSetObjectFormat, kObject329, kSetObjectThreeState, kSetObjectMaximum,
    kSetObjectMinimum, kSetObjectEnterable, kObject247, kObject245, kObject241, kSetObjectPresent,
    kGetObjectDate, kSetObjectDate, kObject225, kObject224, kSetObjectPicture, kGetObjectText, kSetObjectReal,
    kGetObjectReal, kSetObjectValue, kGetObjectValue, kGetObjectHostValue, kCloseFormKeepingIt,
    kSetFormNumbers, kAnnounceForm, kForm405, kSizeFormWindow, kForm396, kForm395, kForm394, kRunModelessStep,
    kCloseModelessForm, kRegisterModelessForm, kAbandonModelessForm, kGetFormOfWindow, kGetFormDrag,
    kSetFormPage, kAttachArea, kForm216, kForm215, kSendTextList,
    // Start-up, resources, language and files
    kGetDesignResourceIDs, kGetHostTextList, kObjectBox, kAnnouncePlugIn, kGetDesignResFile, kGetHostInfo,
    kGetSpellChecker, kGetLocalizedText, kGetHostToken, kCompareTexts, kValueToText, kTextToValue,
    kGetTextRoutines, kGetDefaultCentury, kGetConversionTables, kReleaseConversionTables, kGetFolderOfKind,
    kGetHostFolderPath, kGetHostFilePathAlt, kHostResFile, kDescribeHostFile, kReleaseTrackedDesignResource,
    kDesignResource415, kGetUniqueDesignResourceID, kUseDesignResFile, kUpdateDesignResFile,
    kOpenDesignResFileWithValues, kCloseDesignResFile, kOpenDesignResFile, kGetDesignResourceTypes,
    kGetDesignResourceNames, kSetDesignResourceLoading, kLockDesignResource, kSetDesignResourceName,
    kGetDesignResourceInfo, kCountDesignResources, kWriteDesignResource, kDetachDesignResource,
    kReleaseDesignResource, kGetIndDesignResource, kRemoveDesignResource, kAddDesignResource,
    // Windows, events, processes and single services
    kGetVariableDirect, kSizeWindow, kMoveWindow, kAnnounceWindow, kCursorOperation, kGetWindowState,
    kResetWindowState, kGetWindowOption, kSetWindowOption, kSetWindowKindCode, kSetHostBar, kGetHostBar,
    kRegisterWindow, kGetWindowValue, kGetNativeEventFor, kGetKeyboardState, kPassNativeMessage,
    kReleaseNativeEvent, kGetNativeEvent, kReleaseKeyboardSettingsData, kGetKeyboardSettingsData,
    kRegisterKeyboardSettings, kGetKeyboardSettings, kGetMessageTarget, kGetNextEvent, kGetHostMode,
    kSingle663, kQueryUSID, kSingle444, kSingle443, kSingle432, kSingle426, kSingle403, kSingle402,
    kSingle400, kSingle255, kSingle183, kSingle181, kSingle152, kSingle151, kSingle150, kSingle149,
    kSingle148, kSingle147, kSingle142, kSingle108, kSingle107, kSingle106, kGetShownFormPage, kRequest165,
    kRequest184, kRequest441, kSetHostText, kHandleOperation, kDisposeHostValue, kIsSamePointer,
    kGetPointerByName, kTouchVariableWithText, kGiveFocus, kSetInterprocessVariable, kGetInterprocessVariable,
    kVariable514, kSignalChanges, kClearLinkChange, kIsProcessAborted, kWaitNextEvent, kOfferEvent,
    kNewProcess, kPauseTracking, kResumeTracking, kYieldAbsolute, kSignalProcess, kYield, kDelayProcess,
    kWakeProcess, kSuspendProcess, kFinishProcess};
