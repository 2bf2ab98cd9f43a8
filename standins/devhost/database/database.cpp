/*
 * Keeps the host's tables and answers questions that span them: names to numbers, values of a
 * column across a relation, and the order of a sorted selection. Column collects pointers to saved
 * values without copying them, and SortedPositions hands such columns to SortedOrder. Tables,
 * fields and positions count from 1, while the containers behind them count from 0.
 */
#include "devhost/database/database.h"

#include <algorithm>
#include <map>

#include "devhost/database/services.h"
#include "devhost/database/sort.h"
#include "devhost/database/values.h"
#include "devhost/encoding.h"

namespace devhost {
namespace {

// Compares the values behind the pointers, so that equal keys from different tables meet in the
// map.
struct ValueOrder {
    bool operator()(const Value* first, const Value* second) const { return Compare(*first, *second) < 0; }
};

/// The table's first field that is related to `other`; 0 when none is.
int16_t FindRelation(const Table& table, int16_t other) {
    for (int16_t number = 1; number <= table.CountFields(); ++number) {
        if (table.FindField(number)->related_to.table == other) return number;
    }
    return 0;
}

/// Replaces each key with the wanted field of the table's first record that has that key.
void LookUp(std::vector<const Value*>& keys, const Table& table, int16_t key_field, int16_t wanted_field) {
    std::map<const Value*, const Value*, ValueOrder> index;
    // emplace leaves an existing entry alone, so scanning in record order makes the first match
    // win.
    for (const Record& record : table.Records())
        index.emplace(&record.at(key_field - 1), &record[wanted_field - 1]);
    for (const Value*& key : keys) {
        const auto found = index.find(key);
        key = found != index.end() ? found->second : &table.Blank(wanted_field);
    }
}

}  // namespace

void Database::AddServices(ServiceTable& services) {
    AddStructureServices(services, *this);
    AddRecordServices(services, *this);
    AddSelectionServices(services, *this);
}

Table& Database::AddTable(std::wstring name, std::vector<Field> fields) {
    // A deque does not move its elements when it grows at the end, so references handed out
    // earlier hold.
    return tables_.emplace_back(std::move(name), std::move(fields));
}

void Database::Clear() {
    *this = {};
}

Table* Database::FindTable(int16_t number) {
    return number >= 1 && number <= CountTables() ? &tables_[number - 1] : nullptr;
}

const Field* Database::FindField(HostField field) {
    const Table* table = FindTable(field.table);
    return table ? table->FindField(field.field) : nullptr;
}

// "[Products]Price" has its closing bracket at 9, so the table name is the 8 characters from 1 and
// the rest is the field.
HostField Database::FindReference(std::wstring_view reference) const {
    const size_t close = reference.find(L']');
    if (!reference.starts_with(L'[') || close == std::wstring_view::npos) return {};
    const std::wstring_view field_name = reference.substr(close + 1);
    for (int16_t number = 1; number <= CountTables(); ++number) {
        const Table& table = tables_[number - 1];
        if (!IsSameName(table.Name(), reference.substr(1, close - 1))) continue;
        const int16_t field = table.NumberOfField(field_name);
        if (field != 0 || field_name.empty()) return {number, field};
    }
    return {};
}

std::vector<const Value*> Database::Column(int16_t table_number, HostField field, int32_t first,
                                           int32_t count) {
    const Table& table = *FindTable(table_number);
    const Table& owner = *FindTable(field.table);
    // For a field of another table this is the relating field, whose values serve as keys until
    // LookUp replaces them; 0 means that no relation leads there.
    const int16_t own_field = &owner == &table ? field.field : FindRelation(table, field.table);

    std::vector<const Value*> values;
    // Computed in 64 bits, because adding the default count would overflow 32. From 4, a count of
    // 10 in a selection of 5 gives min(14, 6), so positions 4 and 5 are read.
    const int64_t end = std::min(int64_t{first} + count, int64_t{table.SelectionSize()} + 1);
    for (int32_t position = std::max(first, 1); position < end; ++position) {
        values.push_back(own_field != 0 ? &table.Selected(position)[own_field - 1]
                                        : &owner.Blank(field.field));
    }
    if (&owner != &table && own_field != 0)
        LookUp(values, owner, table.FindField(own_field)->related_to.field, field.field);
    return values;
}

std::vector<int32_t> Database::SortedPositions(int16_t table, const std::vector<SortKey>& keys) {
    std::vector<SortColumn> columns;
    for (const SortKey& key : keys) columns.push_back({Column(table, key.field), key.ascending});
    return SortedOrder(FindTable(table)->SelectionSize(), columns);
}

}  // namespace devhost
