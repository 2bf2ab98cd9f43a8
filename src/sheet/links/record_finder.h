#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "sheet/links/sources/linked_column.h"

class tsTessera;

/// What an undo step knows of the linked record, or the element of an array, whose value it has replaced.
struct tsKnownRecord {
    int32_t number = 0;     ///< In the linked range then. 0 for none.
    int32_t list_size = 0;  ///< How many there were.
    uint32_t revision = 0;  ///< See `tsSheetLinks::GetRecordsRevision`.
    tsHostState state;

    /// Whether this is the record, or one that is alike in everything. The value does not count.
    [[nodiscard]] bool Describes(const tsHostState& record) const;
    [[nodiscard]] bool HasNameOf(const tsHostState& record) const;
    /// True also when the host has not told the value.
    [[nodiscard]] bool HasValueOf(const tsHostState& record) const;
    /// What else was entered in it, but for what is worked out.
    [[nodiscard]] bool HasRestOf(const tsHostState& record) const;
    /// Whether the record with these signs also has what was worked out, as the step has left it.
    [[nodiscard]] bool IsUnchanged(const std::vector<size_t>& entries,
                                   const std::vector<size_t>& reals) const;
    /// For a value that has been stored. What has changed along with it is worked out from it, and
    /// may be worked out anew. Answers the state until then.
    tsHostState NoteStored(tsHostState stored);
};

/// Finds the records of an undo step wherever the host has put them since, beyond the rows of the list too.
/// It reads a column once, for however many of the step's cells, and lives as long as the step runs.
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

    explicit tsRecordFinder(tsTessera& sheet);

    /// The state has another value than `known` only where the program has replaced that in its place.
    /// `column` is where the value has been. `known` goes by no more than the record can still be told by.
    [[nodiscard]] std::optional<Found> Find(int32_t column, tsKnownRecord& known);
    /// Afresh, to be compared with a state that was read by the `known` fields. Has no owner where there is
    /// no such record.
    [[nodiscard]] tsHostState Read(int32_t column, int32_t number, const tsSharedFields& known) const;
    /// How many the host has now. 0 when it cannot tell.
    [[nodiscard]] int32_t CountRecords() const;

private:
    /// Of a list at one moment.
    struct Row {
        uint32_t revision = 0;
        int32_t number = 0;

        auto operator<=>(const Row&) const = default;
    };
    struct Signs {
        std::vector<size_t> entries;
        std::vector<size_t> reals;
    };
    /// The records of a column as they were when it was read.
    struct Index {
        std::vector<Signs> records;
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
    [[nodiscard]] std::vector<tsHostState> ReadAll(int32_t column, tsRecordSpan records,
                                                   const tsSharedFields& known) const;
    /// 0 for none, and for several that cannot be told apart.
    [[nodiscard]] int32_t LookUp(int32_t column, const tsKnownRecord& known);
    /// By the fields of the states that are looked up in it.
    [[nodiscard]] const Index& GetIndex(int32_t column, const tsSharedFields& known);
    /// `guess` is where it was, or where another cell's step has found it.
    [[nodiscard]] std::optional<Found> Search(int32_t column, const tsKnownRecord& known, int32_t guess,
                                              bool is_certain);

    tsTessera& sheet_;
    std::map<int32_t, Index> columns_;
    Moves records_;
    Moves elements_;             ///< Of arrays.
    uint32_t revision_;          ///< For which both are so.
    std::ptrdiff_t reread_ = 0;  ///< Records.
};
