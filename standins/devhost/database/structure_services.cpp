#include "devhost/database/services.h"
#include "devhost/encoding.h"

namespace devhost {
namespace {

void AnswerField(HostField field, ServiceRecord& record) {
    record.table = field.table;
    record.field = field.field;
}

void AddTableServices(ServiceTable& services, Database& database) {
    services.Add(Service::kCountTables,
                 [&](ServiceRecord& record) { record.param1 = database.CountTables(); });
    services.Add(Service::kGetDefaultTable,
                 [&](ServiceRecord& record) { record.table = database.default_table; });
    for (Service service : {Service::kCountFields, Service::kGetMaxFieldNumber}) {
        AddTableService(services, database, service,
                        [](Table& table, ServiceRecord& record) { record.param1 = table.CountFields(); });
    }
    AddTableService(services, database, Service::kDescribeTable, [](Table& table, ServiceRecord& record) {
        record.name = ToCounted(table.Name());
        record.param3 = table.settings.listable;
    });
    services.AddWide(Service::kDescribeTable, [&](WideServiceRecord& record) {
        const Table* table = database.FindTable(record.main.table);
        if (FailUnless(table, record.main)) ToTextField(table->Name(), record.first_text);
    });
}

void AddFieldServices(ServiceTable& services, Database& database) {
    services.Add(Service::kDescribeField, [&](ServiceRecord& record) {
        const Field* field = database.FindField(FieldOf(record));
        if (!FailUnless(field, record)) return;
        record.name = ToCounted(field->name);
        record.param1 = static_cast<int64_t>(field->type);
        record.param3 = field->indexed;
        record.param4 = field->attributes;
    });
    services.AddWide(Service::kDescribeField, [&](WideServiceRecord& record) {
        const Field* field = database.FindField(FieldOf(record.main));
        if (FailUnless(field, record.main)) ToTextField(field->name, record.first_text);
    });
    services.Add(Service::kFindField, [&](ServiceRecord& record) {
        AnswerField(database.FindReference(Decode(record.name)), record);
        FailUnless(record.table != 0, record);
    });
    services.Add(Service::kGetFieldLink, [&](ServiceRecord& record) {
        const Field* field = database.FindField(FieldOf(record));
        if (!FailUnless(field, record)) return;
        record.param1 = field->related_to.table;
        record.param2 = field->related_to.field;
        record.param3 = 0;
    });
    for (Service service : {Service::kChooseField, Service::kChooseFieldOfTable}) {
        services.Add(service, [&](ServiceRecord& record) {
            const POINT where = {static_cast<LONG>(record.param1), static_cast<LONG>(record.param2)};
            const auto& choose = database.user.choose_field;
            AnswerField(choose ? choose(where, record.table) : HostField{}, record);
        });
    }
}

void AddNumberingServices(ServiceTable& services) {
    using enum Service;
    services.Add(kHasDisplayedNumbers, [](ServiceRecord& record) { record.param1 = false; });
    for (Service service : {kTableToDisplayed, kTableFromDisplayed, kFieldToDisplayed, kFieldFromDisplayed}) {
        services.Add(service, [](ServiceRecord&) {});
    }
    services.Add(kGetFieldId, [](ServiceRecord& record) { record.long_value = FieldOf(record).Packed(); });
    services.Add(kGetFieldFromId, [](ServiceRecord& record) {
        AnswerField(HostField::FromPacked(record.long_value), record);
    });
}

}  // namespace

void AddStructureServices(ServiceTable& services, Database& database) {
    AddTableServices(services, database);
    AddFieldServices(services, database);
    AddNumberingServices(services);
}

}  // namespace devhost
