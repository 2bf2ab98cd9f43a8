// The arrays behind a form's lists, pop-ups and tabs, and its lists of the host's fields.

#include "forms/dialog/host_form.h"
#include "host/engine/host_call.h"
#include "values/arrays/string_array.h"

namespace oldpack {
namespace {

constexpr size_t kMaxCountedElementLength = 254;

}  // namespace

void VHostForm::SetArrayTexts(Name name, const VArrayString& texts) {
    ClearArray(name);
    for (int32_t index = 1; index <= texts.GetCount(); ++index) {
        SetArrayElementText(name, index, texts.GetText(index));
    }
}

void VHostForm::SetArrayTexts(Name name, std::span<const std::wstring> texts) {
    ClearArray(name);
    int32_t index = 0;
    for (const std::wstring& text : texts) SetArrayElementText(name, ++index, text);
}

void VHostForm::ClearArray(Name name) {
    ChangeText(Service::kClearTextArray, name, L"");
}

void VHostForm::SetArrayElementText(Name name, int32_t index, const VStringView& text) {
    ChangeText(Service::kSetElementText, name, text, index);
}

void VHostForm::SetArrayElementPString(Name name, int32_t index, const CountedText255& text) {
    Change(Service::kSetElementText, name, {.name = text, .param2 = index});
}

VText VHostForm::GetArrayElementText(Name name, int32_t index) const {
    return AskText(Service::kGetElementText, name, index).value_or(VText());
}

CountedText255 VHostForm::GetArrayElementPString(Name name, int32_t index) const {
    return ToCountedText(GetArrayElementText(name, index).View().substr(0, kMaxCountedElementLength));
}

int32_t VHostForm::GetArraySize(Name name) const {
    return static_cast<int32_t>(Ask(Service::kCountElements, name).param2);
}

int32_t VHostForm::FindArrayElement(Name name, const VStringView& text, int32_t start) const {
    WideServiceRecord record;
    text.View().copy(record.first_text, std::size(record.first_text) - 1);
    record.main.param2 = start;
    AskWide(Service::kFindElement, name, record);
    return static_cast<int32_t>(record.main.param2);
}

void VHostForm::DeleteArrayElements(Name name, int16_t first, int16_t count) {
    Change(Service::kDeleteElements, name, {.param2 = first, .param3 = count});
}

void VHostForm::SetArrayFromResource(Name name, OSType type, int16_t id) {
    Change(Service::kFillArrayFromResource, name, {.param2 = type, .param3 = id});
}

void VHostForm::SetArrayUnicodeTexts(Name name, const VArrayString& texts) {
    ClearUnicodeArray(name);
    for (int32_t index = 1; index <= texts.GetCount(); ++index) {
        SetArrayElementUnicodeText(name, index, texts.GetText(index));
    }
}

void VHostForm::ClearUnicodeArray(Name name) {
    ChangeText(Service::kClearLongTextArray, name, L"");
}

void VHostForm::SetArrayElementUnicodeText(Name name, int32_t index, const VStringView& text) {
    ChangeLongText(Service::kSetElementLongText, name, text, index);
}

VText VHostForm::GetArrayElementUnicodeText(Name name, int32_t index) {
    BeginObjectChanges();
    return AskLongText(Service::kGetElementLongText, name, index).value_or(VText());
}

void VHostForm::SetArrayLongs(Name name, const VArrayValue& numbers) {
    ClearLongArray(name);
    for (int32_t index = 1; index <= numbers.GetCount(); ++index) {
        SetArrayElementLong(name, index, numbers.GetLong(index));
    }
}

void VHostForm::ClearLongArray(Name name) {
    Change(Service::kClearLongArray, name);
}

void VHostForm::SetArrayElementLong(Name name, int32_t index, int32_t value) {
    Change(Service::kSetElementLong, name, {.param2 = index, .param3 = value});
}

int32_t VHostForm::GetArrayElementLong(Name name, int32_t index) const {
    return static_cast<int32_t>(Ask(Service::kGetElementLong, name, {.param2 = index}).param3);
}

void VHostForm::SetArrayReals(Name name, const VArrayValue& numbers) {
    ClearRealArray(name);
    for (int32_t index = 1; index <= numbers.GetCount(); ++index) {
        SetArrayElementReal(name, index, numbers.GetReal(index));
    }
}

void VHostForm::ClearRealArray(Name name) {
    Change(Service::kClearRealArray, name);
}

void VHostForm::SetArrayElementReal(Name name, int32_t index, double value) {
    Change(Service::kSetElementReal, name, {.param2 = index, .real = value});
}

double VHostForm::GetArrayElementReal(Name name, int32_t index) const {
    return Ask(Service::kGetElementReal, name, {.param2 = index}).real;
}

void VHostForm::ShowFieldList(Name name, const VFieldListOptions& options) {
    if (std::erase(field_lists_, name) > 0) Ask(Service::kReleaseFieldList, name);
    Change(Service::kShowFieldList, name,
           {.table = options.table,
            .field = options.b,
            .flag = options.a,
            .second_flag = options.c,
            .param2 = AddressParam(options.kinds),
            .param3 = options.d,
            .param4 = VariantParam(options.host_numbering)});
    field_lists_.emplace_back(name);
}

void VHostForm::ReleaseFieldLists() {
    for (const std::string& name : std::exchange(field_lists_, {})) Ask(Service::kReleaseFieldList, name);
}

void VHostForm::SelectFieldInList(Name name, const VFieldListSelection& selection, bool host_numbering) {
    Change(Service::kSelectFieldInList, name,
           {.table = selection.field.table,
            .field = selection.field.field,
            .handle = ParamAddress<void>(selection.number),
            .param4 = VariantParam(host_numbering)});
}

VFieldListSelection VHostForm::GetFieldListSelection(Name name, bool host_numbering) {
    BeginObjectChanges();
    const ServiceRecord answer =
        Ask(Service::kGetFieldListSelection, name, {.param4 = VariantParam(host_numbering)});
    return {{answer.table, answer.field}, static_cast<int32_t>(AddressParam(answer.handle))};
}

int32_t VHostForm::CountListItems(Name name) {
    return static_cast<int32_t>(Change(Service::kCountListItems, name).param2);
}

void VHostForm::ListService244(Name name) {
    Change(Service::kList244, name);
}

void VHostForm::ListService416(Name name) {
    Change(Service::kList416, name);
}

}  // namespace oldpack
