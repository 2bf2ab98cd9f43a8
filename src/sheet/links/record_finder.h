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
    /// True also when the host has not told the value.
    [[nodiscard]] bool HasValueOf(const tsHostState& record) const;
    /// Whether this can be the record after a method of the host has changed some of its fields, its name
    /// too: it has the value, and no more of the others have changed than have not. Never for an array.
    [[nodiscard]] bool Resembles(const tsHostState& record) const;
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
    struct Signs {
        size_t value;
        std::vector<size_t> names;
        std::vector<size_t> entries;
        std::vector<size_t> reals;
        bool is_taken = false;  ///< By another cell of the step.
    };
    /// The records of a column as they were when it was read.
    struct Index {
        std::vector<Signs> records;
        std::unordered_multimap<size_t, int32_t> numbers;  ///< By name and value.
    };

    /// Also when the same field or array shows in another column by now. 0 for nowhere.
    [[nodiscard]] int32_t FindColumn(int32_t column, tsHostState& known) const;
    [[nodiscard]] std::vector<tsHostState> ReadAll(int32_t column, tsRecordSpan records,
                                                   const tsSharedFields& known) const;
    /// 0 for none, and for several that cannot be told apart.
    [[nodiscard]] int32_t LookUp(int32_t column, const tsKnownRecord& known);
    /// By the fields of the states that are looked up in it.
    [[nodiscard]] const Index& GetIndex(int32_t column, const tsSharedFields& known);
    /// The one in the record's place in an unchanged list, when no other has its name, or is as much like it.
    [[nodiscard]] std::optional<Found> FindRenamed(int32_t column, const tsKnownRecord& known,
                                                   int32_t number);
    void Take(int32_t column, const tsKnownRecord& known, int32_t number);

    tsTessera& sheet_;
    uint32_t revision_;  ///< Of the records, as the step began.
    std::map<int32_t, Index> columns_;
    /// Where records are now, by their revision and number then: cells of one row belong to one record.
    std::map<std::pair<uint32_t, int32_t>, int32_t> numbers_now_;
    std::ptrdiff_t reread_ = 0;  ///< Records.
};
