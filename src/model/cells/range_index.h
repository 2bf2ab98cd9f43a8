#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "model/cells/range.h"
#include "model/cells/range_list.h"
#include "model/cells/shared_entries.h"
#include "views/grid/rect_index.h"

/// A list of entries that each have a `range`, in the order they were added, which finds them by place
/// without a scan. Where ranges overlap, the earlier entry counts.
template <typename Entry>
class tsRangeIndex {
public:
    /// Names an entry for as long as it is in the list. Later entries have larger ids.
    using Id = uint64_t;

    tsRangeIndex() = default;
    /// Copies are mostly kept for undo and never searched, so they leave the spatial index behind. They share
    /// the entries, and cost nothing.
    tsRangeIndex(const tsRangeIndex& other)
        : entries_(other.entries_), count_(other.count_), next_id_(other.next_id_) {}
    tsRangeIndex(tsRangeIndex&&) noexcept = default;
    tsRangeIndex& operator=(const tsRangeIndex& other) { return *this = tsRangeIndex(other); }
    tsRangeIndex& operator=(tsRangeIndex&&) noexcept = default;

    [[nodiscard]] int32_t GetCount() const { return count_; }

    /// Calls `visit(entry)` for every entry, in order.
    template <typename Visitor>
    void ForEach(Visitor&& visit) const {
        entries_.ForEach([&](Id, const Entry& entry) { visit(entry); });
    }

    void Add(const Entry& entry) {
        if (places_) places_->Add(entry.range, next_id_);
        entries_.Set(next_id_++, std::make_shared<const Entry>(entry));
        ++count_;
    }

    /// The entry with that id, or null when it has left the list.
    [[nodiscard]] const Entry* Find(Id id) const { return entries_.Find(id); }

    Entry Take(Id id) {
        Entry entry = *entries_.Find(id);
        entries_.Set(id, nullptr);
        --count_;
        if (places_) places_->Remove(entry.range, id);
        return entry;
    }

    void Clear() { *this = tsRangeIndex(); }

    /// The first entry whose range contains the cell, or null.
    [[nodiscard]] const Entry* FindContaining(tsCellPosition cell) const {
        if (entries_.IsEmpty()) return nullptr;
        Id first = next_id_;
        Places().ForEachIntersecting(tsRange::OfCell(cell),
                                     [&](const tsRange&, Id id) { first = std::min(first, id); });
        return Find(first);
    }

    /// The entries that meet `block`, in order.
    [[nodiscard]] std::vector<Id> FindIntersecting(const tsRange& block) const {
        std::vector<Id> ids;
        Places().ForEachIntersecting(block, [&](const tsRange&, Id id) { ids.push_back(id); });
        std::sort(ids.begin(), ids.end());
        return ids;
    }

    /// Takes an entry out, adds its parts outside `hole` again, and answers its part inside.
    Entry Cut(Id id, const tsRange& hole) {
        Entry entry = Take(id);
        const tsRange whole = entry.range;
        for (const tsRange& part : PartsOutside(whole, hole)) {
            entry.range = part;
            Add(entry);
        }
        entry.range = whole.Intersection(hole);
        return entry;
    }

    /// Calls `adjust(range)` for every entry, and drops those whose range is empty afterwards. The others
    /// get new ids.
    template <typename Adjustment>
    void AdjustRanges(Adjustment&& adjust) {
        tsRangeIndex adjusted;
        entries_.ForEach([&](Id, Entry entry) {
            adjust(entry.range);
            if (!entry.range.IsEmpty()) adjusted.Add(entry);
        });
        *this = std::move(adjusted);
    }

    /// Where this list and another one differ. `are_alike` compares two entries without their ranges.
    template <typename Comparison>
    [[nodiscard]] VCellRangeList FindDifferences(const tsRangeIndex& other, Comparison are_alike) const {
        VCellRangeList differences;
        if (entries_.SharesAll(other.entries_)) return differences;
        const auto add_from = [&](const tsRangeIndex& one, const tsRangeIndex& two) {
            one.ForEach([&](const Entry& entry) {
                VCellRangeList alike;
                for (const Id id : two.FindIntersecting(entry.range)) {
                    if (are_alike(entry, *two.Find(id))) alike.push_back(two.Find(id)->range);
                }
                std::ranges::move(Difference({entry.range}, alike), std::back_inserter(differences));
            });
        };
        add_from(*this, other);
        add_from(other, *this);
        return differences;
    }

private:
    const VRectIndex<Id>& Places() const {
        if (!places_) {
            places_.emplace();
            entries_.ForEach([&](Id id, const Entry& entry) { places_->Add(entry.range, id); });
        }
        return *places_;
    }

    tsSharedEntries<Entry> entries_;
    int32_t count_ = 0;
    Id next_id_ = 0;
    mutable std::optional<VRectIndex<Id>> places_;  ///< Built by the first search, then kept in step.
};
