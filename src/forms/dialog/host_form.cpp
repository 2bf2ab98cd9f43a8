#include "forms/dialog/host_form.h"

#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

constexpr size_t kMaxTextLength = 255;

}  // namespace

VHostForm::VHostForm(void* host_pointer, int32_t host_number, bool host_flag) {
    ServiceRecord record = {.handle = host_pointer, .param2 = host_number, .param3 = host_flag};
    CallHost(Service::kNewForm, record);
    form_ = record.param1;
}

void VHostForm::MarkOpened(HostForm form) {
    form_ = form;
    state_ = State::kOpen;
}

void VHostForm::SetFormUserData(void* data) {
    Ask(Service::kSetFormUserData, {}, {.param2 = AddressParam(data)});
}

void* VHostForm::GetFormUserData() const {
    return ParamAddress<void>(Ask(Service::kGetFormUserData).param2);
}

void VHostForm::BeginObjectChanges() {
    if (state_ != State::kOpen) return;
    state_ = State::kUpdating;
    Ask(Service::kBeginFormUpdate);
}

void VHostForm::EndObjectChanges() {
    if (state_ != State::kUpdating) return;
    state_ = State::kOpen;
    Ask(Service::kEndFormUpdate);
}

int16_t VHostForm::GetCurrentPage() const {
    return static_cast<int16_t>(Ask(Service::kGetFormPage).param2);
}

void VHostForm::SetCurrentPage(int16_t page) {
    Ask(Service::kSetFormPage, {}, {.param2 = page});
}

void VHostForm::SetFormNumbers(int32_t first, int32_t second) {
    Ask(Service::kSetFormNumbers, {}, {.param2 = first, .param3 = second});
}

void VHostForm::SendTextList(bool first_style, std::span<const std::string_view> texts) {
    constexpr uint8_t kFirstStyle = 3;
    constexpr uint8_t kOtherFirstStyle = 5;
    TextListRecord record = {.form = form_};
    for (const std::string_view text : texts.first(std::min(texts.size(), TextListRecord::kCapacity))) {
        TextListRecord::Item& item = record.items[record.count++] = {.enabled = 1, .icon = -1};
        if (record.count == 1) item.style = first_style ? kFirstStyle : kOtherFirstStyle;
        item.text.Assign(text);
    }
    CallHost(Service::kSendTextList, reinterpret_cast<ServiceRecord&>(record));
}

ServiceRecord VHostForm::Ask(Service service, Name name, ServiceRecord record) const {
    record.param1 = form_;
    if (!name.empty()) SetPlainText(record.short_text, name);
    CallHost(service, record);
    return record;
}

ServiceRecord VHostForm::Change(Service service, Name name, ServiceRecord record) {
    BeginObjectChanges();
    return Ask(service, name, record);
}

void VHostForm::CompleteWide(Name name, WideServiceRecord& record) const {
    record.main.param1 = form_;
    name = name.substr(0, kMaxTextLength);
    ::MultiByteToWideChar(CP_ACP, 0, name.data(), static_cast<int>(name.size()), record.second_text,
                          kMaxTextLength);
}

void VHostForm::AskWide(Service service, Name name, WideServiceRecord& record) const {
    CompleteWide(name, record);
    CallHost(service, record);
}

void VHostForm::ChangeText(Service service, Name name, const VStringView& text, int32_t index) {
    BeginObjectChanges();
    WideServiceRecord record;
    text.View().copy(record.first_text, kMaxTextLength);
    record.main.param2 = index;
    AskWide(service, name, record);
}

void VHostForm::ChangeLongText(Service service, Name name, const VStringView& text, int32_t index) {
    BeginObjectChanges();
    WideServiceRecord record;
    const VAnswer<HostText> given = gEngine->NewHostText(text);
    if (given.IsRefused()) return;
    record.host_text = *given;
    record.main.param2 = index;
    AskWide(service, name, record);
    gEngine->DisposeHostText(record.host_text);
}

std::optional<VText> VHostForm::AskText(Service service, Name name, int32_t index) const {
    constexpr wchar_t kNoCharacter = 0xFFFF;
    WideServiceRecord record;
    record.main.param2 = index;
    CompleteWide(name, record);
    if (!CallHostForAnswer(service, record,
                           [](WideServiceRecord& marked) { marked.first_text[0] = kNoCharacter; }))
        return std::nullopt;
    record.first_text[kMaxTextLength] = 0;
    return VText(std::wstring_view(record.first_text));
}

std::optional<VText> VHostForm::AskLongText(Service service, Name name, int32_t index) const {
    constexpr int32_t kNoAnswer = -1;
    WideServiceRecord record = {.host_text = {.length = kNoAnswer}};
    record.main.param2 = index;
    AskWide(service, name, record);
    if (record.host_text.length == kNoAnswer) return std::nullopt;
    VText text;
    VEngine::HostTextToString(record.host_text, text);
    if (record.host_text.chars) gEngine->DisposeHostText(record.host_text);
    return text;
}

}  // namespace oldpack
