#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "host/engine/answer.h"
#include "model/cells/range.h"
#include "sheet/links/sources/host_state.h"

class tsTessera;

/// What is known of the linked record, or the element of an array, behind a cell: to an undo step that has
/// replaced its value, or to a command that is about to.
struct tsKnownRecord {
    int32_t number = 0;     ///< In the linked range then. 0 for none.
    int32_t list_size = 0;  ///< How many there were.
    uint32_t revision = 0;  ///< See `tsSheetLinks::GetRecordsRevision`.
    tsHostState state;
    uint32_t change_count = 0;  ///< See `tsRecordChanges`.
    /// Of an array: what each element held. Many may hold the same, and then its place tells one from others.
    /// Null for records, a long array, and where it would take long.
    std::shared_ptr<const std::vector<size_t>> elements;
    bool is_lost = false;  ///< It may have moved, and nobody can tell which it is.

    /// Whether this is the record, or one that is alike in everything. The value does not count.
    [[nodiscard]] bool Describes(const tsHostState& record) const;
    [[nodiscard]] bool HasNameOf(const tsHostState& record) const;
    /// True also when the host has not told the value.
    [[nodiscard]] bool HasValueOf(const tsHostState& record) const;
    /// What else was entered in it, but for what is worked out.
    [[nodiscard]] bool HasRestOf(const tsHostState& record) const;
    /// Whether the record with these signs also has what was worked out, as it was then.
    [[nodiscard]] bool IsUnchanged(const tsRecordSigns& signs) const;
    /// Where it is now: in the row of this cell, if that is a linked one.
    void NotePlace(tsTessera& sheet, tsCellPosition cell);
    /// For a value that has been stored. What has changed along with it is worked out from it, and
    /// may be worked out anew. Answers the state until then.
    tsHostState NoteStored(tsHostState stored);
};

/// What the host has behind a linked or bound cell. `known` are the fields of the state that this is to be
/// compared with. Has no owner for nothing, and where the host does not tell.
[[nodiscard]] tsHostState ReadStateBehind(tsTessera& sheet, tsCellPosition cell,
                                          const tsSharedFields& known = nullptr);
[[nodiscard]] tsKnownRecord ReadRecordBehind(tsTessera& sheet, tsCellPosition cell);

/// The same for what a person sees there, and will go by. Refused when the host does not tell.
[[nodiscard]] VAnswer<tsKnownRecord> GetSeenRecord(tsTessera& sheet, tsCellPosition cell);
/// Whether the same variable, record or element is behind the cell, whatever its value. Refused when the host
/// does not tell, or has not told the one that was seen.
[[nodiscard]] VAnswer<bool> HasSameOwner(tsTessera& sheet, tsCellPosition cell,
                                         const VAnswer<tsKnownRecord>& seen);
