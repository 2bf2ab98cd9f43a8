/*
 * Sorts what formulas read into several stores and searches these for the formulas that a block
 * concerns. Adding, removing and suspending all walk the tokens in `Apply`, which keeps single
 * cells in `cells_` and passes ranges and linked rows on to `ApplyToRange`. Taking a formula out
 * computes its keys anew, so it needs the same position, the same formula object and the depth
 * stated last. Readers by name are kept apart in `named_cells_`, and `CollectDependents` does not
 * report them.
 */
#include "model/formula/dependencies/dependent_index.h"

#include <algorithm>
#include <tuple>

#include "model/formula/code/encoded_formula.h"

namespace {

bool IsUsable(const tsTokenCellRef& reference) {
    return reference.column.IsPlain() && (reference.row.IsPlain() || reference.IsLinkedRow());
}

bool IsAbsolute(const tsTokenCellRef& reference) {
    return reference.column.mode == tsRefMode::kAbsolute && reference.row.mode == tsRefMode::kAbsolute;
}

}  // namespace

// The empty depth stands for the end of the sheet, which `Remove` also assumes by default. After
// `ChangeDepth`, the new depth has to be passed there instead.
void tsDependentIndex::Add(tsCellPosition position, const tsEncodedFormula& formula) {
    Apply(Edit::kAdd, position, formula, {});
}

void tsDependentIndex::Remove(tsCellPosition position, const tsEncodedFormula& formula, tsReadDepth depth) {
    Apply(Edit::kRemove, position, formula, depth);
}

// Also resets `reach_`, which stays as wide as it was when formulas are removed one by one.
void tsDependentIndex::Clear() {
    *this = {};
}

void tsDependentIndex::Suspend(tsCellPosition position, const tsEncodedFormula& formula, tsReadDepth depth) {
    Apply(Edit::kSuspend, position, formula, depth);
}

void tsDependentIndex::ChangeDepth(tsCellPosition position, const tsEncodedFormula& formula,
                                   tsReadDepth before, tsReadDepth after) {
    for (const tsToken token : formula.Tokens()) {
        if (token.Code() != TSFormulaToken::kCellRange) continue;
        const tsTokenCellRef first = token.Reference(0);
        const tsTokenCellRef second = token.Reference(1);
        // Other ranges are stored without a depth, so there is nothing to move.
        if (!IsAbsolute(first) || !IsAbsolute(second)) continue;
        // Suspending keeps the range listed even if this was its last reader. Adding then only
        // files the reader under its new depth, and the rectangle need not be taken out and
        // inserted again.
        ApplyToRange(Edit::kSuspend, ReaderOf(position, formula), before, first, second);
        ApplyToRange(Edit::kAdd, ReaderOf(position, formula), after, first, second);
    }
}

void tsDependentIndex::AddNameReader(tsCellPosition position, tsCellPosition named) {
    const CellDependency dependency{named, position};
    // A formula may be evaluated repeatedly before its entry is taken, and one entry is enough.
    if (!named_cells_.Contains(dependency)) named_cells_.Insert(dependency);
}

void tsDependentIndex::TakeNameReaders(const tsRange& block, std::vector<tsCellPosition>& dependents) {
    if (named_cells_.IsEmpty() || block.IsEmpty()) return;
    // The matches are copied out first, because erasing would shift the records that the search is
    // walking over.
    std::vector<CellDependency> taken;
    ForEachInBlock(named_cells_, block, &CellDependency::read,
                   [&](const CellDependency& dependency) { taken.push_back(dependency); });
    for (; !taken.empty(); taken.pop_back()) {
        named_cells_.Erase(taken.back());
        dependents.push_back(taken.back().dependent);
    }
}

// The address tells two formulas at one position apart, so the object must not move between adding
// and removing. The division drops low bits that are zero anyway: with an alignment of 8, the 32
// bits repeat only after 32 GiB.
tsDependentIndex::Reader tsDependentIndex::ReaderOf(tsCellPosition position,
                                                    const tsEncodedFormula& formula) {
    return {position,
            static_cast<uint32_t>(reinterpret_cast<uintptr_t>(&formula) / alignof(tsEncodedFormula))};
}

void tsDependentIndex::Apply(Edit edit, tsCellPosition position, const tsEncodedFormula& formula,
                             tsReadDepth depth) {
    for (const tsToken token : formula.Tokens()) {
        if (token.ReferenceCount() == 0 || IsQualifiedToken(token.Code())) continue;
        const tsTokenCellRef first = token.Reference(0);
        // A lone reference to a linked row becomes a range from itself to itself: with a count of
        // 1, the second corner is `Reference(0)` again.
        if (token.ReferenceCount() == 2 || first.IsLinkedRow()) {
            ApplyToRange(edit, ReaderOf(position, formula), depth, first,
                         token.Reference(token.ReferenceCount() - 1));
        } else if (IsUsable(first)) {
            // A formula that names a cell twice inserts two equal records, and showing it again
            // erases both.
            const CellDependency dependency{first.Designated(position), position};
            if (edit == Edit::kAdd) {
                ExtendReach(tsRange::OfCell(dependency.read));
                cells_.Insert(dependency);
            } else {
                cells_.Erase(dependency);
            }
        }
    }
}

