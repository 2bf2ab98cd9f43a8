/*
 * Compares two readings of a record list by the signs of their fields. HaveStayed goes by position
 * and takes the fields that agree at every compared place as a key. FindNewRecord ignores the
 * order and crosses off records by a hash of their content, with MayBeSaved as the last test of
 * what remains.
 */
#include "sheet/links/list_changes.h"

#include <algorithm>
#include <numeric>
#include <unordered_set>

namespace {

/// The host may tell less of one record than of another.
size_t SignOf(const tsHostState& state, size_t field) {
    return field < state.signs.size() ? state.signs[field].value : 0;
}

/// Goes by some of its fields.
size_t HashOfContent(const tsHostState& state, const std::vector<size_t>& fields) {
    size_t hash = 0;
    for (const size_t field : fields) hash = hash * 31 + SignOf(state, field);
    return hash;
}

}  // namespace

bool HaveStayed(const std::vector<tsHostState>& before, const std::vector<tsHostState>& now, size_t place) {
    if (place >= before.size() || place >= now.size()) return false;
    std::vector<size_t> kept;
    bool has_other_changed = false;
    for (size_t field = 0; field < std::min(before[place].signs.size(), now[place].signs.size()); ++field) {
        bool is_kept = true;
        for (size_t index = 0; index < std::min(before.size(), now.size()); ++index) {
            if (SignOf(before[index], field) == SignOf(now[index], field)) continue;
            is_kept = false;
            has_other_changed |= index != place;
        }
        if (is_kept) kept.push_back(field);
    }
    if (!has_other_changed && now.size() >= before.size()) return true;
    // Records with the same hash shrink the set, so kept signs of 5, 6 and 5 give two contents for
    // three records, and the answer is false. Without kept fields every hash is 0, which would let
    // a list of one record pass.
    std::unordered_set<size_t> contents;
    for (const tsHostState& state : before) contents.insert(HashOfContent(state, kept));
    return !kept.empty() && contents.size() == before.size();
}

bool MayBeSaved(const tsHostState& saved, const tsHostState& present) {
    return HasSameValue(saved, present) || HasSameRest(saved, present);
}

int32_t FindNewRecord(const std::vector<tsHostState>& before, const std::vector<tsHostState>& now,
                      int32_t former_number) {
    // Numbers start at 1, so `former_number` has to lie between 1 and the size of `before`.
    const tsHostState& saved = before[former_number - 1];
    std::vector<size_t> all(now.empty() ? 0 : now.front().signs.size());
    std::iota(all.begin(), all.end(), 0);
    std::unordered_multiset<size_t> others;
    for (int32_t number = 1; number <= std::ssize(before); ++number) {
        if (number != former_number) others.insert(HashOfContent(before[number - 1], all));
    }
    std::vector<int32_t> found;
    for (int32_t number = 1; number <= std::ssize(now); ++number) {
        // A match uses up one entry, so doubles are counted: with A, A, B as the others and A, B,
        // C, A now, only number 3 is found.
        if (!others.extract(HashOfContent(now[number - 1], all))) found.push_back(number);
    }
    // A method may have added some.
    if (found.size() > 1)
        std::erase_if(found, [&](int32_t number) { return !IsUnchanged(saved, now[number - 1]); });
    return found.size() == 1 && MayBeSaved(saved, now[found.front() - 1]) ? found.front() : 0;
}
