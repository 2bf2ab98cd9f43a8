#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

/// Areas and links travel as signed numbers.
int64_t Widened(uint32_t number) {
    return static_cast<int32_t>(number);
}

void Link(Service service, const HostLink& link, ServiceRecord record) {
    record.handle = ParamAddress<void>(Widened(link.area));
    record.param1 = reinterpret_cast<intptr_t>(link.callback);
    record.param2 = Widened(link.id);
    record.param3 = link.process;
    CallHost(service, record);
}

void CallForLink(Service service, uint32_t area, uint32_t link_id) {
    ServiceRecord record = {.handle = ParamAddress<void>(Widened(area)), .param1 = Widened(link_id)};
    CallHost(service, record);
}

}  // namespace

void VEngine::LinkVariable(const HostLink& link, const VStringView& name, VariableScope scope) {
    Link(Service::kLinkVariable, link, RecordFor(ParseVariableScope(name, scope)));
}

void VEngine::LinkField(const HostLink& link, HostField field) {
    Link(Service::kLinkField, link, RecordFor(field));
}

void VEngine::LinkTable(const HostLink& link, int16_t table) {
    Link(Service::kLinkTable, link, {.table = table});
}

void VEngine::Unlink(uint32_t area, uint32_t link_id) {
    CallForLink(Service::kUnlink, area, link_id);
}

void VEngine::ClearLinkChange(uint32_t area, uint32_t link_id) {
    CallForLink(Service::kClearLinkChange, area, link_id);
}

void VEngine::VariableChanged(const VStringView& name, VariableScope scope) {
    ServiceRecord record = {.name = ToCountedName(ParseVariableScope(name, scope).name)};
    CallHost(Service::kVariableChanged, record);
}

void VEngine::FieldChanged(HostField field) {
    ServiceRecord record = RecordFor(field);
    CallHost(Service::kFieldChanged, record);
}

void VEngine::VariableService514(int32_t number, const VStringView& name, VariableScope scope) {
    ServiceRecord record = {.name = ToCountedName(ParseVariableScope(name, scope).name), .param1 = number};
    CallHost(Service::kVariable514, record);
}

void VEngine::SignalChanges() {
    CallHost(Service::kSignalChanges);
}

}  // namespace oldpack
