/*
 * Puts questions and requests about windows, printing and the host's bar to the host. Most methods
 * make a single service call and pick the answer out of the record that comes back. Calls about a
 * given window send its port, not its HWND.
 */
#include "abi/mac_layer/ports.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

/// The host knows a window by its port.
ServiceRecord CallWithWindow(Service service, HWND window, int64_t param1 = 0) {
    ServiceRecord record = {.handle = mac::GetWindowPort(window), .param1 = param1};
    CallHost(service, record);
    return record;
}

// An error reads as 0, so callers cannot tell it from a real answer of 0.
uint8_t AskWindowByte(Service service, HWND window) {
    const ServiceRecord answer = CallWithWindow(service, window);
    return answer.error == 0 ? answer.flag : 0;
}

}  // namespace

void VEngine::RegisterWindow(HWND window, int32_t process) {
    CallWithWindow(Service::kRegisterWindow, window, process);
}

int32_t VEngine::GetWindowValue(HWND window) {
    // The request goes out with 0 in param1, so that is also the result if the host writes nothing
    // there.
    return static_cast<int32_t>(CallWithWindow(Service::kGetWindowValue, window).param1);
}

int32_t VEngine::GetFrontWindowValue(bool flag) {
    // Uses the same service as GetWindowValue, but sends 0 and the flag in place of a port.
    return static_cast<int32_t>(CallHost(Service::kGetWindowValue, 0, flag).param1);
}

void VEngine::SetWindowOption(HWND window, uint8_t option) {
    ServiceRecord record = {.flag = option, .handle = mac::GetWindowPort(window)};
    CallHost(Service::kSetWindowOption, record);
}

uint8_t VEngine::GetWindowOption(HWND window) {
    return AskWindowByte(Service::kGetWindowOption, window);
}

void VEngine::ResetWindowState(HWND window) {
    CallWithWindow(Service::kResetWindowState, window);
}

uint8_t VEngine::GetWindowState(HWND window) {
    return AskWindowByte(Service::kGetWindowState, window);
}

void VEngine::SetWindowKindCode(int16_t code) {
    CallHost(Service::kSetWindowKindCode, code);
}

uint32_t VEngine::GetInterfaceLook() {
    return static_cast<uint32_t>(CallHost(Service::kGetInterfaceLook).param1);
}

bool VEngine::IsHostPrinting() {
    // Asks whether there is an answer, not whether the DC is usable: a null DC still means that
    // the host is printing.
    return GetHostPrinterDC().has_value();
}

std::optional<HDC> VEngine::GetHostPrinterDC() {
    const ServiceRecord answer = CallHost(Service::kGetPrinterDC);
    // The first parameter says whether there is a DC at all, and only then does the second hold
    // it.
    if (answer.param1 == 0) return std::nullopt;
    return static_cast<HDC>(ParamAddress<void>(answer.param2));
}

PrintJobAnswer VEngine::OpenHostPrintJob(bool open) {
    const int32_t process = GetCurrentProcess();
    const ServiceRecord answer = CallHost(open ? Service::kOpenPrintJob : Service::kGetPrintJobOwner);
    const bool same_process = answer.param1 == process;
    // Without `open` this only asks for the owner, and 0 means none. With owner 5, process 5 gets
    // granted = false and same_process = true. The test against 0 keeps "no owner" from matching a
    // process numbered 0.
    if (!open) return {.granted = answer.param1 == 0, .same_process = answer.param1 != 0 && same_process};
    if (answer.param4 == FourCC("PJOB")) return {.granted = true, .same_process = true};
    return {.granted = !same_process, .same_process = same_process};
}

void VEngine::CloseHostPrintJob() {
    CallHost(Service::kClosePrintJob);
}

HostBar VEngine::GetHostBarHeight() {
    const ServiceRecord answer = CallHost(Service::kGetHostBar);
    // Only the low byte of the first parameter counts, so 256 would read as hidden. The height is
    // cut to 16 bits.
    return {static_cast<uint8_t>(answer.param1) != 0, static_cast<int16_t>(answer.param2)};
}

void VEngine::SetHostBar(int32_t operation) {
    CallHost(Service::kSetHostBar, operation);
}

std::wstring VEngine::GetCurrentPrinterName() {
    WideServiceRecord record;
    CallHost(Service::kGetPrinterName, record);
    return FromTextField(record.first_text);
}

void VEngine::SetCurrentPrinterName(const VStringView& name) {
    WideServiceRecord record;
    // The name travels in the same field in which GetCurrentPrinterName finds its answer.
    ToTextField(name, record.first_text);
    CallHost(Service::kSetPrinterName, record);
}

}  // namespace oldpack
