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
    return {entry.index, entry.item};
}

VObject* Follow(VIndexedEntry<VObject> entry, int32_t& index) {
    if (entry) index = entry.index;
    return entry.item;
}

}  // namespace

VIndexedList::VIndexedList(uint32_t highest_index) : max_index_(MaxIndexFor(highest_index)) {}

bool VIndexedList::SetMaxIndex(uint32_t highest_index) {
    const int32_t max_index = MaxIndexFor(highest_index);
    if (GetLastIndex() > max_index) return false;
    max_index_ = max_index;
    return true;
}

bool VIndexedList::SetItem(VObject* item, int32_t index) {
    if (index < 1 || index > max_index_) return false;
    if (item) {
        items_.Store(index, item);
    } else {
        items_.Erase(index, index);
    }
    return true;
}

void VIndexedList::RemoveItem(int32_t index, Disposal disposal) {
    VObject* item = GetItem(index);
    if (!item) return;
    items_.Erase(index, index);
    if (disposal == Disposal::kDispose) delete item;
}

void VIndexedList::Clear(Disposal disposal) {
    VIndexedList former;
    std::swap(former.items_, items_);
    if (disposal == Disposal::kKeep) return;
    for (const auto [index, item] : former.Ascending()) delete item;
}

bool VIndexedList::InsertSlots(int32_t from, int32_t count) {
    const int32_t last = GetLastIndex();
    if (count < 1 || IsEmpty() || last < from) return true;
    if (count > max_index_ - last) return false;
    items_.Shift(from, count);
    return true;
}

void VIndexedList::RemoveSlots(int32_t from, int32_t count, Disposal disposal) {
    if (from < 1 || count < 1) return;
    const int32_t last = from + std::min(count - 1, kLastIndex - from);
    std::vector<VObject*> doomed;
    if (disposal == Disposal::kDispose) {
        for (const auto [index, item] : Ascending(from, last)) doomed.push_back(item);
    }
    items_.Erase(from, last);
    items_.Shift(from, -count);
    for (VObject* item : doomed) delete item;
}

VIndexedEntry<VObject> VIndexedList::EntryAfter(int32_t index) const {
    return index < kLastIndex ? ToEntry(items_.AtOrAfter(index + 1)) : VIndexedEntry<VObject>{};
}

VIndexedEntry<VObject> VIndexedList::EntryBefore(int32_t index) const {
    return index > 1 ? ToEntry(items_.AtOrBefore(index - 1)) : VIndexedEntry<VObject>{};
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

int32_t VIndexedList::IndexOf(const VObject* item) const {
    for (const auto [index, held] : Ascending()) {
        if (held == item) return index;
    }
    return 0;
}

bool VIndexedList::SetAfter(VObject* item, const VObject* existing) {
    const int32_t index = IndexOf(existing);
    return index != 0 && index < kLastIndex && SetItem(item, index + 1);
}

bool VIndexedList::SetBefore(VObject* item, const VObject* existing) {
    return SetItem(item, IndexOf(existing) - 1);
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
    return entry.item;
}

}  // namespace oldpack
