#include "sheet/links/record_finder.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <string>
#include <utility>

#include "sheet/links/listed_records.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"

namespace {

/// A method that runs as a record is saved may sort the list again, but not without end.
constexpr std::ptrdiff_t kMostReread = 10 * kMostListedRecords;

/// How many of the worked-out values the signs agree in, and one more if nothing at all has changed.
std::ptrdiff_t CountAgreeing(const tsKnownRecord& known, const tsRecordSigns& signs) {
    const std::vector<size_t>& before = known.state.signs.worked_out;
    std::ptrdiff_t count = known.IsUnchanged(signs) ? 1 : 0;
    for (size_t index = 0; index < std::min(before.size(), signs.worked_out.size()); ++index)
        count += MayBeSameSign(before[index], signs.worked_out[index]) ? 1 : 0;
    return count;
}

/// Where an element is once others have been inserted or deleted in one place, or 0 if it may be among those.
/// Nothing when anything else has changed.
std::optional<int32_t> PlaceAfter(const std::vector<size_t>& before, const std::vector<size_t>& now,
                                  int32_t place) {
    const std::ptrdiff_t growth = std::ssize(now) - std::ssize(before);
    const std::ptrdiff_t above = std::ranges::mismatch(before, now).in1 - before.begin();
    const std::ptrdiff_t below =
        std::ranges::mismatch(before | std::views::reverse, now | std::views::reverse).in1 - before.rbegin();
    if (above + below < std::min(std::ssize(before), std::ssize(now))) return std::nullopt;
    // Where it stands among its equals, nobody can tell which of them has gone.
    if (growth < 0 && place > std::ssize(now) - below && place <= above - growth) return 0;
    return static_cast<int32_t>(place <= above ? place : place + growth);
}

/// Whether this element holds something else now, and one of its equals has gone. It may be the one.
bool MayHaveGone(const std::vector<size_t>& before, const std::vector<size_t>& now, int32_t place) {
    if (place < 1 || place > std::ssize(before)) return false;
    const size_t element = before[place - 1];
    const std::ptrdiff_t count = std::ranges::count(before, element);
    return count > 1 && std::ranges::count(now, element) < count &&
           (place > std::ssize(now) || now[place - 1] != element);
}

size_t HashOfNameAndValue(const std::string& name, size_t value) {
    return std::hash<std::string>()(name + ' ' + std::to_string(value));
}

size_t HashOfNameAndValue(const tsHostState& state) {
    return HashOfNameAndValue(state.name, HashOf(state.value.get()));
}

}  // namespace

bool tsRecordFinder::Moves::IsOfAnotherRow(int32_t number, const tsKnownRecord& known) const {
    if (number > std::ssize(owners)) return false;
    const Row& owner = owners[number - 1];
    return owner.revision == known.revision && owner.number != known.number;
}

tsRecordFinder::tsRecordFinder(tsTessera& sheet, int32_t most_values)
    : sheet_(sheet), revision_(sheet.Links().GetRecordsRevision()), most_values_(most_values) {}

int32_t tsRecordFinder::FindColumn(int32_t column, tsHostState& known) const {
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    tsLinkedColumns links = range ? range->GetColumns() : tsLinkedColumns();
    std::ranges::stable_partition(links, [&](const auto& link) { return link->GetColumn() == column; });
    for (const auto& link : links) {
        if (const tsSharedFields fields = link->FindFields({sheet_, *range}, known.fields)) {
            known.GoBy(fields);
            return link->GetColumn();
        }
    }
    return 0;
}

bool tsRecordFinder::FollowInOrder(int32_t column, tsKnownRecord& known) {
    const auto elements = known.elements ? ReadElements(column, known.state.fields) : nullptr;
    const auto place = elements ? PlaceAfter(*known.elements, *elements, known.number) : std::nullopt;
    // Else an equal one would be taken for it, though the program has replaced the value since.
    if (!place)
        return !elements || !MayHaveGone(*known.elements, *elements, known.number) ||
               known.HasValueOf(ReadListedRecord(sheet_, column, known.number, known.state.fields));
    if (*place == 0) return false;
    known.number = *place;
    known.revision = sheet_.Links().GetRecordsRevision();
    return true;
}

std::optional<tsRecordFinder::Found> tsRecordFinder::Find(int32_t former_column, tsKnownRecord& known) {
    if (known.is_lost) return std::nullopt;
    const int32_t column = FindColumn(former_column, known.state);
    if (column == 0 || !FollowInOrder(column, known)) return std::nullopt;
    const uint32_t revision = sheet_.Links().GetRecordsRevision();
    if (std::exchange(revision_, revision) != revision) {
        records_ = {};
        elements_ = {};
    }
    Moves& moves = MovesOf(known);
    const auto place = moves.places.find(Row{known.revision, known.number});
    const bool is_certain = place != moves.places.end() || known.revision == revision;
    const int32_t guess = place == moves.places.end() ? known.number : place->second;
    // It was not there for another cell.
    if (guess == 0) return std::nullopt;

    std::optional<Found> found;
    if (is_certain) found = FindKept(column, known, guess);
    if (is_certain && !found) found = Search(column, known);
    if (!found) found = SearchChanged(column, known, guess);
    moves.places[{known.revision, known.number}] = found ? found->number : 0;
    if (!found) return found;
    if (found->number > std::ssize(moves.owners)) moves.owners.resize(found->number);
    moves.owners[found->number - 1] = {known.revision, known.number};
    return found;
}

