#pragma once

#include <compare>
#include <map>

#include "model/cells/range.h"
#include "model/formula/dependencies/read_depth.h"
#include "views/grid/sorted_blocks.h"

/// The positions of formulas, by how deep they read: down a column, in little more than four bytes each. One
/// that was added twice has to be removed twice.
class tsFormulaRows {
public:
    void Add(tsCellPosition formula, tsReadDepth depth) {
        lists_[{depth, formula.column}].Insert(formula.row);
    }

    void Remove(tsCellPosition formula, tsReadDepth depth) {
        const auto list = lists_.find({depth, formula.column});
        if (list == lists_.end()) return;
        list->second.Erase(formula.row);
        if (list->second.IsEmpty()) lists_.erase(list);
    }
    [[nodiscard]] bool IsEmpty() const { return lists_.empty(); }

    /// Calls `visit(position)` for those that read at least as deep as `least`.
    template <typename Visitor>
    void ForEachFrom(tsReadDepth least, Visitor visit) const {
        for (auto list = lists_.lower_bound({least, 0}); list != lists_.end(); ++list)
            VisitRows(*list, 1, kEndOfSheet, visit);
    }
    /// Calls `visit(position)` for those in `block` that read to the end of the sheet.
    template <typename Visitor>
    void ForEachIn(const tsRange& block, Visitor visit) const {
        for (auto list = lists_.lower_bound({tsReadDepth(), block.left});
             list != lists_.end() && list->first.column <= block.right; ++list)
            VisitRows(*list, block.top, block.bottom, visit);
    }

private:
    struct Key {
        tsReadDepth depth;
        int32_t column;

        friend auto operator<=>(const Key&, const Key&) = default;
    };
    using Lists = std::map<Key, VSortedBlocks<int32_t>>;

    template <typename Visitor>
    static void VisitRows(const Lists::value_type& list, int32_t first, int32_t last, Visitor& visit) {
        list.second.VisitFrom(first, [&](int32_t row) {
            if (row > last) return false;
            visit(tsCellPosition{list.first.column, row});
            return true;
        });
    }

    Lists lists_;  // None is empty.
};
