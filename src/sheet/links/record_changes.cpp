#include "sheet/links/record_changes.h"

#include <algorithm>

#include "sheet/links/listed_records.h"

tsRecordChanges::Content tsRecordChanges::ContentOf(const tsHostState& state) {
    Content content;
    content.values[state.fields->own.Packed()] = HashOf(state.value.get());
    ForEachSign(state,
                [&content](int32_t field, size_t sign) { content.values[field] = sign & ~kWorkedOut; });
    content.sum = HashOfRecord(state);
    return content;
}

void tsRecordChanges::Note(const tsHostState& before, const tsHostState& after, uint32_t list,
                           bool is_any_of_several) {
    constexpr size_t kMostChanges = 1'000;
    changes_.push_back({ContentOf(before), ContentOf(after), list, is_any_of_several});
    if (changes_.size() <= kMostChanges) return;
    changes_.pop_front();
    ++forgotten_;
}

std::vector<tsRecordChanges::Possible> tsRecordChanges::Follow(const tsHostState& state, uint32_t count,
                                                               uint32_t left_out_list) const {
    if (!state.IsOfTable() || count < forgotten_) return {{state, HashOf(state.value.get())}};
    std::vector<Content> contents{ContentOf(state)};
    for (auto change = changes_.begin() + (count - forgotten_); change != changes_.end(); ++change) {
        if (change->list == left_out_list) continue;
        const auto held = std::ranges::find(contents, change->before);
        if (held == contents.end()) continue;
        // Of what somebody types in a form, only the last is saved.
        const bool is_typed_over = change->list == kInForm && held != contents.begin();
        if (!change->is_any_of_several || is_typed_over) contents.erase(held);
        if (!std::ranges::count(contents, change->after)) contents.push_back(change->after);
    }
    std::vector<Possible> possible;
    for (const Content& content : contents) {
        const auto update = [&content](int32_t field, size_t& sign) {
            if (const auto now = content.values.find(field); now != content.values.end())
                sign = now->second | (sign & kWorkedOut);
        };
        auto& [changed, value] = possible.emplace_back(state, HashOf(state.value.get()));
        update(state.fields->own.Packed(), value);
        ForEachSign(changed, update);
        changed.name = changed.fields->NameOf(changed.names);
    }
    return possible;
}
