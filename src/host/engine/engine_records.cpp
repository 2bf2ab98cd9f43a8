#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

ServiceRecord CallForField(Service service, HostField field, int64_t param1 = 0) {
    ServiceRecord record = RecordFor(field);
    record.param1 = param1;
    CallHost(service, record);
    return record;
}

ServiceRecord CallForTable(Service service, int16_t table, int64_t param1 = 0) {
    return CallForField(service, {table}, param1);
}

void CallWithFlags(Service service, int16_t table, bool first_flag, bool second_flag) {
    ServiceRecord record = {.table = table, .flag = first_flag, .second_flag = second_flag};
    CallHost(service, record);
}

}  // namespace

int32_t VEngine::CountRecordsInSelection(int16_t table) {
    return static_cast<int32_t>(CallForTable(Service::kCountRecordsInSelection, table).param1);
}

// These two services count positions from 0.

int32_t VEngine::GetSelectedRecordNumber(int16_t table) {
    const ServiceRecord answer = CallForTable(Service::kGetSelectedRecordNumber, table);
    return answer.error == 0 ? static_cast<int32_t>(answer.param1 + 1) : 0;
}

int16_t VEngine::GotoSelectedRecord(int16_t table, int32_t position, bool first_flag, bool second_flag) {
    ServiceRecord record = {.table = table,
                            .position = static_cast<int32_t>(int64_t{position} - 1),
                            .flag = first_flag,
                            .second_flag = second_flag};
    CallHost(Service::kGotoSelectedRecord, record);
    return record.error;
}

void VEngine::SortSelection(int16_t table) {
    CallForTable(Service::kAskForSort, table);
}

void VEngine::QuerySelection(int16_t table) {
    CallForTable(Service::kAskForQuery, table);
}

double VEngine::ComputeFieldValue(HostField field, FieldAggregate aggregate) {
    return CallForField(Service::kComputeFieldValue, field, static_cast<int64_t>(aggregate)).real;
}

bool VEngine::IsTableReadOnly(int16_t table) {
    return CallForTable(Service::kIsTableReadOnly, table).param1 == 1;
}

bool VEngine::TableState533(int16_t table, TableState state) {
    return CallForTable(Service::kGetTableState, table, static_cast<int64_t>(state)).param1 != 0;
}

bool VEngine::TableService537(int16_t table) {
    return CallForTable(Service::kIsTableIdle, table).flag != 0;
}

int32_t VEngine::GetTableAccessMode(int16_t table) {
    return CallForTable(Service::kGetTableAccessMode, table).position;
}

void VEngine::CallTableService2(int16_t table) {
    CallForTable(Service::kSaveRecord, table);
}

void VEngine::CallTableService1(int16_t table) {
    CallForTable(Service::kTable1, table);
}

void VEngine::CallTableFlagService3(int16_t table, bool first_flag, bool second_flag) {
    CallWithFlags(Service::kTable3, table, first_flag, second_flag);
}

void VEngine::CallTableFlagService4(int16_t table, bool first_flag, bool second_flag) {
    CallWithFlags(Service::kTable4, table, first_flag, second_flag);
}

void VEngine::CallTableService43(int16_t table) {
    CallForTable(Service::kTable43, table);
}

void VEngine::CallTableService44(int16_t table) {
    CallForTable(Service::kTable44, table);
}

int32_t VEngine::CallFieldService36(HostField field) {
    return static_cast<int32_t>(CallForField(Service::kField36, field).param1);
}

uint8_t VEngine::CallFieldService412(HostField field) {
    return CallForField(Service::kField412, field).flag;
}

void VEngine::CallFieldService413(HostField field) {
    CallForField(Service::kField413, field);
}

}  // namespace oldpack
