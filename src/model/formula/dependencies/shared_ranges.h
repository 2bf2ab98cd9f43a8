#pragma once

#include <map>
#include <unordered_map>
#include <variant>

#include "model/cells/range.h"
#include "model/formula/dependencies/read_depth.h"
#include "views/grid/rect_index.h"
#include "views/grid/sorted_blocks.h"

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
        entry->second[{depth, reader.column}].Insert(reader.row);
    }

    /// As it was added.
    void Remove(const tsRange& range, tsCellPosition reader, tsReadDepth depth) {
        const auto entry = readers_.find(range);
        if (entry == readers_.end()) return;
        Readers& readers = entry->second;
        if (!TakeOut(readers, reader, depth)) return;
        std::erase_if(readers, [](const auto& group) { return group.second.IsEmpty(); });
        if (!readers.empty()) return;
        places_.Remove(range, {});
        readers_.erase(entry);
    }
    /// For a reader that will come back: keeps the range listed, though it may have no readers left. To be
    /// followed by `Remove` or `Add`.
    void RemoveForNow(const tsRange& range, tsCellPosition reader, tsReadDepth depth) {
        const auto entry = readers_.find(range);
        if (entry != readers_.end()) TakeOut(entry->second, reader, depth);
    }

    /// Calls `visit(range, reader)` for the readers of ranges that meet `block`, in no useful order. Those
    /// that read less deep than `least` are left out.
    template <typename Visitor>
    void ForEachIntersecting(const tsRange& block, tsReadDepth least, Visitor&& visit) const {
        places_.ForEachIntersecting(block, [&](const tsRange& range, std::monostate) {
            const Readers& readers = readers_.at(range);
            for (auto group = readers.lower_bound({least, 0}); group != readers.end(); ++group) {
                group->second.VisitFrom(0, [&](int32_t row) {
                    visit(range, tsCellPosition{group->first.column, row});
                    return true;
                });
            }
        });
    }

private:
    /// The readers of one depth in one column. An empty group stays for those that will come back.
    struct Group {
        tsReadDepth depth;
        int32_t column;

        friend auto operator<=>(const Group&, const Group&) = default;
    };
    using Readers = std::map<Group, VSortedBlocks<int32_t>>;  ///< Their rows.

    /// Answers whether its group is empty now.
    static bool TakeOut(Readers& readers, tsCellPosition reader, tsReadDepth depth) {
        const auto group = readers.find({depth, reader.column});
        if (group == readers.end()) return false;
        group->second.Erase(reader.row);
        return group->second.IsEmpty();
    }

    struct Hash {
        size_t operator()(const tsRange& range) const noexcept {
            return VCellPositionHash()(range.TopLeft()) * 31 + VCellPositionHash()(range.BottomRight());
        }
    };

    std::unordered_map<tsRange, Readers, Hash> readers_;
    VRectIndex<std::monostate> places_;
};
