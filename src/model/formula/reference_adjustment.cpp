#include "model/formula/reference_adjustment.h"

#include <algorithm>
#include <span>
#include <utility>

#include "model/formula/code/encoded_formula.h"

namespace {

/// No range contains it.
constexpr tsCellPosition kNowhere{-1, -1};

bool IsOwnReference(tsToken token) {
    return token.Code() == TSFormulaToken::kCellRef || token.Code() == TSFormulaToken::kCellRange;
}

/// Rewrites one formula's references for one change.
class Adjuster {
public:
    Adjuster(tsCellPosition old_origin, tsCellPosition new_origin, const tsSheetExtent& extent,
             tsAdjustedReferences& result)
        : old_origin_(old_origin), new_origin_(new_origin), extent_(extent), result_(result) {}

    void Adjust(tsReferenceToken& token, const tsInsertion& insertion) {
        const auto [axis, first, count] = insertion.lines;
        const tsTokenCellRef* growing = FindEndOfList(token, insertion.list_start, first - 1, old_origin_);
        // A reference may designate more lines than the sheet has, and finds them once they are appended.
        const bool appended = insertion.lines.Last() == extent_.last_cell[axis];
        int32_t shifted = 0;
        for (tsTokenCellRef& corner : Corners(token)) {
            if (!corner[axis].IsPlain()) continue;
            const int64_t line = corner[axis].Designated(old_origin_[axis]);
            const bool shifts = (line >= first && !appended) || &corner == growing;
            if (shifts) ++shifted;
            if (line >= first) result_.stale |= appended;
            corner[axis].Designate(shifts ? line + count : line, new_origin_[axis]);
        }
        NoteShifted(token, shifted);
    }

    void Adjust(tsReferenceToken& token, const tsDeletion& deletion) {
        const auto [axis, first, count] = deletion.lines;
        const tsReferenceToken before = token;
        const tsTokenCellRef* shrinking =
            FindEndOfList(token, deletion.list_start, deletion.lines.Last(), old_origin_);
        if (shrinking && first <= deletion.list_start) {
            if (extent_.linked_rows.first != 0) return NameRecords(token, *shrinking, deletion.list_start);
            shrinking = nullptr;
        }
        int32_t shifted = 0;
        for (int32_t index = 0; index < token.count; ++index) {
            tsRefPart& part = token.corners[index][axis];
            if (!part.IsPlain()) continue;
            const int64_t line = part.Designated(old_origin_[axis]);
            if (line < first || line > deletion.lines.Last()) {
                if (line >= first) ++shifted;
                part.Designate(line < first ? line : line - count, new_origin_[axis]);
            } else if (shrinking == &token.corners[index]) {
                part.Designate(first - 1, new_origin_.row);
                result_.stale = true;
            } else if (const std::optional<int32_t> row = RetreatedRow(before, index, deletion.lines)) {
                part.Designate(*row, new_origin_.row);
                NoteLoss();
            } else {
                Kill(part);
            }
        }
        // A list that grows again widens the ranges over all of it, and no others.
        const bool grows = FindEndOfList(token, deletion.list_start, first - 1, new_origin_) != nullptr;
        if (grows != (shrinking != nullptr)) NoteLoss();
        NoteShifted(token, shifted);
    }

    void Adjust(tsReferenceToken& token, const tsBlockMove& move) {
        if (old_origin_ != new_origin_) result_.stale = true;
        const bool stays = WouldTear(token, move);
        if (stays) result_.stale = true;
        const bool may_lose_end = MayLoseItsEnd(token, move);
        for (tsTokenCellRef& corner : Corners(token)) {
            const tsCellPosition designated = DesignatedCell(corner);
            const bool is_spared = move.Spares(designated);
            // The column may be unlinked by the time the block moves back.
            if (is_spared) NoteLoss();
            const tsCellPosition cell = stays || is_spared ? kNowhere : designated;
            const bool moves = move.source.Contains(cell);
            const bool leaves = moves && LeavesSheet(cell, move);
            if (move.overwritten.Contains(cell) || (leaves && !may_lose_end)) {
                Kill(corner.column);
                Kill(corner.row);
                continue;
            }
            if (moves) result_.stale = true;
            // Moving the block back would drag such a reference along.
            const tsCellPosition place = move.shift ? cell : designated;
            if (leaves || (!moves && move.destination.Contains(place))) NoteLoss();
            for (const Axis axis : kBothAxes) {
                if (!corner[axis].IsPlain()) continue;
                int64_t line = corner[axis].Designated(old_origin_[axis]);
                if (moves) line += move.Distance()[axis];
                if (leaves) line = std::min<int64_t>(line, extent_.last_cell[axis]);
                corner[axis].Designate(line, new_origin_[axis]);
            }
        }
    }

    void Adjust(tsReferenceToken&, const tsReordering&) {}

private:
    static std::span<tsTokenCellRef> Corners(tsReferenceToken& token) {
        return std::span(token.corners).first(token.count);
    }

    /// A range of which one corner shifted has changed its size.
    void NoteShifted(const tsReferenceToken& token, int32_t shifted) {
        if (shifted != 0 && shifted != token.count) result_.stale = true;
    }

    /// The lower corner of a range that takes in all of the list in these rows, and ends with it; else null.
    static const tsTokenCellRef* FindEndOfList(const tsReferenceToken& range, int32_t start, int32_t end,
                                               tsCellPosition origin) {
        const tsRefPart& first = range.corners[0].row;
        const tsRefPart& last = range.corners[1].row;
        if (start == 0 || end < start || range.count == 1 || !first.IsPlain() || !last.IsPlain())
            return nullptr;
        const int lower = last.Designated(origin.row) >= first.Designated(origin.row) ? 1 : 0;
        const tsRefPart& bottom = range.corners[lower].row;
        const bool takes_in_all = range.corners[1 - lower].row.Designated(origin.row) <= start &&
                                  bottom.Designated(origin.row) == end;
        const bool ends_here = bottom.IsOffset() && end == origin.row;
        return takes_in_all && !ends_here ? &range.corners[lower] : nullptr;
    }

