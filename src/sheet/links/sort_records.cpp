/*
 * Sorts the records of the linked range by having the host move its own data. If the key column
 * shows a field, the host sorts the selection of the range's table; otherwise it sorts arrays
 * together, where the key decides and the others are carried along. The mode, the column and the
 * permissions are checked before anything moves. Afterwards styles follow the elements of arrays,
 * and then the links are told that the records were replaced and are refreshed.
 */
#include "sheet/links/sort_records.h"

#include <optional>
#include <set>
#include <vector>

#include "host/engine/sorts.h"
#include "model/host_refusals.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/tessera.h"

namespace {

/// For arrays the answer is the former number of each record. Nothing when the host refuses.
MAY_RUN_HOST std::optional<std::vector<int32_t>> SortInHost(tsTessera& sheet, tsLinkedRange& range,
                                                            tsLinkedColumn& key, bool ascending) {
    // An empty list means sorted with no places to tell, and so differs from nothing, which means
    // refused.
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
    const auto add = [&](tsLinkedColumn& column, Order order) MAY_RUN_HOST {
        auto* source = dynamic_cast<tsLinkedArrayColumn*>(&column);
        // A column that shows no array is left out without harm, but a single array that is not
        // allowed stops the whole sort.
        are_allowed &= !source || source->IsAllowed(sheet);
        const std::optional<HostValue> array = source ? source->Resolve(sheet) : std::nullopt;
        if (array && added.insert(HostHandle{array->array.elements}).second) {
            sort.AddArray(source->GetResolvedName(), source->GetScope(), order);
        }
    };
    // Without one that is not allowed, or that the host does not give now, the others would part from its
    // elements for good.
    const StUnreadData unread;
    // The key goes in first: another column that shows the same array is then skipped, instead of
    // entering the key again as carried.
    add(key, ascending ? Order::kAscending : Order::kDescending);
    for (const auto& column : tsLinkedColumns(range.GetColumns())) add(*column, Order::kCarried);

    VArrayLong positions;
    if (!are_allowed || unread.Any() || !sort.Sort(&positions)) return std::nullopt;
    return std::vector<int32_t>(positions.Elements().begin(), positions.Elements().end());
}

}  // namespace

bool SortRecords(tsTessera& sheet, int32_t column, bool ascending, tsLinkedSortMode mode) {
    tsSheetLinks& links = sheet.Links();
    const std::shared_ptr<tsLinkedRange> range = links.GetRange();
    const std::shared_ptr<tsLinkedColumn> key = links.GetColumn(column);
    if (mode == tsLinkedSortMode::kNever || !key) return false;
    if (!key->CanSort(sheet, mode == tsLinkedSortMode::kIndexedOnly)) return false;

    // Reporting leaves the order alone, but still has the sheet redrawn and answers true.
    if (mode != tsLinkedSortMode::kReportOnly) {
        if (!links.MayChooseRecord(range->GetTable())) return false;  // The host goes to the first one.
        range->SetNeedsRecount();
        const std::optional<std::vector<int32_t>> old_places = SortInHost(sheet, *range, *key, ascending);
        if (!old_places) {
            StHostRefusals::Note();
            return false;
        }
        if (!old_places->empty()) sheet.ReorderStylesAfterSort(range->GetFirstRow(), *old_places);
        links.RecordsReplaced();
        links.Refresh();
    }
    sheet.RequestRedraw();
    return true;
}
