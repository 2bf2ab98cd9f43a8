#include "sheet/links/record_changes.h"

#include <vector>

namespace {

/// Calls `use` for each value of a record but its own: the field, and the hash.
void ForEachSign(auto& state, const auto& use) {
    const auto each = [&use](const std::vector<HostField>& fields, auto& signs) {
        for (size_t index = 0; index < signs.size(); ++index) use(fields[index].Packed(), signs[index]);
    };
    each(state.fields->naming, state.names);
    each(state.fields->others, state.signs.entries);
    each(state.fields->reals, state.signs.worked_out);
}

}  // namespace

tsRecordChanges::Content tsRecordChanges::ContentOf(const tsHostState& state) {
    Content content{{state.fields->own.Packed(), HashOf(state.value.get())}};
    ForEachSign(state, [&content](int32_t field, size_t sign) { content[field] = sign & ~kWorkedOut; });
    return content;
}

void tsRecordChanges::Note(const tsHostState& before, const tsHostState& after) {
    constexpr size_t kMostChanges = 1'000;
    changes_.push_back({ContentOf(before), ContentOf(after)});
    if (changes_.size() <= kMostChanges) return;
    changes_.pop_front();
    ++forgotten_;
}

bool tsRecordChanges::Follow(tsHostState& state, uint32_t count) const {
    if (!state.IsOfTable() || count < forgotten_) return false;
    const Content known = ContentOf(state);
    const Content* latest = &known;
    for (auto change = changes_.begin() + (count - forgotten_); change != changes_.end(); ++change) {
        if (change->before == *latest) {
            latest = &change->after;
        } else if (change->after == *latest) {
            return false;  // Another has become like it.
        }
    }
    if (latest == &known) return false;
    ForEachSign(state, [latest](int32_t field, size_t& sign) {
        if (const auto now = latest->find(field); now != latest->end())
            sign = now->second | (sign & kWorkedOut);
    });
    state.name = state.fields->NameOf(state.names);
    return true;
}
