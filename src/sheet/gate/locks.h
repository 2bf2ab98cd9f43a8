#pragma once

#include <optional>
#include <vector>

#include "model/cells/range.h"
#include "model/styles/range_style_list.h"
#include "sheet/turn.h"

class tsTessera;

/// What a person must leave alone: cells that their style locks or hides, and frozen titles. Nothing binds a
/// program.
class tsLocks {
public:
    /// For a person or a program: without one, for whoever acts on the sheet now.
    explicit tsLocks(const tsTessera& sheet, std::optional<tsActor> actor = {});

    /// Whether some of the cells are locked, hidden or titles.
    [[nodiscard]] bool Hold(const VCellRangeList& cells) const;
    /// Whether the styles of some of the cells lock or hide them, whoever asks.
    [[nodiscard]] bool HasLockedStyle(const VCellRangeList& cells) const;

    [[nodiscard]] bool HasTitles(const tsRange& cells) const;
    /// How many columns, or rows, are titles for a person.
    [[nodiscard]] int32_t CountTitleLines(Axis axis) const;
    /// A person who presses a frozen title selects its whole column or row. The edits that follow mean the
    /// cells behind the titles.
    [[nodiscard]] tsRange WithoutTitles(tsRange cells) const;
    [[nodiscard]] VCellRangeList WithoutTitles(VCellRangeList cells) const;

    /// The parts of a range that may be changed. One at the grid's end takes what is beyond that along.
    [[nodiscard]] VCellRangeList FindOpen(tsRange cells) const;

    /// For cells that may be changed and get a style in place of all that they were given: what they get. The
    /// default style locks and hides cells that nobody has opened, and a person's edit leaves these open.
    [[nodiscard]] tsCellStyle KeepOpen(tsCellStyle given) const;
    /// For cells that may be changed and lose all that they were given: what they get, in that order. A style
    /// sheet that has opened them stays, as a program may close a form by it.
    [[nodiscard]] std::vector<tsRangeStyle> KeepOpen(const VCellRangeList& cells) const;

protected:
    /// Also from a menu of the host's. Then locks may not hold, but a record keeps what belongs to it, and a
    /// column is meant without its title.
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

[[nodiscard]] bool MaySelect(const tsTessera& sheet, const VCellRangeList& cells);
/// What is selected for somebody who selects these cells, or whose command finds, brings back or fills them.
/// Nothing if they keep what they have.
[[nodiscard]] std::optional<VCellRangeList> LimitSelection(const tsTessera& sheet, VCellRangeList cells,
                                                           tsCellPosition current);
