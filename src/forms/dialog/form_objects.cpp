// The values, texts and states of a form's objects.

#include "forms/dialog/host_form.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

constexpr size_t kMaxFormatLength = 254;

ServiceRecord Limit(FormLimit kind, double real = 0, DateRecord date = {}) {
    return {.param2 = static_cast<int64_t>(kind), .real = real, .date = date};
}

}  // namespace

void VHostForm::SetObjectValue(Name name, int32_t value) {
    Change(Service::kSetObjectValue, name, {.long_value = value});
}

int32_t VHostForm::GetObjectValue(Name name) const {
    return Read(Service::kGetObjectValue, name).long_value;
}

void VHostForm::SetObjectReal(Name name, double value) {
    Change(Service::kSetObjectReal, name, {.real = value});
}

double VHostForm::GetObjectReal(Name name) const {
    return Read(Service::kGetObjectReal, name).real;
}

void VHostForm::SetObjectDate(Name name, DateRecord date) {
    Change(Service::kSetObjectDate, name, {.date = date});
}

DateRecord VHostForm::GetObjectDate(Name name) const {
    return Read(Service::kGetObjectDate, name).date;
}

void VHostForm::SetObjectLongValue(Name name, int32_t value) {
    Change(Service::kSetObjectLong, name, {.long_value = value});
}

int32_t VHostForm::GetObjectLongValue(Name name) {
    BeginObjectChanges();
    return Read(Service::kGetObjectLong, name).long_value;
}

std::unique_ptr<VValue> VHostForm::GetObjectHostValue(Name name) const {
    HostValue value;
    WideServiceRecord record;
    record.main.handle = &value;
    if (!AskWide(Service::kGetObjectHostValue, name, record)) has_refusals_ = true;
    return gEngine->NewValueFromHostValue(value);
}

void VHostForm::SetObjectMinimum(Name name, double limit) {
    Change(Service::kSetObjectMinimum, name, Limit(FormLimit::kReal, limit));
}

void VHostForm::SetObjectMaximum(Name name, double limit) {
    Change(Service::kSetObjectMaximum, name, Limit(FormLimit::kReal, limit));
}

void VHostForm::SetObjectMinimumDate(Name name, DateRecord limit) {
    Change(Service::kSetObjectMinimum, name, Limit(FormLimit::kDate, 0, limit));
}

void VHostForm::SetObjectMaximumDate(Name name, DateRecord limit) {
    Change(Service::kSetObjectMaximum, name, Limit(FormLimit::kDate, 0, limit));
}

void VHostForm::ClearObjectMinimum(Name name, bool begin_update) {
    if (begin_update) BeginObjectChanges();
    Ask(Service::kSetObjectMinimum, name, Limit(FormLimit::kNone));
}

void VHostForm::ClearObjectMaximum(Name name, bool begin_update) {
    if (begin_update) BeginObjectChanges();
    Ask(Service::kSetObjectMaximum, name, Limit(FormLimit::kNone));
}

void VHostForm::SetObjectText(Name name, const VStringView& text) {
    ChangeText(Service::kSetObjectText, name, text);
}

VText VHostForm::GetObjectText(Name name) const {
    return AskText(Service::kGetObjectText, name);
}

void VHostForm::SetObjectPString(Name name, const CountedText255& text) {
    Change(Service::kSetObjectText, name, {.name = text});
}

void VHostForm::SetObjectLongText(Name name, const VStringView& text) {
    ChangeLongText(Service::kSetObjectLongText, name, text);
}

VText VHostForm::GetObjectLongText(Name name) const {
    return AskLongText(Service::kGetObjectLongText, name);
}

void VHostForm::ClearObjectLongText(Name name) {
    Change(Service::kSetObjectLongText, name);
}

std::optional<VText> VHostForm::GetEditedText() const {
    VText text = AskLongText(Service::kGetEditedText, {});
    if (text.View().empty()) return std::nullopt;
    return text;
}

void VHostForm::SetObjectFormat(Name name, const VStringView& format) {
    Change(Service::kSetObjectFormat, name,
           {.name = ToCountedText(format.View().substr(0, kMaxFormatLength))});
}

void VHostForm::SetObjectEnabled(Name name, bool enabled) {
    Change(Service::kEnableObject, name, {.flag = enabled});
}

void VHostForm::SetObjectVisible(Name name, bool visible) {
    Change(Service::kShowObject, name, {.param2 = visible});
}

void VHostForm::SetObjectThreeState(Name name, bool three_state) {
    Change(Service::kSetObjectThreeState, name, {.param2 = three_state});
}

void VHostForm::SetObjectEnterable(Name name, bool enterable) {
    Change(Service::kSetObjectEnterable, name, {.flag = enterable});
}

void VHostForm::SetObjectPresent(Name name, bool present) {
    Change(Service::kSetObjectPresent, name, {.param2 = present});
    SetObjectVisible(name, present);
}

void VHostForm::GotoObject(Name name) {
    if (IsOpen()) Ask(Service::kGotoObject, name);
}

VRect VHostForm::GetObjectRect(Name name) const {
    HostRect edges = {};
    Ask(Service::kGetObjectRect, name, {.param2 = AddressParam(&edges)});
    return VRect(edges);
}

void VHostForm::SetObjectRect(Name name, const VRect& rect) {
    const HostRect edges = rect.ToMacRect();
    Ask(Service::kSetObjectRect, name, {.param2 = AddressParam(&edges)});
}

}  // namespace oldpack
