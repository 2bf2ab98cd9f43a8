#include "sheet/links/record_changes.h"

#include <algorithm>
#include <set>
#include <utility>

#include "sheet/links/listed_records.h"

tsRecordChanges::Content tsRecordChanges::ContentOf(const tsHostState& state) {
    Content content;
    content.values[state.fields->own.Packed()] = HashOf(state.value.get());
    ForEachSign(state,
                [&content](int32_t field, size_t sign) { content.values[field] = sign & ~kWorkedOut; });
    content.sum = HashOfRecord(state);
    return content;
}

void tsRecordChanges::Note(std::optional<uint32_t>& last, const tsHostState& before, const tsHostState& after,
                           In in) {
    constexpr size_t kMostChanges = 1'000;
    Change change{last, ContentOf(before), ContentOf(after), in};
    if (!last && change.before == change.after) return;
    if (last >= forgotten_) {
        Change& former = changes_[*last - forgotten_];
        former.next = Count();
        former.is_taken_back = SkipTakenBack(*last + 1) == Count() && former.before == change.after &&
                               former.after == change.before;
    }
    last = Count();
    changes_.push_back(std::move(change));
    if (changes_.size() <= kMostChanges) return;
    changes_.pop_front();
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
    std::set<uint32_t> entries = {};
    bool is_typed = false;  ///< In a form, which may not have saved it yet.

    bool operator==(const Way& other) const {
        return *content == *other.content && entries == other.entries && is_typed == other.is_typed;
    }
};

std::vector<tsRecordChanges::Possible> tsRecordChanges::Follow(const tsHostState& state,
                                                               uint32_t count) const {
    constexpr size_t kMostWays = 100;
    if (!state.IsOfTable() || count < forgotten_) return {{state, HashOf(state.value.get())}};
    const Content read = ContentOf(state);
    std::vector<Way> ways{{&read}};
    for (uint32_t number = SkipTakenBack(count); number < Count(); number = SkipTakenBack(number + 1)) {
        FollowChange(ways, number, count);
        if (ways.size() > kMostWays) return {};
    }
    std::vector<Possible> possible;
    for (const Way& way : ways) possible.push_back(Update(state, *way.content));
    return possible;
}

void tsRecordChanges::FollowChange(std::vector<Way>& ways, uint32_t number, uint32_t count) const {
    const Change& change = Get(number);
    const bool is_made = IsMadeSince(count, change.previous);
    // An entry is undone in its own record, whatever a program has made of that by then, and in no other one
    // that holds the same.
    const auto may_be_in = [&](const Way& way) {
        return is_made ? way.entries.contains(*change.previous) : *way.content == change.before;
    };
    if (std::ranges::none_of(ways, may_be_in)) return;
    std::vector<Way> all;
    const auto add = [&all](Way way) {
        if (!std::ranges::count(all, way)) all.push_back(std::move(way));
    };
    for (const Way& way : ways) {
        // Of what somebody types in a form, only the last is saved.
        const bool is_typed_over = change.in == In::kForm && way.is_typed;
        const bool is_certain = change.in == In::kRecord || is_made || is_typed_over;
        if (!may_be_in(way) || !is_certain) add(way);
        if (!may_be_in(way)) continue;
        Way changed{&change.after, way.entries, change.in == In::kForm};
        if (is_made) {
            changed.entries.erase(*change.previous);
            // A program may have worked out something of it, and then does so again.
            const Change& made = Get(*change.previous);
            if (way.content == &made.after) add({&made.before, changed.entries});
        } else if (change.next) {
            changed.entries.insert(number);
        }
        add(std::move(changed));
    }
    ways = std::move(all);
}

bool tsRecordChanges::IsMadeSince(uint32_t count, std::optional<uint32_t> last) const {
    bool is_made = false;
    for (; last >= count; last = Get(*last).previous) is_made = !is_made;
    return is_made;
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
