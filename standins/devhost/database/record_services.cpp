/*
 * Lets the plug-in read and write field values and move between the records of a table through
 * service records. For reading, AnswerValue spreads a value over the slots that suit the field's
 * type; writing goes the other way through TakeValue and Table::Set, and saving is a separate
 * service. FailUnless answers the error and tells a handler whether to go on. The handlers refer
 * to the database, which must outlive them.
 */
#include "abi/mac_layer/memory.h"
#include "devhost/database/services.h"
#include "devhost/host_texts.h"

namespace devhost {
namespace {

/// A text or a picture is a copy for the plug-in; a BLOB's handle stays the record's.
void AnswerValue(const Value& value, HostKind type, WideServiceRecord& record) {
    ServiceRecord& data = record.main;
    data.param1 = static_cast<int64_t>(type);
    if (type == HostKind::kAlpha || type == HostKind::kText) {
        // The temporary copy gives up its text, so the plug-in owns what it gets and the field
        // keeps its own.
        record.host_text = Value(value).Release().text;
    } else if (type == HostKind::kPictureField) {
        record.picture = Value(value).Release().picture;
    } else if (type == HostKind::kBlob) {
        const HostBlob blob = value.Record().blob;
        data.data_handle = blob.handle;
        // The slot has 16 signed bits: 32767 bytes still fit, while a BLOB of 40000 is answered
        // with kWholeHandle and its size must be taken from the handle.
        data.data_size = blob.size <= INT16_MAX ? static_cast<int16_t>(blob.size) : kWholeHandle;
    } else {
        // The remaining types fill the real, date, long and integer slots alike, so the plug-in
        // can read the form it wants.
        data.real = value.AsReal();
        data.date = value.AsDate();
        data.long_value = value.AsLong();
        data.integer_value = static_cast<int16_t>(value.AsLong());
    }
}

Value AdoptBlob(const ServiceRecord& data) {
    HostValue blob(HostKind::kBlob);
    // Read as unsigned, a size above 32767 that arrives as a negative number is recovered: -25536
    // becomes 40000.
    const uint32_t size = data.data_size == kWholeHandle ? mac::GetHandleSize(data.data_handle)
                                                         : static_cast<uint16_t>(data.data_size);
    blob.blob = {size, data.data_handle};
    return Value::Adopt(blob);
}

/// Takes over a picture or a BLOB's handle, and copies a text.
Value TakeValue(HostKind type, const WideServiceRecord& record) {
    const ServiceRecord& data = record.main;
    switch (type) {
        case HostKind::kAlpha:
        case HostKind::kText: return Value::Text(TextOf(record.host_text));
        case HostKind::kPictureField: return Value::Picture(record.picture);
        case HostKind::kBlob: return AdoptBlob(data);
        case HostKind::kReal: return Value::Real(data.real);
        case HostKind::kDate: return Value::Date(data.date);
        case HostKind::kBoolean:
        case HostKind::kInteger: return Value::Integer(data.integer_value);
        default: return Value::Long(data.long_value);
    }
}

void AddFieldValueServices(ServiceTable& services, Database& database) {
    for (Service service : {Service::kGetFieldValue, Service::kGetFieldValueEx}) {
        services.AddWide(service, [&](WideServiceRecord& record) {
            const HostField wanted = StoredFieldOf(database, record.main);
            const Field* field = database.FindField(wanted);
            if (!FailUnless(field, record.main)) return;
            AnswerValue(database.FindTable(wanted.table)->Get(wanted.field), field->type, record);
        });
    }
    services.AddWide(Service::kSetFieldValue, [&](WideServiceRecord& record) {
        const HostField wanted = StoredFieldOf(database, record.main);
        const Field* field = database.FindField(wanted);
        Table* table = database.FindTable(wanted.table);
        // What has been handed over is the host's, also when there is no record to put it in.
        Value value = field ? TakeValue(field->type, record) : Value();
        // Position 0 means that no record is current. The field is tested first because the table
        // may be null without it.
        if (FailUnless(field && table->Position() != 0, record.main))
            table->Set(wanted.field, std::move(value));
    });
}

}  // namespace

void AddRecordServices(ServiceTable& services, Database& database) {
    AddFieldValueServices(services, database);

    const auto add = [&](Service service, void (*handler)(Table&, ServiceRecord&)) {
        AddTableService(services, database, service, handler);
    };
    add(Service::kSaveRecord, [](Table& table, ServiceRecord& record) { FailUnless(table.Save(), record); });
    add(Service::kGotoSelectedRecord, [](Table& table, ServiceRecord& record) {
        // The plug-in counts selected records from 0 and the table from 1, so 4 leads to position
        // 5; the largest number is refused before the addition can overflow.
        FailUnless(record.position < INT32_MAX && table.Goto(record.position + 1), record);
    });
    // Without a current record this answers -1.
    add(Service::kGetSelectedRecordNumber,
        [](Table& table, ServiceRecord& record) { record.param1 = table.Position() - 1; });
    add(Service::kIsTableReadOnly,
        [](Table& table, ServiceRecord& record) { record.param1 = table.IsReadOnly(); });
    add(Service::kGetTableState,
        [](Table& table, ServiceRecord& record) { record.param1 = table.settings.writable; });
    add(Service::kIsTableIdle,
        [](Table& table, ServiceRecord& record) { record.flag = table.settings.idle; });
    add(Service::kGetTableAccessMode,
        [](Table& table, ServiceRecord& record) { record.position = table.settings.access_mode; });
}

}  // namespace devhost
