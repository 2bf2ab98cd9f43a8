// Areas as wholes, their options, and those of the package.

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "sheet/links/sheet_links.h"
#include "sheet/shared_state.h"
#include "sheet/view/display_options.h"

namespace {

// A caller's number is converted straight to this type, so the order is part of the commands'
// interface: `kDefaultRows` is 3, for example. New options belong at the end, since one put in
// between would renumber those after it.
enum class PackageOption : int32_t {
    kSaveTemplatesInHost,
    kReadTemplatesFromHost,
    kDefaultColumns,
    kDefaultRows,
    kDefaultAreaWidth,
    kDefaultAreaHeight,
    kAskBeforeConverting,
};

// `ScrollArea` tests the range by the first and last of these, so they must stay consecutive.
enum class ScrollMode : int16_t { kToPixel, kByPixels, kToCell };
enum class SplitDirection : int32_t { kColumns = 1, kRows = 2 };

void NewOffscreenArea(tsCommandCall& call) {
    // The reference is what the caller keeps of the new area, and `DeleteOffscreenArea` takes it
    // to end the area's life.
    call.ReturnLong(static_cast<int32_t>(tsPlugIn::MakeOffScreen().GetAreaReference()));
}

void DeleteOffscreenArea(tsCommandCall& call) {
    tsPlugIn* area = tsPlugIn::Find(call.Area());
    // A live area in a form is refused as well, with the same error as an unknown reference. No
    // `tsAreaLocker` is made here, as it would last until the end of the function and so beyond
    // `Dispose`.
    RequireDirectly(area && RoleOfReference(call.Area()) == AreaRole::kOffScreen, kErrorNoSuchArea);
    area->Dispose();
}

void RefreshArea(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // The host does not tell when a variable that only formulas name has changed, and of other data only once
    // the program's method has ended.
    sheet->Links().Refetch();
    sheet.Refresh();
}

void SetDefaultAreaOption(tsPackageOptions& options, int32_t number, int32_t value) {
    const TSLanguageErrorKind refusal = CheckDisplayOptionValue(tsDisplayOption{number}, value);
    RequireDirectly(refusal == kErrorNone, refusal);
    // The number serves as an index below, so it must be less than the length of the array.
    // `std::ssize` is signed, which keeps the comparison with a signed number free of conversions.
    RequireDirectly(number >= 0 && number < std::ssize(options.default_properties), kErrorBadSelector);
    options.default_properties[number] = value;
}

void SetAreaOption(tsCommandCall& call) {
    // A call that names no area sets the package's default instead, and no sheet is locked for it.
    if (!call.NamesArea())
        return SetDefaultAreaOption(tsSharedState::Get().Options(), call.Long(2), call.Long(3));
    const tsAreaLocker sheet(call);
    RequireDirectly(IsDisplayOption(call.Long(2)), kErrorBadSelector);
    SetDisplayOption(*sheet, tsDisplayOption{call.Long(2)}, call.Long(3));
    // An option may be one that a command shows the state of, so the states are marked for
    // renewal.
    sheet.UpdateCommands();
}

void GetAreaOption(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    call.ReturnLong(GetDisplayOption(*sheet, tsDisplayOption{call.Long(2)}));
}

void SetAreaTitle(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet.Area().SetTitle(call.Text(2));
}

void GetAreaTitle(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const VString* title = sheet.Area().GetTitle();
    // An area without a title answers with empty text.
    call.ReturnText(title ? VText(*title) : VText());
}

void ScrollArea(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const ScrollMode mode{call.Integer(4)};
    // The conversion above accepts any 16-bit number, because the enumeration has a fixed
    // underlying type. Only this test keeps out values other than 0 to 2.
    sheet.Require(mode >= ScrollMode::kToPixel && mode <= ScrollMode::kToCell, kErrorBadChoice);
    // Frozen titles would scroll out of sight, and no person could bring them back.
    const VSplittedPane* pane = sheet->IsFrozen() ? sheet->GetLastPane() : sheet->GetCurrentPane();
    // Without a pane the command ends quietly, before a cell is checked.
    if (!pane) return;

    VPoint step{call.Long(2), call.Long(3)};
    if (mode == ScrollMode::kToCell) {
        sheet->CheckCellBounds(call.Cell(2));
        // Up to here `step` holds a column and a row. From here on it holds the pixel position of
        // that cell's left and top edges at the present zoom.
        step = {sheet->GetColumnLeft(step.x, Zoom::kZoomed), sheet->GetRowTop(step.y, Zoom::kZoomed)};
    }
    // `ScrollPanes` is given a distance, so the two modes that name a target have the present
    // origin taken off. With the origin at 120, a target of 300 becomes 180 and a target of 50
    // becomes -70. In `kByPixels` the numbers are a distance already.
    if (mode != ScrollMode::kByPixels) {
        const VPoint origin = pane->GetScrolledView()->GetScrollOrigin();
        step = {SubtractPixels(step.x, origin.x), SubtractPixels(step.y, origin.y)};
    }
    // The panes scroll without drawing, and the one request below then covers the whole change.
    sheet->ScrollPanes(step, pane->GetIndex(), RedrawMode::kNone);
    sheet->RequestRedraw();
}

void CountSplits(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    switch (SplitDirection{call.Long(2)}) {
        // There is one split fewer than there are panes, so an undivided sheet answers 0 and three
        // panes answer 2.
        case SplitDirection::kColumns: return call.ReturnLong(sheet->GetPaneCount(Axis::kColumns) - 1);
        case SplitDirection::kRows: return call.ReturnLong(sheet->GetPaneCount(Axis::kRows) - 1);
    }
    // Both cases return, so only a direction other than 1 or 2 gets here.
    sheet->RaiseError(kErrorBadChoice);
}

void SetPackageOption(tsCommandCall& call) {
    tsPackageOptions& options = tsSharedState::Get().Options();
    // The first parameter is the option and the second its value. No area is named, as the options
    // belong to the package as a whole.
    const int32_t value = call.Long(2);
    switch (PackageOption{call.Long(1)}) {
        case PackageOption::kSaveTemplatesInHost: options.save_templates_in_host = value != 0; break;
        case PackageOption::kReadTemplatesFromHost: options.read_templates_from_host = value != 0; break;
        case PackageOption::kDefaultColumns: options.default_columns = value; break;
        case PackageOption::kDefaultRows: options.default_rows = value; break;
        case PackageOption::kDefaultAreaWidth:
            options.default_area_width = static_cast<uint16_t>(value);
            break;
        case PackageOption::kDefaultAreaHeight:
            options.default_area_height = static_cast<uint16_t>(value);
            break;
        case PackageOption::kAskBeforeConverting: options.ask_before_converting = value != 0; break;
        default: throw tsLanguageError(kErrorBadSelector);
    }
}

int32_t ValueOf(const tsPackageOptions& options, PackageOption option) {
    const auto count_or = [](int32_t count, int32_t standard) {
        return count == tsPackageOptions::kUnset ? standard : count;
    };
    switch (option) {
        case PackageOption::kSaveTemplatesInHost: return options.save_templates_in_host;
        case PackageOption::kReadTemplatesFromHost: return options.read_templates_from_host;
        case PackageOption::kDefaultColumns: return count_or(options.default_columns, kDefaultColumnCount);
        case PackageOption::kDefaultRows: return count_or(options.default_rows, kDefaultRowCount);
        case PackageOption::kDefaultAreaWidth: return options.default_area_width;
        case PackageOption::kDefaultAreaHeight: return options.default_area_height;
        case PackageOption::kAskBeforeConverting: return options.ask_before_converting;
    }
    // Reached for numbers that match no option. The switch has no default, so a compiler can warn
    // when a new option lacks its case.
    throw tsLanguageError(kErrorBadSelector);
}

void GetPackageOption(tsCommandCall& call) {
    call.ReturnLong(ValueOf(tsSharedState::Get().Options(), PackageOption{call.Long(1)}));
}

}  // namespace

tsCommandGroup AreaCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"NewOffscreenArea", NewOffscreenArea}, {"DeleteOffscreenArea", DeleteOffscreenArea},
        {"RefreshArea", RefreshArea},           {"SetAreaOption", SetAreaOption},
        {"GetAreaOption", GetAreaOption},       {"SetAreaTitle", SetAreaTitle},
        {"GetAreaTitle", GetAreaTitle},         {"ScrollArea", ScrollArea},
        {"CountSplits", CountSplits},           {"SetPackageOption", SetPackageOption},
        {"GetPackageOption", GetPackageOption},
    };
    return kHandlers;
}
