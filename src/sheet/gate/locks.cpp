/*
 * Works out which cells a person must leave alone, and which selections the mode allows. The
 * constructor settles who acts, and the other methods build on that: `Hold` joins the tests for
 * titles and styles, and `FindOpen` splits a range until `Hold` lets go of its parts. The two
 * `KeepOpen` methods work the other way, and find what a cleared cell needs so that the default
 * style does not lock it. `LimitSelection` asks `MaySelect` first and only then looks for a
 * replacement.
 */
#include "sheet/gate/locks.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <numeric>

#include "sheet/content/given_style.h"
#include "sheet/gate/user_actions.h"
#include "sheet/tessera.h"
#include "views/grid/range_joining.h"

namespace {

tsCellStyle CommonStyleOf(const tsTessera& sheet, const VCellRangeList& cells) {
    if (cells.size() != 1 || !cells[0].IsSingleCell()) return sheet.GetCommonStyle(cells);
    // A cell's looks end with its own style sheet. A lock may be that of another one, on which that is based.
    const tsDocumentStyles& styles = sheet.Styles();
    return styles.ResolveCellStyle(sheet.GetCellStyle(cells[0].TopLeft(), tsStyleDefaults::kWithout),
                                   styles.default_cell);
}

}  // namespace

// Only `kOff` opens a cell. `kNotSet` counts as locked, so a common style whose cells differ is
// locked as a whole.
bool IsLocked(const tsCellStyle& style) {
    return style.locked != tsFlag::kOff || style.hidden != tsFlag::kOff;
}

// Who acts is settled here once, so an object that outlives the turn would go on answering for the
// old one. An explicit actor overrides the turn, even within a menu of the host's.
tsLocks::tsLocks(const tsTessera& sheet, std::optional<tsActor> actor)
    : sheet_(sheet),
      is_person_(actor ? actor == tsActor::kPerson : sheet.Turn().DoLocksHold()),
      is_persons_act_(is_person_ || (!actor && sheet.Turn().IsHostsMenus())) {}

bool tsLocks::Hold(const VCellRangeList& cells) const {
    return is_person_ &&
           (std::ranges::any_of(cells, std::bind_front(&tsLocks::HasTitles, this)) || HasLockedStyle(cells));
}

// Titles are the first lines, so the range's first column and row are enough to compare. Without
// titles the count is 0, and no line is that low.
bool tsLocks::HasTitles(const tsRange& cells) const {
    return !cells.IsEmpty() &&
           (cells.left <= CountTitleLines(Axis::kColumns) || cells.top <= CountTitleLines(Axis::kRows));
}

bool tsLocks::HasLockedStyle(const VCellRangeList& cells) const {
    // The common style has an attribute off only if it is off in every cell.
    return !cells.empty() &&
           (IsLocked(CommonStyleOf(sheet_, cells)) ||
            std::ranges::any_of(cells, std::bind_front(&tsTessera::AreNextRowsLocked, &sheet_)));
}

int32_t tsLocks::CountTitleLines(Axis axis) const {
    const bool are_kept = IsPersonsAct() && sheet_.IsFrozen() && sheet_.GetFreezeOption();
    return are_kept ? sheet_.Settings().frozen[axis].count : 0;
}

// With two title rows, rows 1 to 9 become 3 to 9. Rows 1 to 2 stay as they are instead of becoming
// empty, so that `Hold` still refuses them.
tsRange tsLocks::WithoutTitles(tsRange cells) const {
    for (const Axis axis : kBothAxes) {
        const int32_t titles = CountTitleLines(axis);
        if (cells.First(axis) <= titles && cells.Last(axis) > titles) cells.First(axis) = titles + 1;
    }
    return cells;
}

VCellRangeList tsLocks::WithoutTitles(VCellRangeList cells) const {
    for (tsRange& range : cells) range = WithoutTitles(range);
    return cells;
}

// Halves the range along its longer side until each part is open or given up. In one column with
// rows 1 to 8 and a lock on row 3, it tries 1 to 4 and 5 to 8, then 1 to 2 and 3 to 4, and answers
// 1 to 2, 4, and 5 to 8. The middle is taken within the grid, but the last part keeps its end
// beyond it.
VCellRangeList tsLocks::FindOpen(tsRange cells) const {
    cells = WithoutTitles(cells);
    if (!Hold({cells})) return {cells};
    const tsRange inside = sheet_.ClipToGrid(cells);
    const tsCellStyle style = sheet_.GetCommonStyle({inside});
    // A range that still has titles after `WithoutTitles` lies wholly among them, so no part of it
    // can be open. `kOn` likewise means that every cell is locked, which ends the search early.
    if (HasTitles(cells) || CellCount(inside) <= 1 || style.locked == tsFlag::kOn ||
        style.hidden == tsFlag::kOn)
        return {};
    const Axis axis = inside.right - inside.left > inside.bottom - inside.top ? Axis::kColumns : Axis::kRows;
    const int32_t middle = std::midpoint(inside.First(axis), inside.Last(axis));
    VCellRangeList open = FindOpen(cells.WithSpan(axis, cells.First(axis), middle));
    std::ranges::move(FindOpen(cells.WithSpan(axis, middle + 1, cells.Last(axis))), std::back_inserter(open));
    return open;
}

