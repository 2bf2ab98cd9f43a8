/*
 * Answers the services that work on a table's selection: counting, sorting, computing a field's
 * statistics and copying columns out into arrays. Handlers find their table or fields in the
 * database first and fail the record when these are missing. They keep a reference to the
 * database, which must outlive the service table.
 */
#include <algorithm>
#include <cstring>

#include "abi/mac_layer/memory.h"
#include "abi/selection_records.h"
#include "devhost/array_elements.h"
#include "devhost/database/services.h"
#include "devhost/database/sort.h"
#include "devhost/database/values.h"

namespace devhost {
namespace {

// Host arrays count from 1 and the vector from 0, hence the shift by one. A field type without an
// array kind gives a count of 0 and no elements.
SelectionArray NewArrayOf(const std::vector<const Value*>& values, HostKind field_type) {
    const HostKind kind = ArrayKindOfField(field_type);
    if (kind == HostKind::kUndefined) return {static_cast<uint16_t>(kind), 0, nullptr};
    HostValue array = NewArray(kind, static_cast<int32_t>(values.size()));
    for (int32_t i = 1; i <= array.array.count; ++i) FillElement(array, i, *values[i - 1]);
    return {static_cast<uint16_t>(kind), array.array.count, array.array.elements};
}

/// Null when the request names a table or a field that does not exist. Without a field, an array is empty.
HostHandle FetchArrays(Database& database, const SelectionRequestHead& request) {
    // The fields follow the request's head directly in memory, so field_count must match what the
    // caller has put there.
    const std::span fields(reinterpret_cast<const HostField*>(&request + 1), request.field_count);
    const auto exists = [&](HostField field) {
        return field.field == 0 ? database.FindTable(field.table) != nullptr
                                : database.FindField(field) != nullptr;
    };
    // Checking the fields before anything is allocated means that a bad request leaves no
    // half-built result and does not change the counters.
    if (!database.FindTable(request.table) || !std::all_of(fields.begin(), fields.end(), exists))
        return nullptr;

    ++database.fetch_count;
    database.fetched_records += request.record_count;
    const int16_t count = request.field_count;
    // The result is a 16-bit count followed by that many SelectionArray entries, packed without a
    // gap. Entry i starts at byte 2 + i * sizeof(SelectionArray), which need not be aligned, so
    // entries are copied in with memcpy.
    const HostHandle result = mac::NewHandle(sizeof count + count * sizeof(SelectionArray));
    std::memcpy(*result, &count, sizeof count);
    for (int16_t i = 0; i < count; ++i) {
        // An entry for field 0 stays zeroed, which keeps the entries in step with the requested
        // fields.
        SelectionArray array = {};
        if (const Field* field = database.FindField(fields[i])) {
            array = NewArrayOf(
                database.Column(request.table, fields[i], request.first_position, request.record_count),
                field->type);
        }
        std::memcpy(*result + sizeof count + i * sizeof array, &array, sizeof array);
    }
    return result;
}

// Here an item's table_or_row and field_or_scope hold a table and a field number. An unknown field
// returns before Reorder, so the selection keeps its order.
void SortSelection(Database& database, Table& table, ServiceRecord& record) {
    std::vector<Database::SortKey> keys;
    for (const SortItem& item : SortItemsOf(record)) {
        keys.push_back({{item.table_or_row, item.field_or_scope}, item.order == kSortKeyAscending});
        if (!FailUnless(database.FindField(keys.back().field), record)) return;
    }
    table.Reorder(database.SortedPositions(record.table, keys));
}

// The statistics are computed together and param1 picks the one to answer. A value without a case
// leaves the switch and fails the record.
void ComputeFieldValue(Database& database, ServiceRecord& record) {
    if (!FailUnless(database.FindField(FieldOf(record)), record)) return;
    const Statistics statistics = StatisticsOf(database.Column(record.table, FieldOf(record)));
    switch (static_cast<FieldAggregate>(record.param1)) {
        case FieldAggregate::kSum: record.real = statistics.sum; return;
        case FieldAggregate::kLargest: record.real = statistics.largest; return;
        case FieldAggregate::kSmallest: record.real = statistics.smallest; return;
    }
    record.error = kServiceFailed;
}

}  // namespace

void AddSelectionServices(ServiceTable& services, Database& database) {
    const auto add = [&](Service service, auto handler) {
        AddTableService(services, database, service, handler);
    };
    add(Service::kCountRecordsInSelection,
        [](Table& table, ServiceRecord& record) { record.param1 = table.SelectionSize(); });
    add(Service::kSortSelection,
        [&database](Table& table, ServiceRecord& record) { SortSelection(database, table, record); });
    // The callback stands in for the user and may change the table. When none is set, the service
    // succeeds and changes nothing.
    add(Service::kAskForQuery, [&database](Table& table, ServiceRecord&) {
        if (database.user.query) database.user.query(table);
    });
    add(Service::kAskForSort, [&database](Table& table, ServiceRecord&) {
        if (database.user.sort) database.user.sort(table);
    });

    services.Add(Service::kComputeFieldValue,
                 [&](ServiceRecord& record) { ComputeFieldValue(database, record); });
    // The handle serves both ways: it brings the address of the request and takes back the result,
    // or null on failure.
    services.AddWide(Service::kSelectionToArrays, [&](WideServiceRecord& record) {
        record.main.handle =
            FetchArrays(database, *static_cast<const SelectionRequestHead*>(record.main.handle));
        FailUnless(record.main.handle, record.main);
    });
}

}  // namespace devhost