void tsDependentIndex::ApplyToRange(Edit edit, Reader reader, tsReadDepth depth, const tsTokenCellRef& first,
                                    const tsTokenCellRef& second) {
    if (!IsUsable(first) || !IsUsable(second)) return;
    tsRange read = tsRange::Between(first.Designated(reader.position), second.Designated(reader.position));
    VRectIndex<Reader>* index = &ranges_;
    if (first.IsLinkedRow() || second.IsLinkedRow()) {
        // With the rows dropped from the key, a removal still finds the entry after the linked
        // rows have changed.
        read = tsRange::OfLines(Axis::kColumns, read.left, read.right);
        index = first.IsLinkedRow() && second.IsLinkedRow() ? &linked_ : &half_linked_;
    }
    // Relative references may point beyond the sheet. Adding and removing clip alike, so they
    // arrive at the same rectangle.
    read.IntersectWith(tsRange::WholeSheet());
    const bool is_shared = IsAbsolute(first) && IsAbsolute(second);
    if (edit == Edit::kAdd) {
        ExtendReach(read);
        is_shared ? absolute_ranges_.Add(read, reader.position, depth) : index->Add(read, reader);
    } else if (is_shared && edit == Edit::kSuspend) {
        absolute_ranges_.RemoveForNow(read, reader.position, depth);
    } else {
        is_shared ? absolute_ranges_.Remove(read, reader.position, depth) : index->Remove(read, reader);
    }
}

void tsDependentIndex::ExtendReach(const tsRange& read) {
    reach_ = reach_.IsEmpty() ? read : reach_.Union(read);
}

void tsDependentIndex::CollectDependents(const tsRange& block, tsLinkedRows linked_rows,
                                         std::vector<tsCellPosition>& dependents, Readers readers) const {
    const auto collect = [&](const tsRange&, Reader reader) { dependents.push_back(reader.position); };
    const auto collect_position = [&](const tsRange&, tsCellPosition reader) {
        dependents.push_back(reader);
    };
    // `reach_` does not shrink on removal. It may let a needless search through, but it does not
    // hide a reader.
    if (reach_.Intersects(block)) {
        ForEachInBlock(cells_, block, &CellDependency::read,
                       [&](const CellDependency& dependency) { dependents.push_back(dependency.dependent); });
        ranges_.ForEachIntersecting(block, collect);
        // Depths count steps of 1024 rows. A block that starts in row 2000 asks for step 2, which
        // leaves out formulas that stopped in step 1; row 0 asks for step 1.
        const auto least = tsReadDepth::DownTo(readers == Readers::kAll ? 0 : block.top);
        absolute_ranges_.ForEachIntersecting(block, least, collect_position);
    }
    const tsRange columns = tsRange::OfLines(Axis::kColumns, block.left, block.right);
    // The plain end may lie outside the linked rows, so these readers are reported whatever rows
    // the block has.
    half_linked_.ForEachIntersecting(columns, collect);
    // For linked rows 5 to 9, a block of rows 9 to 12 passes, and one of rows 10 to 12 does not.
    if (block.top <= linked_rows.end && block.bottom >= linked_rows.first) {
        linked_.ForEachIntersecting(columns, collect);
    }
}

std::vector<tsDependentIndex::Dependency> tsDependentIndex::ListDependencies() const {
    std::vector<Dependency> list;
    const auto sort = [&] {
        // Comparing all fields brings equal entries together, as `std::unique` needs.
        std::ranges::sort(list, {}, [](const Dependency& d) {
            return std::tie(d.dependent, d.is_range, d.read.left, d.read.right, d.read.top, d.read.bottom);
        });
    };
    absolute_ranges_.ForEachIntersecting(tsRange::WholeSheet(), tsReadDepth::DownTo(0),
                                         [&](const tsRange& read, tsCellPosition reader) {
                                             list.push_back({reader, true, read});
                                         });
    // Such a range is listed as often as the formula names it.
    sort();
    // This comes before the other stores are appended, so that only the shared ranges lose their
    // repetitions.
    list.erase(std::unique(list.begin(), list.end()), list.end());

    ranges_.ForEachIntersecting(tsRange::WholeSheet(), [&](const tsRange& read, Reader reader) {
        list.push_back({reader.position, true, read});
    });
    cells_.VisitFrom(CellDependency(), [&](const CellDependency& dependency) {
        list.push_back({dependency.dependent, false, tsRange::OfCell(dependency.read)});
        return true;
    });
    sort();
    return list;
}
