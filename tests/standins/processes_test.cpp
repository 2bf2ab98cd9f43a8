#include "devhost/services/processes.h"

#include "abi/mac_layer/windows.h"
#include "host/engine/engine.h"
#include "support/test_area.h"
#include "support/test_host.h"

namespace {

using oldpack::gEngine;

class HostProcesses : public testing::Test {
protected:
    HostProcesses() { area_window_.Show(); }
    ~HostProcesses() override { mac::DisposePort(port_); }

    SheetWindow area_window_;
    mac::Port port_ =
        mac::NewWindow({100, 100, 160, 200}, mac::WindowVariant::kFloating, true, true, nullptr);
    HWND window_ = mac::GetPortWindow(port_);
};

ServiceRecord Call(Service service, ServiceRecord record) {
    TestHost().Services().Run(service, record);
    return record;
}

std::vector<EventRecord> gEvents;

/// Writes down its events, up to the first key.
void RunEventLoop() {
    for (EventRecord event; event.what != EventCode::kKeyDown;) {
        Call(Service::kWaitNextEvent, {.handle = &event, .param1 = 0xFFFF, .param2 = 600});
        gEvents.push_back(event);
        if (event.what != EventCode::kUpdate) continue;
        const auto port = ParamAddress<std::remove_pointer_t<mac::Port>>(event.message);
        EXPECT_TRUE(::GetUpdateRect(mac::GetPortWindow(port), nullptr, FALSE));
        mac::BeginUpdate(port);
        mac::EndUpdate(port);
    }
}

TEST_F(HostProcesses, ASecondProcessGetsTheEventsOfItsWindowWhileTheHostIsIdle) {
    const int32_t process = gEngine->NewProcess(RunEventLoop, L"Events", 0, true);
    Call(Service::kRegisterWindow, {.handle = port_, .param1 = process});
    ::InvalidateRect(window_, nullptr, FALSE);
    area_window_.Settle();
    ASSERT_FALSE(gEvents.empty());
    EXPECT_EQ(int64_t{gEvents[0].message}, AddressParam(port_));

    ::PostMessageW(window_, WM_NCLBUTTONDOWN, HTCAPTION, MAKELPARAM(120, 90));
    ::PostMessageW(window_, WM_KEYDOWN, 'A', 0);
    area_window_.Settle();
    std::erase_if(gEvents, [](const EventRecord& event) { return event.what == EventCode::kUpdate; });
    ASSERT_EQ(gEvents.size(), 2u);
    EXPECT_EQ(gEvents[0].what, EventCode::kMouseDown);
    EXPECT_EQ(gEvents[0].where.v, 90);
    EXPECT_EQ(gEvents[1].message & 0xFF, 'a');
    EXPECT_EQ(TestHost().Get<devhost::Processes>().NameOf(process), L"");

    for (const HWND front : {window_, area_window_.Handle()}) {
        ::SetActiveWindow(front);
        EXPECT_EQ(Call(Service::kGetWindowState, {.handle = port_}).flag, front == window_);
    }
}

TEST_F(HostProcesses, MessagesFlowAfterTrackingHasEndedWhileTheAreasKeysWait) {
    const auto is_queued = [](HWND window, UINT message) {
        MSG found;
        return ::PeekMessageW(&found, window, message, message, PM_NOREMOVE);
    };
    gEngine->ResumeTracking();
    gEngine->PauseTracking();
    ::SetCapture(window_);
    ::PostMessageW(area_window_.Handle(), WM_KEYDOWN, VK_DOWN, 0);
    ::PostMessageW(window_, WM_LBUTTONDOWN, 0, 0);
    ::PostMessageW(window_, WM_LBUTTONUP, 0, 0);
    gEngine->Yield();
    EXPECT_FALSE(is_queued(window_, WM_LBUTTONUP));
    EXPECT_TRUE(is_queued(area_window_.Handle(), WM_KEYDOWN));
}

}  // namespace
