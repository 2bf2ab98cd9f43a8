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
    sheet.RequestRedraw();
}

void tsUndoPrintArea::Remember(const tsTessera& sheet) {
    tsPrintSettings settings = sheet.Printing().Settings();
    whole_ = {settings.print_area, settings.titles};
    settings.DeleteLines(deleted_);
    settings.InsertLines(deleted_);
    left_ = {settings.print_area, settings.titles};
}
