// The commands for the document as a whole: its file, its pages, its calculation and the host's data.

#include "area/file_menu.h"
#include "area/routines/routine.h"
#include "core/may_run_host.h"
#include "dialogs/documents/doc_info_dialog.h"
#include "dialogs/preferences/about_dialog.h"
#include "dialogs/preferences/prefs_dialog.h"
#include "dialogs/printing/print_dialog.h"
#include "dialogs/printing/print_preview_dialog.h"
#include "sheet/editing/convert_to_values.h"
#include "sheet/editing/line_looks.h"
#include "sheet/events/language_errors.h"
#include "sheet/gate/user_messages.h"
#include "sheet/printing/cell_listing.h"
#include "sheet/printing/page_breaks.h"
#include "sheet/printing/page_setup.h"
#include "sheet/printing/print_sheet.h"
#include "sheet/printing/sheet_printing.h"

namespace {

using namespace area_command;
using Request = tsAreaRequest;

// The way of saving is a template argument, as the table holds plain function pointers that can
// carry no value of their own.
template <tsSaveAs kAs>
MAY_RUN_HOST void SaveAs(Request& request) {
    SaveWithDialog(request.sheet, kAs);
}

MAY_RUN_HOST void SaveTemplate(Request& request) {
    SaveAsTemplate(request.sheet, request.area.GetTemplatePrefix());
}

template <Axis kAxis>
void ToggleBreakAtCurrentCell(Request& request) {
    TogglePageBreak(request.sheet, kAxis, 0);
    request.sheet.MarkChanged();
}

MAY_RUN_HOST void PrintWithDialog(Request& request) {
    // The whole run, dialog included, lies within the error handler, so the lambda may refer to
    // the request.
    AlertingOfErrors([&]() MAY_RUN_HOST { PrintSheet(request.sheet, {.dialog = true}); });
}

void ShowAbout(Request& request) {
    tsAboutDialog().Run();
    // The dialog runs without the area's RunDialog, so the outcome is reported here, as true
    // however the dialog was closed.
    ReportDialogOutcome(request.sheet, true);
}

// Lambdas fit in the table because they capture nothing and so convert to function pointers. A row
// without flags has 0: what is being typed is stored and ended first, and a person's hidden
// selection gives way to the current cell. Printing has kForOutput, 16 | 2 = 18, as it goes by no
// selection. Setting the print area has just kWhileTyping, as it reads the selection, which
// therefore must not be a hidden one.
constexpr tsAreaRoutine kRoutines[] = {
    {kNewDocument, [](Request& r) MAY_RUN_HOST { DoNew(r.sheet); }, kKeepsSelection},
    {kOpenDocument, [](Request& r) MAY_RUN_HOST { DoOpen(r.sheet); }, kKeepsSelection},
    {kSave, [](Request& r) MAY_RUN_HOST { DoSave(r.sheet); }, kForOutput},
    {kSaveAs, SaveAs<tsSaveAs::kDocument>, kForOutput},
    {kExport, SaveAs<tsSaveAs::kExport>, kForOutput},
    {kImportReport, [](Request& r) MAY_RUN_HOST { DoImportReport(r.sheet); }},
    {kDocumentInfo, [](Request& r) { r.area.RunDialog(tsDocInfoDialog(r.sheet)); }, kKeepsSelection},
    {kTemplates, SaveTemplate, kForOutput},
    {kPreferences, [](Request& r) { r.area.RunDialog(tsPrefsDialog(r.sheet)); }, kKeepsSelection},
    {kAbout, ShowAbout, kKeepsSelection},

    {kPageSetup, [](Request& r) { RunPageSetup(r.sheet); }, kKeepsSelection},
    {kPrintSettings, [](Request& r) { r.area.RunDialog(tsPrintDialog(r.sheet)); }, kKeepsSelection},
    {kPrintPreview, [](Request& r) { r.area.RunDialog(tsPrintPreviewDialog(r.sheet)); }, kForOutput},
    {kPrintCellListing, [](Request& r) MAY_RUN_HOST { PrintCellListing(r.sheet); }, kForOutput},
    {kPrint, PrintWithDialog, kForOutput},
    {kSetPrintArea, [](Request& r) { r.sheet.Printing().SetPrintAreaFromSelection(); }, kWhileTyping},
    {kClearPrintArea, [](Request& r) { r.sheet.Printing().ClearPrintArea(); }, kWhileTyping},
    {kSelectPrintArea, [](Request& r) MAY_RUN_HOST { r.sheet.Printing().SelectPrintArea(); }},
    {kColumnPageBreak, ToggleBreakAtCurrentCell<Axis::kColumns>, kWhileTyping},
    {kRowPageBreak, ToggleBreakAtCurrentCell<Axis::kRows>, kWhileTyping},

    {kAutoRecalc, [](Request& r) { r.sheet.SetAutoRecalc(!r.sheet.IsAutoRecalc()); }, kWhileTyping},
    {kRecalculate, [](Request& r) { r.sheet.Recalculate(tsRecalculation::kAll); }, kKeepsSelection},
    {kConvertToValues, [](Request& r) MAY_RUN_HOST { ConvertToValues(r.sheet); }},
};

}  // namespace

// The extern declaration in routine.h gives this constant external linkage; without it, a const at
// this level would be local to its file. The span owns nothing and refers to the static table
// above.
const std::span<const tsAreaRoutine> kDocumentRoutines = kRoutines;
