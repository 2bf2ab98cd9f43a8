/*
 * Drives a sheet area in a window of the test host, and records the calls of a host method. Keys
 * go straight to the area as event records, while delayed updates need real time and a served
 * message queue.
 */
#include "support/test_area.h"

#include "abi/virtual_keys.h"
#include "area/sheet_area.h"
#include "support/test_host.h"

SheetWindow::SheetWindow(devhost::AreaSetup setup, SIZE size)
    : AreaWindow(TestHost(), L"Test window", std::move(setup), size) {}

tsPlugIn& SheetWindow::PlugIn() const {
    return *tsPlugIn::Find(Reference());
}

AreaAnswer SheetWindow::PressKey(UINT virtual_key, uint16_t modifiers) const {
    const EventKey key = KeyOfVirtualKey(virtual_key);
    // The key code goes above the low eight bits and the character into them: code 0x24 with
    // character 0x0D gives 0x240D.
    const EventRecord answered = Area().Send(
        {.what = EventCode::kKeyDown, .message = key.key_code << 8 | key.character, .modifiers = modifiers});
    // The key is released as well, but the answer returned is that of the key down.
    Send(AreaEvent::kKeyUp);
    return AnswerOf(answered);
}

// Takes at least about a quarter of a second, ten pauses of 25 ms, whether or not an update is
// waiting.
void SheetWindow::Settle() {
    constexpr int kRounds = 10;
    constexpr DWORD kPause = 25;
    for (int round = 0; round < kRounds; ++round) {
        Pump();
        ::Sleep(kPause);
    }
}

RecordingMethod::RecordingMethod(std::wstring name, std::function<devhost::Value()> then)
    : name_(std::move(name)) {
    TestHost().Get<devhost::Methods>().Define(name_,
                                              [this, then](const std::vector<devhost::Value>& arguments) {
                                                  // The record is complete before `then` runs, so
                                                  // `then` may cause another call or take the list
                                                  // without leaving this reference in use.
                                                  Call& call = calls_.emplace_back();
                                                  for (const devhost::Value& argument : arguments)
                                                      call.push_back(argument.AsLong());
                                                  return then ? then() : devhost::Value();
                                              });
}

// The defined method holds `this`, so it must not outlive the object.
RecordingMethod::~RecordingMethod() {
    TestHost().Get<devhost::Methods>().Remove(name_);
}
