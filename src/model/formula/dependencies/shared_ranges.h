#pragma once

#include <unordered_map>
#include <variant>

#include "model/cells/range.h"
#include "model/formula/dependencies/formula_rows.h"
#include "views/grid/rect_index.h"

/// Finds the formulas that read a cell, for ranges that many of them have in common: it lists each range
/// once. Changes below the depth down to which a formula reads the range do not find it.
///
/// What was added twice has to be removed twice.
class tsSharedRanges {
public:
    void Add(const tsRange& range, tsCellPosition reader, tsReadDepth depth) {
        if (range.IsEmpty()) return;
        const auto [entry, is_new] = readers_.try_emplace(range);
        if (is_new) places_.Add(range, {});
        entry->second.Add(reader, depth);
    }

    /// Removes a reader as it was added.
    void Remove(const tsRange& range, tsCellPosition reader, tsReadDepth depth) {
        const auto entry = readers_.find(range);
        if (entry == readers_.end()) return;
        entry->second.Remove(reader, depth);
        if (!entry->second.IsEmpty()) return;
        places_.Remove(range, {});
        readers_.erase(entry);
    }
    /// For a reader that will come back: keeps the range listed, though it may have no readers left. To be
    /// followed by `Remove` or `Add`.
    void RemoveForNow(const tsRange& range, tsCellPosition reader, tsReadDepth depth) {
        const auto entry = readers_.find(range);
        if (entry != readers_.end()) entry->second.Remove(reader, depth);
    }

    /// Calls `visit(range, reader)` for the readers of ranges that meet `block`, in no useful order. Those
    /// that read less deep than `least` are left out.
    template <typename Visitor>
    void ForEachIntersecting(const tsRange& block, tsReadDepth least, Visitor&& visit) const {
        places_.ForEachIntersecting(block, [&](const tsRange& range, std::monostate) {
            readers_.at(range).ForEachFrom(least, [&](tsCellPosition reader) { visit(range, reader); });
        });
    }

private:
    struct Hash {
        size_t operator()(const tsRange& range) const noexcept {
            return VCellPositionHash()(range.TopLeft()) * 31 + VCellPositionHash()(range.BottomRight());
        }
    };

    std::unordered_map<tsRange, tsFormulaRows, Hash> readers_;
    VRectIndex<std::monostate> places_;
};
