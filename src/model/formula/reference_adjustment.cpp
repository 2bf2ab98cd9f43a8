#include "model/formula/reference_adjustment.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <utility>

#include "model/cells/cell_move.h"
#include "model/formula/code/encoded_formula.h"

namespace {

/// No range contains it.
constexpr tsCellPosition kNowhere{-1, -1};

bool IsOwnReference(tsToken token) {
    return token.Code() == TSFormulaToken::kCellRef || token.Code() == TSFormulaToken::kCellRange;
}

int32_t Displacement(const tsBlockMove& move, Axis axis) {
    return move.destination.First(axis) - move.source.First(axis);
}

/// The part of the move that takes this cell away, or with `&tsBlockMove::destination` the one that brings
/// what is in it then. Null for none.
const tsBlockMove* FindPart(const tsBlockMove& move, tsCellPosition cell,
                            tsRange tsBlockMove::*side = &tsBlockMove::source) {
    const tsBlockMove* found = nullptr;
    move.ForEachPart([&](const tsBlockMove& part) {
        if ((part.*side).Contains(cell)) found = &part;
    });
    return found;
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
        const bool is_list_left = first > deletion.list_start;
        const tsTokenCellRef* shrinking =
            is_list_left ? FindEndOfList(token, deletion.list_start, deletion.lines.Last(), old_origin_)
                         : nullptr;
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
                result_.stale = result_.irreversible = true;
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
            const tsBlockMove* part = FindPart(move, cell);
            const bool leaves = part && LeavesSheet(cell, *part);
            if (move.overwritten.Contains(cell) || (leaves && !may_lose_end)) {
                Kill(corner.column);
                Kill(corner.row);
                continue;
            }
            if (part) result_.stale = true;
            // By the time the cells move back, a program may have parted those of a range.
            if (token.count > 1 && (stays ? Changes(move, designated) : part && !move.shift))
                result_.irreversible = true;
            // Moving the block back would drag such a reference along.
            const tsCellPosition place = move.shift ? cell : designated;
            if (leaves || (!part && FindPart(move, place, &tsBlockMove::destination))) NoteLoss();
            for (const Axis axis : kBothAxes) {
                if (!corner[axis].IsPlain()) continue;
                int64_t line = corner[axis].Designated(old_origin_[axis]);
                if (part) line += Displacement(*part, axis);
                if (leaves) line = std::min<int64_t>(line, extent_.last_cell[axis]);
                corner[axis].Designate(line, new_origin_[axis]);
            }
        }
    }

    void Adjust(tsReferenceToken&, const tsReordering&) { result_.stale = true; }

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

    void NoteLoss() { result_.stale = result_.irreversible = result_.damaged = true; }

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

    /// Whether something else is in the cell then.
    static bool Changes(const tsBlockMove& move, tsCellPosition cell) {
        return FindPart(move, cell) || FindPart(move, cell, &tsBlockMove::destination) ||
               move.overwritten.Contains(cell);
    }

    /// Whether the move leaves a part of the range where it is. Of a shift, only the lines beside it count:
    /// the range grows or shrinks with the cells that come or go in it.
    [[nodiscard]] bool WouldTear(const tsReferenceToken& range, const tsBlockMove& move) const {
        if (range.count == 1) return false;
        const auto corners = std::span(range.corners);
        // No formula is told of what moves in a range that has lost a corner.
        if (std::ranges::any_of(corners, &tsTokenCellRef::IsDead)) return true;
        if (move.is_of_lines) return false;
        if (!move.shift) {
            return std::ranges::any_of(range.corners, [&](const tsTokenCellRef& corner) {
                const tsCellPosition cell = DesignatedCell(corner);
                return !FindPart(move, cell) || move.Spares(cell);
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
            const int64_t line = int64_t{cell[axis]} + Displacement(move, axis);
            return line < 1 || line > extent_.last_cell[axis];
        });
    }

    tsCellPosition old_origin_;
    tsCellPosition new_origin_;
    const tsSheetExtent& extent_;
    tsAdjustedReferences& result_;
};

}  // namespace

bool tsBlockMove::Spares(tsCellPosition cell) const {
    const auto is_linked = [this](tsCellPosition place) {
        return std::ranges::any_of(linked, [&](const tsRange& range) { return range.Contains(place); });
    };
    const tsCellPosition distance{Displacement(*this, Axis::kColumns), Displacement(*this, Axis::kRows)};
    return is_linked(cell) || (source.Contains(cell) && is_linked(MovedCell(cell, distance))) ||
           std::ranges::any_of(others, [&](const tsBlockMove& part) { return part.Spares(cell); });
}

