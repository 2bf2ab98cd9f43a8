#pragma once

// The plug-in's language commands. The dispatcher, the command-name resource and the dev host's scripts all
// take their numbers, names and signatures from this one table.

#include <algorithm>
#include <cstdint>
#include <functional>
#include <string_view>

/// What the pointer of an argument addresses. The values are the letters of a signature.
enum class ArgumentKind : char {
    kNone = '-',     ///< No result.
    kArea = 'a',     ///< A 32-bit area reference.
    kLong = 'l',     ///< int32_t
    kInteger = 'i',  ///< int16_t
    kByte = 'b',     ///< uint8_t
    kReal = 'r',     ///< double
    kText = 't',     ///< HostText
    kDate = 'd',     ///< DateRecord
    kTime = 'h',     ///< int32_t seconds
    kBlob = 'o',     ///< HostHandle
    kPicture = 'p',  ///< HostPicture
    kPointer = 'v',  ///< The host's 42-byte pointer record.
    // A HostValue. The command checks its kind: the letter only tells which it expects.
    kNumberArray = 'n',
    kTextArray = 's',
    kAnyArray = 'x',
};

struct CommandInfo {
    int32_t number;
    std::string_view name;
    /// A letter for each argument; a capital for one that the command writes.
    std::string_view arguments;
    char result = '-';

    /// `index` counts from 0.
    [[nodiscard]] constexpr bool Writes(size_t index) const { return arguments[index] <= 'Z'; }
    [[nodiscard]] constexpr ArgumentKind KindOf(size_t index) const {
        return static_cast<ArgumentKind>(arguments[index] + (Writes(index) ? 'a' - 'A' : 0));
    }
    [[nodiscard]] constexpr ArgumentKind ResultKind() const { return static_cast<ArgumentKind>(result); }
};

inline constexpr size_t kMostCommandArguments = 12;

