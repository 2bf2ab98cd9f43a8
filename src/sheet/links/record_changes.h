#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>

#include "sheet/links/sources/host_state.h"

/// What persons have made of linked records, one entry after the other and in whatever window. A record is
/// known by what it holds, as the host has no lasting number for it. So who has known one before a later
/// entry finds it by what that has left.
class tsRecordChanges {
public:
    /// To be kept with a state that has just been read.
    [[nodiscard]] uint32_t Count() const { return forgotten_ + static_cast<uint32_t>(changes_.size()); }
    /// What a record held before an entry, which no other record did, and once it was saved.
    void Note(const tsHostState& before, const tsHostState& after);
    /// Gives a state that was read after so many changes all that its record has got since, but for the value
    /// that it is about. False if nothing is known of that.
    [[nodiscard]] bool Follow(tsHostState& state, uint32_t count) const;

private:
    /// A hash of each value, by field.
    using Content = std::map<int32_t, size_t>;
    struct Change {
        Content before;
        Content after;
    };

    [[nodiscard]] static Content ContentOf(const tsHostState& state);

    std::deque<Change> changes_;
    uint32_t forgotten_ = 0;
};
