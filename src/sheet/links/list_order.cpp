#include "sheet/links/list_order.h"

#include <algorithm>
#include <cstddef>
#include <utility>

#include "host/engine/engine.h"
#include "sheet/links/listed_records.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/short_list.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/tessera.h"

tsListOrder::tsListOrder(tsTessera& sheet, int32_t column, int32_t record, tsSharedFields fields,
                         tsShortList* list)
    : sheet_(sheet),
      column_(column),
      record_(record),
      fields_(std::move(fields)),
      count_(CountRecords()),
      neighbours_(ReadNeighbours()),
      list_(list) {}

std::optional<tsListOrder::Saved> tsListOrder::FindSaved(tsHostState in_place, const tsHostState& entered) {
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    const bool is_current = range && gEngine->GetSelectedRecordNumber(range->GetTable()).Or(0) ==
                                         range->GetSelection().PositionOf(record_);
    const int32_t count = CountRecords();
    const bool may_be_kept = range && !in_place.owner.empty() && count >= count_;
    const std::vector<Record> neighbours = may_be_kept ? ReadNeighbours() : std::vector<Record>();
    const Record present = RecordOf(in_place);
    const Record expected = RecordOf(entered);
    const bool has_entry = present.name == expected.name || present.value == expected.value;
    // Nor does it show that a new one has been sorted in where this stood.
    const bool may_be_new = !has_entry && count > count_;
    const bool is_kept =
        may_be_kept && neighbours == neighbours_ && !IsInRun(present, neighbours) && !may_be_new;
    const int32_t found = FindInList(in_place, entered, is_kept);
    // What the sheet has read since the record was saved may be of another one.
    if (!is_kept || !is_current || (found != 0 && found != record_)) sheet_.Links().RecordsReplaced();

    if (found != 0) {
        tsHostState state = ReadListedRecord(sheet_, column_, found, fields_);
        // A method may have deleted the record, and added another.
        if (IsMostly(state, entered)) return Saved{found, std::move(state)};
        has_changed_much_ = true;
    }
    if (is_kept || (may_be_kept && IsKnownAgain(present, expected, neighbours)))
        return Saved{record_, std::move(in_place)};
    return std::nullopt;
}

int32_t tsListOrder::FindInList(const tsHostState& in_place, const tsHostState& entered, bool is_kept) const {
    if (!list_) return 0;
    if (is_kept && IsMostly(in_place, entered)) {
        list_->NoteKept(record_);
        return 0;
    }
    std::vector<int32_t> found = list_->FindSaved(record_);
    if (found.size() > 1) {
        std::erase_if(found, [&](int32_t number) {
            return !IsMostly(ReadListedRecord(sheet_, column_, number, fields_), entered);
        });
    }
    if (found.size() == 1) return found.front();
    // It may have changed places with one far from it. One that a method has only stamped still has its
    // value, and then another may be as this was entered.
    const bool has_value = BytesOf(in_place.value.get()) == BytesOf(entered.value.get());
    return is_kept && !has_value ? list_->FindAlike(entered).value_or(0) : 0;
}

VAnswer<bool> tsListOrder::MayHave(const tsHostState& state) const {
    if (!list_) return std::nullopt;
    return list_->MayHave(state);
}

bool tsListOrder::IsMostly(const tsHostState& state, const tsHostState& entered) {
    std::ptrdiff_t balance = 0;
    const auto compare = [&balance](const std::vector<size_t>& now, const std::vector<size_t>& before) {
        for (size_t index = 0; index < std::min(now.size(), before.size()); ++index)
            balance += IsSameSign(before[index], now[index]) ? 1 : -1;
    };
    compare(state.names, entered.names);
    compare(state.signs.entries, entered.signs.entries);
    compare(state.signs.worked_out, entered.signs.worked_out);
    return !state.owner.empty() && balance >= 0 && BytesOf(state.value.get()) == BytesOf(entered.value.get());
}

bool tsListOrder::IsInRun(const Record& present, const std::vector<Record>& neighbours) const {
    const tsRecordSpan window = GetWindow();
    if (std::ssize(neighbours) + 1 != window.Count()) return true;  // The host has not told.
    const auto is_double = [&](const Record& neighbour) { return neighbour == present; };
    const auto below = neighbours.begin() + (record_ - window.first);
    return (window.first > 1 && std::all_of(neighbours.begin(), below, is_double)) ||
           (window.last < count_ && std::all_of(below, neighbours.end(), is_double));
}

bool tsListOrder::IsKnownAgain(const Record& present, const Record& expected,
                               const std::vector<Record>& neighbours) const {
    // Without indexed fields, many records may have the same name.
    const auto is_same = [&](const Record& now, const Record& before) {
        return now.name == before.name && (fields_->are_names_indexed || now.value == before.value);
    };
    if (present.name != expected.name || std::ranges::count(neighbours_, present) > 0 ||
        !std::ranges::equal(neighbours, neighbours_, is_same))
        return false;
    const bool has_its_entries =
        present.value == expected.value && present.signs.entries == expected.signs.entries;
    return has_its_entries || std::ranges::count(neighbours_, present.name, &Record::name) == 0;
}

tsListOrder::Record tsListOrder::RecordOf(const tsHostState& state) {
    return {state.name, BytesOf(state.value.get()), state.signs};
}

int32_t tsListOrder::CountRecords() const {
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    return range && record_ > 0 ? gEngine->CountRecordsInSelection(range->GetTable()).Or(0) : 0;
}

tsRecordSpan tsListOrder::GetWindow() const {
    constexpr int32_t kMostNeighbours = 6;
    // While a step of Undo runs, the list may have fewer rows than records.
    const int32_t present = CountListedRecords(sheet_);
    // One that the method adds leaves the others where they are.
    const int32_t count = count_ > 0 ? std::min(present, count_) : present;
    // Those on one side alone may look the same after a record has left its place for the list's other end.
    const int32_t first = std::max(std::min(record_ - kMostNeighbours / 2, count - kMostNeighbours), 1);
    return {first, std::min(count, first + kMostNeighbours)};
}

std::vector<tsListOrder::Record> tsListOrder::ReadNeighbours() const {
    if (record_ < 1 || !fields_ || !fields_->array.empty()) return {};
    const tsRecordSpan read = GetWindow();
    std::vector<Record> neighbours;
    if (read.Count() < 2) return neighbours;
    int32_t number = read.first;
    for (const tsHostState& state : ReadListedRecords(sheet_, column_, read, fields_)) {
        if (number++ != record_) neighbours.push_back(RecordOf(state));
    }
    return neighbours;
}
