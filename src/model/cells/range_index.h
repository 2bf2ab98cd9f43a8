#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "model/cells/rect_index.h"

/// A list of records that each have a `range`, in the order they were added, which finds them by place
/// without a scan. Where ranges overlap, the earlier record counts.
template <typename Record>
class tsRangeIndex {
public:
    /// Names a record for as long as it is in the list. Later records have larger ids.
    using Id = uint64_t;

    tsRangeIndex() = default;
    /// Copies are mostly kept for undo and never searched, so they leave the spatial index behind.
    tsRangeIndex(const tsRangeIndex& other) : records_(other.records_), next_id_(other.next_id_) {}
    tsRangeIndex(tsRangeIndex&&) noexcept = default;
    tsRangeIndex& operator=(const tsRangeIndex& other) { return *this = tsRangeIndex(other); }
    tsRangeIndex& operator=(tsRangeIndex&&) noexcept = default;

    [[nodiscard]] int32_t GetCount() const { return static_cast<int32_t>(records_.size()); }

    /// Calls `visit(record)` for every record, in order.
    template <typename Visitor>
    void ForEach(Visitor&& visit) const {
        for (const auto& [id, record] : records_) visit(record);
    }

    void Add(const Record& record) {
        if (places_) places_->Add(record.range, next_id_);
        records_.emplace_hint(records_.end(), next_id_++, record);
    }

    /// Null when the record has left the list.
    [[nodiscard]] const Record* Find(Id id) const {
        const auto found = records_.find(id);
        return found == records_.end() ? nullptr : &found->second;
    }

    Record Take(Id id) {
        Record record = std::move(records_.extract(id).mapped());
        if (places_) places_->Remove(record.range, id);
        return record;
    }

    void Clear() { *this = tsRangeIndex(); }

    /// The first record whose range contains the cell, or null.
    [[nodiscard]] const Record* FindContaining(tsCellPosition cell) const {
        if (records_.empty()) return nullptr;
        Id first = next_id_;
        Places().ForEachIntersecting(tsRange::OfCell(cell),
                                     [&](const tsRange&, Id id) { first = std::min(first, id); });
        return Find(first);
    }

    /// The records that meet `block`, in order.
    [[nodiscard]] std::vector<Id> FindIntersecting(const tsRange& block) const {
        std::vector<Id> ids;
        Places().ForEachIntersecting(block, [&](const tsRange&, Id id) { ids.push_back(id); });
        std::sort(ids.begin(), ids.end());
        return ids;
    }

    /// Takes a record out, adds its parts outside `hole` again, and answers its part inside.
    Record Cut(Id id, const tsRange& hole) {
        Record record = Take(id);
        const tsRange whole = record.range;
        for (const tsRange& part : PartsOutside(whole, hole)) {
            record.range = part;
            Add(record);
        }
        record.range = whole.Intersection(hole);
        return record;
    }

    /// Calls `adjust(range)` for every record, and drops those whose range is empty afterwards.
    template <typename Adjustment>
    void AdjustRanges(Adjustment&& adjust) {
        places_.reset();
        for (auto& [id, record] : records_) adjust(record.range);
        std::erase_if(records_, [](const auto& entry) { return entry.second.range.IsEmpty(); });
    }

private:
    const tsRectIndex<Id>& Places() const {
        if (!places_) {
            places_.emplace();
            for (const auto& [id, record] : records_) places_->Add(record.range, id);
        }
        return *places_;
    }

    std::map<Id, Record> records_;
    Id next_id_ = 0;
    mutable std::optional<tsRectIndex<Id>> places_;  ///< Built by the first search, then kept in step.
};
