/*
 * Keeps a numbered log of changes to linked records and replays it on a state read earlier, to
 * tell what that record may hold now. Note appends to the log and marks a change that its undo
 * cancels, so that the replay can jump over the pair. Follow starts with the content as read and
 * sends each later change through FollowChange, which moves, splits or keeps the ways; MergeAlike
 * holds their number down. HaveGone walks the same log backwards. Records are compared by hashes
 * of their fields, not by their values.
 */
#include "sheet/links/record_changes.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "sheet/links/listed_records.h"

tsRecordChanges::Content tsRecordChanges::ContentOf(const tsHostState& state) {
    Content content;
    content.values[state.fields->own.Packed()] = HashOf(state.value.get());
    // Without the kWorkedOut bit, so that contents differing only in that flag compare as equal.
    // Update puts back the bit of the state it is given.
    ForEachSign(state,
                [&content](int32_t field, size_t sign) { content.values[field] = sign & ~kWorkedOut; });
    content.sum = HashOfRecord(state);
    return content;
}

void tsRecordChanges::Note(std::optional<uint32_t>& last, const tsHostState& before, const tsHostState& after,
                           In in) {
    constexpr size_t kMostChanges = 1'000;
    Change change{last, ContentOf(before), ContentOf(after), in};
    // An undo or redo is logged even if it changes nothing, as IsMadeSince counts the changes of
    // an entry.
    if (!last && change.before == change.after) return;
    if (last >= forgotten_) {
        Change& former = changes_[*last - forgotten_];
        former.next = Count();
        // Only if nothing in between still counts. With 5 undone by 8, and 6 by 7, change 6 is
        // already marked when 8 comes: the skip from 6 reaches 8, and 5 is marked too.
        former.is_taken_back = SkipTakenBack(*last + 1) == Count() && former.before == change.after &&
                               former.after == change.before;
    }
    last = Count();
    changes_.push_back(std::move(change));
    if (changes_.size() <= kMostChanges) return;
    changes_.pop_front();
    // Keeps the numbers of the remaining changes as they were, since callers hold on to them.
    ++forgotten_;
}

uint32_t tsRecordChanges::SkipTakenBack(uint32_t number) const {
    while (number < Count() && Get(number).is_taken_back) number = *Get(number).next + 1;
    return number;
}

/// In which a record may have come to what it holds.
struct tsRecordChanges::Way {
    const Content* content;
    /// By their last changes, those that were made in it since it was read and that were undone later.
    std::vector<uint32_t> entries = {};
    bool is_typed = false;   ///< In a form, which may not have saved it yet.
    bool is_merged = false;  ///< Of several, and then it has got only some of the entries.

    [[nodiscard]] bool HasContentOf(const Way& other) const {
        return *content == *other.content && is_typed == other.is_typed;
    }
    bool operator==(const Way& other) const {
        return entries == other.entries && is_merged == other.is_merged && HasContentOf(other);
    }
};

std::vector<tsRecordChanges::Possible> tsRecordChanges::Follow(const tsHostState& state,
                                                               uint32_t count) const {
    constexpr size_t kManyWays = 20;
    constexpr size_t kMostWays = 100;
    // With part of the later changes dropped, nothing can be replayed, and the state is returned
    // as it was read.
    if (!state.IsOfTable() || count < forgotten_) return {{state, HashOf(state.value.get())}};
    const Content read = ContentOf(state);
    // Ways point to this content or into the log, which does not change during the call.
    std::vector<Way> ways{{&read}};
    for (uint32_t number = SkipTakenBack(count); number < Count(); number = SkipTakenBack(number + 1)) {
        FollowChange(ways, number, count);
        if (ways.size() > kManyWays) MergeAlike(ways);
        if (ways.size() > kMostWays) return {};
    }
    MergeAlike(ways);
    std::vector<Possible> possible;
    for (const Way& way : ways) possible.push_back(Update(state, *way.content));
    return possible;
}

