/*
 * Keeps the list of live ports and remembers which one is current. A port is the address of its
 * record, and functions that are given one look it up with FindPortRecord first, so null or an
 * unlisted address is turned down before it is dereferenced. With no current port, GetPort falls
 * back to a default port, whose device context is made on demand and which DisposePort leaves
 * alone.
 */
#include "abi/mac_layer/ports.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "maclayer/port_record.h"

namespace mac {
namespace {

/// The ports that were made, oldest first. The default port is not among them.
std::vector<std::unique_ptr<PortRecord>> gPorts;
PortRecord gDefaultPort;
Port gCurrentPort = nullptr;

// Records are allocated one by one, so their addresses stay valid when the vector grows.
Port AddPort(const PortRecord& record) {
    return gPorts.emplace_back(std::make_unique<PortRecord>(record)).get();
}

}  // namespace

PortRecord* FindPortRecord(Port port) {
    const bool live = port == &gDefaultPort || std::any_of(gPorts.begin(), gPorts.end(),
                                                           [&](const auto& p) { return p.get() == port; });
    return live ? port : nullptr;
}

Port NewWindowPort(HWND window) {
    // GetDC would take a null window to mean the whole screen.
    const HDC dc = window ? ::GetDC(window) : nullptr;
    return dc ? AddPort({.dc = dc, .window = window, .releases_dc = true}) : nullptr;
}

Port NewDevicePort(HDC dc, HWND window) {
    return dc ? AddPort({.dc = dc, .window = window}) : nullptr;
}

void DisposePort(Port port) {
    if (!FindPortRecord(port) || port == &gDefaultPort) return;
    // A copy, because erasing the port frees the record that the steps below still need.
    const PortRecord record = *port;
    std::erase_if(gPorts, [&](const auto& p) { return p.get() == port; });
    if (gCurrentPort == port) gCurrentPort = nullptr;
    if (record.releases_dc) ::ReleaseDC(record.window, record.dc);
    // The device context goes first: a bitmap cannot be deleted while it is selected into one.
    if (record.recording) {
        ::DeleteDC(record.dc);
        ::DeleteObject(record.recording);
    }
    if (record.owns_window) ::DestroyWindow(record.window);
}

Port GetDefaultPort() {
    if (!gDefaultPort.dc) gDefaultPort.dc = ::CreateCompatibleDC(nullptr);
    return &gDefaultPort;
}

Port GetPort() {
    return gCurrentPort ? gCurrentPort : GetDefaultPort();
}

void SetPort(Port port) {
    if (FindPortRecord(port)) gCurrentPort = port;
}

HDC GetPortDC(Port port) {
    return FindPortRecord(port) ? port->dc : nullptr;
}

HWND GetPortWindow(Port port) {
    return FindPortRecord(port) ? port->window : nullptr;
}

Port GetWindowPort(HWND window) {
    // Ports without a window hold null here and would match.
    if (!window) return nullptr;
    // Searched backwards, so the newest port of the window wins.
    const auto found = std::find_if(gPorts.rbegin(), gPorts.rend(),
                                    [&](const auto& port) { return port->window == window; });
    return found == gPorts.rend() ? nullptr : found->get();
}

HPALETTE GetSystemPalette() {
    return nullptr;
}

}  // namespace mac
