#pragma once

#include <cstdint>
#include <vector>

#include "abi/selection_records.h"
#include "abi/service_record.h"
#include "devhost/value.h"

namespace devhost {

class ServiceTable;
class Variables;

struct SortColumn {
    std::vector<const Value*> values;
    bool ascending;
};

/// The numbers 1 to `count` in the order of the columns, which have that many values each. Equal rows keep
/// their order.
[[nodiscard]] std::vector<int32_t> SortedOrder(int32_t count, const std::vector<SortColumn>& columns);

/// The items of the sort record that a sort service receives in place of its service record.
[[nodiscard]] std::vector<SortItem> SortItemsOf(const ServiceRecord& record);

/// The sorting of several arrays together.
void AddArraySortService(ServiceTable& services, Variables& variables);

}  // namespace devhost
