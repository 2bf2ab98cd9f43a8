#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "sheet/links/sources/host_state.h"

class tsTessera;

/// Tells whether the host has kept a record of the linked list in its place while it saved it.
///
/// It stays on a record that it has saved, and begins a list that it has sorted with the first one. So the
/// first is in its place only if the next ones are in theirs. As a method may have worked these out anew,
/// like balances and ranks, it is enough if they have their names, and the first has one of its own.
class tsListOrder {
public:
    /// Before the record is saved. `fields` are those of its state.
    tsListOrder(tsTessera& sheet, int32_t column, int32_t record, tsSharedFields fields);
    /// Afterwards, of what then stands in the record's place: whether that is still the record, which had
    /// this name. False also when the host does not tell. Where others may have moved, the sheet hears of it.
    [[nodiscard]] bool HasKept(const tsHostState& in_place, const std::string& name);

private:
    struct Record {
        std::string name;
        std::string rest;

        bool operator==(const Record&) const = default;
    };

    [[nodiscard]] static Record RecordOf(const tsHostState& state);
    /// None unless the record is the first of the host's selection.
    [[nodiscard]] std::vector<Record> ReadNextRecords() const;

    tsTessera& sheet_;
    int32_t column_;
    int32_t record_;
    tsSharedFields fields_;
    std::vector<Record> next_records_;
};
