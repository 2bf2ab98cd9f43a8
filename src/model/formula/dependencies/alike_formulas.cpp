/*
 * Groups formulas that share their code, and finds the readers of a block by working backwards:
 * from each reference it derives the rectangle in which a formula must stand to meet the block.
 * Add creates a group when there are enough copies and lists the position among the readers of
 * references, of fixed ranges, or both. CollectDependents searches the first by rectangle and
 * takes the second by depth, since a fixed range is the same from everywhere. Emptied groups stay
 * until their room is needed.
 */
#include "model/formula/dependencies/alike_formulas.h"

#include <algorithm>
#include <functional>

#include "core/saturated.h"

namespace {

constexpr size_t kMostGroups = 32;
constexpr size_t kMostReferences = 4;
/// A formula with fewer copies is not worth a group.
constexpr uint32_t kFewestCopies = 8;

bool IsFixed(const tsTokenCellRef& reference) {
    return !reference.column.IsOffset() && !reference.row.IsOffset();
}

// Lines from first to last, both included; a first greater than the last, as in {1, 0}, means
// none.
struct Span {
    int32_t first = 1;
    int32_t last = kEndOfSheet;
};

/// The lines in which a formula has to stand for its reference to meet those from `first` to `last`.
Span OriginsThatMeet(int32_t first, int32_t last, const tsRefPart& one, const tsRefPart& other) {
    constexpr Span kAll;
    constexpr Span kNone{1, 0};
    const auto [least, most] = std::minmax({one.value, other.value});
    if (!one.IsOffset() && !other.IsOffset()) return least <= last && most >= first ? kAll : kNone;
    if (one.IsOffset() && other.IsOffset())
        return {Saturated(int64_t{first} - most), Saturated(int64_t{last} - least)};

    const int32_t line = one.IsOffset() ? other.value : one.value;
    const int32_t distance = one.IsOffset() ? one.value : other.value;
    if (line < first) return {Saturated(int64_t{first} - distance), kEndOfSheet};
    if (line > last) return {1, Saturated(int64_t{last} - distance)};
    return kAll;
}

}  // namespace

bool tsAlikeFormulas::Group::TakeReferences() {
    for (const tsToken token : formula.Tokens()) {
        if (token.ReferenceCount() == 0 || IsQualifiedToken(token.Code())) continue;
        const bool is_range = token.ReferenceCount() == 2;
        // A single cell is kept as a block with two equal corners, so the search needs no case for
        // it.
        const Reference reference{token.Reference(0), token.Reference(is_range ? 1 : 0)};
        const auto& [first, second] = reference;
        if (!first.IsPlain() || !second.IsPlain()) return false;
        // A fixed single cell goes with the references, as read depth concerns ranges only.
        if (is_range && IsFixed(first) && IsFixed(second)) {
            fixed_ranges.push_back(tsRange::Between({first.column.value, first.row.value},
                                                    {second.column.value, second.row.value}));
        } else {
            references.push_back(reference);
        }
    }
    const size_t count = references.size() + fixed_ranges.size();
    return count > 0 && count <= kMostReferences;
}

void tsAlikeFormulas::Group::ExtendReach(tsCellPosition reader) {
    // The reach only grows, and Remove does not shrink it. One that is too large costs a needless
    // search but misses no reader.
    for (const auto& [first, second] : references) {
        const tsRange read = tsRange::Between(first.Designated(reader), second.Designated(reader));
        reach = reach.IsEmpty() ? read : reach.Union(read);
    }
}

bool tsAlikeFormulas::Add(tsCellPosition position, const tsEncodedFormula& formula) {
    Group* group = FindGroup(formula);
    // The number of copies matters only for creating a group; an existing one takes every further
    // copy.
    if (!group && formula.CopyCount() >= kFewestCopies) group = AddGroup(formula);
    if (!group) return false;
    if (!group->references.empty()) {
        group->readers.Add(position, {});
        group->ExtendReach(position);
    }
    // Listed at the default depth until ChangeDepth moves it.
    if (!group->fixed_ranges.empty()) group->range_readers.Add(position, {});
    return true;
}

void tsAlikeFormulas::Remove(tsCellPosition position, const tsEncodedFormula& formula, tsReadDepth depth) {
    Group* group = FindGroup(formula);
    if (!group) return;
    group->readers.Remove(position, {});
    // The depth must be the one under which the position is listed now.
    group->range_readers.Remove(position, depth);
}

void tsAlikeFormulas::ChangeDepth(tsCellPosition position, const tsEncodedFormula& formula,
                                  tsReadDepth before, tsReadDepth after) {
    Group* group = FindGroup(formula);
    if (!group || group->fixed_ranges.empty()) return;
    // In this order, as adding may run out of memory.
    group->range_readers.Add(position, after);
    group->range_readers.Remove(position, before);
}

void tsAlikeFormulas::CollectDependents(const tsRange& block, tsReadDepth least,
                                        std::vector<tsCellPosition>& dependents) const {
    if (block.IsEmpty()) return;
    const auto collect = [&](tsCellPosition position) { dependents.push_back(position); };
    for (const Group& group : groups_) {
        if (group.reach.Intersects(block)) {
            for (const auto& [first, second] : group.references) {
                // Columns and rows are independent, so the two spans together bound a rectangle of
                // origins. For a reference one column to the left in the same row, the block A5
                // gives just B5.
                const Span columns = OriginsThatMeet(block.left, block.right, first.column, second.column);
                const Span rows = OriginsThatMeet(block.top, block.bottom, first.row, second.row);
                group.readers.ForEachIn({columns.first, rows.first, columns.last, rows.last}, collect);
            }
        }
        const auto is_met = [&](const tsRange& range) { return range.Intersects(block); };
        // One test for all the ranges, so a formula is appended once here even if several of them
        // meet the block.
        if (std::ranges::any_of(group.fixed_ranges, is_met)) group.range_readers.ForEachFrom(least, collect);
    }
}

tsAlikeFormulas::Group* tsAlikeFormulas::FindGroup(const tsEncodedFormula& formula) {
    const auto group =
        std::ranges::find_if(groups_, [&](const Group& known) { return known.formula.IsCopyOf(formula); });
    return group == groups_.end() ? nullptr : &*group;
}

tsAlikeFormulas::Group* tsAlikeFormulas::AddGroup(const tsEncodedFormula& formula) {
    // Erasing and adding can both move groups, so a pointer to a group must not be kept across
    // this call.
    if (groups_.size() == kMostGroups) std::erase_if(groups_, std::mem_fn(&Group::IsEmpty));
    if (groups_.size() == kMostGroups) return nullptr;
    Group group{formula};
    // The references are taken before the group is stored, so a refused formula uses up no room.
    return group.TakeReferences() ? &groups_.emplace_back(std::move(group)) : nullptr;
}
