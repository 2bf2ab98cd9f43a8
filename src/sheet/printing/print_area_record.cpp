#include "sheet/printing/print_area_record.h"

#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"

tsChosenRanges tsChosenRanges::Of(tsTessera& sheet) {
    const tsPrintSettings& settings = sheet.Printing().Settings();
    return {settings.print_area, settings.titles, sheet.SavedSelection()};
}

void tsChosenRanges::Choose(tsTessera& sheet, const tsChosenRanges& former,
                            const tsChosenRanges& found) const {
    tsPrintSettings& settings = sheet.Printing().Settings();
    if (found.print_area == former.print_area) settings.print_area = print_area;
    for (const Axis axis : kBothAxes) {
        if (found.titles[axis] == former.titles[axis]) settings.titles[axis] = titles[axis];
    }
    if (found.saved_selection == former.saved_selection) sheet.SavedSelection() = saved_selection;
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

void tsUndoPrintArea::Follow(tsTessera&, const tsSheetChange& change) {
    // A block of cells moves without what has been chosen there.
    if (!LinesOf(change)) return;
    deleted_ = SpanAfter(deleted_, change);
    for (tsChosenRanges* choice : {&whole_, &left_}) choice->Follow(change);
}

void tsUndoPrintArea::Undo(tsTessera& sheet) {
    whole_.Choose(sheet, left_, tsChosenRanges::Of(sheet));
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
