#pragma once

#include <map>
#include <vector>

#include "model/formula/memos/column_runs.h"
#include "model/styles/cell_style.h"
#include "values/strings/text.h"

class tsTessera;

/// Remembers in which row of a column each shown text first stands, for columns that are searched again and
/// again. It computes nothing. Every change of a cell, of its result or of its own style must be told to
/// `Forget`; it notices those of the document's styles by itself.
class tsShownTexts {
public:
    explicit tsShownTexts(tsTessera& sheet) : sheet_(sheet) {}

    /// A row down to which no stored cell of `cells`, which lie in one column, shows `text`; the row above
    /// them when nothing is known.
    [[nodiscard]] int32_t LastRowWithout(const tsRange& cells, const VText& text);

    void Forget(tsCellPosition cell) { runs_.Forget(cell); }
    void Clear() { runs_.Clear(); }

private:
    struct Order {
        bool operator()(const VText& a, const VText& b) const { return a.CompareTextNoWildcard(b) < 0; }
    };
    using FirstRows = std::map<VText, int32_t, Order>;

    struct Run {
        Run(int32_t first_row) : top(first_row), last_row(first_row - 1) {}
        // A copy's iterators would point into the other map.
        Run(Run&&) = default;
        Run& operator=(Run&&) = default;

        void ForgetFrom(int32_t row);

        int32_t top;
        int32_t last_row;
        FirstRows first_rows;
        std::vector<FirstRows::iterator> in_row_order;
    };

    void FollowStyles();
    /// Ends above the first cell that shows `text`, or whose text is not at hand.
    void Extend(Run& run, const tsRange& cells, const VText& text);

    tsTessera& sheet_;
    tsColumnRuns<Run> runs_;
    uint64_t format_revision_ = 0;
    tsCellStyle default_style_;
};
