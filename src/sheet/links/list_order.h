#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "sheet/links/sources/linked_column.h"

class tsTessera;

/// Tells whether the host has kept a record of the linked list in its place while it saved it. It stays on a
/// record that it has saved, but a method may sort the list or delete the record, and go on with what has
/// come into its place.
///
/// So the record is in its place only if its neighbours are in theirs. A method may have worked these out
/// anew, like balances and ranks. Then it is enough if they have their names, and the record has one of its
/// own or still has all that was entered in it.
class tsListOrder {
public:
    /// Before the record is saved. `fields` are those of its state.
    tsListOrder(tsTessera& sheet, int32_t column, int32_t record, tsSharedFields fields);
    /// Afterwards, of what then stands in the record's place: whether that is still the record, which was to
    /// be as `entered`. False also when the host does not tell. Where others may have moved, the sheet hears
    /// of it.
    [[nodiscard]] bool HasKept(const tsHostState& in_place, const tsHostState& entered);

private:
    struct Record {
        std::string name;
        std::string value;
        tsRecordSigns signs;

        bool operator==(const Record&) const = default;
    };

    [[nodiscard]] static Record RecordOf(const tsHostState& state);
    /// Whether all on one side of it are its doubles. Where they go on beyond the neighbours, the record may
    /// have left, and the next of them moved up, and that does not show.
    [[nodiscard]] bool IsInRun(const Record& present, const std::vector<Record>& neighbours) const;
    /// Among neighbours that are not as they were: whether this is the record all the same.
    [[nodiscard]] bool IsKnownAgain(const Record& present, const Record& expected,
                                    const std::vector<Record>& neighbours) const;
    /// Of the host's selection.
    [[nodiscard]] int32_t CountRecords() const;
    /// The record and its neighbours.
    [[nodiscard]] tsRecordSpan GetWindow() const;
    [[nodiscard]] std::vector<Record> ReadNeighbours() const;

    tsTessera& sheet_;
    int32_t column_;
    int32_t record_;
    tsSharedFields fields_;
    int32_t count_;
    std::vector<Record> neighbours_;
};
