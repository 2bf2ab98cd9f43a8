/*
 * Remembers the ranges chosen by position and restores what a deletion of lines took from them.
 * The constructor must run while the lines still exist: it takes a snapshot and puts a copy
 * through the deletion and the insertion. `PutBack` carries both through the later changes, and
 * the copy then tells untouched choices from new ones.
 */
#include "sheet/printing/print_area_record.h"

#include "sheet/content/follow_change.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"

tsChosenRanges tsChosenRanges::Of(tsTessera& sheet) {
    const tsPrintSettings& settings = sheet.Printing().Settings();
    return {settings.print_area, settings.titles, sheet.SavedSelection()};
}

void tsChosenRanges::Follow(const tsSheetChange& change) {
    tsPrintSettings settings;
    settings.print_area = print_area;
    settings.titles = titles;
    FollowLines(settings, change);
    FollowLines(saved_selection, change);
    print_area = settings.print_area;
    titles = settings.titles;
}

tsDeletedChoices::tsDeletedChoices(tsTessera& sheet, const tsLineSpan& lines)
    : whole_(tsChosenRanges::Of(sheet)), left_(whole_) {
    left_.Follow(tsDeletion{lines});
    left_.Follow(tsInsertion{lines});
}

void tsDeletedChoices::PutBack(tsTessera& sheet, const std::vector<tsSheetChange>& changes) {
    for (const tsSheetChange& change : changes) {
        for (tsChosenRanges* choices : {&whole_, &left_}) choices->Follow(change);
    }
    tsPrintSettings& settings = sheet.Printing().Settings();
    // Each choice is compared on its own, so a new print area stays while untouched titles still
    // come back.
    if (settings.print_area == left_.print_area) settings.print_area = whole_.print_area;
    for (const Axis axis : kBothAxes) {
        if (settings.titles[axis] == left_.titles[axis]) settings.titles[axis] = whole_.titles[axis];
    }
    if (sheet.SavedSelection() == left_.saved_selection) sheet.SavedSelection() = whole_.saved_selection;
    sheet.RequestRedraw();
}
