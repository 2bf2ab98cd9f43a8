/*
 * Carries events, window messages and keyboard settings between the host and the plug-in by way of
 * service records. A native event is borrowed: its messages are copied into a new event object,
 * and the host's word is kept in the loan until ReleaseCurrentNativeEvent gives it back. The
 * keyboard calls mostly pass a handle and return the host's error code.
 */
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "host/tasks/native_event.h"
#include "values/intl/keyboard_manager.h"

namespace oldpack {
namespace {

// Sent in place of a mode when the host is only to report its current one.
constexpr int64_t kAskOnly = -1;
constexpr int64_t kKeysAreKept = 2;

NativeEventLoan BorrowEvent(Service service, WideServiceRecord record) {
    CallHost(service, record);
    const auto* message = static_cast<const MSG*>(record.pointer);
    const auto* following = static_cast<const MSG*>(record.second_pointer);
    // Without a message there is no loan, and releasing the empty loan does nothing.
    if (!message) return {};
    // The event gets copies of both messages, with a zeroed one when none follows. The third
    // pointer is the word that the host wants back.
    return {new VNativeEvent(*message, following ? *following : MSG{}, record.main.param1 != 0),
            record.third_pointer};
}

// Returns the record as the host left it, so that callers can read the error.
ServiceRecord CallWithHandle(Service service, void* handle) {
    ServiceRecord record = {.handle = handle};
    CallHost(service, record);
    return record;
}

}  // namespace

NativeEventLoan VEngine::GetCurrentNativeEvent() {
    return BorrowEvent(Service::kGetNativeEvent, {});
}

NativeEventLoan VEngine::GetCurrentNativeEventFor(uint32_t number) {
    return BorrowEvent(Service::kGetNativeEventFor, {.main = {.long_value = static_cast<int32_t>(number)}});
}

// Each loan that has an event must come here once: the host gets its word back, then the reference
// made in BorrowEvent is dropped.
void VEngine::ReleaseCurrentNativeEvent(const NativeEventLoan& loan) {
    if (!loan.event) return;
    WideServiceRecord record = {.pointer = loan.word};
    CallHost(Service::kReleaseNativeEvent, record);
    loan.event->Release();
}

void VEngine::PassNativeMessage(const MSG& message, const MSG& following, bool flag, int32_t number) {
    // The record's pointers are not const, hence the casts.
    WideServiceRecord record = {.pointer = const_cast<MSG*>(&message),
                                .second_pointer = const_cast<MSG*>(&following),
                                .main = {.param1 = number, .param2 = flag}};
    CallHost(Service::kPassNativeMessage, record);
}

int16_t VEngine::GetMessageTarget() {
    return static_cast<int16_t>(CallHost(Service::kGetMessageTarget).param1);
}

bool VEngine::GetNextHostEvent(int16_t mask, EventRecord& event, int32_t wait) {
    ServiceRecord record = {.handle = &event, .param1 = mask, .param2 = wait};
    CallHost(Service::kGetNextEvent, record);
    // Only the low 16 bits of param4 count, so 0x10000 would read as no event.
    return static_cast<int16_t>(record.param4) != 0;
}

bool VEngine::KeepsKeysOfDisabledCommands() {
    return CallHost(Service::kGetHostMode, kAskOnly).param1 == kKeysAreKept;
}

void* VEngine::GetRegisteredKeyboardSettings() {
    return CallHost(Service::kGetKeyboardSettings).handle;
}

int16_t VEngine::RegisterKeyboardSettings(void* settings) {
    return CallWithHandle(Service::kRegisterKeyboardSettings, settings).error;
}

int16_t VEngine::GetKeyboardSettingsData(HostHandle& data) {
    const ServiceRecord answer = CallHost(Service::kGetKeyboardSettingsData);
    // The handle is written whatever the error says, so callers should look at the error first.
    data = static_cast<HostHandle>(answer.handle);
    return answer.error;
}

int16_t VEngine::ReleaseKeyboardSettingsData(HostHandle data) {
    return CallWithHandle(Service::kReleaseKeyboardSettingsData, data).error;
}

int16_t VEngine::UpdateKeyboardFromHost() {
    // The host writes through this address; if it writes nothing, 0 is what the keyboard manager
    // and the caller get.
    int16_t state = 0;
    WideServiceRecord record = {.main = {.handle = &state}};
    CallHost(Service::kGetKeyboardState, record);
    VKeyboardManager::KeyboardNotify(state);
    return state;
}

}  // namespace oldpack
