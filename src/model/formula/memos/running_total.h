#pragma once

#include <cstdint>
#include <vector>

#include "model/formula/memos/total.h"

/// A sum on its way along cells in line, for formulas that begin with the same cell and end anywhere.
class tsRunningTotal {
public:
    /// The total of all cells before `end`.
    struct Mark {
        int64_t end;
        tsTotal total;
    };

    explicit tsRunningTotal(const Mark& start) : marks_{start} {}

    [[nodiscard]] const Mark& GetStart() const { return marks_.front(); }
    /// The farthest one known that does not go beyond `end`, which is not before the start.
    [[nodiscard]] const Mark& FarthestBy(int64_t end) const;
    void Note(const Mark& mark);
    void Forget(int64_t changed_cell);

private:
    /// The start, then some that are far apart, and the last: the next formula mostly goes on from there.
    std::vector<Mark> marks_;
};