std::vector<tsRange*> tsBlockMove::GetRanges() {
    std::vector<tsRange*> ranges{&source, &destination, &overwritten};
    for (tsRange& range : linked) ranges.push_back(&range);
    for (tsBlockMove& part : others) std::ranges::copy(part.GetRanges(), std::back_inserter(ranges));
    return ranges;
}

bool AreAlike(const tsReferenceToken& one, const tsReferenceToken& other) {
    const auto is_dead = [](const tsReferenceToken& reference) {
        return std::ranges::any_of(std::span(reference.corners).first(reference.count),
                                   &tsTokenCellRef::IsDead);
    };
    return one == other || (one.count == other.count && is_dead(one) && is_dead(other));
}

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

tsCellPosition PositionBefore(tsCellPosition position, const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change)) {
        const auto [axis, first, count] = insertion->lines;
        if (position[axis] >= first) position[axis] -= count;
    } else if (const auto* deletion = std::get_if<tsDeletion>(&change)) {
        const auto [axis, first, count] = deletion->lines;
        if (position[axis] >= first) position[axis] += count;
    } else if (const auto* move = std::get_if<tsBlockMove>(&change)) {
        const tsBlockMove* part = FindPart(*move, position, &tsBlockMove::destination);
        if (!part) return position;
        for (const Axis axis : kBothAxes) position[axis] -= Displacement(*part, axis);
    } else if (const auto& [axis, range, places] = std::get<tsReordering>(change); range.Contains(position)) {
        const int32_t place = position[axis] - range.First(axis);
        position[axis] =
            range.First(axis) + static_cast<int32_t>(std::ranges::find(*places, place) - places->begin());
    }
    return position;
}

std::optional<tsCellPosition> PositionAfter(tsCellPosition position, const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change))
        return CellAfter(position, insertion->lines);
    if (const auto* deletion = std::get_if<tsDeletion>(&change)) {
        const tsLineSpan& lines = deletion->lines;
        if (position[lines.axis] < lines.first) return position;
        if (position[lines.axis] <= lines.Last()) return std::nullopt;
        position[lines.axis] -= lines.count;
        return position;
    }
    if (const auto* reordering = std::get_if<tsReordering>(&change)) {
        const auto& [axis, range, places] = *reordering;
        if (!range.Contains(position)) return position;
        const int32_t place = (*places)[position[axis] - range.First(axis)];
        if (place < 0) return std::nullopt;
        position[axis] = range.First(axis) + place;
        return position;
    }
    const auto& move = std::get<tsBlockMove>(change);
    if (const tsBlockMove* part = FindPart(move, position)) {
        for (const Axis axis : kBothAxes) position[axis] += Displacement(*part, axis);
        return position;
    }
    const bool is_lost =
        FindPart(move, position, &tsBlockMove::destination) || move.overwritten.Contains(position);
    return is_lost ? std::nullopt : std::optional(position);
}

tsChangeMark tsChangeMark::Of(const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change))
        return {Kind::kInsertion, insertion->lines};
    if (const auto* deletion = std::get_if<tsDeletion>(&change)) return {Kind::kDeletion, deletion->lines};
    return {std::holds_alternative<tsBlockMove>(change) ? Kind::kMove : Kind::kReordering};
}

bool tsChangeMark::IsReversedBy(const tsSheetChange& later) const {
    const auto [later_kind, later_lines] = Of(later);
    if (kind == Kind::kMove) return later_kind == Kind::kMove;
    const Kind opposite = kind == Kind::kInsertion ? Kind::kDeletion : Kind::kInsertion;
    return kind != Kind::kReordering && later_kind == opposite && lines.axis == later_lines.axis &&
           lines.first == later_lines.first && lines.count == later_lines.count;
}

bool tsRevivalList::IsUndoneBy(const tsSheetChange& later, tsCellPosition new_position) const {
    return change.IsReversedBy(later) && new_position == position;
}

tsAdjustedReferences AdjustReferences(tsReferenceList references, tsCellPosition from, tsCellPosition to,
                                      const tsSheetChange& change, const tsSheetExtent& extent,
                                      const tsRevivalList* revivals) {
    tsAdjustedReferences result{std::move(references)};
    Adjuster adjuster(from, to, extent, result);
    const bool may_revive =
        revivals && revivals->adjusted.size() == result.references.size() && revivals->IsUndoneBy(change, to);
    for (size_t index = 0; index < result.references.size(); ++index) {
        tsReferenceToken& token = result.references[index];
        if (may_revive && AreAlike(token, revivals->adjusted[index])) {
            token = revivals->references[index];
            // Lines may have come beside those that return, and would make the reverse change another one.
            result.stale = result.irreversible = true;
        } else {
            std::visit([&](const auto& kind_of_change) { adjuster.Adjust(token, kind_of_change); }, change);
        }
    }
    return result;
}