/// In the order of their numbers.
inline constexpr CommandInfo kCommandTable[] = {
    // Areas and options
    {2, "NewOffscreenArea", "", 'l'},
    {3, "DeleteOffscreenArea", "a"},
    {4, "RefreshArea", "a"},
    {5, "SetAreaOption", "all"},
    {6, "GetAreaOption", "al", 'l'},
    {7, "SetAreaTitle", "at"},
    {8, "GetAreaTitle", "a", 't'},
    {9, "ScrollArea", "alli"},
    {10, "CountSplits", "al", 'l'},
    {13, "BlobToDocument", "ao"},
    {14, "DocumentToBlob", "a", 'o'},
    // Call-backs and errors
    {19, "SetEventMethod", "alt"},
    {20, "GetEventMethod", "al", 't'},
    {21, "SetCommandMethod", "alt"},
    {22, "GetCommandMethod", "al", 't'},
    {23, "SetErrorMethod", "t"},
    {24, "GetErrorMethod", "", 't'},
    {25, "GetLastError", "aLT"},
    {26, "SetPackageOption", "ll"},
    {27, "GetPackageOption", "l", 'l'},
    {30, "RunAreaCommand", "al"},
    {31, "EnableAreaCommand", "alb"},
    {32, "GetAreaCommandState", "alIIT"},
    // Documents
    {37, "OpenDocument", "ati"},
    {38, "SaveDocument", "atiil"},
    {39, "SetSheetProperty", "all"},
    {40, "GetSheetProperty", "al", 'l'},
    {41, "SetDocumentInfo", "attttt"},
    {42, "GetDocumentInfo", "aTTTTTDHDH"},
    {43, "ExportDocument", "atil"},
    // Panes
    {45, "FreezePanes", "al"},
    {46, "UnfreezePanes", "a"},
    {47, "SplitPaneColumn", "aiii"},
    {48, "RemovePaneColumn", "ai"},
    {49, "SetPaneColumnProperty", "aill"},
    {50, "GetPaneColumnProperty", "ail", 'l'},
    {55, "SplitPaneRow", "aiii"},
    {56, "RemovePaneRow", "ai"},
    {57, "SetPaneRowProperty", "aill"},
    {58, "GetPaneRowProperty", "ail", 'l'},
    // Columns and rows
    {63, "InsertColumns", "all"},
    {64, "DeleteColumns", "all"},
    {65, "SetColumnsWidth", "alli"},
    {66, "GetColumnWidth", "al", 'l'},
    {67, "SetColumnTitle", "alt"},
    {68, "GetColumnTitle", "alT"},
    {73, "InsertRows", "all"},
    {74, "DeleteRows", "all"},
    {75, "SetRowsHeight", "alli"},
    {76, "GetRowHeight", "al", 'l'},
    {77, "SetRowTitle", "alt"},
    {78, "GetRowTitle", "al", 't'},
    {80, "InsertCells", "allll"},
    {81, "DeleteCells", "allll"},
    // Attributes and names
    {83, "SetCellAttribute", "allll"},
    {84, "GetCellAttribute", "alll", 'l'},
    {85, "SetRangeAttribute", "allllll"},
    {86, "GetRangeAttribute", "alllll", 'l'},
    {87, "SetCellName", "alltl"},
    {88, "GetCellName", "all", 't'},
    {89, "ListCellNames", "aNNS"},
    // Values and bindings
    {94, "GetCellValueType", "all", 'l'},
    {95, "SetCellString", "allt"},
    {96, "GetCellString", "all", 't'},
    {97, "SetCellText", "allt"},
    {98, "GetCellText", "all", 't'},
    {99, "SetCellReal", "allr"},
    {100, "GetCellReal", "all", 'r'},
    {101, "SetCellDate", "alld"},
    {102, "GetCellDate", "all", 'd'},
    {103, "SetCellTime", "allh"},
    {104, "GetCellTime", "all", 'l'},
    {105, "SetCellDateTime", "alldh"},
    {106, "GetCellDateTime", "allDH"},
    {107, "SetCellBoolean", "alli"},
    {108, "GetCellBoolean", "all", 'l'},
    {109, "SetCellPicture", "allp"},
    {110, "GetCellPicture", "all", 'p'},
    {119, "SetCellVariable", "allt"},
    {120, "GetCellVariable", "all", 't'},
    {121, "SetCellField", "allii"},
    {122, "GetCellField", "allII"},
    {123, "SetCellFormula", "allt"},
    {124, "GetCellFormula", "all", 't'},
    {125, "SetCellControl", "allittt"},
    {126, "GetCellControl", "allITTT"},
    {127, "ArrayToCells", "aillix"},
    {128, "CellsToArray", "aillXl"},
    // Records and the linked range
    {129, "FieldToCells", "ailliiii"},
    {130, "FieldsToCells", "ainnninn"},
    {131, "InsertReport", "allllilliilt"},
    {132, "InsertReportOfFields", "allllinnnilt"},
    {137, "LinkArrays", "as"},
    {138, "InsertArrayColumns", "alls"},
    {139, "LinkFields", "ainns"},
    {140, "InsertFieldColumns", "allinns"},
    {141, "RemoveLinkedColumns", "all"},
    {142, "RefreshLinkedRange", "a"},
    // The current cell
    {146, "GetCurrentCell", "aLL"},
    {147, "EndEditing", "a"},
    {148, "FindNextEmptyCell", "aiLL"},
    {149, "SetCurrentCell", "all"},
    {150, "MoveCurrentCell", "ai"},
    {151, "GetPreviousCell", "aLL"},
    {152, "RefuseEntry", "a"},
    // Searching, sorting and the clipboard
    {157, "FindNext", "atiiLL"},
    {158, "FindAll", "atii"},
    {159, "ReplaceNext", "attiill"},
    {160, "ReplaceAll", "attii"},
    {161, "SortByKey", "allllili"},
    {162, "SortByKeys", "allllinn"},
    {163, "SortByColumn", "all"},
    {167, "ClearSelection", "aiiii"},
    {168, "PasteIntoSelection", "aiiii"},
    {169, "CutSelection", "aiiii"},
    {170, "SelectionToBlob", "a", 'o'},
    {171, "BlobToSelection", "aoiiii"},
    // The selection
    {174, "SelectCell", "alli"},
    {175, "IsCellSelected", "all", 'l'},
    {176, "SelectRange", "alllli"},
    {177, "IsRangeSelected", "allll", 'l'},
    {178, "SelectRanges", "annnni"},
    {179, "ListSelectedRanges", "aNNNN"},
    {180, "SelectColumns", "alli"},
    {181, "IsColumnSelected", "al", 'l'},
    {182, "SelectRows", "alli"},
    {183, "IsRowSelected", "al", 'l'},
    {184, "SelectAll", "ai"},
    {185, "IsAllSelected", "a", 'l'},
    // Style sheets, fonts, formats and input filters
    {189, "AddStyleSheet", "at", 'l'},
    {190, "DeleteStyleSheet", "ai"},
    {191, "FindStyleSheet", "at", 'l'},
    {192, "GetStyleSheetAt", "ai", 'l'},
    {193, "SetStyleSheetName", "ait"},
    {194, "GetStyleSheetName", "ai", 't'},
    {195, "ListStyleSheets", "aNS"},
    {196, "SetStyleSheetAttribute", "aill"},
    {197, "GetStyleSheetAttribute", "ail", 'l'},
    {198, "AddFont", "at", 'l'},
    {199, "DeleteFont", "ai"},
    {200, "FindFont", "at", 'l'},
    {201, "GetFontAt", "ai", 'l'},
    {202, "GetFontName", "ai", 't'},
    {203, "ListFonts", "aNS"},
    {204, "AddFormat", "at", 'l'},
    {205, "DeleteFormat", "ai"},
    {206, "FindFormat", "at", 'l'},
    {207, "GetFormatAt", "ai", 'l'},
    {208, "SetFormatText", "ait"},
    {209, "GetFormatText", "ai", 't'},
    {210, "ListFormats", "aNS"},
    {211, "AddFilter", "at", 'l'},
    {212, "DeleteFilter", "ai"},
    {213, "FindFilter", "at", 'l'},
    {214, "GetFilterAt", "ai", 'l'},
    {215, "SetFilterText", "ait"},
    {216, "GetFilterText", "ai", 't'},
    {217, "ListFilters", "aNS"},
    // Borders
    {222, "ApplyBorders", "allll"},
    {223, "SetBorderLines", "alll"},
    {224, "GetBorderLine", "alLL"},
    // Printing
    {229, "PrintSheet", "a"},
    {230, "PrintCellListing", "a"},
    {231, "SetPageText", "alt"},
    {232, "GetPageText", "al", 't'},
    {233, "SetPrintOption", "alLt"},
    {234, "GetPrintOption", "alT", 'l'},
    {235, "PrintSettingsToBlob", "a", 'o'},
    {236, "BlobToPrintSettings", "ao"},
    // Floating pictures
    {237, "AddPicture", "aptii", 'l'},
    {238, "RemovePicture", "al"},
    {239, "GetPicture", "al", 'p'},
    {240, "SetPictureProperty", "alll"},
    {241, "GetPictureProperty", "all", 'l'},
    {242, "RangeToPicture", "alllli", 'p'},
    // Colours
    {246, "MakeColor", "bbb", 'l'},
    {247, "SplitColor", "lIII"},
    {248, "ColorToPaletteIndex", "l", 'l'},
    {249, "PaletteIndexToColor", "i", 'l'},
    // Drag and drop
    {254, "SetDragSignatures", "as"},
    {255, "GetDragSignatures", "aS"},
    {256, "SetDropSignatures", "as"},
    {257, "GetDropSignatures", "aS"},
    {258, "GetDragProperty", "al", 'l'},
    {259, "GetDragSource", "aVS"},
    {260, "GetDropTarget", "aV"},
    // What a restricted sheet may use
    {264, "SetAllowedVariables", "as"},
    {265, "GetAllowedVariables", "aS"},
    {266, "SetAllowedMethods", "as"},
    {267, "GetAllowedMethods", "aS"},
    {268, "SetAllowedCommands", "ax"},
    {269, "GetAllowedCommands", "aX"},
    {2000, "ImportSylk", "ao"},
};
static_assert(std::ranges::adjacent_find(kCommandTable, std::greater_equal(), &CommandInfo::number) ==
                  std::end(kCommandTable),
              "The rows go by their numbers, and no two share one.");

/// Null for a name that no command has. A slow search, meant for constants.
[[nodiscard]] constexpr const CommandInfo* FindCommand(std::string_view name) {
    for (const CommandInfo& command : kCommandTable) {
        if (command.name == name) return &command;
    }
    return nullptr;
}

/// In a constant, a name that no command has does not compile.
[[nodiscard]] constexpr int32_t CommandNumber(std::string_view name) {
    return FindCommand(name)->number;
}
