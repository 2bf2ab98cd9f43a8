#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/strings/text.h"

namespace oldpack {

void VEngine::GetHostToken(HostToken token, VString& text) {
    ServiceRecord record = {.param1 = static_cast<int32_t>(token)};
    if (CallHost(Service::kGetHostToken, record)) {
        FromMacRoman(record.name.View(), text);
    } else {
        text.SetNull(true);
    }
}

int32_t VEngine::TextToTime(const VStringView& text) {
    ServiceRecord record = {.param1 = static_cast<int64_t>(HostKind::kTime)};
    VText(text.View()).ToPString(record.short_text.bytes);
    CallHost(Service::kTextToValue, record);
    return record.long_value;
}

void VEngine::TimeToText(int32_t seconds, int32_t format, VString& text) {
    ServiceRecord record = {
        .param1 = static_cast<int64_t>(HostKind::kTime), .param2 = format, .long_value = seconds};
    CallHost(Service::kValueToText, record);
    FromMacRoman(record.short_text.View(), text);
}

DefaultCentury VEngine::GetDefaultCentury() {
    constexpr DefaultCentury kUsual = {.pivot = 30, .base = 19};
    const ServiceRecord answer = CallHost(Service::kGetDefaultCentury, kUsual.pivot, kUsual.base);
    return {static_cast<int32_t>(answer.param1), static_cast<int32_t>(answer.param2)};
}

int VEngine::CompareTexts(std::string_view first, std::string_view second) {
    // The host looks for the wildcard in its second text only.
    const bool swapped = first.find(GetWildcardChar()) != std::string_view::npos;
    if (swapped) std::swap(first, second);
    ServiceRecord record = {.param1 = AddressParam(first.data()),
                            .param2 = AddressParam(second.data()),
                            .param3 = std::ssize(first),
                            .param4 = std::ssize(second)};
    CallHost(Service::kCompareTexts, record);
    if (record.param1 == 0) return 0;
    return (record.param1 == 1) != swapped ? 1 : -1;
}

}  // namespace oldpack
