#pragma once

#include <cstdint>

#include "abi/four_cc.h"

/// The host's services. Those marked "wide" belong to the second entry and take a WideServiceRecord.
/// A service whose meaning the host keeps to itself is named by its number.
enum class Service : int16_t {
    // Start-up
    kGetHostInfo = -56,  // wide
    kGetDesignResFile = -347,
    kAnnouncePlugIn = -433,
    kGetHostTextList = -667,  // wide
    kGetSpellChecker = 700,   // wide
    kObjectBox = -666,        // wide

    // Resources in the design of the database. `table` names the file, `param1` is a type, `param2` an id.
    kAddDesignResource = -310,
    kRemoveDesignResource = -311,
    kGetDesignResource = -312,
    kGetIndDesignResource = -313,
    kReleaseDesignResource = -314,
    kDetachDesignResource = -315,
    kWriteDesignResource = -316,
    kCountDesignResources = -317,
    kGetDesignResourceInfo = -318,
    kSetDesignResourceName = -319,
    kLockDesignResource = -322,
    kSetDesignResourceLoading = -323,
    kGetDesignResourceIDs = -324,
    kGetDesignResourceNames = -325,
    kGetDesignResourceTypes = -326,
    kOpenDesignResFile = -342,
    kCloseDesignResFile = -343,
    kOpenDesignResFileWithValues = -346,
    kUpdateDesignResFile = -348,
    kUseDesignResFile = -384,
    kGetUniqueDesignResourceID = -392,
    kDesignResource415 = -415,
    kReleaseTrackedDesignResource = -439,

    // Handles, texts and values
    kHandleOperation = -434,
    kNewHostText = -612,       // wide
    kSetHostText = -613,       // wide
    kDisposeHostText = -614,   // wide
    kDisposeHostValue = 410,   // wide
    kReleaseHostValue = -410,  // wide; the same as kDisposeHostValue

    // Language and locale
    kCompareTexts = -60,
    kGetHostToken = -505,
    kGetLocalizedText = -637,  // wide
    kValueToText = 47,
    kTextToValue = 61,
    kGetTextRoutines = 401,
    kGetDefaultCentury = 531,
    kGetConversionTables = 595,
    kReleaseConversionTables = 596,

    // Variables and pointers
    kGetProcessVariable = -19,        // wide
    kSetProcessVariable = -20,        // wide
    kGetInterprocessVariable = -125,  // wide
    kSetInterprocessVariable = -126,  // wide
    kGetVariableDirect = -677,        // wide
    kGiveFocus = -306,
    kTouchVariableWithText = -307,
    kGetPointerByName = -513,
    kIsSamePointer = -566,

    // Tables and fields
    kCountTables = -9,
    kCountFields = -10,
    kDescribeTable = -11,  // both entries
    kDescribeField = -12,  // both entries
    kFindField = -50,
    kGetFieldLink = -131,
    kHasDisplayedNumbers = -301,
    kTableFromDisplayed = -302,
    kFieldFromDisplayed = -303,
    kGetFieldId = -344,
    kGetFieldFromId = -345,
    kTableToDisplayed = -382,
    kFieldToDisplayed = -383,
    kGetDefaultTable = -523,
    kGetMaxFieldNumber = -717,
    kChooseFieldOfTable = 48,
    kChooseField = 49,

    // Records and selections
    kTable1 = -1,
    kSaveRecord = -2,
    kTable3 = -3,
    kTable4 = -4,
    kGotoSelectedRecord = -5,
    kCountRecordsInSelection = -6,
    kAskForSort = -13,
    kAskForQuery = -14,
    kGetFieldValue = -17,  // wide
    kSetFieldValue = -18,  // wide
    kField36 = -36,
    kIsTableReadOnly = -40,
    kTable43 = -43,
    kTable44 = -44,
    kGetSelectedRecordNumber = -51,
    kGetTableAccessMode = -73,
    kField412 = -412,
    kField413 = -413,
    kComputeFieldValue = -510,
    kGetTableState = -533,
    kIsTableIdle = -537,
    kGetFieldValueEx = -559,  // wide
    kSortSelection = 13,
    kSelectionToArrays = 504,  // wide
    kSortArrays = 518,

    // Links between host data and the objects of an area
    kLinkVariable = 500,
    kLinkField = 501,
    kLinkTable = 502,
    kUnlink = 503,
    kClearLinkChange = 539,
    kSignalChanges = -65,
    kVariableChanged = -511,
    kFieldChanged = -512,
    kVariable514 = -514,

    // Reports
    kDesignReport = 519,
    kLoadReport = 520,
    kDisposeReport = 521,
    kGetReportData = 522,
    kNewReport = 526,
    kAddReportField = 527,
    kSetReportProperty = 530,

