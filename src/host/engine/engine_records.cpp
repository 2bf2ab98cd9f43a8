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

/// Nothing when the host does not answer in the place that `mark` marks.
template <typename Mark>
std::optional<ServiceRecord> AskAboutTable(Service service, int16_t table, Mark mark) {
    ServiceRecord record = RecordFor({table});
    if (!CallHostForAnswer(service, record, mark)) return std::nullopt;
    return record;
}

void MarkParameter(ServiceRecord& record) {
    record.param1 = -1;
}

void CallWithFlags(Service service, int16_t table, bool first_flag, bool second_flag) {
    ServiceRecord record = {.table = table, .flag = first_flag, .second_flag = second_flag};
    CallHost(service, record);
}

}  // namespace

VAnswer<int32_t> VEngine::CountRecordsInSelection(int16_t table) {
    const auto answer = AskAboutTable(Service::kCountRecordsInSelection, table, MarkParameter);
    if (!answer) return std::nullopt;
    return static_cast<int32_t>(answer->param1);
}

// Both services with a position count it from 0.

VAnswer<int32_t> VEngine::GetSelectedRecordNumber(int16_t table) {
    const ServiceRecord answer = CallForTable(Service::kGetSelectedRecordNumber, table);
    if (answer.error != 0) return std::nullopt;
    return static_cast<int32_t>(answer.param1 + 1);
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

VAnswer<double> VEngine::ComputeFieldValue(HostField field, FieldAggregate aggregate) {
    const ServiceRecord answer =
        CallForField(Service::kComputeFieldValue, field, static_cast<int64_t>(aggregate));
    if (answer.error != 0) return std::nullopt;
    return double{answer.real};
}

VAnswer<bool> VEngine::IsTableReadOnly(int16_t table) {
    const auto answer = AskAboutTable(Service::kIsTableReadOnly, table, MarkParameter);
    if (!answer) return std::nullopt;
    return answer->param1 == 1;
}

bool VEngine::GetTableState(int16_t table, TableState state) {
    return CallForTable(Service::kGetTableState, table, static_cast<int64_t>(state)).param1 != 0;
}

VAnswer<bool> VEngine::IsTableIdle(int16_t table) {
    const auto answer =
        AskAboutTable(Service::kIsTableIdle, table, [](ServiceRecord& record) { record.flag = UINT8_MAX; });
    if (!answer) return std::nullopt;
    return answer->flag != 0;
}

VAnswer<int32_t> VEngine::GetTableAccessMode(int16_t table) {
    const auto answer = AskAboutTable(Service::kGetTableAccessMode, table,
                                      [](ServiceRecord& record) { record.position = INT32_MIN; });
    if (!answer) return std::nullopt;
    return int32_t{answer->position};
}

bool VEngine::SaveRecord(int16_t table) {
    return CallForTable(Service::kSaveRecord, table).error == 0;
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
