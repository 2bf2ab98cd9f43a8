#include "core/containers/indexed_list.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace oldpack {
namespace {

int32_t MaxIndexFor(uint32_t highest_index) {
    for (const uint32_t limit : {1u << 8, 1u << 16, 1u << 24}) {
        if (highest_index < limit) return static_cast<int32_t>(limit);
    }
    return VIndexedList::kLastIndex;
}

VIndexedEntry<VObject> ToEntry(VSparseArray::Entry entry) {
    return {entry.index, entry.record};
}

VObject* Follow(VIndexedEntry<VObject> entry, int32_t& index) {
    if (entry) index = entry.index;
    return entry.record;
}

}  // namespace

VIndexedList::VIndexedList(uint32_t highest_index) : max_index_(MaxIndexFor(highest_index)) {}

bool VIndexedList::SetMaxIndex(uint32_t highest_index) {
    const int32_t max_index = MaxIndexFor(highest_index);
    if (GetLastIndex() > max_index) return false;
    max_index_ = max_index;
    return true;
}

bool VIndexedList::SetItem(VObject* record, int32_t index) {
    if (index < 1 || index > max_index_) return false;
    if (record) {
        records_.Store(index, record);
    } else {
        records_.Erase(index, index);
    }
    return true;
}

void VIndexedList::RemoveItem(int32_t index, Disposal disposal) {
    VObject* record = GetItem(index);
    if (!record) return;
    records_.Erase(index, index);
    if (disposal == Disposal::kDispose) delete record;
}

void VIndexedList::Clear(Disposal disposal) {
    VIndexedList former;
    std::swap(former.records_, records_);
    if (disposal == Disposal::kKeep) return;
    for (const auto [index, record] : former.Ascending()) delete record;
}

bool VIndexedList::InsertSlots(int32_t from, int32_t count) {
    const int32_t last = GetLastIndex();
    if (count < 1 || IsEmpty() || last < from) return true;
    if (count > max_index_ - last) return false;
    records_.Shift(from, count);
    return true;
}

void VIndexedList::RemoveSlots(int32_t from, int32_t count, Disposal disposal) {
    if (from < 1 || count < 1) return;
    const int32_t last = from + std::min(count - 1, kLastIndex - from);
    std::vector<VObject*> doomed;
    if (disposal == Disposal::kDispose) {
        for (const auto [index, record] : Ascending(from, last)) doomed.push_back(record);
    }
    records_.Erase(from, last);
    records_.Shift(from, -count);
    for (VObject* record : doomed) delete record;
}

VIndexedEntry<VObject> VIndexedList::EntryAfter(int32_t index) const {
    return index < kLastIndex ? ToEntry(records_.AtOrAfter(index + 1)) : VIndexedEntry<VObject>{};
}

VIndexedEntry<VObject> VIndexedList::EntryBefore(int32_t index) const {
    return index > 1 ? ToEntry(records_.AtOrBefore(index - 1)) : VIndexedEntry<VObject>{};
}

VObject* VIndexedList::GetNextFrom(int32_t& index) const {
    return Follow(EntryAfter(index), index);
}

VObject* VIndexedList::GetPreviousFrom(int32_t& index) const {
    return Follow(EntryBefore(index), index);
}

VIndexedWalk<VObject> VIndexedList::Ascending(int32_t first, int32_t last) const {
    return {*this, first, last, VIndexedWalk<VObject>::Direction::kAscending};
}

VIndexedWalk<VObject> VIndexedList::Descending(int32_t first, int32_t last) const {
    return {*this, first, last, VIndexedWalk<VObject>::Direction::kDescending};
}

std::unique_ptr<VIndexedIterator> VIndexedList::NewIterator() const {
    return std::make_unique<VIndexedIterator>(this);
}

int32_t VIndexedList::IndexOf(const VObject* record) const {
    for (const auto [index, held] : Ascending()) {
        if (held == record) return index;
    }
    return 0;
}

bool VIndexedList::SetAfter(VObject* record, const VObject* existing) {
    const int32_t index = IndexOf(existing);
    return index != 0 && index < kLastIndex && SetItem(record, index + 1);
}

bool VIndexedList::SetBefore(VObject* record, const VObject* existing) {
    return SetItem(record, IndexOf(existing) - 1);
}

void VIndexedIterator::SetList(const VIndexedList* list) {
    list_ = list;
    position_ = list ? kNotStarted : kEnded;
}

void VIndexedIterator::SetIndex(int32_t index) {
    position_ = index < 1 ? kNotStarted : index;
}

VObject* VIndexedIterator::First() {
    return CanMove() ? MoveTo(list_->EntryAfter(0)) : nullptr;
}

VObject* VIndexedIterator::Last() {
    return CanMove() ? MoveTo({list_->GetLastIndex(), list_->GetLast()}) : nullptr;
}

VObject* VIndexedIterator::Next() {
    if (position_ == kNotStarted) return First();
    return CanMove() && position_ != kEnded ? MoveTo(list_->EntryAfter(position_)) : nullptr;
}

VObject* VIndexedIterator::Previous() {
    if (position_ == kNotStarted) return Last();
    return CanMove() ? MoveTo(list_->EntryBefore(position_)) : nullptr;
}

VObject* VIndexedIterator::MoveTo(VIndexedEntry<VObject> entry) {
    position_ = entry.index;
    return entry.record;
}

}  // namespace oldpack
