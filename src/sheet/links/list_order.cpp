#include "sheet/links/list_order.h"

#include <algorithm>
#include <utility>

#include "host/engine/engine.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/tessera.h"

namespace {

constexpr int32_t kMostRecords = 50;

}  // namespace

tsListOrder::tsListOrder(tsTessera& sheet, int32_t column, int32_t record, tsSharedFields fields)
    : sheet_(sheet),
      column_(column),
      record_(record),
      fields_(std::move(fields)),
      next_records_(ReadNextRecords()) {}

bool tsListOrder::HasKept(const tsHostState& in_place, const std::string& name) {
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    const bool is_current = range && !in_place.owner.empty() &&
                            gEngine->GetSelectedRecordNumber(range->GetTable()).Or(0) ==
                                range->GetSelection().PositionOf(record_);
    const std::vector<Record> next = ReadNextRecords();
    // Among so many doubles, one that has left the first place does not show.
    const bool are_doubles =
        std::ssize(next) == kMostRecords && std::ranges::count(next, RecordOf(in_place)) == kMostRecords;
    if (is_current && next == next_records_ && !are_doubles) return true;
    sheet_.Links().RecordsReplaced();
    return is_current && in_place.name == name &&
           std::ranges::count(next_records_, name, &Record::name) == 0 &&
           std::ranges::equal(next, next_records_, {}, &Record::name, &Record::name);
}

tsListOrder::Record tsListOrder::RecordOf(const tsHostState& state) {
    Record record{state.name, BytesOf(state.value.get())};
    for (const auto* signs : {&state.entries, &state.reals}) {
        for (const size_t sign : *signs) record.rest += ' ' + std::to_string(sign);
    }
    return record;
}

std::vector<tsListOrder::Record> tsListOrder::ReadNextRecords() const {
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    const std::shared_ptr<tsLinkedColumn> column = sheet_.Links().GetColumn(column_);
    if (record_ < 1 || !fields_ || !fields_->array.empty() || !range || !column ||
        range->GetSelection().PositionOf(record_) != 1)
        return {};
    // While a step of Undo runs, the list may have fewer rows than records.
    const int32_t count = range->CountRecords(sheet_).value_or(0);
    const tsRecordSpan next{record_ + 1, std::min(count, record_ + kMostRecords)};
    std::vector<Record> records;
    if (next.Count() < 1) return records;
    for (const tsHostState& state : column->GetHostStates({sheet_, *range}, next, fields_))
        records.push_back(RecordOf(state));
    return records;
}
