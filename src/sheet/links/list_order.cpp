#include "sheet/links/list_order.h"

#include <algorithm>
#include <functional>
#include <string>
#include <utility>

#include "host/engine/engine.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/tessera.h"

tsListOrder::tsListOrder(tsTessera& sheet, int32_t column, int32_t record, tsSharedFields fields)
    : sheet_(sheet),
      column_(column),
      record_(record),
      fields_(std::move(fields)),
      next_records_(HashOfNextRecords()) {}

bool tsListOrder::IsKept() const {
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    return range &&
           gEngine->GetSelectedRecordNumber(range->GetTable()).Or(0) ==
               range->GetSelection().PositionOf(record_) &&
           HashOfNextRecords() == next_records_;
}

size_t tsListOrder::HashOfNextRecords() const {
    constexpr int32_t kMostRecords = 50;
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    const std::shared_ptr<tsLinkedColumn> column = sheet_.Links().GetColumn(column_);
    if (record_ < 1 || !fields_ || !fields_->array.empty() || !range || !column ||
        range->GetSelection().PositionOf(record_) != 1)
        return 0;
    const tsRecordSpan next{record_ + 1, std::min(range->GetLastRecord(), record_ + kMostRecords)};
    if (next.Count() < 1) return 0;
    std::string signs;
    for (const tsHostState& state : column->GetHostStates({sheet_, *range}, next, fields_)) {
        signs += state.owner + state.name + BytesOf(state.value.get());
        for (const auto* more : {&state.entries, &state.reals}) {
            for (const size_t sign : *more) signs += ' ' + std::to_string(sign);
        }
    }
    return std::hash<std::string>()(signs);
}
