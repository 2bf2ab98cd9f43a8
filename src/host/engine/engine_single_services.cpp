#include "abi/mac_layer/memory.h"
#include "core/errors.h"
#include "core/memory/handle_bytes.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

void CallWithValue(Service service, void* value) {
    ServiceRecord record = {.handle = value};
    CallHost(service, record);
}

void CallWithName(Service service, const VStringView& name) {
    ServiceRecord record = {.name = ToCountedName(name), .param1 = -1};
    CallHost(service, record);
}

ServiceRecord SendData(Service service, ServiceRecord record, std::span<const uint8_t> data) {
    const mac::OwnedHandle handle = NewLayerHandle(data);
    record.handle = handle.get();
    CallHost(service, record);
    return record;
}

void* ObjectBoxOperation(int64_t operation, int32_t number) {
    WideServiceRecord record = {.main = {.param1 = operation, .param2 = number, .param3 = FourCC("OBOX")}};
    CallHost(Service::kObjectBox, record);
    return record.pointer;
}

int32_t Request441(ServiceRecord record) {
    CallHost(Service::kRequest441, record);
    return record.long_value;
}

}  // namespace

USIDAnswer VEngine::QueryUSID(int64_t value) {
    ServiceRecord record = {.param1 = FourCC("USID"), .param3 = value};
    CallHost(Service::kQueryUSID, record);
    return {record.handle, static_cast<int32_t>(record.param1), static_cast<int16_t>(record.param2),
            record.param3};
}

int32_t VEngine::GetShownFormPage() {
    return static_cast<int32_t>(CallHost(Service::kGetShownFormPage).param1);
}

void VEngine::CallService107() {
    CallHost(Service::kSingle107);
}

void VEngine::CallService108() {
    CallHost(Service::kSingle108);
}

void VEngine::CallService142(const VStringView& name) {
    CallWithName(Service::kSingle142, name);
}

void VEngine::CallService147() {
    CallHost(Service::kSingle147);
}

void VEngine::CallService148() {
    CallHost(Service::kSingle148);
}

bool VEngine::CallService149() {
    return CallHost(Service::kSingle149).param1 != 0;
}

void VEngine::CallService152(const VStringView& name) {
    CallWithName(Service::kSingle152, name);
}

void VEngine::CallService181(void* value) {
    CallWithValue(Service::kSingle181, value);
}

void VEngine::CallService183(void* value) {
    CallWithValue(Service::kSingle183, value);
}

int32_t VEngine::CallService255(int32_t value) {
    return static_cast<int32_t>(CallHost(Service::kSingle255, value).param2);
}

int16_t VEngine::CallService400() {
    return static_cast<int16_t>(CallHost(Service::kSingle400).param1);
}

int64_t VEngine::CallService402(void* first, int32_t second, const VStringView& name) {
    WideServiceRecord record;
    ToTextField(name, record.first_text);
    record.main.handle = first;
    record.main.param4 = second;
    CallHost(Service::kSingle402, record);
    return record.main.param1;
}

void VEngine::CallService403(VString& text) {
    WideServiceRecord record;
    CallHost(Service::kSingle403, record);
    FromTextField(record.first_text, text);
}

int32_t VEngine::CallService426() {
    return static_cast<int32_t>(CallHost(Service::kSingle426).param4);
}

int64_t VEngine::CallService432() {
    return CallHost(Service::kSingle432).param1;
}

int16_t VEngine::CallService443(ServiceForm form, uint8_t first, uint8_t second, uint8_t third) {
    ServiceRecord record = {
        .param1 = static_cast<OSType>(form), .param2 = first, .param3 = second, .param4 = third};
    CallHost(Service::kSingle443, record);
    return record.error;
}

void VEngine::CallService444(ServiceForm form) {
    CallHost(Service::kSingle444, static_cast<OSType>(form));
}

std::array<uint8_t, 36> VEngine::GetService137Block() {
    using Block = decltype(GetService137Block());
    const auto* block = static_cast<const Block*>(CallHost(Service::kDescribeHostFile).handle);
    return block ? *block : Block{};
}

void VEngine::GetService137Name(VString& name) {
    FromMacRoman(CallHost(Service::kDescribeHostFile).name.View(), name);
}

int32_t VEngine::SendDataService150(int64_t first, int16_t second, std::span<const uint8_t> data) {
    constexpr int64_t kPreset = 5;
    return static_cast<int32_t>(
        SendData(Service::kSingle150, {.param1 = first, .param2 = second, .param3 = kPreset}, data).param3);
}

void VEngine::SendDataService151(int64_t first, int16_t second, std::span<const uint8_t> data,
                                 VString& answer) {
    FromMacRoman(SendData(Service::kSingle151, {.param1 = first, .param2 = second}, data).short_text.View(),
                 answer);
}

void VEngine::SendDataService151Clear(int64_t first, int16_t second, std::span<const uint8_t> data,
                                      VString& answer) {
    answer.Clear();
    SendDataService151(first, second, data, answer);
}

int16_t VEngine::SendRecord106(Record106& sent, std::span<const uint8_t> data, bool flag) {
    last_record106_ = sent;
    ServiceRecord record = {.param1 = AddressParam(&sent), .param2 = flag};
    if (const bool carries_data = sent.kind == 1 || sent.kind == 3; carries_data) {
        // The host takes the handle over.
        record.handle = NewLayerHandle(data).release();
        if (!record.handle) return kErrorNoMemory;
    }
    CallHost(Service::kSingle106, record);
    return record.error;
}

bool VEngine::IsSameRecord106(const Record106& first, const Record106& second) {
    return first.word4 == second.word4 && first.kind == second.kind && first.byte9 == second.byte9 &&
           first.word10 == second.word10 && first.word12 == second.word12 && first.word14 == second.word14 &&
           first.word18 == second.word18 && first.word20 == second.word20;
}

void* VEngine::CallService184() {
    return CallHost(Service::kRequest184).handle;
}

void VEngine::Service663(void* first, void* second) {
    WideServiceRecord record = {.pointer = first, .second_pointer = second};
    CallHost(Service::kSingle663, record);
}

void* VEngine::ObjectBoxOp1(int32_t number) {
    return ObjectBoxOperation(1, number);
}

void* VEngine::ObjectBoxOp2(int32_t number) {
    return ObjectBoxOperation(2, number);
}

void VEngine::RequestService165(void* reference, int16_t code) {
    ServiceRecord record = {.handle = reference, .param1 = code};
    CallHost(Service::kRequest165, record);
}

int32_t VEngine::RequestService441(uint32_t a, int64_t b, int32_t c, int64_t d) {
    return Request441({.flag = 1, .handle = ParamAddress<void>(a), .param1 = b, .param2 = c, .param3 = d});
}

int32_t VEngine::RequestService441Alt(uint32_t a, int64_t b, int32_t c, int64_t d, int32_t e) {
    return Request441({.handle = ParamAddress<void>(a), .param1 = d, .param2 = e, .param3 = b, .param4 = c});
}

}  // namespace oldpack
