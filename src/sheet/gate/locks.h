#pragma once

#include <optional>
#include <vector>

#include "model/cells/range.h"
#include "model/styles/range_style_list.h"
#include "sheet/turn.h"

class tsTessera;

/// Tells what a person must leave alone: cells that their style locks or hides, and frozen titles. Nothing
/// binds a program.
class tsLocks {
public:
    /// Locks as they hold for `actor` or, without one, for whoever acts on the sheet now.
    explicit tsLocks(const tsTessera& sheet, std::optional<tsActor> actor = {});

    /// Whether some of the cells are locked, hidden or titles.
    [[nodiscard]] bool Hold(const VCellRangeList& cells) const;
    /// Whether the styles of some of the cells lock or hide them, whoever asks. Whole columns are also locked
    /// by what an empty list has there for its next rows.
    [[nodiscard]] bool HasLockedStyle(const VCellRangeList& cells) const;

    /// Whether some of the cells are frozen titles for a person.
    [[nodiscard]] bool HasTitles(const tsRange& cells) const;
    /// How many columns, or rows, are titles for a person.
    [[nodiscard]] int32_t CountTitleLines(Axis axis) const;
    /// The cells without frozen titles, which a person selects along with their whole column or row. The
    /// edits that follow mean the cells behind them.
    [[nodiscard]] tsRange WithoutTitles(tsRange cells) const;
    [[nodiscard]] VCellRangeList WithoutTitles(VCellRangeList cells) const;

    /// The parts of a range that may be changed. A part at the grid's end has what is beyond that, too.
    [[nodiscard]] VCellRangeList FindOpen(tsRange cells) const;

    /// What cells that may be changed get when they are given a style in place of all that they had. The
    /// default style locks and hides cells that nobody has opened, and a person's edit leaves these open.
    [[nodiscard]] tsCellStyle KeepOpen(tsCellStyle given) const;
    /// What cells that may be changed get when they lose all that they were given, in that order. A style
    /// sheet that has opened them stays, as a program may close a form by it.
    [[nodiscard]] std::vector<tsRangeStyle> KeepOpen(const VCellRangeList& cells) const;

protected:
    /// Whether a person acts, be it from a menu of the host's. Then locks may not hold, but a record keeps
    /// what belongs to it, and a column is meant without its title.
    [[nodiscard]] bool IsPersonsAct() const { return is_persons_act_; }

    const tsTessera& sheet_;
    bool is_person_;

private:
    bool is_persons_act_;
};

/// Whether cells of this style are locked or hidden.
[[nodiscard]] bool IsLocked(const tsCellStyle& style);

// What the selection mode leaves a person, who may be kept to one cell or to whole lines. A program selects
// what it likes.

/// Whether all these cells may be selected together.
[[nodiscard]] bool MaySelect(const tsTessera& sheet, const VCellRangeList& cells);
/// What becomes selected for somebody who selects these cells, or whose command finds, brings back or fills
/// them. Nothing if the selection is to stay as it is.
[[nodiscard]] std::optional<VCellRangeList> LimitSelection(const tsTessera& sheet, VCellRangeList cells,
                                                           tsCellPosition current);
