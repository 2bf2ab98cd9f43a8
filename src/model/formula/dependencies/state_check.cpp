/*
 * Checks in debug builds that the records about formulas agree with each other, and stops the
 * program at the first contradiction. Each call of `CheckNextFormulas` moves a cursor on by a few
 * cells and has `FindBreach` examine the formulas it meets. That compares the flags of a formula
 * first, and then asks the indexes and watch lists whether they would find it. The cost of these
 * searches is added to `gReadersOwed`, which delays later checks.
 */
#ifndef NDEBUG

#include <algorithm>
#include <cstdio>

#include "core/is_one_of.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"
#include "views/grid/a1_notation.h"

namespace {

/// The cells of a small sheet are all looked at after each change, those of a large one in turn.
constexpr int kCellsAtOnce = 8;
/// To look for one formula among all that read the same cell costs as much as they are many. So the changes
/// after that go unchecked until they have paid for it, each of them for so many readers.
constexpr int64_t kReadersAtOnce = 256;
// All sheets share this debt, so an expensive formula in one of them delays the checks in the
// others.
int64_t gReadersOwed = 0;

// Goes down the column of the last cell first, then on to the columns at its right. The result has
// no cell when the end is reached.
sheet_access::StoredCell NextCell(tsTessera& sheet, tsCellPosition last) {
    const sheet_access::StoredCell below =
        sheet_access::FirstCellIn(sheet, {last.column, last.row + 1, last.column, kEndOfSheet});
    if (below.cell) return below;
    return sheet_access::FirstCellIn(sheet, {last.column + 1, 1, kEndOfSheet, kEndOfSheet});
}

}  // namespace

void tsDependencyManager::CheckNextFormulas() {
    if (is_closed_) return;
    gReadersOwed = std::max<int64_t>(gReadersOwed - kReadersAtOnce, 0);
    // After a search that found 1000 readers, the next two calls lower the debt to 744 and 488 and
    // check nothing. The third lowers it to 232 and goes on.
    for (int count = 0; count < kCellsAtOnce && gReadersOwed < kReadersAtOnce; ++count) {
        const auto [position, cell] = NextCell(sheet_, last_checked_);
        // Row 0 lies before the first cell, so the next step starts over at row 1. The wrap takes
        // one of the eight turns: a sheet of three cells is gone through twice in a call.
        last_checked_ = cell ? position : tsCellPosition{1, 0};
        tsCellFormula* formula = AsFormula(cell);
        const char* breach = formula ? FindBreach(position, *formula) : nullptr;
        if (!breach) continue;
        std::fprintf(stderr, "%ls %s\n", MakeCellName(position).c_str(), breach);
        // The trap ends the process at once, so the message has to be out before it.
        std::fflush(stderr);
        __builtin_trap();
    }
}

// Returns the first broken rule as a text, or null if all hold. The cheap comparisons of flags
// come before the searches.
const char* tsDependencyManager::FindBreach(tsCellPosition position, tsCellFormula& formula) const {
    if (!formula.attached_) return "is not registered";
    using enum tsFormulaState;
    const tsFormulaState state = formula.GetState();
    // No change ends a syntax error.
    const bool has_outcome =
        IsOneOf(state, {kSettled, kFailing, kOvertaken}) && formula.GetSyntaxError() == tsFormulaError::kNone;
    const bool is_whole = formula.read_depth_ == tsReadDepth();

    if (formula.dropped_ && has_outcome) return "was dropped, but has an outcome";
    if (formula.dropped_ && !is_whole) return "was dropped, but reads less than it refers to";
    if (formula.watched_ && !is_whole) return "is on a list, but reads less than it refers to";
    if (formula.rests_ && !formula.dropped_) return "rests, but was not dropped";
    // Catches both directions: a resting formula that is not listed, and a listed one that does
    // not know it.
    if (formula.rests_ != resting_.Contains({&formula, position})) return "does not know whether it rests";
    // A resting formula is exempt, as the indexes need not find it.
    if (!formula.rests_ && !IsFoundByAllItReads(position, formula)) return "is not found by what it reads";

    if (!IsOnItsLists(position, formula, has_outcome)) return "is not on the lists of what it reads";
    if (!sheet_access::IsAutoRecalc(sheet_) && formula.FollowsEveryChange() && !formula.is_follower_)
        return "is no follower, but has to be";
    return nullptr;
}

bool tsDependencyManager::IsOnItsLists(tsCellPosition position, const tsCellFormula& formula,
                                       bool has_outcome) const {
    // Being in `all` is required in any case. A formula with an outcome also has to be in `due`,
    // unless it is volatile only by names.
    const bool must_be_due = has_outcome && !formula.IsVolatileOnlyByNames();
    const auto is_on = [&](const WatchList& list) {
        return list.all.contains(position) && (!must_be_due || list.due.contains(position));
    };
    if (formula.GetCode() && formula.IsVolatile() && !is_on(volatile_cells_)) return false;
    for (const tsToken token : formula.GetCode().Tokens()) {
        if (!IsQualifiedToken(token.Code())) continue;
        const auto readers = area_readers_.find(token.Text());
        if (readers == area_readers_.end() || !is_on(readers->second)) return false;
    }
    return true;
}

bool tsDependencyManager::IsFoundByAllItReads(tsCellPosition position, const tsCellFormula& formula) const {
    const tsSheetExtent extent = sheet_access::GetExtent(sheet_);
    for (const tsReferenceToken& reference : GetReferences(formula.GetCode())) {
        const tsTokenCellRef& first = reference.corners[0];
        const tsTokenCellRef& second = reference.corners[reference.count - 1];
        if (!first.IsPlain() || !second.IsPlain() || !IsReferenceOnSheet(first, position, extent) ||
            !IsReferenceOnSheet(second, position, extent))
            continue;
        const tsCellPosition top_left =
            tsRange::Between(first.Designated(position), second.Designated(position)).TopLeft();
        // A range that starts in row 5000 begins in step 5. A formula that has read down to step 2
        // has not come to it, and the index would leave it out as well.
        const auto depth = tsReadDepth::DownTo(top_left.row);
        if (depth > formula.read_depth_) continue;
        Positions readers;
        alike_.CollectDependents(tsRange::OfCell(top_left), depth, readers);
        // It is enough that one of the two indexes lists the formula, so their results are joined.
        // Only the top left cell is tried for each reference.
        index_.CollectDependents(tsRange::OfCell(top_left), extent.linked_rows, readers);
        gReadersOwed += std::ssize(readers);
        if (std::ranges::find(readers, position) == readers.end()) return false;
    }
    return true;
}

#endif