    // Commands and expressions
    kEvaluateText = -31,       // wide
    kCompileExpression = -82,  // wide
    kExecuteExpression = -83,
    kEvaluateExpression = -84,  // wide
    kSwapExpression = -162,
    kFindCommand = -506,        // wide
    kGetCommandName = -507,     // wide
    kFindMethod = -508,         // wide
    kGetMethodName = -509,      // wide
    kGetExpressionText = -698,  // wide
    kCheckVariableName = 532,

    // Pasteboards, all wide
    kScrapHasData = -621,
    kGetScrapData = -622,
    kGetScrapDataSize = -623,
    kPutScrapData = -624,
    kGetDragPasteboard = -631,
    kGetScrapTypes = -632,
    kGetPasteboardValue = -633,
    kSetPasteboardValue = -634,
    kGetScrapPicture = -638,
    kPutScrapPicture = -646,
    kPasteboard658 = -658,
    kPasteboard659 = -659,
    kGetClipboard = -664,
    kClearScrap = -665,

    // Events and the keyboard
    kGetNextEvent = 361,
    kGetHostMode = 535,
    kGetMessageTarget = -567,
    kGetKeyboardSettings = -591,
    kRegisterKeyboardSettings = -592,
    kGetKeyboardSettingsData = -598,
    kReleaseKeyboardSettingsData = -599,
    kGetNativeEvent = -650,      // wide
    kReleaseNativeEvent = -651,  // wide
    kPassNativeMessage = -652,   // wide
    kGetKeyboardState = -660,    // wide
    kGetNativeEventFor = -678,   // wide

    // Methods
    kGetMethodNumber = -117,  // wide
    kRunMethod = -118,        // wide

    // Pictures
    kNewPicture = -617,              // wide
    kDisposePicture = -620,          // wide
    kDuplicatePicture = -645,        // wide
    kGetPictureStreamData = -639,    // wide
    kSetPictureStreamData = -640,    // wide
    kGetPictureSize = -641,          // wide
    kDrawPicture = -642,             // wide
    kGetPictureData = -643,          // wide
    kNewPictureFromPict = -644,      // wide
    kSetPictureFieldData = -647,     // wide
    kGetPictureFieldData = -648,     // wide
    kGetPictureTypedData = -649,     // wide
    kCopyPicture = -654,             // wide
    kPicture668 = -668,              // wide
    kNewPictureFromMetafile = -676,  // wide
    kPictureToMetafile = 254,

    // Alerts and dialogs
    kAlert = -249,
    kConfirm = -250,  // wide
    kRequest = -407,
    kEditFormula = -248,        // wide
    kFinishEditFormula = -697,  // wide
    kShowHelpTip = -305,        // wide
    kOpenUrl = -264,            // wide
    kChooseColor = -699,        // wide

    // Forms. `param1` names the form
    kNewForm = -449,
    kDisposeForm = -202,
    kOpenForm = -201,
    kRunFormStep = -203,
    kRunModelessStep = -385,
    kEndForm = -425,
    kCloseForm = -363,
    kCloseFormKeepingIt = -448,
    kRegisterModelessForm = -358,
    kCloseModelessForm = -359,
    kAbandonModelessForm = -336,
    kAnnounceForm = -408,
    kSetFormUserData = -258,
    kGetFormUserData = -259,
    kGetFormOfWindow = -261,
    kGetFormWindow = -262,
    kSizeFormWindow = -397,
    kBeginFormUpdate = -226,
    kEndFormUpdate = -227,
    kSetFormPage = -233,
    kGetFormPage = -234,
    kGetFormDrag = -237,
    kAttachArea = -221,
    kSetFormNumbers = -409,
    kSendTextList = 553,
    kForm215 = -215,
    kForm216 = -216,
    kForm394 = -394,
    kForm395 = -395,
    kForm396 = -396,
    kForm405 = -405,

    // The objects of a form, named by a plain text in `short_text` or, on the second entry, by `second_text`
    kEnableObject = -204,
    kGetObjectHostValue = -205,  // wide
    kGetObjectValue = -207,
    kSetObjectValue = -208,
    kGetObjectReal = -209,
    kSetObjectReal = -210,
    kGetObjectText = -211,  // wide
    kSetObjectText = -212,  // both entries
    kSetObjectPicture = -213,
    kGetObjectRect = -222,
    kSetObjectDate = -230,
    kGetObjectDate = -231,
    kSetObjectPresent = -232,
    kSetObjectEnterable = -251,
    kSetObjectMinimum = -252,
    kSetObjectMaximum = -253,
    kSetObjectThreeState = -260,
    kSetObjectLongText = -308,  // both entries
    kGetObjectLongText = -309,  // wide
    kSetObjectFormat = -330,
    kShowObject = -337,
    kSetObjectLong = -338,
    kGetObjectLong = -339,
    kGotoObject = -341,
    kSetObjectRect = -393,
    kGetEditedText = -515,  // wide
    kObject224 = -224,
    kObject225 = -225,
    kObject241 = -241,
    kObject245 = -245,
    kObject247 = -247,
    kObject329 = -329,
    kObject340 = -340,  // wide
    kObject398 = -398,
    kObject399 = -399,
    kObject406 = -406,
    kObject428 = -428,
    kObject447 = -447,
    kObject528 = -528,
    kObject529 = -529,