    /// For a range over all of a list that has lost its last row: from now on it goes by the records, and
    /// takes in those that come.
    void NameRecords(tsReferenceToken& range, const tsTokenCellRef& lower, int32_t list_start) {
        for (tsTokenCellRef& corner : range.corners) {
            const int32_t row = corner.row.Designated(old_origin_.row);
            if (&corner == &lower) {
                corner.row = {kLastLinkedRow, tsRefMode::kLinkedRow};
            } else if (row == list_start) {
                corner.row = {kFirstLinkedRow, tsRefMode::kLinkedRow};
            } else {
                corner.row.Designate(row, new_origin_.row);
            }
        }
        result_.stale = true;
    }

    void NoteLoss() { result_.stale = result_.damaged = true; }

    void Kill(tsRefPart& part) {
        part.dead = true;
        NoteLoss();
    }

    /// Where a corner of a range goes whose row is deleted while the other corner keeps its own. Somebody who
    /// points at a range from its end to its start gets the lower corner first.
    [[nodiscard]] std::optional<int32_t> RetreatedRow(const tsReferenceToken& range, int32_t index,
                                                      const tsLineSpan& deleted) const {
        if (deleted.axis != Axis::kRows || range.count == 1 || !range.corners[index].row.IsOffset()) {
            return std::nullopt;
        }
        const auto other = range.corners[1 - index].DesignatedRow(old_origin_.row, extent_.linked_rows);
        if (other && *other > deleted.Last()) return deleted.first;
        if (other && *other < deleted.first) return deleted.first - 1;
        return std::nullopt;
    }

    /// `kNowhere` for a reference that designates nothing.
    [[nodiscard]] tsCellPosition DesignatedCell(const tsTokenCellRef& reference) const {
        const tsDecodedReference decoded = DecodeReference(reference, old_origin_, extent_);
        return decoded.error == tsFormulaError::kNone ? decoded.cell : kNowhere;
    }

    /// Whether the move leaves a part of the range where it is. Of a shift, only the lines beside it count:
    /// the range grows or shrinks with the cells that come or go in it.
    [[nodiscard]] bool WouldTear(const tsReferenceToken& range, const tsBlockMove& move) const {
        if (range.count == 1) return false;
        const auto corners = std::span(range.corners);
        // No formula is told of what moves in a range that has lost a corner.
        if (std::ranges::any_of(corners, &tsTokenCellRef::IsDead)) return true;
        if (!move.shift) {
            return std::ranges::any_of(range.corners, [&](const tsTokenCellRef& corner) {
                const tsCellPosition cell = DesignatedCell(corner);
                return !move.source.Contains(cell) || move.Spares(cell);
            });
        }
        const Axis across = Across(*move.shift);
        const auto is_beside = [&](const tsTokenCellRef& corner) {
            const int32_t line = DesignatedCell(corner)[across];
            return line > 0 && (line < move.source.First(across) || line > move.source.Last(across));
        };
        return is_beside(range.corners[0]) || is_beside(range.corners[1]);
    }

    /// Whether a shift pushes the end of a range off the sheet, where it has nothing to lose, and not its
    /// start.
    [[nodiscard]] bool MayLoseItsEnd(const tsReferenceToken& range, const tsBlockMove& move) const {
        if (!move.shift || range.count == 1) return false;
        return std::ranges::any_of(range.corners, [&](const tsTokenCellRef& corner) {
            const tsCellPosition cell = DesignatedCell(corner);
            return !move.source.Contains(cell) || !LeavesSheet(cell, move);
        });
    }

    [[nodiscard]] bool LeavesSheet(tsCellPosition cell, const tsBlockMove& move) const {
        return std::any_of(kBothAxes.begin(), kBothAxes.end(), [&](Axis axis) {
            const int64_t line = int64_t{cell[axis]} + move.Distance()[axis];
            return line < 1 || line > extent_.last_cell[axis];
        });
    }

    tsCellPosition old_origin_;
    tsCellPosition new_origin_;
    const tsSheetExtent& extent_;
    tsAdjustedReferences& result_;
};

}  // namespace

tsReferenceList GetReferences(const tsEncodedFormula& formula) {
    tsReferenceList references;
    for (const tsToken token : formula.Tokens()) {
        if (!IsOwnReference(token)) continue;
        tsReferenceToken& reference = references.emplace_back();
        reference.count = token.ReferenceCount();
        for (int32_t index = 0; index < reference.count; ++index)
            reference.corners[index] = token.Reference(index);
    }
    return references;
}

void SetReferences(tsEncodedFormula& formula, const tsReferenceList& references) {
    formula = formula.Unshared();
    auto reference = references.begin();
    for (const tsToken token : formula.Tokens()) {
        if (!IsOwnReference(token)) continue;
        for (int32_t index = 0; index < reference->count; ++index) {
            formula.SetReference(token, index, reference->corners[index]);
        }
        ++reference;
    }
}

tsAdjustedReferences AdjustReferences(tsReferenceList references, tsCellPosition from, tsCellPosition to,
                                      const tsSheetChange& change, const tsSheetExtent& extent) {
    tsAdjustedReferences result{std::move(references)};
    Adjuster adjuster(from, to, extent, result);
    for (tsReferenceToken& token : result.references)
        std::visit([&](const auto& kind_of_change) { adjuster.Adjust(token, kind_of_change); }, change);
    return result;
}
