#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "sheet/links/known_record.h"
#include "sheet/links/short_list.h"

class tsTessera;

/// Finds records of the linked list wherever the host has put them since, beyond the rows of the list too.
/// It reads a column once, for however many cells, and lives as long as the undo step or the command that
/// looks for them.
///
/// The host has no number for a record that outlasts its selection. So one that has left its place must agree
/// in all that was entered in it, and differ in that from all others. Records that are alike in everything
/// may stand for one another: that makes no difference.
class tsRecordFinder {
public:
    struct Found {
        int32_t column;  ///< In which its value shows now.
        int32_t number;
        tsHostState state;
    };

    /// `most_values` is for `GetShortList`.
    explicit tsRecordFinder(tsTessera& sheet, int32_t most_values = tsShortList::kMostValuesForEntry);

    /// Nothing when the record has gone, or cannot be told from others. Its value is another than in `known`
    /// only if the program has replaced that in its place. `column` is where the value has been. `known`
    /// loses the signs of arrays that are linked beside it no longer.
    [[nodiscard]] std::optional<Found> Find(int32_t column, tsKnownRecord& known);
    /// Where it shows now. Nothing also when that is beyond the rows of the list.
    [[nodiscard]] std::optional<int32_t> FindRow(int32_t column, tsKnownRecord known);
    /// Whether a record that somebody has seen is still in its place, and not another one with its name. The
    /// program may have changed the rest of it.
    [[nodiscard]] bool IsInPlace(int32_t column, tsKnownRecord seen);
    /// For `tsKnownRecord::elements`. Null also once it has read many, as for a large block.
    [[nodiscard]] std::shared_ptr<const std::vector<size_t>> ReadElements(int32_t column,
                                                                          const tsSharedFields& fields);
    /// As it was before the first record was saved. By the column that is given first.
    [[nodiscard]] tsShortList& GetShortList(int32_t column, const tsSharedFields& fields);
    /// For a record that has just been saved, and has been found.
    void NoteSaved(const tsKnownRecord& entered, const tsHostState& saved);
    /// For one that has left its place, and is to be looked for as it was entered. Notes in `entered` which
    /// of its fields a method changes whenever it saves one, such as the time of the last change: these make
    /// it no other record. The first one tells, if no other has its indexed fields and its value.
    ///
    /// It is lost if a method has changed what was entered in another, or its numbers: that may be so now.
    void NoteMoved(int32_t column, tsKnownRecord& entered);

private:
    /// Of a list at one moment.
    struct Row {
        uint32_t revision = 0;
        int32_t number = 0;

        auto operator<=>(const Row&) const = default;
    };
    /// The records of a column as they were when it was read.
    struct Index {
        std::vector<tsRecordSigns> records;
        std::unordered_multimap<size_t, int32_t> numbers;  ///< By name and value.
    };

    /// What the step has found of one list. Arrays beside records are in an order of their own.
    struct Moves {
        /// Where records are now, or 0 for gone: cells of one row belong to one record.
        std::map<Row, int32_t> places;
        /// By the number now, where the record was: two rows of one moment are two records.
        std::vector<Row> owners;

        [[nodiscard]] bool IsOfAnotherRow(int32_t number, const tsKnownRecord& known) const;
    };

    [[nodiscard]] Moves& MovesOf(const tsKnownRecord& known) {
        return known.state.IsOfTable() ? records_ : elements_;
    }
    /// Also when the same field or array shows in another column by now. 0 for nowhere.
    [[nodiscard]] int32_t FindColumn(int32_t column, tsHostState& known) const;
    /// For an element of an array that has grown or shrunk in one place: tells `known` where it is now. False
    /// if it may be among those that have gone.
    [[nodiscard]] bool FollowInOrder(int32_t column, tsKnownRecord& known);
    /// 0 for none, and for several that cannot be told apart.
    [[nodiscard]] int32_t LookUp(int32_t column, const tsKnownRecord& known);
    /// By the fields of the states that are looked up in it.
    [[nodiscard]] const Index& GetIndex(int32_t column, const tsSharedFields& known);
    /// Also as persons have changed it since; see `tsRecordChanges`. Another record may hold by now what it
    /// held then.
    [[nodiscard]] std::optional<Found> SearchChanged(int32_t column, tsKnownRecord& known, int32_t guess);
    /// Whether one holds all of this, but another value, of which this is the hash.
    [[nodiscard]] bool HasAlike(int32_t column, const tsKnownRecord& known, size_t value);
    /// For a `place` that is certain: what stands there is the record, whatever has become of its value, if
    /// it still has its name or all that was entered in it.
    [[nodiscard]] std::optional<Found> FindKept(int32_t column, const tsKnownRecord& known,
                                                int32_t place) const;
    /// For one that is a guess, where another record may have the same name.
    [[nodiscard]] std::optional<Found> FindUnchanged(int32_t column, const tsKnownRecord& known,
                                                     int32_t place);
    /// Wherever it is.
    [[nodiscard]] std::optional<Found> Search(int32_t column, const tsKnownRecord& known);

    tsTessera& sheet_;
    std::map<int32_t, Index> columns_;
    std::map<int32_t, tsRecordSigns> changed_by_saving_;  ///< Marked; of one record for each column.
    bool is_entry_changed_ = false;                       ///< In one of those that have been found.
    Moves records_;
    Moves elements_;             ///< Of arrays.
    uint32_t revision_;          ///< For which both are so.
    std::ptrdiff_t reread_ = 0;  ///< Records.
    int32_t elements_read_ = 0;
    int32_t most_values_;
    std::optional<tsShortList> short_list_;
};
