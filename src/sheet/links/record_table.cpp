/*
 * Chooses the table whose records fill the rows, by testing whether each given field lies in that
 * table or in one that some field of it links to directly.
 */
#include "sheet/links/record_table.h"

#include <algorithm>

#include "core/framework.h"
#include "host/engine/engine.h"

namespace {

bool IsLinkedTo(int16_t table, int16_t other) {
    if (table == other) return true;
    const int32_t last = gEngine->GetMaxFieldNumber(table);
    for (int32_t number = 1; number <= last; ++number) {
        if (gEngine->GetFieldLink({table, static_cast<int16_t>(number)}).target.table == other) return true;
    }
    return false;
}

}  // namespace

int16_t ChooseRecordTable(std::span<const HostField> fields, int16_t preferred) {
    const auto reaches_all = [&](int16_t table) {
        return std::ranges::all_of(fields, [&](HostField field) { return IsLinkedTo(table, field.table); });
    };
    // With no fields this holds at once, so an empty span yields `preferred`.
    if (reaches_all(preferred)) return preferred;
    const auto found = std::ranges::find_if(fields, reaches_all, &HostField::table);
    return found == fields.end() ? preferred : found->table;
}
