#include "sheet/links/sort_records.h"

#include <algorithm>
#include <optional>
#include <set>
#include <vector>

#include "host/engine/sorts.h"
#include "model/host_refusals.h"
#include "sheet/events/host_hooks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/tessera.h"

namespace {

/// For arrays the answer is the former number of each record. Nothing when the host refuses.
std::optional<std::vector<int32_t>> SortInHost(tsTessera& sheet, tsLinkedRange& range, tsLinkedColumn& key,
                                               bool ascending) {
    if (const auto* field = dynamic_cast<const tsLinkedFieldColumn*>(&key)) {
        VSelectionSort sort(range.GetTable());
        sort.AddKey(field->GetField(), ascending);
        sort.Sort();
        return std::vector<int32_t>();
    }

    using Order = VMultiArraySort::Order;
    VMultiArraySort sort;
    bool are_allowed = true;
    std::set<HostHandle> added;  // Two columns may show the same array.
    const auto add = [&](tsLinkedColumn& column, Order order) {
        auto* source = dynamic_cast<tsLinkedArrayColumn*>(&column);
        are_allowed &= !source || source->IsAllowed(sheet);
        const std::optional<HostValue> array = source ? source->Resolve(sheet) : std::nullopt;
        if (array && added.insert(HostHandle{array->array.elements}).second) {
            sort.AddArray(source->GetResolvedName(), source->GetScope(), order);
        }
    };
    // Without one that is not allowed, or that the host does not give now, the others would part from its
    // elements for good.
    const StUnreadData unread;
    add(key, ascending ? Order::kAscending : Order::kDescending);
    for (const auto& column : tsLinkedColumns(range.GetColumns())) add(*column, Order::kCarried);

    VArrayLong positions;
    if (!are_allowed || unread.Any() || !sort.Sort(&positions)) return std::nullopt;
    return std::vector<int32_t>(positions.Elements().begin(), positions.Elements().end());
}

/// The one in which somebody is going to type, who means it wherever it goes. It has no state where they are
/// typing already, as the entry knows its record.
tsKnownRecord ReadChosenRecord(tsTessera& sheet) {
    const tsCellPosition cell = sheet.GetCurrentCell();
    const bool is_chosen = sheet.HostHooks().is_selection_persons && !sheet.IsEditing() &&
                           sheet.ClassifySelection() == SelectionKind::kOneCell;
    return is_chosen && sheet.IsLinkedCell(cell) ? ReadRecordBehind(sheet, cell) : tsKnownRecord();
}

/// No cell stays current if the record is in doubt.
void FollowChosenRecord(tsTessera& sheet, const tsKnownRecord& chosen,
                        const std::vector<int32_t>& old_places) {
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    if (chosen.state.IsNothing() || !range) return;
    std::optional<int32_t> row;
    if (chosen.state.fields || old_places.empty()) {
        row = tsRecordFinder(sheet).FindRow(chosen);
    } else {
        // Elements are often equal, as blank ones are.
        const auto place = std::ranges::find(old_places, chosen.number);
        row = range->RowOfRecord(static_cast<int32_t>(place - old_places.begin()) + 1);
    }
    if (row) return sheet.TakeCurrentCellTo({chosen.column, *row});
    sheet.DeselectAll(kNoCell, RedrawMode::kNow);
}

}  // namespace

bool SortRecords(tsTessera& sheet, int32_t column, bool ascending, tsLinkedSortMode mode) {
    tsSheetLinks& links = sheet.Links();
    const std::shared_ptr<tsLinkedRange> range = links.GetRange();
    const std::shared_ptr<tsLinkedColumn> key = links.GetColumn(column);
    if (mode == tsLinkedSortMode::kNever || !key) return false;
    if (!key->CanSort(sheet, mode == tsLinkedSortMode::kIndexedOnly)) return false;

    if (mode != tsLinkedSortMode::kReportOnly) {
        if (!links.MayChooseRecord(range->GetTable())) return false;  // The host goes to the first one.
        range->SetNeedsRecount();
        const tsKnownRecord chosen = ReadChosenRecord(sheet);
        const std::optional<std::vector<int32_t>> old_places = SortInHost(sheet, *range, *key, ascending);
        if (!old_places) {
            StHostRefusals::Note();
            return false;
        }
        if (!old_places->empty()) sheet.ReorderStylesAfterSort(range->GetFirstRow(), *old_places);
        links.RecordsReplaced();
        links.Refresh();
        FollowChosenRecord(sheet, chosen, *old_places);
    }
    sheet.RequestRedraw();
    return true;
}
