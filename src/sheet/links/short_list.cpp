/*
 * Keeps one hash per record of a linked list, so that a record can be found again after a save has
 * moved it. `ReadAll` takes the hashes on construction and again in `FindSaved`, which compares
 * the two sets. An empty `records_` means that nothing is known, and the methods then answer
 * without a finding. All full reads draw on one budget, kept by `MayRead`.
 */
#include "sheet/links/short_list.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "host/engine/engine.h"
#include "sheet/links/listed_records.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/tessera.h"

// `ReadAll` runs in the initializer list, so `records_` has to be declared after the members that
// it uses, `read_count_` included.
tsShortList::tsShortList(tsTessera& sheet, int32_t column, tsSharedFields fields, int32_t most_values)
    : sheet_(sheet),
      column_(column),
      fields_(std::move(fields)),
      most_values_(most_values),
      records_(ReadAll()) {}

void tsShortList::NoteKept(int32_t record) {
    if (record > std::ssize(records_)) return;
    const std::vector<size_t> read = HashListedRecords(sheet_, column_, {record, record}, fields_);
    // One stale hash would mislead later comparisons, so all are dropped.
    if (read.empty()) return records_.clear();
    records_[record - 1] = read.front();
}

std::vector<int32_t> tsShortList::FindSaved(int32_t former_place) {
    if (former_place > std::ssize(records_)) return {};
    const std::vector<size_t> before = std::exchange(records_, ReadAll());
    const std::ptrdiff_t added = std::ssize(records_) - std::ssize(before);
    if (added < 0) return {};
    std::unordered_multiset<size_t> others(before.begin(), before.end());
    // Takes out one copy only, since equal records share a hash. With A B C before, place 2, and A
    // C D after, A and C find their match and 3 is left.
    others.erase(others.find(before[former_place - 1]));
    std::vector<int32_t> found;
    for (int32_t number = 1; number <= std::ssize(records_); ++number) {
        if (others.extract(records_[number - 1])) continue;
        // Of two that are the same, it may be either.
        found.push_back(records_[former_place - 1] == records_[number - 1] ? former_place : number);
    }
    // More left over means that other records have changed too, and the saved one can't be told
    // from them.
    return std::ssize(found) == added + 1 ? found : std::vector<int32_t>();
}

std::optional<int32_t> tsShortList::FindAlike(const tsHostState& state) {
    const int32_t count = CountListedRecords(sheet_);
    if (!MayRead(count)) return std::nullopt;
    std::vector<int32_t> found;
    ReadEachListedRecord(sheet_, column_, {1, count}, fields_,
                         [&, wanted = HashOfRecord(state)](int32_t number, const tsHostState& record) {
                             if (HashOfRecord(record) == wanted) found.push_back(number);
                         });
    return found.size() == 1 ? std::optional(found.front()) : std::nullopt;
}

bool tsShortList::MayHave(const tsHostState& state) const {
    return records_.empty() || std::ranges::find(records_, HashOfRecord(state)) != records_.end();
}

std::vector<size_t> tsShortList::ReadAll() {
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    const int32_t count = CountListedRecords(sheet_);
    // Where the list shows a part of the host's selection, others may come into that as the record leaves it.
    const bool is_whole = count > 0 && gEngine->CountRecordsInSelection(range->GetTable()).Or(0) == count;
    const auto field_count = std::ssize(fields_->ListAfter(fields_->own));
    // `MayRead` comes last because it charges the budget. With 1000 values and 4 fields, up to 250
    // records are read.
    if (!is_whole || count > most_values_ / field_count || !MayRead(count)) return {};
    return HashListedRecords(sheet_, column_, {1, count}, fields_);
}

bool tsShortList::MayRead(int32_t count) {
    constexpr int32_t kMostRead = 100'000;
    const std::shared_ptr<tsLinkedColumn> column = sheet_.Links().GetColumn(column_);
    const bool has_pictures = column && column->GetHostType(sheet_) == HostKind::kPictureField;
    // Tested before adding, so the last read may exceed the limit.
    if (has_pictures || read_count_ > kMostRead) return false;
    read_count_ += count;
    return true;
}
