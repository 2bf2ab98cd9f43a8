/*
 * Shows the host's dialogs and help tips and has the host open addresses. Text reaches the host in
 * one of three ways: as a counted string whose address goes into the record, as a text field
 * inside the record, or as a HostText that is made for the call and disposed of after it. Answers
 * come back in the same record or in a buffer that it points to.
 */
#include "files/resources/resource_file.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

/// Runs a service that only reads the record's host text.
bool CallWithText(VEngine& engine, Service service, WideServiceRecord& record, const VStringView& text) {
    // The host is not called when the text cannot be made. Once made, the text is disposed of
    // whether or not the service succeeds, and the caller reads any answer from the other fields
    // of the record.
    const VAnswer<HostText> given = engine.NewHostText(text);
    if (given.IsRefused()) return false;
    record.host_text = *given;
    const bool succeeded = CallHost(service, record);
    engine.DisposeHostText(record.host_text);
    return succeeded;
}

}  // namespace

void VEngine::Alert(const VStringView& text) {
    // The record holds only the address, so this local must live until the host returns.
    const CountedText255 message = ToCountedText(text);
    CallHost(Service::kAlert, AddressParam(&message));
}

bool VEngine::CanAlertShow(const VStringView& text) {
    VText shown;
    // This is the conversion that Alert makes, turned back again: a text that loses anything on
    // the way no longer equals the original.
    FromMacRoman(ToCountedText(text).View(), shown);
    return shown.View() == text.View();
}

void VEngine::AlertResourceString(VResourceFile& file, int16_t list, int16_t item) {
    if (const std::wstring text = file.GetString(list, item); !text.empty()) Alert(text);
}

bool VEngine::Confirm(const VStringView& text) {
    WideServiceRecord record;
    ToTextField(text, record.first_text);
    CallHost(Service::kConfirm, record);
    return record.main.param2 == 1;
}

bool VEngine::ConfirmResourceString(VResourceFile& file, int16_t list, int16_t item) {
    const std::wstring text = file.GetString(list, item);
    // An empty text counts as a refusal, without asking the user.
    return !text.empty() && Confirm(text);
}

bool VEngine::Request(const VStringView& message, VString& value, const RequestOptions& options) {
    const CountedText255 question = ToCountedText(message);
    const CountedText255 accept_label = ToCountedText(options.accept_label);
    const CountedText255 cancel_label = ToCountedText(options.cancel_label);
    // One buffer carries the offered value in and the answer out.
    CountedText255 answer = options.offer_value ? ToCountedText(value) : CountedText255{};
    ServiceRecord record = {.param1 = AddressParam(&question),
                            .param2 = AddressParam(&answer),
                            .param3 = AddressParam(&accept_label),
                            .param4 = AddressParam(&cancel_label)};
    CallHost(Service::kRequest, record);
    // The caller's value changes only when the host sets the flag.
    if (record.flag) FromMacRoman(answer.View(), value);
    return record.flag != 0;
}

HostHandle VEngine::EditFormula(VString& text, int16_t table) {
    WideServiceRecord record;
    const VAnswer<HostText> given = NewHostText(text);
    if (given.IsRefused()) return nullptr;
    record.host_text = *given;
    record.main.table = table;
    CallHost(Service::kEditFormula, record);
    const HostHandle formula = ParamAddress<char*>(record.main.param1);
    // The handle has been taken out of param1 first, because this second call uses the same
    // record. The text is read back only after it.
    if (formula) CallHost(Service::kFinishEditFormula, record);
    HostTextToString(record.host_text, text);
    // The record's text is disposed of rather than the given one, since the record holds what the
    // host left there.
    DisposeHostText(record.host_text);
    return formula;
}

bool VEngine::ChooseColor(uint32_t& color, std::wstring_view prompt) {
    WideServiceRecord record;
    record.main.long_value = static_cast<int32_t>(color);
    if (!CallWithText(*this, Service::kChooseColor, record, prompt)) return false;
    // On failure the caller's colour stays as it was.
    color = static_cast<uint32_t>(record.main.long_value);
    return true;
}

void VEngine::ShowHelpTip(const VStringView& text, HostRect frame, std::optional<POINT> where) {
    WideServiceRecord record;
    record.main.param1 = AddressParam(&frame);
    if (where) {
        // The point counts from the frame's top left corner: a left of 100 and an x of 5 give 105.
        // The sum is made in 64 bits, so it cannot overflow.
        record.main.param3 = int64_t{frame.left} + where->x;
        record.main.param4 = int64_t{frame.top} + where->y;
    }
    CallWithText(*this, Service::kShowHelpTip, record, text);
}

void VEngine::OpenURL(const VStringView& text, bool is_url, bool option) {
    WideServiceRecord record;
    if (is_url) {
        record.main.param1 = FourCC("URL ");
        // The option reaches the host only along with the URL type.
        record.main.param2 = option;
    }
    CallWithText(*this, Service::kOpenUrl, record, text);
}

}  // namespace oldpack
