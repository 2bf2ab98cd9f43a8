// The commands that bring the host's data into the sheet.

#include "area/routines/routine.h"
#include "core/may_run_host.h"
#include "dialogs/links/import_dialog.h"
#include "dialogs/links/link_cells_dialog.h"
#include "dialogs/links/link_cols_dialog.h"
#include "dialogs/pictures/paste_pict_field_dialog.h"
#include "host/engine/engine.h"
#include "sheet/editing/import_fields.h"
#include "sheet/gate/user_messages.h"
#include "sheet/pictures/picture_list.h"

namespace {

using namespace area_command;
using Request = tsAreaRequest;

MAY_RUN_HOST void ImportFields(Request& request) {
    tsImportDialog dialog(request.sheet);
    if (!request.area.RunDialog(dialog)) return;
    const std::vector<HostField> fields = dialog.GetFields();
    // The last chosen field names the table for the whole import. An accepted dialog has to yield
    // at least one field, as back() needs a list that is not empty.
    ImportRecordFields(request.sheet, fields.back().table, fields);
}

MAY_RUN_HOST void LinkCells(Request& request) {
    request.area.RunDialog(tsLinkCellsDialog(request.sheet));
    // The events go out after a cancelled dialog as well, as its outcome is not looked at.
    request.sheet.SendCellChangedEvents();
}

template <tsLinkedSource kWanted>
void LinkColumns(Request& request) {
    const tsLinkedSource present = request.sheet.Links().GetSource();
    // Links of the wanted kind, or none at all, need no question. The question names the links
    // that would be lost, not the new ones: when arrays are wanted and records are present, keeps
    // is false and the text is kReplaceFieldLinks.
    const bool keeps = present == kWanted || present == tsLinkedSource::kNothing;
    const tsMessage question =
        present == tsLinkedSource::kRecords ? tsMessage::kReplaceFieldLinks : tsMessage::kReplaceArrayLinks;
    // No dialog has run at this point, so a refusal is reported here as a cancelled one.
    if (!keeps && !gEngine->Confirm(MessageText(question))) return ReportDialogOutcome(request.sheet, false);
    request.area.RunDialog(tsLinkColsDialog(request.sheet, kWanted, keeps));
}

void PastePictureField(Request& request) {
    tsTessera& sheet = request.sheet;
    tsPastePictFieldDialog dialog(sheet, nullptr);
    if (std::unique_ptr<tsPicture> picture =
            request.area.RunDialog(dialog) ? dialog.TakePicture() : nullptr) {
        // The anchor has to be set before the picture is appended, as the pointer is empty after
        // the move.
        picture->Settings().anchor = sheet.Pictures().GetPlaceForNew();
        sheet.Pictures().AppendWithUndo(std::move(picture));
    }
}

constexpr tsAreaRoutine kRoutines[] = {
    {kImportFields, ImportFields, kNeedsShownCells},
    {kLinkCells, LinkCells, kNeedsShownCells},
    {kLinkRecords, LinkColumns<tsLinkedSource::kRecords>},
    {kLinkArrays, LinkColumns<tsLinkedSource::kArrays>},
    {kPastePictureField, PastePictureField},
};

}  // namespace

const std::span<const tsAreaRoutine> kLinkRoutines = kRoutines;
