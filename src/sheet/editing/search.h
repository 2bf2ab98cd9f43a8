// Finding and replacing cells by their text, their style, or both.
#pragma once

#include <optional>
#include <vector>

#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "model/styles/cell_style.h"
#include "values/strings/text.h"

class tsTessera;

/// The text to search for. Case is ignored.
struct tsSearchText {
    VText text;
    bool in_formulas = false;   ///< Only the texts of formulas are searched, instead of values.
    bool part_of_cell = false;  ///< The text may stand anywhere in the cell's.

    friend bool operator==(const tsSearchText&, const tsSearchText&) = default;
};

/// Which attributes of a style count.
struct tsStyleCriteria {
    bool font = false;
    bool size = false;
    bool face = false;
    bool even_text_color = false;
    bool even_back_color = false;
    bool odd_text_color = false;
    bool odd_back_color = false;
    bool numeric_format = false;
    bool string_format = false;
    bool date_format = false;
    bool boolean_format = false;
    bool picture_format = false;

    /// A style that sets only these attributes of the given one.
    [[nodiscard]] tsCellStyle Pick(const tsCellStyle& style) const;

    friend bool operator==(const tsStyleCriteria&, const tsStyleCriteria&) = default;
};

struct tsSearchStyle {
    tsCellStyle style;
    tsStyleCriteria criteria;

    /// Whether a style agrees in the chosen attributes. Of the colours, only those of the row's parity are
    /// compared. If there are only others, no style matches.
    [[nodiscard]] bool Matches(const tsCellStyle& other, bool even_row) const;

    friend bool operator==(const tsSearchStyle&, const tsSearchStyle&) = default;
};

/// What to search for. An empty text counts as none. A style alone is looked for where cells have been given
/// one.
struct tsSearch {
    std::optional<tsSearchText> text;
    std::optional<tsSearchStyle> style;
};

struct tsReplacement {
    VText text;
    tsCellStyle style;  ///< Only the attributes of the search's criteria are taken, where set.

    friend bool operator==(const tsReplacement&, const tsReplacement&) = default;
};

struct tsSearchResults {
    std::vector<tsCellPosition> cells;
    VCellRangeList ranges;  ///< Of a search for a style alone. None of the cells lies in them.
};

/// All matches: of the stored cells in column, then row order, and then of the linked range from its start.
[[nodiscard]] MAY_RUN_HOST tsSearchResults Search(tsTessera& sheet, const tsSearch& search);

/// The next match after a cell. With `wrap`, the search goes on from the top of the sheet. A person gets to a
/// hidden text only if none shows: what they type next goes into a cell that does.
[[nodiscard]] MAY_RUN_HOST std::optional<tsCellPosition> FindNext(tsTessera& sheet, const tsSearch& search,
                                                                  tsCellPosition after, bool wrap);

/// Replaces text and style in the first match from a cell on, as one undo step, and answers that cell.
/// Formulas are replaced in a search for formulas only, and what replaces a number is entered as if typed.
MAY_RUN_HOST std::optional<tsCellPosition> Replace(tsTessera& sheet, const tsSearch& search,
                                                   const tsReplacement& replacement, tsCellPosition from);

/// Replaces once in each stored cell that matches or, for a style alone, wherever that is found, as one undo
/// step. Answers where.
MAY_RUN_HOST tsSearchResults ReplaceAll(tsTessera& sheet, const tsSearch& search,
                                        const tsReplacement& replacement);

/// Makes the matches the selection, and the first the current cell, without redrawing. False without any.
MAY_RUN_HOST bool SelectMatches(tsTessera& sheet, const tsSearchResults& matches);
