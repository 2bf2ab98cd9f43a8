/*
 * Reads one linked column for a run of rows in a single fetch. The rows become record numbers, the
 * kind of column decides where the host array comes from, and its elements become held values. An
 * array column is read in place, while field and call-back columns fetch just the wanted records.
 * Without a column, records or an array the result is empty.
 */
#include "sheet/links/linked_values.h"

#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/call_back_column.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/tessera.h"

namespace {

std::vector<tsHeldValue> ValuesOf(const HostValue& array, int32_t first, int32_t last) {
    std::vector<tsHeldValue> values;
    values.reserve(static_cast<size_t>(last - first) + 1);
    // Numbers taken in bulk fill the front, and the loop below goes on behind them: with first 3,
    // last 7 and two numbers it starts at 5.
    for (const double number : NumbersOfElements(array, first, last)) values.emplace_back(number);
    for (int32_t index = first + static_cast<int32_t>(values.size()); index <= last; ++index) {
        const std::optional<tsHostElement> element = tsHostElement::Of(array, index);
        values.emplace_back(element ? element->NewValue() : std::make_unique<VEmpty>());
    }
    return values;
}

}  // namespace

std::vector<tsHeldValue> FetchLinkedValues(tsTessera& sheet, const tsRange& cells) {
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    const std::shared_ptr<tsLinkedColumn> column = sheet.Links().GetColumn(cells.left);
    if (!column) return {};
    const tsRecordSpan records = range->RecordsOfRows(cells);
    if (records.Count() < 1) return {};
    if (auto* array_column = dynamic_cast<tsLinkedArrayColumn*>(column.get())) {
        const std::optional<HostValue> array = array_column->Resolve(sheet);
        return array ? ValuesOf(*array, records.first, records.last) : std::vector<tsHeldValue>();
    }

    std::shared_ptr<const VHostArraySet> arrays;
    if (const auto* field_column = dynamic_cast<tsLinkedFieldColumn*>(column.get())) {
        if (std::optional<VHostArraySet> fetched = range->FetchFields({field_column->GetField()}, records))
            arrays = std::make_shared<VHostArraySet>(std::move(*fetched));
    } else if (auto* call_back = dynamic_cast<tsLinkedCallBackColumn*>(column.get())) {
        arrays = call_back->FetchRows(sheet, records);
    }
    // A fetched array begins with the first wanted record, so records 11 to 20 are its elements 1
    // to 10, while the array column above is read at 11 to 20.
    const HostValue* array = arrays ? arrays->GetArray(1) : nullptr;
    return array ? ValuesOf(*array, 1, records.Count()) : std::vector<tsHeldValue>();
}
