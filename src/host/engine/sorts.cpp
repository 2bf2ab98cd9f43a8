/*
 * Builds sort requests as a head followed by items, and has the host sort its own data. Both Sort
 * methods end in CallSort, which sets the item count and sends the packed bytes as a service
 * record. The two sorts share the item fields: a selection key puts its field and table where an
 * array puts its scope and row.
 */
#include "host/engine/sorts.h"

#include <algorithm>

#include "abi/host_array.h"
#include "abi/selection_records.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

constexpr size_t kMaxArrayNameLength = 31;

/// The host answers no error: where other records have that word, it may keep something of its own.
void CallSort(Service service, SortHead head, const std::vector<SortItem>& items) {
    head.item_count = static_cast<int16_t>(items.size());
    std::vector<uint8_t> record = PackRecord(head, items);
    // CallHost works on a whole ServiceRecord and may copy it, so a shorter request is padded to
    // that size to keep the access within the vector.
    record.resize(std::max(record.size(), sizeof(ServiceRecord)));
    CallHost(service, *reinterpret_cast<ServiceRecord*>(record.data()));
}

uint8_t OrderCode(VMultiArraySort::Order order) {
    if (order == VMultiArraySort::Order::kCarried) return kSortArrayCarried;
    return order == VMultiArraySort::Order::kAscending ? kSortArrayAscending : kSortArrayDescending;
}

/// False, with `positions` as they were, for a handle without even the element 0.
bool ReadPositions(mac::Handle handle, VArrayLong& positions) {
    const mac::HandleLock elements(handle);
    if (elements.Size() < sizeof(int32_t)) return false;
    // Element 0 is not counted: 16 bytes hold elements 0 to 3 and give a count of 3, while 4 bytes
    // give 0 and leave `positions` empty.
    const auto count = static_cast<int32_t>(elements.Size() / sizeof(int32_t)) - 1;
    positions.Clear();
    for (int32_t i = 1; i <= count; ++i)
        positions.AppendLong(LoadHostElement<int32_t>({count, handle, 0}, i));
    return true;
}

}  // namespace

void VSelectionSort::Sort() const {
    if (keys_.empty()) return;
    SortHead head = {};
    head.table = table_;
    std::vector<SortItem> items;
    for (const Key& key : keys_) {
        SortItem& item = items.emplace_back();
        item.field_or_scope = key.field.field;
        item.table_or_row = key.field.table;
        item.order = key.ascending ? kSortKeyAscending : kSortKeyDescending;
        if (key.field.table != table_) head.has_related_keys = true;
    }
    CallSort(Service::kSortSelection, head, items);
}

void VMultiArraySort::AddArray(const VStringView& name, VariableScope scope, Order order) {
    const ScopedName variable = ParseVariableScope(name, scope);
    arrays_.push_back({std::wstring(variable.name.substr(0, kMaxArrayNameLength)), variable.scope, order});
}

bool VMultiArraySort::Sort(VArrayLong* positions) const {
    if (arrays_.empty()) return true;
    std::vector<SortItem> items;
    for (const Array& array : arrays_) {
        // The row is taken from a copy, so the kept name still has its braces when Sort runs
        // again.
        VText name(array.name);
        SortItem& item = items.emplace_back();
        item.field_or_scope = static_cast<int16_t>(array.scope);
        item.table_or_row = static_cast<int16_t>(gEngine->ExtractBracedIndex(name, true));
        item.order = OrderCode(array.order);
        name.ToPString(item.array_name.bytes);
    }

    const mac::OwnedHandle answer(positions ? mac::NewHandle(0) : nullptr);
    if (answer) {
        // This item is counted as well: two arrays with positions make an item_count of 3.
        SortItem& item = items.emplace_back();
        item.field_or_scope = kSortPositionsScope;
        item.positions = answer.get();
    }
    CallSort(Service::kSortArrays, {}, items);
    // The handle starts with no bytes. If the host has written nothing, it is still too short for
    // element 0 and the answer is false.
    return !answer || ReadPositions(answer.get(), *positions);
}

}  // namespace oldpack
