#pragma once

#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "model/formula/memos/column_runs.h"
#include "model/formula/memos/style_watch.h"
#include "values/strings/text.h"

/// Remembers in which rows of a column each shown text, or each beginning of so many characters, stands, for
/// columns that are searched again and again. It computes nothing. Every change of a cell, of its result or
/// of its own style must be told to `Forget`.
class tsShownTexts {
public:
    explicit tsShownTexts(tsTessera& sheet) : sheet_(sheet), styles_(sheet) {}

    /// A row down to which no stored cell of `cells`, which lie in one column, shows `text`; the row above
    /// them when the first cell has to be read by itself. None when reading all of them is faster.
    [[nodiscard]] std::optional<int32_t> LastRowWithout(const tsRange& cells, const VText& text);

    void Forget(tsCellPosition cell) { runs_.Forget(cell); }
    void Clear() { runs_.Clear(); }

private:
    struct Run {
        int32_t top;
        size_t length;  ///< How many characters of each text count.
        int32_t last_row;
        /// In order. A row may also be left under a text that it showed before.
        std::unordered_map<std::wstring, std::vector<int32_t>> rows = {};
        std::set<int32_t> unread = {};  ///< Rows with a text that has changed, or that was not at hand.
        int32_t changes = 0;

        void Forget(int32_t row);
        void Add(const std::wstring& key, int32_t row);
        /// The first row from `first_row` on that shows the text with that key; `kEndOfSheet` without one.
        [[nodiscard]] int32_t RowOf(const std::wstring& key, int32_t first_row) const;
    };

    /// Reads on to the first cell that shows the text with that key.
    void Extend(Run& run, const tsRange& cells, const std::wstring& key) const;
    /// Reads what is unread among `cells`. Answers the first row that still is, or that shows the text with
    /// that key; `kEndOfSheet` without one.
    [[nodiscard]] int32_t ReadAgain(Run& run, const tsRange& cells, const std::wstring& key) const;
    /// What counts of the text that the cell shows; none when that is not at hand.
    [[nodiscard]] std::optional<std::wstring> KeyOf(const sheet_access::StoredCell& stored,
                                                    size_t length) const;

    tsTessera& sheet_;
    tsStyleWatch styles_;
    tsColumnRuns<Run> runs_;
};
