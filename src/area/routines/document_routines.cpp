// The commands for the document as a whole: its file, its pages, its calculation and the host's data.

#include "area/file_menu.h"
#include "area/routines/routine.h"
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

template <tsSaveAs kAs>
void SaveAs(Request& request) {
    SaveWithDialog(request.sheet, kAs);
}

template <Axis kAxis>
void ToggleBreakAtCurrentCell(Request& request) {
    TogglePageBreak(request.sheet, kAxis, 0);
    request.sheet.MarkChanged();
}

void PrintWithDialog(Request& request) {
    AlertingOfErrors([&] { PrintSheet(request.sheet, {.dialog = true}); });
}

void ShowAbout(Request& request) {
    tsAboutDialog().Run();
    ReportDialogOutcome(request.sheet, true);
}

constexpr tsAreaRoutine kWhileTyping[] = {
    {kSetPrintArea, [](Request& r) { r.sheet.Printing().SetPrintAreaFromSelection(); }},
    {kClearPrintArea, [](Request& r) { r.sheet.Printing().ClearPrintArea(); }},
    {kColumnPageBreak, ToggleBreakAtCurrentCell<Axis::kColumns>},
    {kRowPageBreak, ToggleBreakAtCurrentCell<Axis::kRows>},
    {kAutoRecalc, [](Request& r) { r.sheet.SetAutoRecalc(!r.sheet.IsAutoRecalc()); }},
};

constexpr tsAreaRoutine kReading[] = {
    {kNewDocument, [](Request& r) { DoNew(r.sheet); }},
    {kOpenDocument, [](Request& r) { DoOpen(r.sheet); }},
    {kSave, [](Request& r) { DoSave(r.sheet); }},
    {kSaveAs, SaveAs<tsSaveAs::kDocument>},
    {kExport, SaveAs<tsSaveAs::kExport>},
    {kDocumentInfo, [](Request& r) { r.area.RunDialog(tsDocInfoDialog(r.sheet)); }},
    {kTemplates, [](Request& r) { SaveAsTemplate(r.sheet, r.area.GetTemplatePrefix()); }},
    {kPreferences, [](Request& r) { r.area.RunDialog(tsPrefsDialog(r.sheet)); }},
    {kAbout, ShowAbout},

    {kPageSetup, [](Request& r) { RunPageSetup(r.sheet); }},
    {kPrintSettings, [](Request& r) { r.area.RunDialog(tsPrintDialog(r.sheet)); }},
    {kPrintPreview, [](Request& r) { r.area.RunDialog(tsPrintPreviewDialog(r.sheet)); }},
    {kPrintCellListing, [](Request& r) { PrintCellListing(r.sheet); }},
    {kPrint, PrintWithDialog},

    {kRecalculate, [](Request& r) { r.sheet.Recalculate(tsRecalculation::kAll); }},
};

constexpr tsAreaRoutine kAfterTyping[] = {
    {kImportReport, [](Request& r) { DoImportReport(r.sheet); }},
    {kSelectPrintArea, [](Request& r) { r.sheet.Printing().SelectPrintArea(); }},
    {kConvertToValues, [](Request& r) { ConvertToValues(r.sheet); }},
};

}  // namespace

const tsAreaRoutines kDocumentRoutines = {
    .while_typing = kWhileTyping, .reading = kReading, .after_typing = kAfterTyping};
