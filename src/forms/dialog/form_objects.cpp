// The values, texts and states of a form's objects.

#include <limits>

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

VHostForm::Content VHostForm::GetGiven(Name name) const {
    const auto given = given_.find(name);
    return given != given_.end() ? given->second : Content();
}

void VHostForm::SetNumber(Service service, Name name, double number, const ServiceRecord& record) {
    given_[std::string(name)].number = number;
    Change(service, name, record);
}

int32_t VHostForm::AskNumber(Service service, Name name) const {
    constexpr int32_t kNoAnswer = INT32_MIN;
    const int32_t answer = Ask(service, name, {.long_value = kNoAnswer}).long_value;
    return answer != kNoAnswer ? answer : static_cast<int32_t>(GetGiven(name).number);
}

void VHostForm::SetObjectValue(Name name, int32_t value) {
    SetNumber(Service::kSetObjectValue, name, value, {.long_value = value});
}

int32_t VHostForm::GetObjectValue(Name name) const {
    return AskNumber(Service::kGetObjectValue, name);
}

void VHostForm::SetObjectReal(Name name, double value) {
    SetNumber(Service::kSetObjectReal, name, value, {.real = value});
}

double VHostForm::GetObjectReal(Name name) const {
    constexpr double kNoAnswer = std::numeric_limits<double>::lowest();
    const double answer = Ask(Service::kGetObjectReal, name, {.real = kNoAnswer}).real;
    return answer != kNoAnswer ? answer : GetGiven(name).number;
}

void VHostForm::SetObjectDate(Name name, DateRecord date) {
    Change(Service::kSetObjectDate, name, {.date = date});
}

DateRecord VHostForm::GetObjectDate(Name name) const {
    return Ask(Service::kGetObjectDate, name).date;
}

void VHostForm::SetObjectLongValue(Name name, int32_t value) {
    SetNumber(Service::kSetObjectLong, name, value, {.long_value = value});
}

int32_t VHostForm::GetObjectLongValue(Name name) {
    BeginObjectChanges();
    return AskNumber(Service::kGetObjectLong, name);
}

std::unique_ptr<VValue> VHostForm::GetObjectHostValue(Name name) const {
    HostValue value;
    WideServiceRecord record;
    record.main.handle = &value;
    AskWide(Service::kGetObjectHostValue, name, record);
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
    given_[std::string(name)].text = text.View();
    ChangeText(Service::kSetObjectText, name, text);
}

VText VHostForm::GetObjectText(Name name) const {
    return AskText(Service::kGetObjectText, name).value_or(VText(GetGiven(name).text));
}

void VHostForm::SetObjectPString(Name name, const CountedText255& text) {
    Change(Service::kSetObjectText, name, {.name = text});
}

void VHostForm::SetObjectLongText(Name name, const VStringView& text) {
    given_[std::string(name)].text = text.View();
    ChangeLongText(Service::kSetObjectLongText, name, text);
}

VText VHostForm::GetObjectLongText(Name name) const {
    return AskLongText(Service::kGetObjectLongText, name).value_or(VText(GetGiven(name).text));
}

void VHostForm::ClearObjectLongText(Name name) {
    Change(Service::kSetObjectLongText, name);
}

std::optional<VText> VHostForm::GetEditedText() const {
    std::optional<VText> text = AskLongText(Service::kGetEditedText, {});
    if (text && text->View().empty()) text.reset();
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
