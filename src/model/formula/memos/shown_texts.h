#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "model/formula/memos/column_runs.h"
#include "model/formula/memos/style_watch.h"
#include "values/strings/text.h"

/// Remembers in which row of a column each shown text, or each beginning of so many characters, first stands,
/// for columns that are searched again and again. It computes nothing. Every change of a cell, of its result
/// or of its own style must be told to `Forget`.
class tsShownTexts {
public:
    explicit tsShownTexts(tsTessera& sheet) : sheet_(sheet), styles_(sheet) {}

    /// A row down to which no stored cell of `cells`, which lie in one column, shows `text`; the row above
    /// them when nothing is known.
    [[nodiscard]] int32_t LastRowWithout(const tsRange& cells, const VText& text);

    void Forget(tsCellPosition cell) { runs_.Forget(cell); }
    void Clear() { runs_.Clear(); }

private:
    using FirstRows = std::unordered_map<std::wstring, int32_t>;

    struct Run {
        int32_t top;
        size_t length;  ///< How many characters of each text count.
        int32_t last_row;
        FirstRows first_rows = {};
        std::vector<const FirstRows::value_type*> in_row_order = {};

        void ForgetFrom(int32_t row);
        /// Answers the text's key.
        const std::wstring& Add(const VText& shown, int32_t row);
    };

    /// Ends at the first cell that shows the text with that key, or above one whose text is not at hand.
    void Extend(Run& run, const tsRange& cells, const std::wstring& key);

    tsTessera& sheet_;
    tsStyleWatch styles_;
    tsColumnRuns<Run> runs_;
};
