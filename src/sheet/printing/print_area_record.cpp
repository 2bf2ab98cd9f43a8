#include "sheet/printing/print_area_record.h"

#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"

tsUndoPrintArea::tsUndoPrintArea(tsTessera& sheet, const tsLineSpan& deleted)
    : tsUndo(tsUndoAction::kPrintArea), deleted_(deleted) {
    Remember(sheet);
}

void tsUndoPrintArea::Undo(tsTessera& sheet) {
    tsPrintSettings& settings = sheet.Printing().Settings();
    if (settings.print_area == left_.area) settings.print_area = whole_.area;
    tsTitleSpan& titles = settings.titles[deleted_.axis];
    if (titles == left_.titles[deleted_.axis]) titles = whole_.titles[deleted_.axis];
    if (sheet.SavedSelection() == left_.saved_selection) sheet.SavedSelection() = whole_.saved_selection;
    sheet.RequestRedraw();
}

void tsUndoPrintArea::Remember(tsTessera& sheet) {
    tsPrintSettings settings = sheet.Printing().Settings();
    tsRangeList saved_selection = sheet.SavedSelection();
    whole_ = {settings.print_area, settings.titles, saved_selection};
    settings.DeleteLines(deleted_);
    settings.InsertLines(deleted_);
    saved_selection.DeleteLines(deleted_);
    saved_selection.InsertLines(deleted_);
    left_ = {settings.print_area, settings.titles, std::move(saved_selection)};
}
