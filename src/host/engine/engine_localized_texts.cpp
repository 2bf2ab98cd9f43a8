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
    if (!CallHost(Service::kGetLocalizedText, record)) return false;
    const HostText answer = record.host_text;
    HostTextToString(answer, text);
    DisposeHostText(answer);
    return true;
}

}  // namespace oldpack
