#include "support/script_names.h"

#include "commands/print_option.h"
#include "commands/sheet_property.h"
#include "devhost/services/variables.h"
#include "sheet/area_command.h"
#include "sheet/view/display_options.h"

namespace {

struct NamedNumber {
    std::wstring_view constant;
    int32_t number;
};

// A constant, of which scripts leave out the "k".
#define NAMED(constant) NamedNumber(L"" #constant, static_cast<int32_t>(constant))

constexpr auto kAreaCommands = [] {
    using namespace oldpack::command_id;
    using namespace area_command;
    return std::array{
        NAMED(kUndo),          NAMED(kRedo),
        NAMED(kCut),           NAMED(kCopy),
        NAMED(kPaste),         NAMED(kOpenDocument),
        NAMED(kSave),          NAMED(kSaveAs),
        NAMED(kExport),        NAMED(kPageSetup),
        NAMED(kPrintPreview),  NAMED(kPrintCellListing),
        NAMED(kPrint),         NAMED(kAutoRecalc),
        NAMED(kRecalculate),   NAMED(kConvertToValues),
        NAMED(kMoveCells),     NAMED(kFillDown),
        NAMED(kDeleteCells),   NAMED(kShowPageBreaks),
        NAMED(kInsertColumns), NAMED(kInsertRows),
        NAMED(kFitColumns),    NAMED(kRowHeight),
        NAMED(kFitRows),       NAMED(kDefaultRowHeight),
        NAMED(kHideColumns),   NAMED(kHideRows),
        NAMED(kShowRows),      NAMED(kLockCells),
        NAMED(kBold),          NAMED(kItalic),
        NAMED(kClearAll),      NAMED(kClearSpecial),
        NAMED(kFind),          NAMED(kSort),
        NAMED(kSortAscending), NAMED(kStyleSheet),
        NAMED(kNewDocument),   NAMED(kInsertCells),
        NAMED(kCellNames),     NAMED(kGoToName),
        NAMED(kLinkCells),     NAMED(kLinkArrays),
        NAMED(kDefaultStyles), NAMED(kSetPrintArea),
        NAMED(kImportFields),  NAMED(kClear),
        NAMED(kPreferences),   NAMED(kReplace),
        NAMED(kClearStyles),   NAMED(kUnlockCells),
        NAMED(kShowContents),  NAMED(kHideContents),
        NAMED(kCellStyle),     NAMED(kUnfreezePanes),
        NAMED(kShowGridLines),
    };
}();

constexpr auto kAreaOptions = [] {
    using enum tsDisplayOption;
    return std::array{
        NAMED(kSelectionMode),  NAMED(kDragSources),     NAMED(kColumnHeaderHeight),
        NAMED(kRowHeaderWidth), NAMED(kRowHeadersShown), NAMED(kHostAreaOptions),
        NAMED(kZoom),           NAMED(kAskToSave),       NAMED(kUndoRecording),
    };
}();

constexpr auto kSheetProperties = [] {
    using enum tsSheetProperty;
    return std::array{NAMED(kColumnCount), NAMED(kRowCount), NAMED(kPictureCount), NAMED(kRestricted),
                      NAMED(kModified)};
}();

constexpr auto kPrintOptions = [] {
    using namespace print_option;
    return std::array{
        NAMED(kLeftMargin), NAMED(kPrinterLeft), NAMED(kLandscape),   NAMED(kScale),
        NAMED(kCopies),     NAMED(kPaperSource), NAMED(kDestination), NAMED(kDuplex),
        NAMED(kBinding),    NAMED(kJobName),     NAMED(kFirstPage),   NAMED(kLastPage),
    };
}();

}  // namespace

void NameNumbers(devhost::Variables& variables) {
    const auto name = [&](const auto& numbers) {
        for (const auto& [constant, number] : numbers)
            variables.Set(constant.substr(1), devhost::Value::Long(number));
    };
    name(kAreaCommands);
    name(kAreaOptions);
    name(kSheetProperties);
    name(kPrintOptions);
}