void tsRecordChanges::MergeAlike(std::vector<Way>& ways) {
    std::vector<Way> merged;
    for (Way& way : ways) {
        const auto same = std::ranges::find_if(merged, [&](const Way& one) { return one.HasContentOf(way); });
        if (same == merged.end()) {
            merged.push_back(std::move(way));
        } else {
            std::vector<uint32_t> all;
            // Needs both lists in ascending order. They are, because FollowChange appends ever
            // higher numbers.
            std::ranges::set_union(same->entries, way.entries, std::back_inserter(all));
            same->entries = std::move(all);
            same->is_merged = true;
        }
    }
    ways = std::move(merged);
}

void tsRecordChanges::FollowChange(std::vector<Way>& ways, uint32_t number, uint32_t count) const {
    const Change& change = Get(number);
    const bool is_made = IsMadeSince(count, change.previous);
    // An entry is undone in its own record, whatever a program has made of that by then, and in no other one
    // that holds the same.
    const auto may_be_in = [&](const Way& way) {
        return is_made ? std::ranges::binary_search(way.entries, *change.previous)
                       : *way.content == change.before;
    };
    std::vector<Way> changed;
    std::erase_if(ways, [&](const Way& way) {
        if (!may_be_in(way)) return false;
        Way now{&change.after, way.entries, change.in == In::kForm, way.is_merged};
        if (is_made) {
            std::erase(now.entries, *change.previous);
            // A program may have worked out something of it, and then does so again.
            const Change& made = Get(*change.previous);
            // Compares addresses, not contents: true only if this very change was the last to
            // shape the way.
            if (way.content == &made.after)
                changed.push_back({&made.before, now.entries, false, way.is_merged});
        } else if (change.next) {
            now.entries.push_back(number);
        }
        changed.push_back(std::move(now));
        // Of what somebody types in a form, only the last is saved.
        const bool is_typed_over = change.in == In::kForm && way.is_typed;
        // True drops the old way. It stays beside the new one if the entry may have been in a
        // double, may not be saved yet, or may be missing from a merged way.
        return is_made ? !way.is_merged : change.in == In::kRecord || is_typed_over;
    });
    for (Way& way : changed) {
        if (!std::ranges::count(ways, way)) ways.push_back(std::move(way));
    }
}

bool tsRecordChanges::IsMadeSince(uint32_t count, std::optional<uint32_t> last) const {
    bool is_made = false;
    // Each change by an entry reverses the one before. With a count of 5, changes 5 and 7 cancel
    // out, and a further 9 makes it true. An empty `last` ends the loop. `count` must not be below
    // `forgotten_`.
    for (; last >= count; last = Get(*last).previous) is_made = !is_made;
    return is_made;
}

bool tsRecordChanges::HaveGone(uint32_t last, const tsHostState& present) const {
    while (last >= forgotten_ && Get(last).previous) last = *Get(last).previous;
    if (last < forgotten_) return false;
    const Content now = ContentOf(present);
    const Content* before = &Get(last).before;
    // Goes back through form entries that join up. If 3 made B of A and 4 made C of B, then from 4
    // a present A is found by way of B. Pairs that cancel out are jumped over, and other changes
    // are passed by.
    while (last > forgotten_ && *before != now) {
        const Change& older = Get(--last);
        if (older.previous >= forgotten_ && Get(*older.previous).is_taken_back) {
            last = *older.previous;
        } else if (older.in == In::kForm && older.after == *before) {
            before = &older.before;
        }
    }
    return *before == now;
}

tsRecordChanges::Possible tsRecordChanges::Update(const tsHostState& state, const Content& content) {
    Possible possible{state, HashOf(state.value.get())};
    const auto update = [&content](int32_t field, size_t& sign) {
        if (const auto now = content.values.find(field); now != content.values.end())
            sign = now->second | (sign & kWorkedOut);
    };
    update(state.fields->own.Packed(), possible.value);
    ForEachSign(possible.state, update);
    possible.state.name = state.fields->NameOf(possible.state.names);
    return possible;
}
