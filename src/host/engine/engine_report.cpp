#include "host/engine/engine_report.h"

#include <utility>

#include "abi/mac_layer/memory.h"
#include "host/engine/host_call.h"

namespace oldpack {

bool VEngineReport::Design() {
    ServiceRecord record = {.table = table_, .handle = report_};
    CallHost(Service::kDesignReport, record);
    if (!record.handle) return false;
    report_ = record.handle;
    return true;
}

bool VEngineReport::LoadFromData(std::span<const uint8_t> data) {
    Release();
    ServiceRecord record = {
        .table = table_, .handle = const_cast<uint8_t*>(data.data()), .param1 = std::ssize(data)};
    const bool loaded = CallHost(Service::kLoadReport, record);
    // A host that fails may leave the address of the data in the slot.
    if (record.handle != data.data()) report_ = record.handle;
    return loaded;
}

bool VEngineReport::AddField(HostField field, bool groups, bool option) {
    if (!report_) {
        ServiceRecord record = {.table = table_};
        CallHost(Service::kNewReport, record);
        report_ = record.handle;
    }
    if (!report_) return false;
    ServiceRecord record = {
        .table = field.table, .field = field.field, .flag = groups, .second_flag = option, .handle = report_};
    CallHost(Service::kAddReportField, record);
    report_ = record.handle;
    return true;
}

void VEngineReport::ShowElement(int32_t element, bool shown) {
    SetProperty(shown ? ReportProperty::kShow : ReportProperty::kHide, {.param2 = element});
}

void VEngineReport::SetStatistic(int32_t column, int32_t level, int32_t operation) {
    const int64_t mask = operation >= 0 && operation < kReportStatisticCount ? 1 << operation : 0;
    SetProperty(ReportProperty::kStatistic, {.param2 = column, .param3 = level, .param4 = mask});
}

void VEngineReport::SetTitle(int32_t column, int32_t level, const VStringView& title) {
    SetProperty(ReportProperty::kTitle, {.name = ToCountedText(title), .param2 = column, .param3 = level});
}

void VEngineReport::SetRepeat(int32_t column, bool repeats) {
    SetProperty(ReportProperty::kRepeat, {.param2 = column, .param3 = repeats});
}

bool VEngineReport::GetReportData(VString& text) const {
    ServiceRecord record = {.table = table_, .handle = report_};
    CallHost(Service::kGetReportData, record);
    const mac::OwnedHandle data(ParamAddress<char*>(record.param1));
    if (!data) return false;
    const mac::HandleLock bytes(data.get());
    FromMacRoman({reinterpret_cast<const char*>(bytes.Data()), bytes.Size()}, text);
    return true;
}

void VEngineReport::SetProperty(ReportProperty property, ServiceRecord record) {
    if (!report_) return;
    record.handle = report_;
    record.param1 = static_cast<OSType>(property);
    CallHost(Service::kSetReportProperty, record);
}

void VEngineReport::Release() {
    if (!report_) return;
    ServiceRecord record = {.handle = std::exchange(report_, nullptr)};
    CallHost(Service::kDisposeReport, record);
}

}  // namespace oldpack
