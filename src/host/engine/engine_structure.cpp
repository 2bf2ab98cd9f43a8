#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

constexpr size_t kMaxReferenceLength = 80;

/// Nothing when the host reports an error.
std::optional<ServiceRecord> Ask(Service service, HostField field, HostVariant variant) {
    ServiceRecord record = RecordFor(field, variant);
    if (!CallHost(service, record)) return std::nullopt;
    return record;
}

int16_t AskForCount(Service service, int16_t table, HostVariant variant) {
    ServiceRecord record = RecordFor({table}, variant);
    CallHost(service, record);
    return static_cast<int16_t>(record.param1);
}

std::wstring AskForName(Service service, HostField field, HostVariant variant) {
    WideServiceRecord record = {.main = RecordFor(field, variant)};
    return CallHost(service, record) ? FromTextField(record.first_text) : std::wstring();
}

VAnswer<bool> HasAttribute(HostField field, HostVariant variant, int64_t attribute) {
    const auto answer = Ask(Service::kDescribeField, field, variant);
    if (!answer) return std::nullopt;
    return (answer->param4 & attribute) != 0;
}

/// As far as the host has told. Its way of numbering is the database's, and stays.
bool gHasDisplayedNumbers = false;

/// Only the conversions from displayed numbers count a failure of the first question. A displayed number
/// whose conversion is refused gives no field: as a stored one it would be that of another.
bool Renumber(Service conversion, FieldNumbering from, HostField& field) {
    const ServiceRecord numbering = CallHost(Service::kHasDisplayedNumbers);
    const bool can_succeed = numbering.error == 0 || from == FieldNumbering::kStored;
    if (numbering.error == 0) gHasDisplayedNumbers = numbering.param1 != 0;
    if (numbering.param1 == 0 && !gHasDisplayedNumbers) return can_succeed;

    ServiceRecord record = RecordFor(field);
    const bool converted = CallHost(conversion, record);
    field =
        converted || from == FieldNumbering::kStored ? HostField{record.table, record.field} : HostField{};
    return converted && can_succeed;
}

bool RenumberTable(Service conversion, FieldNumbering from, int16_t& table) {
    HostField field = {table};
    const bool converted = Renumber(conversion, from, field);
    table = field.table;
    return converted;
}

}  // namespace

int16_t VEngine::CountTables(HostVariant variant) {
    return AskForCount(Service::kCountTables, 0, variant);
}

int16_t VEngine::CountFields(int16_t table, HostVariant variant) {
    return AskForCount(Service::kCountFields, table, variant);
}

int16_t VEngine::GetMaxFieldNumber(int16_t table, HostVariant variant) {
    return AskForCount(Service::kGetMaxFieldNumber, table, variant);
}

int16_t VEngine::GetDefaultTable() {
    return CallHost(Service::kGetDefaultTable).table;
}

bool VEngine::IsTableListable(int16_t table, HostVariant variant) {
    const auto answer = Ask(Service::kDescribeTable, {table}, variant);
    return answer && answer->param3 != 0;
}

std::optional<HostKind> VEngine::GetFieldType(HostField field, HostVariant variant) {
    const auto answer = Ask(Service::kDescribeField, field, variant);
    if (!answer || static_cast<uint16_t>(answer->param1) > UINT8_MAX) return std::nullopt;
    return static_cast<HostKind>(answer->param1);
}

bool VEngine::IsFieldIndexed(HostField field, HostVariant variant) {
    const auto answer = Ask(Service::kDescribeField, field, variant);
    return answer && answer->param3 != 0;
}

bool VEngine::IsFieldVisible(HostField field, HostVariant variant) {
    const auto answer = Ask(Service::kDescribeField, field, variant);
    return answer && (answer->param4 & kFieldInvisible) == 0;
}

VAnswer<bool> VEngine::IsFieldEnterable(HostField field, HostVariant variant) {
    return HasAttribute(field, variant, kFieldEnterable);
}

VAnswer<bool> VEngine::IsFieldAlwaysEnterable(HostField field, HostVariant variant) {
    return HasAttribute(field, variant, kFieldAlwaysEnterable);
}

std::wstring VEngine::GetTableName(int16_t table, HostVariant variant) {
    return AskForName(Service::kDescribeTable, {table}, variant);
}

std::wstring VEngine::GetFieldName(HostField field, HostVariant variant) {
    return AskForName(Service::kDescribeField, field, variant);
}

std::wstring VEngine::GetFieldReference(HostField field, HostVariant variant) {
    const auto table = Ask(Service::kDescribeTable, {field.table}, variant);
    const auto described = table ? Ask(Service::kDescribeField, field, variant) : std::nullopt;
    if (!described) return {};

    VText reference;
    FromMacRoman('[' + std::string(table->name.View()) + ']' + std::string(described->name.View()),
                 reference);
    return std::wstring(reference.View());
}

HostField VEngine::FindFieldByName(const VStringView& reference, HostVariant variant) {
    ServiceRecord record = RecordFor({}, variant);
    record.name = ToCountedName(reference.View().substr(0, kMaxReferenceLength));
    if (!CallHost(Service::kFindField, record)) return {};
    return {record.table, record.field};
}

int16_t VEngine::FindTableByName(const VStringView& name, HostVariant variant) {
    return FindFieldByName(L'[' + std::wstring(name.View()) + L']', variant).table;
}

int32_t VEngine::GetFieldId(HostField field, int32_t argument, HostVariant variant) {
    ServiceRecord record = RecordFor(field, variant);
    record.handle = ParamAddress<void>(argument);
    CallHost(Service::kGetFieldId, record);
    return record.long_value;
}

IdentifiedField VEngine::GetFieldFromId(int32_t id, HostVariant variant) {
    ServiceRecord record = RecordFor({}, variant);
    record.long_value = id;
    CallHost(Service::kGetFieldFromId, record);
    return {{record.table, record.field}, static_cast<int32_t>(AddressParam(record.handle))};
}

FieldLink VEngine::GetFieldLink(HostField field, HostVariant variant) {
    const auto answer = Ask(Service::kGetFieldLink, field, variant);
    if (!answer) return {};
    return {{static_cast<int16_t>(answer->param1), static_cast<int16_t>(answer->param2)},
            static_cast<int32_t>(answer->param3)};
}

bool VEngine::MapTableToDisplayed(int16_t& table) {
    return RenumberTable(Service::kTableToDisplayed, FieldNumbering::kStored, table);
}

bool VEngine::MapTableFromDisplayed(int16_t& table) {
    return RenumberTable(Service::kTableFromDisplayed, FieldNumbering::kDisplayed, table);
}

bool VEngine::MapFieldToDisplayed(HostField& field) {
    return Renumber(Service::kFieldToDisplayed, FieldNumbering::kStored, field);
}

bool VEngine::MapFieldFromDisplayed(HostField& field) {
    return Renumber(Service::kFieldFromDisplayed, FieldNumbering::kDisplayed, field);
}

}  // namespace oldpack
