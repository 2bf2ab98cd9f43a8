#pragma once

// The services over a Database, by subject.

#include "devhost/database/shown_structure.h"
#include "devhost/service_table.h"

namespace devhost {

void AddStructureServices(ServiceTable& services, Database& database);
void AddRecordServices(ServiceTable& services, Database& database);
void AddSelectionServices(ServiceTable& services, Database& database);

[[nodiscard]] inline HostField FieldOf(const ServiceRecord& record) {
    return {record.table, record.field};
}

/// Adds a service that fails unless the record names a table. The handler takes the table and the record.
template <class Handler>
void AddTableService(ServiceTable& services, Database& database, Service service, Handler handler) {
    services.Add(service, [&database, handler](ServiceRecord& record) {
        Table* table = database.FindTable(StoredFieldOf(database, record).table);
        if (table) handler(*table, record);
        FailUnless(table, record);
    });
}

}  // namespace devhost