std::optional<int32_t> tsRecordFinder::FindRow(int32_t column, tsKnownRecord known) {
    const std::optional<Found> found = known.state.owner.empty() ? std::nullopt : Find(column, known);
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    if (!found || !range) return std::nullopt;
    const int32_t row = range->RowOfRecord(found->number);
    return sheet_.IsLinkedCell({column, row}) ? std::optional(row) : std::nullopt;
}

std::optional<tsRecordFinder::Found> tsRecordFinder::SearchChanged(int32_t column, tsKnownRecord& known,
                                                                   int32_t guess) {
    const std::vector<tsRecordChanges::Possible> all =
        tsSharedState::Get().RecordChanges().Follow(known.state, known.change_count);
    std::optional<Found> found;
    tsKnownRecord changed;
    for (const auto& [state, value] : all) {
        tsKnownRecord possible = known;
        possible.state = state;
        if (value != HashOf(known.state.value.get())) {
            // It may be this one, and then somebody has replaced what the step left there.
            if (HasAlike(column, possible, value)) return std::nullopt;
            continue;
        }
        std::optional<Found> other = FindUnchanged(column, possible, guess);
        if (!other) other = Search(column, possible);
        if (!other) continue;
        // Two were the same, and are not now.
        if (found && found->number != other->number) return std::nullopt;
        found = std::move(other);
        changed = std::move(possible);
    }
    if (found) known = std::move(changed);
    return found;
}

bool tsRecordFinder::HasAlike(int32_t column, const tsKnownRecord& known, size_t value) {
    const Index& index = GetIndex(column, known.state.fields);
    const auto [first, last] = index.numbers.equal_range(HashOfNameAndValue(known.state.name, value));
    return std::any_of(first, last, [&](const auto& entry) {
        return known.IsUnchanged(index.records[entry.second - 1]) &&
               !MovesOf(known).IsOfAnotherRow(entry.second, known);
    });
}

std::optional<tsRecordFinder::Found> tsRecordFinder::FindKept(int32_t column, const tsKnownRecord& known,
                                                              int32_t place) const {
    tsHostState state = ReadListedRecord(sheet_, column, place, known.state.fields);
    const bool is_renamed = state.IsOfTable() && known.HasValueOf(state) && known.HasRestOf(state);
    if (!known.HasNameOf(state) && !is_renamed) return std::nullopt;
    return Found{column, place, std::move(state)};
}

std::optional<tsRecordFinder::Found> tsRecordFinder::FindUnchanged(int32_t column, const tsKnownRecord& known,
                                                                   int32_t place) {
    // A column that has been read is quicker to look up.
    if (columns_.contains(column)) return std::nullopt;
    tsHostState state = ReadListedRecord(sheet_, column, place, known.state.fields);
    if (!known.HasNameOf(state) || !known.HasValueOf(state) || !known.IsUnchanged(state.signs) ||
        MovesOf(known).IsOfAnotherRow(place, known))
        return std::nullopt;
    return Found{column, place, std::move(state)};
}

std::optional<tsRecordFinder::Found> tsRecordFinder::Search(int32_t column, const tsKnownRecord& known) {
    for (;;) {
        const bool is_read_now = !columns_.contains(column);
        const int32_t number = LookUp(column, known);
        if (number == 0 && is_read_now) return std::nullopt;
        if (number > 0) {
            tsHostState state = ReadListedRecord(sheet_, column, number, known.state.fields);
            if (known.HasNameOf(state) && known.HasValueOf(state) &&
                columns_[column].records[number - 1] == state.signs)
                return Found{column, number, std::move(state)};
        }
        // The list has changed since the column was read.
        if (reread_ > kMostReread) return std::nullopt;
        reread_ += std::ssize(columns_[column].records);
        columns_.erase(column);
    }
}

bool tsRecordFinder::IsInPlace(int32_t column, tsKnownRecord seen) {
    const int32_t place = seen.number;
    // The host tells of changes only when it has time.
    seen.revision = sheet_.Links().GetRecordsRevision() - 1;
    if (const auto found = Find(column, seen)) return found->number == place;
    const int32_t count = CountListedRecords(sheet_);
    int32_t namesakes = 0;
    const auto note = [&](int32_t, const tsHostState& state) { namesakes += seen.HasNameOf(state) ? 1 : 0; };
    ReadEachListedRecord(sheet_, column, {1, count}, seen.state.fields, note);
    return namesakes == 1 && count >= seen.list_size;
}

