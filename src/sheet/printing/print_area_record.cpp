#include "sheet/printing/print_area_record.h"

#include <utility>

#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"

tsUndoPrintArea::tsUndoPrintArea(tsTessera& sheet)
    : tsUndoSwap(tsUndoAction::kPrintArea),
      area_(sheet.Printing().Settings().print_area),
      titles_(sheet.Printing().Settings().titles) {}

void tsUndoPrintArea::Swap(tsTessera& sheet) {
    std::swap(titles_, sheet.Printing().Settings().titles);
    tsRangeList& present = sheet.Printing().Settings().print_area;
    tsRangeList kept = std::exchange(area_, present);
    if (kept.IsEmpty()) return;
    present = std::move(kept);
    sheet.RequestRedraw();
}
