#pragma once

#include <cstddef>
#include <cstdint>

#include "sheet/links/sources/host_state.h"

class tsTessera;

/// Tells whether the host has kept the order of the linked list while it saved one of its records.
///
/// It stays on a record that it has saved, and begins a list that it has sorted with the first one. So the
/// first is in its place only if the next ones are in theirs.
class tsListOrder {
public:
    /// Before the record is saved. `fields` are those of its state.
    tsListOrder(tsTessera& sheet, int32_t column, int32_t record, tsSharedFields fields);
    /// Afterwards. False also when the host does not tell.
    [[nodiscard]] bool IsKept() const;

private:
    [[nodiscard]] size_t HashOfNextRecords() const;

    tsTessera& sheet_;
    int32_t column_;
    int32_t record_;
    tsSharedFields fields_;
    size_t next_records_;
};