    // The arrays and field lists of a form
    kGetElementReal = -217,
    kGetElementText = -218,  // wide
    kGetElementLong = -219,
    kFillArrayFromResource = -223,
    kClearTextArray = -228,  // wide
    kSetElementText = -229,  // both entries
    kClearLongArray = -239,
    kSetElementLong = -240,
    kCountElements = -242,
    kDeleteElements = -243,
    kSetElementPicture = -246,
    kClearRealArray = -327,
    kSetElementReal = -328,
    kClearLongTextArray = -331,  // wide
    kSetElementLongText = -332,  // wide
    kGetElementLongText = -333,  // wide
    kFindElement = -516,         // wide
    kObject587 = -587,
    kObject588 = -588,
    kObject589 = -589,
    kObject590 = -590,
    kObject594 = -594,
    kShowFieldList = -235,
    kReleaseFieldList = -236,
    kGetFieldListSelection = -238,
    kSelectFieldInList = -263,
    kCountListItems = -517,
    kList244 = -244,
    kList416 = -416,

    // Processes
    kFinishProcess = -86,
    kSuspendProcess = -87,
    kWakeProcess = -88,
    kDelayProcess = -89,
    kGetCurrentProcess = -91,
    kYield = -93,
    kSignalProcess = -97,
    kYieldAbsolute = -122,
    kResumeTracking = -143,
    kPauseTracking = -144,
    kNewProcess = -158,  // wide
    kOfferEvent = -360,  // to the host, which answers in `param2` whether it has dealt with it
    kWaitNextEvent = -361,
    kIsProcessAborted = -414,

    // Windows
    kGetWindowValue = -90,
    kRegisterWindow = -92,
    kGetInterfaceLook = -164,
    kGetHostBar = -178,
    kSetHostBar = -179,
    kSetWindowKindCode = -357,
    kSetWindowOption = -418,
    kGetWindowOption = -419,
    kResetWindowState = -421,
    kGetWindowState = -422,
    kCursorOperation = -669,  // wide
    kAnnounceWindow = -689,
    kMoveWindow = -691,
    kSizeWindow = -692,

    // Plug-in areas
    kStartDrag = 180,
    kSetAreaList = 540,
    kGetAreaList = 541,
    kSetAreaOptions = 542,
    kGetAreaOptions = 543,
    kMayDropOnArea = 544,
    kGetAreaRect = 545,
    kGetAreaDropFlags = 546,
    kSetAreaExpanded = -661,  // wide
    kRedrawArea = -714,
    kUpdateArea = -716,

    // Printing
    kGetPrinterName = 563,  // wide
    kSetPrinterName = 564,  // wide
    kOpenPrintJob = -556,
    kClosePrintJob = -557,
    kGetPrintJobOwner = -558,
    kGetPrinterDC = -608,
    kAnnounceDialog = 554,

    // Files and folders
    kGetPreferencesFolder = -115,
    kDescribeHostFile = -137,
    kHostResFile = -334,
    kGetHostFilePathAlt = -335,
    kGetHostFilePath = -411,
    kGetHostFolderPath = -427,
    kGetFolderOfKind = -551,

    // Data that the host stores for the plug-in
    kReadHostData = -100,   // wide
    kWriteHostData = -101,  // wide
    kLoadPackageData = -102,
    kSavePackageData = -103,
    kHostDataExists = -127,  // wide

    // Single services
    kQueryUSID = -565,
    kGetShownFormPage = -80,
    kSingle106 = -106,
    kSingle107 = -107,
    kSingle108 = -108,
    kSingle142 = -142,
    kSingle147 = -147,
    kSingle148 = -148,
    kSingle149 = -149,
    kSingle150 = -150,
    kSingle151 = -151,
    kSingle152 = -152,
    kSingle181 = -181,
    kSingle183 = -183,
    kSingle255 = -255,
    kSingle400 = -400,
    kSingle402 = -402,  // wide
    kSingle403 = -403,  // wide
    kSingle426 = -426,
    kSingle432 = -432,
    kSingle443 = -443,
    kSingle444 = -444,
    kSingle663 = -663,  // wide
    kRequest165 = 165,
    kRequest184 = 184,
    kRequest441 = 441,
};