std::shared_ptr<const std::vector<size_t>> tsRecordFinder::ReadElements(int32_t column,
                                                                        const tsSharedFields& fields) {
    constexpr int32_t kMostElements = 2'000;
    constexpr int32_t kMostRead = 20'000;
    if (!fields || fields->array.empty()) return nullptr;
    const int32_t count = CountListedRecords(sheet_);
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    if (!range || count > kMostElements || elements_read_ > kMostRead) return nullptr;
    const tsLinkedColumns columns = range->GetColumns();  // Finding an array may run a method.
    if (std::ranges::any_of(
            columns, [&](const auto& link) { return link->GetHostType(sheet_) == HostKind::kPictureArray; }))
        return nullptr;
    elements_read_ += count;
    std::vector<size_t> elements = HashListedRecords(sheet_, column, {1, count}, fields);
    return elements.empty() ? nullptr : std::make_shared<const std::vector<size_t>>(std::move(elements));
}

tsShortList& tsRecordFinder::GetShortList(int32_t column, const tsSharedFields& fields) {
    if (!short_list_) short_list_.emplace(sheet_, column, fields, most_values_);
    return *short_list_;
}

void tsRecordFinder::NoteSaved(const tsKnownRecord& entered, const tsHostState& saved) {
    is_entry_changed_ |=
        !entered.HasNameOf(saved) || !entered.HasValueOf(saved) ||
        !std::ranges::equal(entered.state.signs.worked_out, saved.signs.worked_out, IsSameSign);
}

void tsRecordFinder::NoteMoved(int32_t column, tsKnownRecord& entered) {
    entered.is_lost |= is_entry_changed_;
    tsRecordSigns& signs = entered.state.signs;
    if (!changed_by_saving_.contains(column)) {
        if (!entered.state.fields->are_names_indexed || reread_ > kMostReread) return;
        columns_.erase(column);
        const Index& index = GetIndex(column, entered.state.fields);
        reread_ += std::ssize(index.records);
        const auto [first, last] = index.numbers.equal_range(HashOfNameAndValue(entered.state));
        if (std::distance(first, last) != 1 || std::ssize(index.records) < entered.list_size) return;
        tsRecordSigns& changed = changed_by_saving_[column] = index.records[first->second - 1];
        changed.MarkChanges(signs);
    }
    signs.CopyMarks(changed_by_saving_[column]);
}

int32_t tsRecordFinder::LookUp(int32_t column, const tsKnownRecord& known) {
    const Index& index = GetIndex(column, known.state.fields);
    const Moves& moves = MovesOf(known);
    int32_t found = 0;
    std::ptrdiff_t most_agreeing = -1;
    bool are_several = false;
    const auto [first, last] = index.numbers.equal_range(HashOfNameAndValue(known.state));
    for (auto entry = first; entry != last; ++entry) {
        const int32_t number = entry->second;
        const tsRecordSigns& signs = index.records[number - 1];
        if (!std::ranges::equal(known.state.signs.entries, signs.entries, MayBeSameSign)) continue;
        if (moves.IsOfAnotherRow(number, known)) continue;
        const std::ptrdiff_t agreeing = CountAgreeing(known, signs);
        if (agreeing < most_agreeing) continue;
        const bool is_best = agreeing > most_agreeing;
        are_several = !is_best && (are_several || signs != index.records[found - 1]);
        if (is_best || number == known.number) found = number;
        most_agreeing = agreeing;
    }
    const std::vector<size_t>& worked_out = known.state.signs.worked_out;
    if (found == 0 || most_agreeing > std::ssize(worked_out)) return found;
    // Some of its numbers may have been worked out anew: all of them only beside an element in its place, as
    // arrays also report what has not moved. But where one has left the list, it may have been this.
    const bool is_in_place = found == known.number && !known.state.fields->array.empty();
    const bool may_be_gone =
        (most_agreeing == 0 && !worked_out.empty() && !is_in_place) ||
        (!known.state.fields->are_names_indexed && std::ssize(index.records) < known.list_size);
    return are_several || may_be_gone ? 0 : found;
}

const tsRecordFinder::Index& tsRecordFinder::GetIndex(int32_t column, const tsSharedFields& known) {
    const auto [entry, is_new] = columns_.try_emplace(column);
    Index& index = entry->second;
    if (!is_new) return index;
    const auto take = [&index](int32_t number, tsHostState state) {
        if (!state.owner.empty()) index.numbers.emplace(HashOfNameAndValue(state), number);
        index.records.push_back(std::move(state.signs));
    };
    ReadEachListedRecord(sheet_, column, {1, CountListedRecords(sheet_)}, known, take);
    return index;
}
