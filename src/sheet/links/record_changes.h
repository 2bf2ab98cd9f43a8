#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <vector>

#include "sheet/links/sources/host_state.h"

/// What persons have made of linked records, one entry after the other and in whatever window. A record is
/// known by what it holds, as the host has no lasting number for it. So who has known one before a later
/// entry finds it by what that has left.
///
/// Where several records held the same, an entry may have been in any of them, and there are as many ways in
/// which each may have come to what it holds. Undo tells more: it is in the record of its entry.
class tsRecordChanges {
public:
    enum class In : uint8_t {
        kRecord,
        kAnyOfSeveral,  ///< That held the same.
        kForm,          ///< Of the current record, which it may yet save or not.
    };
    /// What a record may hold by now.
    struct Possible {
        tsHostState state;  ///< But the value that it is about is as it was.
        size_t value;       ///< A hash of what that is now.
    };

    /// To be kept with a state that has just been read.
    [[nodiscard]] uint32_t Count() const { return forgotten_ + static_cast<uint32_t>(changes_.size()); }
    /// What a record held before an entry, and once it was saved. Undo and Redo are in the same record, and
    /// so give the number of the `last` change by that entry; there is none yet for a new one.
    void Note(std::optional<uint32_t>& last, const tsHostState& before, const tsHostState& after, In in);
    /// Gives a state that was read after so many changes all that its record has got since. These are several
    /// if an entry may have been made in its double, and none if it may hold too many things.
    [[nodiscard]] std::vector<Possible> Follow(const tsHostState& state, uint32_t count) const;
    /// Whether a record holds what it did before an entry in a form, known by its last change, or before any
    /// that led to it. The host drops them all together if nobody saves them.
    [[nodiscard]] bool HaveGone(uint32_t last, const tsHostState& present) const;

private:
    struct Content {
        size_t sum = 0;  ///< Tells most of them apart at once: a large block is compared with each change.
        std::map<int32_t, size_t> values;  ///< A hash of each, by field.

        bool operator==(const Content&) const = default;
    };
    struct Change {
        std::optional<uint32_t> previous;  ///< By the same entry.
        Content before;
        Content after;
        In in;
        std::optional<uint32_t> next = {};  ///< By the same entry.
        bool is_taken_back = false;         ///< By the next one, which left all as it had been before both.
    };

    struct Way;

    [[nodiscard]] static Content ContentOf(const tsHostState& state);
    [[nodiscard]] const Change& Get(uint32_t number) const { return changes_[number - forgotten_]; }
    /// The first one from there on, without those that were taken back.
    [[nodiscard]] uint32_t SkipTakenBack(uint32_t number) const;
    [[nodiscard]] static Possible Update(const tsHostState& state, const Content& content);
    /// Takes those that have come to the same for one.
    static void MergeAlike(std::vector<Way>& ways);
    /// Where a state was read after `count` changes.
    void FollowChange(std::vector<Way>& ways, uint32_t number, uint32_t count) const;
    /// Whether an entry has been made since then and not undone, or the other way round. By its last change.
    [[nodiscard]] bool IsMadeSince(uint32_t count, std::optional<uint32_t> last) const;

    std::deque<Change> changes_;
    uint32_t forgotten_ = 0;
};
