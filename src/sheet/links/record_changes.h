#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <vector>

#include "sheet/links/sources/host_state.h"

/// What persons have made of linked records, one entry after the other and in whatever window. A record is
/// known by what it holds, as the host has no lasting number for it. So who has known one before a later
/// entry finds it by what that has left.
class tsRecordChanges {
public:
    static constexpr uint32_t kNoList = UINT32_MAX;
    /// For what is entered in a form. No list has this number.
    static constexpr uint32_t kInForm = 0;

    /// What a record may hold by now.
    struct Possible {
        tsHostState state;  ///< But the value that it is about is as it was.
        size_t value;       ///< A hash of what that is now.
    };

    /// To be kept with a state that has just been read.
    [[nodiscard]] uint32_t Count() const { return forgotten_ + static_cast<uint32_t>(changes_.size()); }
    /// What a record held before an entry, and once it was saved. `list` is the one in which it was made. The
    /// entry may be in any of several that held the same.
    void Note(const tsHostState& before, const tsHostState& after, uint32_t list, bool is_any_of_several);
    /// A bound cell has changed the current record, which its form may yet save or not.
    void NoteInForm(const tsHostState& before, const tsHostState& after) {
        Note(before, after, kInForm, true);
    }
    /// Of a state that was read after so many changes. These are several if an entry may have been made in
    /// its double. Leaves out what was entered in one list.
    [[nodiscard]] std::vector<Possible> Follow(const tsHostState& state, uint32_t count,
                                               uint32_t left_out_list) const;

private:
    struct Content {
        size_t sum = 0;  ///< Tells most of them apart at once: a large block is compared with each change.
        std::map<int32_t, size_t> values;  ///< A hash of each, by field.

        bool operator==(const Content&) const = default;
    };
    struct Change {
        Content before;
        Content after;
        uint32_t list;
        bool is_any_of_several;
    };

    [[nodiscard]] static Content ContentOf(const tsHostState& state);

    std::deque<Change> changes_;
    uint32_t forgotten_ = 0;
};
