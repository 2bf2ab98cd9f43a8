/*
 * Paints the corner as a grid header and answers clicks on it. A click selects the whole sheet,
 * and a double click gives the used columns and rows their default sizes. `MouseDown` tells the
 * host first, and a true answer takes the place of the sheet's own action.
 */
#include "sheet/view/top_left.h"

#include "sheet/area/sheet_area.h"
#include "sheet/content/resize_lines.h"
#include "views/input/click.h"

void tsTopLeft::Draw(VPainter& painter) {
    DrawPart(painter, LookPart::kGridHeader);
}

bool tsTopLeft::MouseDown(VClic& click) {
    // What is being edited is stored before the host hears of the click.
    sheet_.EndEditing(tsEditEnd::kStore);
    const tsHostEvent event = click.IsContextClick()  ? tsHostEvent::kContextClick
                              : click.IsDoubleClick() ? tsHostEvent::kDoubleClick
                                                      : tsHostEvent::kClick;
    if (!sheet_.CallHostAreaEvent(event)) click.IsDoubleClick() ? FitUsedLines() : SelectWholeSheet();
    return true;
}

bool tsTopLeft::ContextMouseDown(VClic& click) {
    if (!click.IsContextClick()) return false;
    if (tsPlugIn* area = sheet_.GetArea()) area->NoteContextClick(kNoCell);
    sheet_.CallHostAreaEvent(tsHostEvent::kContextClick);
    return true;
}

void tsTopLeft::FitUsedLines() {
    const tsCellPosition first = sheet_.GetFirstUsedCell();
    const tsCellPosition last = sheet_.GetUsedExtent();
    if (!last.IsCell()) return;
    for (const Axis axis : kBothAxes) {
        const StResizeLines batch(sheet_, axis);
        // The 64-bit counter lets the loop end even if the last line is INT32_MAX, where a 32-bit
        // one would overflow.
        for (int64_t next = first[axis]; next <= last[axis]; ++next) {
            const auto line = static_cast<int32_t>(next);
            const int32_t size = axis == Axis::kColumns ? sheet_.GetDefaultColumnWidth(line, 1, last.row)
                                                        : sheet_.GetDefaultRowHeight(line, 1, last.column);
            sheet_.ResizeLine(axis, line, size, tsFrozenLayout::kLeave);
        }
    }
    sheet_.MarkChanged();
}

void tsTopLeft::SelectWholeSheet() {
    using enum SelectionKind;
    const SelectionKind mode = sheet_.Options().selection_mode;
    // In these modes the click leaves the selection as it is, and so it does when no actions are
    // allowed.
    if (mode == kNothing || mode == kOneRow || mode == kOneColumn || mode == kOneCell) return;
    if (sheet_.Settings().allowed_actions != 0) sheet_.SelectAll(kChooseCell, RedrawMode::kNow);
}
