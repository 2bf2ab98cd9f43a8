/*
 * Answers the services that describe the database's structure: its tables, its fields, the links
 * between fields, and the numbers shown to people. A typical handler turns the record's numbers
 * into stored ones, looks up the table or field, fails the record if it is missing, and writes the
 * answer into the same record. The handlers hold the database by reference and read it at the time
 * of the call, so later changes to it show in the answers.
 */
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
    // Fields are numbered from 1 without gaps, so their count is also the highest number and one
    // handler serves both services.
    for (Service service : {Service::kCountFields, Service::kGetMaxFieldNumber}) {
        AddTableService(services, database, service,
                        [](Table& table, ServiceRecord& record) { record.param1 = table.CountFields(); });
    }
    AddTableService(services, database, Service::kDescribeTable, [&](Table& table, ServiceRecord& record) {
        record.name = ToCounted(NameFor(record, database, table));
        record.param3 = table.settings.listable;
    });
    // The same service is registered a second time for wide records. That form answers just the
    // name, as a text field instead of a counted string.
    services.AddWide(Service::kDescribeTable, [&](WideServiceRecord& record) {
        const Table* table = database.FindTable(StoredFieldOf(database, record.main).table);
        if (FailUnless(table, record.main))
            ToTextField(NameFor(record.main, database, *table), record.first_text);
    });
}

void AddFieldServices(ServiceTable& services, Database& database) {
    // The name follows the form the caller asked for, with or without the prefix, while the type,
    // index and attributes are the same in both.
    services.Add(Service::kDescribeField, [&](ServiceRecord& record) {
        const Field* field = database.FindField(StoredFieldOf(database, record));
        if (!FailUnless(field, record)) return;
        record.name = ToCounted(NameFor(record, database, *field));
        record.param1 = static_cast<int64_t>(field->type);
        record.param3 = field->indexed;
        record.param4 = field->attributes;
    });
    services.AddWide(Service::kDescribeField, [&](WideServiceRecord& record) {
        const Field* field = database.FindField(StoredFieldOf(database, record.main));
        if (FailUnless(field, record.main))
            ToTextField(NameFor(record.main, database, *field), record.first_text);
    });
    services.Add(Service::kFindField, [&](ServiceRecord& record) {
        const std::wstring reference = Decode(record.name);
        // Both searches answer in the numbering of the question. A table number of 0 means not
        // found; it survives the conversion to shown numbers, so the check below covers both.
        AnswerField(AsksForShown(database, record) ? FindShownReference(database, reference)
                                                   : database.FindReference(reference),
                    record);
        FailUnless(record.table != 0, record);
    });
    services.Add(Service::kGetFieldLink, [&](ServiceRecord& record) {
        const Field* field = database.FindField(StoredFieldOf(database, record));
        if (!FailUnless(field, record)) return;
        record.param1 = field->related_to.table;
        record.param2 = field->related_to.field;
        record.param3 = 0;
    });
    // The handlers capture by reference and run after this loop has ended, so they must not use
    // the loop's service variable.
    for (Service service : {Service::kChooseField, Service::kChooseFieldOfTable}) {
        services.Add(service, [&](ServiceRecord& record) {
            const POINT where = {static_cast<LONG>(record.param1), static_cast<LONG>(record.param2)};
            const auto& choose = database.user.choose_field;
            // The callback gets the stored table number and the point from param1 and param2.
            // Without a callback the answer is table 0, field 0, and the record does not fail.
            const HostField chosen =
                choose ? choose(where, StoredFieldOf(database, record).table) : HostField{};
            AnswerField(AsksForShown(database, record) ? ToShown(database, chosen) : chosen, record);
        });
    }
}

void AddNumberingServices(ServiceTable& services, Database& database) {
    using enum Service;
    services.Add(kHasDisplayedNumbers,
                 [&](ServiceRecord& record) { record.param1 = database.shows_own_names; });
    // Table and field are converted together, so one handler does for both services. With 2
    // tables, the first having 8 fields, table 1, field 2 becomes table 2, field 7. This does not
    // depend on shows_own_names.
    for (Service service : {kTableToDisplayed, kFieldToDisplayed}) {
        services.Add(service,
                     [&](ServiceRecord& record) { AnswerField(ToShown(database, FieldOf(record)), record); });
    }
    // The way back: table 2, field 7 gives table 1, field 2 again.
    for (Service service : {kTableFromDisplayed, kFieldFromDisplayed}) {
        services.Add(service, [&](ServiceRecord& record) {
            AnswerField(FromShown(database, FieldOf(record)), record);
        });
    }
    // The id is the table and field packed into one number, and the service after this one unpacks
    // it. Neither looks in the database, so an id says nothing about whether the field exists.
    services.Add(kGetFieldId, [](ServiceRecord& record) { record.long_value = FieldOf(record).Packed(); });
    services.Add(kGetFieldFromId, [](ServiceRecord& record) {
        AnswerField(HostField::FromPacked(record.long_value), record);
    });
}

}  // namespace

void AddStructureServices(ServiceTable& services, Database& database) {
    AddTableServices(services, database);
    AddFieldServices(services, database);
    AddNumberingServices(services, database);
}

}  // namespace devhost
