#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

/// Asks for the texts of plug-ins rather than the host's own.
constexpr OSType kPlugInTexts = FourCC("PLUG");

}  // namespace

bool VEngine::GetLocalizedText(const VStringView& key, VString& text) {
    WideServiceRecord record;
    record.main.param1 = kPlugInTexts;
    ToTextField(key, record.first_text);
    return TakeHostText(Service::kGetLocalizedText, record, text);
}

bool VEngine::GetPlugInStringListItem(int32_t list, int32_t item, VString& text) {
    WideServiceRecord record = {
        .main = {.param1 = kPlugInTexts, .param2 = FourCC("STR#"), .param3 = list, .param4 = item}};
    return TakeHostText(Service::kGetLocalizedText, record, text);
}

}  // namespace oldpack
