// Controls in cells.

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "sheet/controls/control_cell.h"
#include "sheet/editing/store_in_sheet.h"

namespace {

constexpr int32_t kLongestText = tsControlSettings::kLongestText;

void SetCellControl(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition cell = sheet.CheckedUnlinkedCell(call.Cell(2));
    const auto kind = static_cast<tsControlKind>(call.Integer(4));
    sheet.Require(kind >= tsControlKind::kNone && kind <= tsControlKind::kComboBox, kErrorBadChoice);

    std::unique_ptr<tsCellData> control;
    if (kind != tsControlKind::kNone) {
        control = std::make_unique<tsControlCell>(tsControlSettings::Make(
            kind, call.Text(5, kLongestText), call.Text(6, kLongestText), call.Text(7, kLongestText)));
    }
    StWrittenCells written(*sheet, tsReport::kNo, tsFitRows::kNo);
    StoreInSheet(written, cell, std::move(control), tsMakeCurrent::kNo, tsOwnUndo::kNo);
    sheet.Refresh();
}

void GetCellControl(tsCommandCall& call) {
    call.SetInteger(4, static_cast<int16_t>(tsControlKind::kNone));
    const tsAreaLocker sheet(call);
    sheet->CheckCellBounds(call.Cell(2));
    const tsControlSettings* control = ControlOf(sheet->GetCellData(call.Cell(2)));
    if (!control) return;
    call.SetInteger(4, static_cast<int16_t>(control->kind));
    call.SetText(5, control->name);
    call.SetText(6, control->method);
    call.SetText(7, control->title.substr(0, kLongestText));
}

}  // namespace

tsCommandGroup ControlCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"SetCellControl", SetCellControl},
        {"GetCellControl", GetCellControl},
    };
    return kHandlers;
}
