#pragma once

#include <cstdint>

#include "abi/event_record.h"
#include "abi/win32.h"
#include "core/object.h"
#include "core/ref_countable.h"

namespace oldpack {

/// Bit n selects the event code n; bit 10 also selects high-level events.
using EventMask = uint16_t;
constexpr EventMask kEveryEvent = 0xFFFF;

/// An event record together with the Windows message it came from, if any.
class VOrbisEvent : public VObject, public IRefCountable {
public:
    explicit VOrbisEvent(const EventRecord& record = {}, const MSG& native_message = {});
    /// Copies the record and the message only: the copy is a new event.
    VOrbisEvent(const VOrbisEvent& other) : VOrbisEvent(other.record_, other.native_message_) {}

    [[nodiscard]] const EventRecord& Record() const { return record_; }
    [[nodiscard]] EventRecord& Record() { return record_; }
    [[nodiscard]] const MSG& NativeMessage() const { return native_message_; }
    [[nodiscard]] wchar_t Character() const { return character_; }
    [[nodiscard]] bool IsKeyboardEvent() const { return is_keyboard_; }
    /// Events are numbered from 1 as they are made.
    [[nodiscard]] uint32_t SerialNumber() const { return serial_number_; }

    /// Answers HandleEvent the first time, and true without calling it afterwards.
    bool HandleOnce();

    [[nodiscard]] static bool MatchesMask(EventCode code, EventMask mask);

protected:
    virtual bool HandleEvent() { return false; }

    wchar_t character_ = 0;
    bool is_keyboard_;

private:
    EventRecord record_;
    MSG native_message_;
    uint32_t serial_number_;
    bool handled_ = false;
};

}  // namespace oldpack