/// Whether the error word tells that a service has failed. In that of any other, a host may leave anything.
constexpr bool TellsFailure(Service service) {
    using enum Service;
    switch (service) {
        // The host, its texts and its memory
        case kGetHostTextList:
        case kHandleOperation:
        case kGetHostToken:
        case kGetLocalizedText:
        case kGetConversionTables:
        case kReadHostData:
        case kWriteHostData:
        case kLoadPackageData:
        case kSavePackageData:
        case kRegisterKeyboardSettings:
        case kGetKeyboardSettingsData:
        case kReleaseKeyboardSettingsData:
        // Resources in the design of the database
        case kAddDesignResource:
        case kRemoveDesignResource:
        case kGetIndDesignResource:
        case kDetachDesignResource:
        case kCountDesignResources:
        case kGetDesignResourceIDs:
        case kGetDesignResourceNames:
        case kGetDesignResourceTypes:
        case kGetUniqueDesignResourceID:
        case kUpdateDesignResFile:
        // Variables and expressions
        case kGetProcessVariable:
        case kSetProcessVariable:
        case kGetInterprocessVariable:
        case kSetInterprocessVariable:
        case kGetVariableDirect:
        case kCheckVariableName:
        case kEvaluateText:
        case kEvaluateExpression:
        case kGetExpressionText:
        // Tables, fields and records
        case kDescribeTable:
        case kDescribeField:
        case kFindField:
        case kGetFieldLink:
        case kHasDisplayedNumbers:
        case kTableFromDisplayed:
        case kFieldFromDisplayed:
        case kTableToDisplayed:
        case kFieldToDisplayed:
        case kGotoSelectedRecord:
        case kGetSelectedRecordNumber:
        case kGetFieldValue:
        case kGetFieldValueEx:
        case kSetFieldValue:
        case kSelectionToArrays:
        case kLoadReport:
        // Pasteboards
        case kPutScrapData:
        case kGetDragPasteboard:
        case kGetScrapTypes:
        case kGetPasteboardValue:
        case kSetPasteboardValue:
        case kPutScrapPicture:
        case kPasteboard658:
        case kPasteboard659:
        case kGetClipboard:
        case kClearScrap:
        // Dialogs, windows and areas
        case kChooseColor:
        case kOpenForm:
        case kGetWindowOption:
        case kGetWindowState:
        case kStartDrag:
        case kSetAreaList:
        case kGetAreaList:
        case kSetAreaOptions:
        case kGetAreaOptions:
        case kGetAreaRect:
        case kGetAreaDropFlags:
        case kSetAreaExpanded:
        case kSingle106:
        case kSingle443: return true;
        default: return false;
    }
}

/// The `param1` of Service::kHandleOperation. The handle travels in `handle`, a size or a state in
/// `param2`, the address of locked data in `param3`.
enum class HandleOperation : int64_t {
    kNewHostHandle = 1,
    kDispose = 2,
    kSetSize = 3,
    kGetSize = 4,
    kLock = 5,
    kUnlock = 6,
    kGetState = 7,
    kSetState = 8,
    kNew = 9,
};

/// The `param1` of Service::kCursorOperation. The cursor travels in `handle`, a standard cursor's number in
/// `param2`, the flag of kSetShown in `param3`.
enum class CursorOperation : int64_t { kGetStandard = 1, kSet = 2, kSetShown = 3, kRestore = 4 };

/// The keywords of the host's language, which Service::kGetHostToken spells.
enum class HostToken : int32_t {
    kTableOpen = 2,
    kTableClose = 3,
    kIndexOpen = 9,
    kIndexClose = 10,
    kFormulaPrefix = 15,
    kInterprocessPrefix = 39,
};

/// Bits of the `param1` that Service::kGetHostInfo answers.
constexpr int64_t kHostHasStorage = int64_t{1} << 58;
constexpr int64_t kHostHasTypedParameters = int64_t{1} << 59;

/// The most characters of each name in the list that Service::kGetDesignResourceNames answers.
constexpr int kDesignResourceNameLength = 31;

/// The codes that Service::kSetHostText answers.
constexpr OSType kTextCodeUnknown = FourCC("UKWN");
constexpr OSType kTextCodeUnicode0 = FourCC("UNI0");
constexpr OSType kTextCodeUnicode1 = FourCC("UNI1");

/// The `param2` of Service::kPictureToMetafile.
constexpr OSType kEnhancedMetafileFormat = FourCC("EMF ");
constexpr OSType kWindowsMetafileFormat = FourCC("WMF ");
