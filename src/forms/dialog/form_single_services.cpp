// The form services whose meaning the host keeps to itself.

#include "forms/dialog/host_form.h"
#include "host/engine/host_call.h"

namespace oldpack {

void VHostForm::ObjectService224(Name name, bool variant) {
    Change(Service::kObject224, name, {.param4 = VariantParam(variant)});
}

void VHostForm::ObjectService225(Name name, int16_t first, int64_t second, bool variant) {
    Change(Service::kObject225, name, {.table = first, .param2 = second, .param4 = VariantParam(variant)});
}

void VHostForm::ObjectService241(Name name, void* first, int32_t second) {
    Change(Service::kObject241, name, {.handle = first, .param2 = second});
}

void VHostForm::ObjectService245(Name name) {
    Change(Service::kObject245, name);
}

void VHostForm::ObjectService247(Name name, int16_t first, void* second) {
    Change(Service::kObject247, name, {.handle = second, .param2 = first});
}

void VHostForm::ObjectService329(Name name, const VStringView& text) {
    constexpr size_t kMaxLength = 79;
    Change(Service::kObject329, name, {.name = ToCountedText(text.View().substr(0, kMaxLength))});
}

void VHostForm::ObjectService340(Name name, bool flag, const VStringView& text) {
    BeginObjectChanges();
    WideServiceRecord record;
    ToTextField(text, record.first_text);
    record.main.flag = !flag;
    AskWide(Service::kObject340, name, record);
}

int32_t VHostForm::ObjectService398(Name name, int32_t first, int64_t second) const {
    return static_cast<int32_t>(
        Ask(Service::kObject398, name, {.param2 = second, .long_value = first}).param2);
}

int32_t VHostForm::ObjectService399(Name name, double first, int32_t second) const {
    return static_cast<int32_t>(Ask(Service::kObject399, name, {.param2 = second, .real = first}).param2);
}

void VHostForm::ObjectService406(Name name, int32_t first, int32_t second) {
    Change(Service::kObject406, name, {.param2 = first, .param3 = second});
}

void VHostForm::ObjectService428(Name name, int32_t first, int32_t second) {
    Change(Service::kObject428, name, {.param2 = first, .param3 = second});
}

uint8_t VHostForm::ObjectService447(Name name) const {
    return Ask(Service::kObject447, name).flag;
}

int32_t VHostForm::ObjectService528(Name name) {
    return static_cast<int32_t>(Change(Service::kObject528, name).param2);
}

void VHostForm::ObjectService529(Name name, int32_t value) {
    Change(Service::kObject529, name, {.param2 = value});
}

void VHostForm::ObjectService587(Name name) {
    Change(Service::kObject587, name);
}

void VHostForm::ObjectService588(Name name, int32_t index, DateRecord date) {
    Change(Service::kObject588, name, {.param2 = index, .date = date});
}

void VHostForm::ObjectService589(Name name) {
    Change(Service::kObject589, name);
}

void VHostForm::ObjectService590(Name name, int32_t index, uint8_t value) {
    Change(Service::kObject590, name, {.param2 = index, .data_flag = value});
}

uint8_t VHostForm::ObjectService594(Name name, int32_t index) const {
    return static_cast<uint8_t>(Ask(Service::kObject594, name, {.param2 = index}).param3);
}

int64_t VHostForm::FormService215() const {
    return Ask(Service::kForm215).param2;
}

void VHostForm::FormService216(int64_t value) {
    Ask(Service::kForm216, {}, {.param2 = value});
}

void VHostForm::FormService394(bool flag) {
    Ask(Service::kForm394, {}, {.param2 = flag});
}

void VHostForm::FormService395(bool flag) {
    Ask(Service::kForm395, {}, {.param2 = flag});
}

std::array<int32_t, 4> VHostForm::FormService396() const {
    const ServiceRecord answer = Ask(Service::kForm396);
    return {static_cast<int32_t>(answer.param1), static_cast<int32_t>(answer.param2),
            static_cast<int32_t>(answer.param3), static_cast<int32_t>(answer.param4)};
}

VText VHostForm::FormService405() const {
    VText text;
    FromMacRoman(Ask(Service::kForm405).name.View(), text);
    return text;
}

}  // namespace oldpack
