/*
 * Keeps formulas on their linked columns when a change of the links moves these. The columns are
 * noted before the change and paired with the present ones after it, which gives a map from old to
 * new places. Each formula with a reference into the list is then rebuilt by that map and put into
 * its cell, and the former formulas go into an Undo record.
 */
#include "sheet/links/moved_columns.h"

#include <algorithm>
#include <map>
#include <span>

#include "model/formula/formula_cell.h"
#include "model/formula/reference_adjustment.h"
#include "model/sheet_access.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/undo_linked_range.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// For each linked column its new one in the sheet; 0 for one that has gone.
using Places = std::map<int32_t, int32_t>;

// A matched column is taken out of `present`, so that two with the same source and name pair off
// in order: 2 and 3 become 4 and 5, not both 4.
Places FindPlaces(const tsLinkedColumns& former, tsLinkedColumns present) {
    Places places;
    for (const auto& column : former) {
        const auto same = std::ranges::find_if(present, [&](const auto& other) {
            return other->GetSource() == column->GetSource() &&
                   other->GetSourceName().View() == column->GetSourceName().View();
        });
        places[column->GetColumn()] = same == present.end() ? 0 : (*same)->GetColumn();
        if (same != present.end()) present.erase(same);
    }
    return places;
}

/// Whether the reference has changed. A range with any row of the list follows with all its rows.
bool Follow(tsReferenceToken& reference, tsCellPosition origin, const tsSheetExtent& extent,
            const tsLineSpan& list, const Places& places) {
    const auto corners = std::span(reference.corners).first(reference.count);
    const auto row_of = [&](const tsTokenCellRef& corner) {
        return corner.DesignatedRow(origin.row, extent.linked_rows).value_or(0);
    };
    const auto [top, bottom] = std::minmax({row_of(corners.front()), row_of(corners.back())});
    // A corner without a designated row counts as row 0, so a range from there to row 8 still
    // meets a list that starts at row 5.
    if (bottom < list.first || top > list.Last()) return false;
    bool has_changed = false;
    for (tsTokenCellRef& corner : corners) {
        if (!corner.column.IsPlain()) continue;
        // Each corner is looked up once by its former column, so when 2 and 3 change places, a
        // corner moved to 3 is not sent back to 2.
        const auto place = places.find(corner.column.Designated(origin.column));
        if (place == places.end() || place->first == place->second) continue;
        has_changed = true;
        corner.column.dead = place->second == 0;
        if (place->second != 0) corner.column.Designate(place->second, origin.column);
    }
    return has_changed;
}

}  // namespace

std::unique_ptr<tsCellData> ExchangeFormula(tsTessera& sheet, tsCellPosition cell,
                                            std::unique_ptr<tsCellData> formula) {
    // The copy has to come before SetCell, which puts the new formula in the place of the old.
    std::unique_ptr<tsCellData> former = sheet.GetCellData(cell)->Clone();
    sheet.SetCell(cell, std::move(formula));
    sheet.ContentChanged(tsRange::OfCell(cell));
    return former;
}

tsFormerFormulas FollowLinkedColumns(tsTessera& sheet, const tsLinkedColumns& former,
                                     const tsLineSpan& list) {
    const auto& range = sheet.Links().GetRange();
    const Places places = FindPlaces(former, range ? range->GetColumns() : tsLinkedColumns());
    const auto has_moved = [](const auto& place) { return place.second != 0 && place.first != place.second; };
    // Columns that have merely gone, or a sheet left without a range, change no formula here.
    if (std::ranges::none_of(places, has_moved)) return {};

    const tsSheetExtent extent = sheet_access::GetExtent(sheet);
    tsFormerFormulas changed;
    for (const auto [position, cell] : sheet.AllCells()) {
        const tsCellFormula* formula = AsFormula(cell);
        if (!formula || !formula->GetCode()) continue;
        tsReferenceList references = GetReferences(formula->GetCode());
        const auto follow = [&, origin = position](tsReferenceToken& reference) {
            return Follow(reference, origin, extent, list, places);
        };
        // Counting visits all references, and Follow has to adjust each of them; a search that
        // stops at the first change would leave the rest behind.
        if (std::ranges::count_if(references, follow) > 0)
            changed.emplace_back(position, formula->CloneWith(references));
    }
    // The cells are exchanged only after the walk over them has ended. From here on the list holds
    // the former formulas instead of the new ones.
    for (auto& [position, formula] : changed) formula = ExchangeFormula(sheet, position, std::move(formula));
    return changed;
}

void ChangeLinkedColumns(tsTessera& sheet, const std::function<void()>& change) {
    const auto& range = sheet.Links().GetRange();
    if (!range) return change();
    // Both are noted before `change` runs, since it may alter or replace the range.
    const tsLinkedColumns former = range->Clone()->GetColumns();
    const tsLineSpan list = range->GetRows();
    tsUndoMgr& undo = sheet.UndoMgr();
    auto record = undo.IsRecording() ? undo.Make<tsUndoLinkedRange>() : nullptr;
    change();
    tsFormerFormulas formulas = FollowLinkedColumns(sheet, former, list);
    // Formulas follow even while Undo is not recording; then there is just no record to add.
    if (formulas.empty() || !record) return;
    record->NoteMoved(sheet, std::move(formulas));
    undo.Add(std::move(record));
}