tsCellStyle tsLocks::KeepOpen(tsCellStyle given) const {
    if (!is_person_) return given;
    const tsDocumentStyles& styles = sheet_.Styles();
    // Resolved against an empty style instead of the default one, so that `kNotSet` shows where
    // the default would decide. Only there is the lock turned off; one that the style or its sheet
    // sets stays.
    const tsCellStyle own = styles.ResolveCellStyle(given, tsCellStyle());
    for (tsFlag tsCellStyle::*lock : {&tsCellStyle::locked, &tsCellStyle::hidden}) {
        if (own.*lock == tsFlag::kNotSet && styles.default_cell.*lock != tsFlag::kOff)
            given.*lock = tsFlag::kOff;
    }
    return given;
}

std::vector<tsRangeStyle> tsLocks::KeepOpen(const VCellRangeList& cells) const {
    std::vector<tsRangeStyle> kept;
    const tsCellStyle open = KeepOpen(tsCellStyle());
    // Nothing needs to be kept for a program, or where the default style locks nothing.
    if (CellStyleIsEmpty(open)) return kept;
    const tsDocumentStyles& styles = sheet_.Styles();
    std::map<uint16_t, std::vector<tsRange>> opened;
    const auto note = [&](const tsRange& part, const tsCellStyle& given) {
        const tsCellStyle own = styles.ResolveCellStyle({.style_sheet = given.style_sheet});
        // The style sheet is what opened the cells only if they have no such attribute of their
        // own and the sheet turns it off.
        if ((given.locked == tsFlag::kNotSet && own.locked == tsFlag::kOff) ||
            (given.hidden == tsFlag::kNotSet && own.hidden == tsFlag::kOff))
            opened[given.style_sheet].push_back(part);
    };
    for (const tsRange& range : cells) {
        // The plain opening comes first for all ranges, and the parts with a style sheet after the
        // loop, because a later entry goes on top of an earlier one.
        kept.push_back({range, open});
        styles.range_styles.ForEachPart(range, [&](const tsRange& part, const tsCellStyle* style) {
            if (style) note(part, *style);
            return false;
        });
        for (const auto [position, cell] : sheet_.CellsIn(range)) {
            if (OwnStyleOf(cell)) note(tsRange::OfCell(position), GetGivenStyle(sheet_, position));
        }
    }
    for (const auto& [style_sheet, parts] : opened) {
        for (const tsRange& part : JoinRanges(parts))
            kept.push_back({part, KeepOpen(tsCellStyle{.style_sheet = style_sheet})});
    }
    return kept;
}

bool MaySelect(const tsTessera& sheet, const VCellRangeList& cells) {
    if (!sheet.Turn().DoLocksHold()) return true;
    const SelectionKind mode = sheet.Options().selection_mode;
    if (const std::optional<Axis> lines = LineAxisOf(mode)) {
        const auto is_allowed = [&](const tsRange& range) { return range.IsWholeLines(*lines); };
        if (!std::ranges::all_of(cells, is_allowed)) return false;
    }
    // An empty selection passes here, as it does in every mode.
    const auto is_one = [&](Axis axis) {
        return cells.empty() || (cells.size() == 1 && cells[0].First(axis) == cells[0].Last(axis));
    };
    switch (mode) {
        using enum SelectionKind;
        case kNothing: return cells.empty();
        case kOneRow: return is_one(Axis::kRows);
        case kOneColumn: return is_one(Axis::kColumns);
        case kOneCell: return is_one(Axis::kRows) && is_one(Axis::kColumns);
        case kRowBlock:
        case kColumnBlock:
        case kBlock: return cells.size() <= 1;
        default: return true;
    }
}

std::optional<VCellRangeList> LimitSelection(const tsTessera& sheet, VCellRangeList cells,
                                             tsCellPosition current) {
    if (MaySelect(sheet, cells)) return cells;
    const SelectionKind mode = sheet.Options().selection_mode;
    const tsCellPosition cell = current.IsCell() ? current : FindShownCell(sheet, cells);
    if (mode == SelectionKind::kNothing || !cell.IsCell()) return std::nullopt;
    if (mode == SelectionKind::kOneCell) return VCellRangeList{tsRange::OfCell(cell)};
    // Who goes to a cell selects its whole line where only lines can be selected.
    const std::optional<Axis> axis = LineAxisOf(mode);
    // Only a single cell is widened: in a mode for rows, a cell in row 5 becomes all of row 5. A
    // larger block is refused, and the selection stays.
    if (!axis || cells.size() != 1 || !cells.front().IsSingleCell()) return std::nullopt;
    return VCellRangeList{tsRange::OfLines(*axis, cell[*axis], cell[*axis])};
}
