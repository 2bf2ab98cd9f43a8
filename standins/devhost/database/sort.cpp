/*
 * Sorts by several columns at once, both for a table's selection and for arrays that are
 * rearranged together. SortedOrder works out a list of old positions without moving anything.
 * SortArrays collects the arrays, gets that order from their sorting columns and applies it to
 * them, including those that are merely carried along.
 */
#include "devhost/database/sort.h"

#include <algorithm>
#include <numeric>

#include "abi/host_array.h"
#include "abi/host_pointer.h"
#include "abi/mac_layer/memory.h"
#include "devhost/database/values.h"
#include "devhost/service_table.h"
#include "devhost/services/variables.h"

namespace devhost {
namespace {

// The items are a copy taken before the sort. The sort columns point into it, and Rearrange reads
// from it while it replaces the variable.
struct SortedArray {
    Value* variable;
    uint8_t order;
    std::vector<Value> items;
};

/// Null unless the item names a plain array: this host has no arrays of arrays.
Value* FindArray(Variables& variables, const SortItem& item) {
    const bool is_interprocess = item.field_or_scope == kInterprocessPointerScope;
    Value* array = variables.Find(Decode(item.array_name), is_interprocess ? Variables::Scope::kInterprocess
                                                                           : Variables::Scope::kProcess);
    return array && IsHostArray(array->Kind()) && item.table_or_row < 0 ? array : nullptr;
}

// Carried arrays add no column. If no array sorts, no two rows differ and the order stays 1, 2, 3
// and so on. The list must not be empty, as its first array gives the size.
std::vector<int32_t> OrderOf(const std::vector<SortedArray>& arrays) {
    std::vector<SortColumn> columns;
    for (const SortedArray& array : arrays) {
        if (array.order == kSortArrayCarried) continue;
        columns.push_back({{}, array.order == kSortArrayAscending});
        for (const Value& item : array.items) columns.back().values.push_back(&item);
    }
    return SortedOrder(arrays.front().variable->Size(), columns);
}

void Rearrange(const SortedArray& array, const std::vector<int32_t>& order) {
    std::vector<Value> items;
    for (int32_t position : order) items.push_back(array.items[position - 1]);
    *array.variable = Value::Array(array.variable->Kind(), items);
}

/// Element i is the old position of what is now at i.
void AnswerPositions(HostHandle handle, const std::vector<int32_t>& order) {
    // One element more than there are positions, because the elements count from 1: three
    // positions take 4 * 4 = 16 bytes.
    if (!mac::SetHandleSize(handle, static_cast<uint32_t>((order.size() + 1) * sizeof(int32_t)))) return;
    for (int32_t i = 1; i <= std::ssize(order); ++i) StoreHostElement({0, handle, 0}, i, order[i - 1]);
}

/// False, changing nothing, unless all items name arrays of one size.
bool SortArrays(Variables& variables, const std::vector<SortItem>& items) {
    std::vector<SortedArray> arrays;
    HostHandle positions = nullptr;
    for (const SortItem& item : items) {
        // This item holds a handle for the answer and names no array, so it must be taken out
        // before FindArray. If there are several, the last one counts.
        if (item.field_or_scope == kSortPositionsScope) {
            positions = item.positions;
            continue;
        }
        Value* array = FindArray(variables, item);
        if (!array || (!arrays.empty() && array->Size() != arrays.front().variable->Size())) return false;
        arrays.push_back({array, item.order, array->Items()});
    }
    if (arrays.empty()) return false;

    // By now the arrays are known to exist and to match in size, so the variables can be changed.
    const std::vector<int32_t> order = OrderOf(arrays);
    for (const SortedArray& array : arrays) Rearrange(array, order);
    if (positions) AnswerPositions(positions, order);
    return true;
}

}  // namespace

// Values 30, 10, 20 in ascending order give 2, 3, 1: the first place goes to the old second row. A
// later column decides only where the earlier ones are equal.
std::vector<int32_t> SortedOrder(int32_t count, const std::vector<SortColumn>& columns) {
    std::vector<int32_t> order(count);
    std::iota(order.begin(), order.end(), 1);
    std::stable_sort(order.begin(), order.end(), [&](int32_t first, int32_t second) {
        for (const SortColumn& column : columns) {
            const std::weak_ordering found = Compare(*column.values[first - 1], *column.values[second - 1]);
            if (found != 0) return column.ascending ? found < 0 : found > 0;
        }
        return false;
    });
    return order;
}

std::vector<SortItem> SortItemsOf(const ServiceRecord& record) {
    // The record is the start of a larger block: a head, then item_count items directly behind it.
    // They are copied out, so the result does not depend on that block.
    const auto* head = reinterpret_cast<const SortHead*>(&record);
    const auto* items = reinterpret_cast<const SortItem*>(head + 1);
    return {items, items + head->item_count};
}

void AddArraySortService(ServiceTable& services, Variables& variables) {
    services.Add(Service::kSortArrays, [&variables](ServiceRecord& record) {
        FailUnless(SortArrays(variables, SortItemsOf(record)), record);
    });
}

}  // namespace devhost
