/*
 * Asks the host anew for the states of records in the linked list, through the sheet's range and
 * the link of one column. A missing range or link, or an incomplete reply, gives an empty list,
 * which the reader of a single record turns into a default state.
 */
#include "sheet/links/listed_records.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

int32_t CountListedRecords(tsTessera& sheet) {
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    return range ? range->CountRecords(sheet).value_or(0) : 0;
}

std::vector<tsHostState> ReadListedRecords(tsTessera& sheet, int32_t column, tsRecordSpan records,
                                           const tsSharedFields& known) {
    constexpr int32_t kMostAtOnce = 10'000;
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    const std::shared_ptr<tsLinkedColumn> link = sheet.Links().GetColumn(column);
    std::vector<tsHostState> all;
    for (int32_t first = records.first; range && link && first <= records.last; first += kMostAtOnce) {
        // Records 1 to 25,000 are read as 1 to 10,000, 10,001 to 20,000 and 20,001 to 25,000.
        const tsRecordSpan part{first, std::min(first + kMostAtOnce - 1, records.last)};
        std::vector<tsHostState> states = link->GetHostStates({sheet, *range}, part, known);
        // States are matched to records by their position, so one short part voids those already
        // read.
        if (std::ssize(states) != part.Count()) return {};
        std::ranges::move(states, std::back_inserter(all));
    }
    return all;
}

tsHostState ReadListedRecord(tsTessera& sheet, int32_t column, int32_t number, const tsSharedFields& known) {
    std::vector<tsHostState> states = ReadListedRecords(sheet, column, {number, number}, known);
    return states.empty() ? tsHostState() : std::move(states.front());
}
