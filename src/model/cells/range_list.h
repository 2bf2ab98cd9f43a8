#pragma once

#include <vector>

#include "model/cells/range.h"

/// Ranges in the order they were added, which follow the sheet's structure changes. They may overlap.
class tsRangeList {
public:
    tsRangeList() = default;
    explicit tsRangeList(std::vector<tsRange> ranges) : ranges_(std::move(ranges)) {}

    [[nodiscard]] const std::vector<tsRange>& GetRanges() const { return ranges_; }
    [[nodiscard]] bool IsEmpty() const { return ranges_.empty(); }

    void Add(const tsRange& range) { ranges_.push_back(range); }
    void DeleteAll() { ranges_.clear(); }

    void InsertLines(const tsLineSpan& inserted);
    /// Ranges that are empty afterwards leave the list.
    void DeleteLines(const tsLineSpan& deleted);

    /// Appends the stored ranges. Throws `tsLanguageError`.
    void Read(VStream& stream);
    void Write(VStream& stream) const;

    friend bool operator==(const tsRangeList&, const tsRangeList&) = default;

private:
    std::vector<tsRange> ranges_;
};
