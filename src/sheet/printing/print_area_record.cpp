#include "sheet/printing/print_area_record.h"

#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"

tsChosenRanges tsChosenRanges::Of(tsTessera& sheet) {
    const tsPrintSettings& settings = sheet.Printing().Settings();
    return {settings.print_area, settings.titles, sheet.SavedSelection()};
}

void tsChosenRanges::Choose(tsTessera& sheet) const {
    tsPrintSettings& settings = sheet.Printing().Settings();
    settings.print_area = print_area;
    settings.titles = titles;
    sheet.SavedSelection() = saved_selection;
}

void tsChosenRanges::Follow(const tsSheetChange& change) {
    tsPrintSettings settings;
    settings.print_area = print_area;
    settings.titles = titles;
    FollowLines(settings, change);
    print_area = settings.print_area;
    titles = settings.titles;
    FollowLines(saved_selection, change);
}

tsUndoPrintArea::tsUndoPrintArea(tsTessera& sheet, const tsLineSpan& deleted)
    : tsUndo(tsUndoAction::kPrintArea), deleted_(deleted) {
    Remember(sheet);
}

bool tsUndoPrintArea::Follow(tsTessera&, const tsSheetChange& change) {
    if (!LinesOf(change)) return false;
    deleted_ = SpanAfter(deleted_, change);
    for (tsChosenRanges* choice : {&whole_, &left_}) choice->Follow(change);
    return true;
}

void tsUndoPrintArea::Undo(tsTessera& sheet) {
    tsPrintSettings& settings = sheet.Printing().Settings();
    if (settings.print_area == left_.print_area) settings.print_area = whole_.print_area;
    tsTitleSpan& titles = settings.titles[deleted_.axis];
    if (titles == left_.titles[deleted_.axis]) titles = whole_.titles[deleted_.axis];
    if (sheet.SavedSelection() == left_.saved_selection) sheet.SavedSelection() = whole_.saved_selection;
    sheet.RequestRedraw();
}

void tsUndoPrintArea::Remember(tsTessera& sheet) {
    whole_ = tsChosenRanges::Of(sheet);
    tsPrintSettings settings = sheet.Printing().Settings();
    settings.DeleteLines(deleted_);
    settings.InsertLines(deleted_);
    tsRangeList saved_selection = whole_.saved_selection;
    saved_selection.DeleteLines(deleted_);
    saved_selection.InsertLines(deleted_);
    left_ = {settings.print_area, settings.titles, std::move(saved_selection)};
}
