#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "model/cells/range.h"
#include "model/cells/range_list.h"
#include "model/cells/shared_records.h"
#include "views/grid/rect_index.h"

/// A list of records that each have a `range`, in the order they were added, which finds them by place
/// without a scan. Where ranges overlap, the earlier record counts.
template <typename Record>
class tsRangeIndex {
public:
    /// Names a record for as long as it is in the list. Later records have larger ids.
    using Id = uint64_t;

    tsRangeIndex() = default;
    /// Copies are mostly kept for undo and never searched, so they leave the spatial index behind. They share
    /// the records, and cost nothing.
    tsRangeIndex(const tsRangeIndex& other)
        : records_(other.records_), count_(other.count_), next_id_(other.next_id_) {}
    tsRangeIndex(tsRangeIndex&&) noexcept = default;
    tsRangeIndex& operator=(const tsRangeIndex& other) { return *this = tsRangeIndex(other); }
    tsRangeIndex& operator=(tsRangeIndex&&) noexcept = default;

    [[nodiscard]] int32_t GetCount() const { return count_; }

    /// Calls `visit(record)` for every record, in order.
    template <typename Visitor>
    void ForEach(Visitor&& visit) const {
        records_.ForEach([&](Id, const Record& record) { visit(record); });
    }

    void Add(const Record& record) {
        if (places_) places_->Add(record.range, next_id_);
        records_.Set(next_id_++, std::make_shared<const Record>(record));
        ++count_;
    }

    /// Null when the record has left the list.
    [[nodiscard]] const Record* Find(Id id) const { return records_.Find(id); }

    Record Take(Id id) {
        Record record = *records_.Find(id);
        records_.Set(id, nullptr);
        --count_;
        if (places_) places_->Remove(record.range, id);
        return record;
    }

    void Clear() { *this = tsRangeIndex(); }

    /// The first record whose range contains the cell, or null.
    [[nodiscard]] const Record* FindContaining(tsCellPosition cell) const {
        if (records_.IsEmpty()) return nullptr;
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

    /// Calls `adjust(range)` for every record, and drops those whose range is empty afterwards. The others
    /// get new ids.
    template <typename Adjustment>
    void AdjustRanges(Adjustment&& adjust) {
        tsRangeIndex adjusted;
        records_.ForEach([&](Id, Record record) {
            adjust(record.range);
            if (!record.range.IsEmpty()) adjusted.Add(record);
        });
        *this = std::move(adjusted);
    }

    /// Where this list and another one differ. `are_alike` compares two records without their ranges.
    template <typename Comparison>
    [[nodiscard]] VCellRangeList FindDifferences(const tsRangeIndex& other, Comparison are_alike) const {
        VCellRangeList differences;
        if (records_.SharesAll(other.records_)) return differences;
        const auto add_from = [&](const tsRangeIndex& one, const tsRangeIndex& two) {
            one.ForEach([&](const Record& record) {
                VCellRangeList alike;
                for (const Id id : two.FindIntersecting(record.range)) {
                    if (are_alike(record, *two.Find(id))) alike.push_back(two.Find(id)->range);
                }
                std::ranges::move(Difference({record.range}, alike), std::back_inserter(differences));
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
            records_.ForEach([&](Id id, const Record& record) { places_->Add(record.range, id); });
        }
        return *places_;
    }

    tsSharedRecords<Record> records_;
    int32_t count_ = 0;
    Id next_id_ = 0;
    mutable std::optional<VRectIndex<Id>> places_;  ///< Built by the first search, then kept in step.
};
