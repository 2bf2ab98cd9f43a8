#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <tuple>
#include <utility>
#include <vector>

#include "model/cells/held_value.h"
#include "model/cells/range.h"
#include "model/formula/memos/tally.h"
#include "model/sheet_access.h"

/// The values of linked columns, for formulas that search them record by record: the host is asked for many
/// at once. And their totals, which the formulas beside the records may all ask for.
///
/// What was fetched is true for that moment only. So it ends with the request for which it was fetched, or
/// sooner, when the host's data may have changed.
class tsFetchedColumns {
public:
    /// What a cell of the linked range shows; null if it is no longer there. Valid until the next call. The
    /// search may go on down to `last_row`. This may run a method of the host, which can close the sheet.
    [[nodiscard]] static const tsHeldValue* Find(tsTessera& sheet, tsCellPosition cell, int32_t last_row);
    /// A row down to which all values from the cell on are below `key`; the row above it when nothing is
    /// known. This does not ask the host.
    [[nodiscard]] static int32_t LastRowBelow(const tsTessera& sheet, tsCellPosition cell, double key);
    /// What the cells of one linked column come to, for that aggregate only. This may run a method of the
    /// host, which can close the sheet.
    [[nodiscard]] static tsTally Count(tsTessera& sheet, const tsRange& cells,
                                       sheet_access::LinkedAggregate aggregate);

private:
    /// A number that is above all those before it.
    struct Peak {
        double number;
        int32_t row;
    };
    struct Stretch {
        const tsTessera* sheet;
        int32_t column;
        int32_t first_row;
        std::deque<tsHeldValue> values = {};
        std::deque<Peak> peaks = {};  ///< Among the first `ranked_count` values.
        size_t ranked_count = 0;

        [[nodiscard]] int32_t LastRowBelow(double key);
        [[nodiscard]] int32_t NextRow() const { return first_row + static_cast<int32_t>(values.size()); }
    };

    /// The total of the last range that begins at a cell. That of all records stands apart, as the host may
    /// work it out by itself.
    struct Counted {
        int32_t last_row = 0;
        tsTally tally;
    };
    using CountedKey = std::tuple<const tsTessera*, tsCellPosition, sheet_access::LinkedAggregate, bool>;

    explicit tsFetchedColumns(uint64_t moment) : moment_(moment) {}

    /// The columns that were fetched at this moment.
    static tsFetchedColumns& Current();
    /// A stretch that has the cell, or ends above it.
    Stretch& StretchFor(const tsTessera& sheet, tsCellPosition cell);

    uint64_t moment_;
    std::deque<Stretch> stretches_;  ///< One for each column.
    std::map<CountedKey, Counted> counted_;
};
