#pragma once

#include <optional>
#include <vector>

#include "model/cells/range.h"

/// Ranges in the order they were added, which follow the sheet's structure changes. They may overlap.
///
/// While a linked list has no rows, each range that it had knows whether it takes in the next ones. One that
/// had nothing else stays until then, without a cell.
class tsRangeList {
public:
    tsRangeList() = default;
    explicit tsRangeList(const std::vector<tsRange>& ranges) {
        for (const tsRange& range : ranges) Add(range);
    }

    /// The ranges, without those that only wait for rows.
    [[nodiscard]] std::vector<tsRange> GetRanges() const;
    /// Whether there are no ranges at all, not even one that waits.
    [[nodiscard]] bool IsEmpty() const { return entries_.empty(); }

    void Add(const tsRange& range) { entries_.push_back({range, {}}); }
    void DeleteAll() { entries_.clear(); }

    void InsertLines(const tsLineSpan& inserted);
    /// Ranges that are empty afterwards leave the list.
    void DeleteLines(const tsLineSpan& deleted);

    /// Call this before a linked list loses all its rows. Ranges that have any of them take in the next ones.
    void LeaveLinkedRows(const tsLineSpan& rows);
    /// Call this after rows have been inserted for a linked list that had none.
    void TakeInLinkedRows(const tsLineSpan& rows);
    /// Call this when no more rows are to come.
    void ForgetLinkedRows();

    /// Appends the stored ranges. Throws `tsLanguageError`.
    void Read(VStream& stream);
    void Write(VStream& stream) const;

    friend bool operator==(const tsRangeList&, const tsRangeList&) = default;

private:
    struct Entry {
        tsRange range;
        /// Whether it takes in the next rows of a linked list that has lost all.
        std::optional<bool> takes_in_rows;

        /// Whether it has nothing but those.
        [[nodiscard]] bool IsWaiting() const { return takes_in_rows == true && range.IsEmpty(); }
        friend bool operator==(const Entry&, const Entry&) = default;
    };

    std::vector<Entry> entries_;
};
