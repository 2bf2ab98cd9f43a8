#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "sheet/links/sources/linked_column.h"

class tsShortList;
class tsTessera;

/// Tells where a record of the linked list is once the host has saved it. It stays on a record that it has
/// saved, but a method may sort the list or delete the record, and go on with what has come into its place.
///
/// So the record is in its place only if its neighbours are in theirs. A method may have worked these out
/// anew, like balances and ranks. Then it is enough if they have their names, and the record has one of its
/// own or still has all that was entered in it. Where the list is short, that tells about any doubt.
class tsListOrder {
public:
    struct Saved {
        int32_t number;
        tsHostState state;
    };

    /// Before the record is saved. `fields` are those of its state. Without a list, it goes by the neighbours
    /// alone.
    tsListOrder(tsTessera& sheet, int32_t column, int32_t record, tsSharedFields fields, tsShortList* list);
    /// Afterwards: the record, which was to be as `entered`. `in_place` is what then stands in its place.
    /// Nothing where it has left that and does not show elsewhere, or the host does not tell. Where others
    /// may have moved, the sheet hears of it.
    [[nodiscard]] std::optional<Saved> FindSaved(tsHostState in_place, const tsHostState& entered);
    /// Whether a method has left little of what was entered, so that it may be another record. None is as
    /// this was entered, then, but one that has been there before.
    [[nodiscard]] bool HasChangedMuch() const { return has_changed_much_; }
    /// See `tsShortList`. Refused without one.
    [[nodiscard]] VAnswer<bool> MayHave(const tsHostState& state) const;

private:
    struct Record {
        std::string name;
        std::string value;
        tsRecordSigns signs;

        bool operator==(const Record&) const = default;
    };

    [[nodiscard]] static Record RecordOf(const tsHostState& state);
    /// Whether it has what was entered, and no more of its other fields have changed than have not.
    [[nodiscard]] static bool IsMostly(const tsHostState& state, const tsHostState& entered);
    /// Where the list has the record, if that may have left its place. 0 for nowhere, and for several that
    /// may be it. `is_kept` goes by the neighbours.
    [[nodiscard]] int32_t FindInList(const tsHostState& in_place, const tsHostState& entered,
                                     bool is_kept) const;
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
    tsShortList* list_;
    bool has_changed_much_ = false;
};
