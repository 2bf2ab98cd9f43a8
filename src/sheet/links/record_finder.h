#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "sheet/links/short_list.h"
#include "sheet/links/sources/linked_column.h"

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
    /// For a value that has been stored. What has changed along with it is worked out from it, and
    /// may be worked out anew. Answers the state until then.
    tsHostState NoteStored(tsHostState stored);
};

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
    /// Whether a method has changed what was entered in one of them, or its numbers. Then one that has left
    /// its place cannot be looked for as it was entered: another may be so.
    [[nodiscard]] bool IsEntryChangedBySaving() const { return is_entry_changed_; }
    /// For a record that has just been saved, and has left its place. Notes in `entered` which of its fields
    /// a method changes whenever it saves one, such as the time of the last change: these make it no other
    /// record. The first one tells, if no other has its indexed fields and its value.
    void NoteChangesBySaving(int32_t column, tsKnownRecord& entered);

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
    /// `guess` is where it was, or where another cell's step has found it.
    [[nodiscard]] std::optional<Found> Search(int32_t column, const tsKnownRecord& known, int32_t guess,
                                              bool is_certain);

    tsTessera& sheet_;
    std::map<int32_t, Index> columns_;
    std::map<int32_t, tsRecordSigns> changed_by_saving_;  ///< Marked; of one record for each column.
    bool is_entry_changed_ = false;                       ///< See `IsEntryChangedBySaving`.
    Moves records_;
    Moves elements_;             ///< Of arrays.
    uint32_t revision_;          ///< For which both are so.
    std::ptrdiff_t reread_ = 0;  ///< Records.
    int32_t elements_read_ = 0;
    int32_t most_values_;
    std::optional<tsShortList> short_list_;
};
