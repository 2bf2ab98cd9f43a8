#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "model/cells/range.h"
#include "sheet/links/record_finder.h"

class tsTessera;

/// The records of a linked list that one command writes into. A method of the host may sort the list as it
/// saves one of them, and then the others stand in other rows.
class tsRowRecords {
public:
    /// As they stand before the command changes anything. It writes into no cells but these.
    tsRowRecords(tsTessera& sheet, const VCellRangeList& cells);

    /// Whether there are any, and more than one cell.
    [[nodiscard]] bool AreKnown() const { return !records_.empty(); }
    /// Where a cell of the first moment is now. Nothing when its record has gone, or cannot be told from
    /// others.
    [[nodiscard]] std::optional<tsCellPosition> Find(tsCellPosition cell);
    /// Once a value has been stored for a cell of the first moment: where that was, and the record now.
    void NoteStored(tsCellPosition cell, tsCellPosition found, const tsKnownRecord& record);
    [[nodiscard]] tsRecordFinder& GetFinder() { return finder_; }

private:
    struct Known {
        int32_t column;  ///< By whose fields it is known.
        tsKnownRecord record;
    };

    /// What a method has done to records that the command has not written into, as far as that has shown.
    enum class Change : uint8_t {
        kNone,
        /// It works them out anew, like balances, but leaves them where they are. To look for each of them
        /// would take long, and in vain.
        kValues,
        kPlaces,  ///< For certain.
    };

    [[nodiscard]] bool IsInPlace(const Known& known) const;
    /// Of one that is nowhere: a method that works out its balance anew leaves something of it.
    [[nodiscard]] bool HasOtherInPlace(const Known& known) const;

    tsTessera& sheet_;
    tsRecordFinder finder_;
    std::map<int32_t, Known> records_;  ///< By the rows of the first moment.
    uint32_t revision_;                 ///< Of the first moment. See `tsSheetLinks::GetRecordsRevision`.
    /// The host has refused to tell of any, so that nobody could find them again.
    bool are_untold_ = false;
    Change change_ = Change::kNone;
};
