#pragma once

// User input as the host and the emulation layer describe it.

#include <cstddef>
#include <cstdint>

enum class EventCode : uint16_t {
    kNull = 0,
    kMouseDown = 1,
    kMouseUp = 2,
    kKeyDown = 3,
    kKeyUp = 4,
    kAutoKey = 5,
    kUpdate = 6,
    kHighLevel = 23,
    kEndTask = 33,
    kMouseWheel = 39,  ///< The low 16 bits of the message are the signed movement.
    kEndComposition = 44,
};

/// Bits of EventRecord::modifiers.
constexpr uint16_t kEventCommandKey = 0x100;  ///< Ctrl.
constexpr uint16_t kEventShiftKey = 0x200;
constexpr uint16_t kEventCapsLock = 0x400;
constexpr uint16_t kEventOptionKey = 0x800;    ///< Alt, or a character above 127.
constexpr uint16_t kEventControlKey = 0x1000;  ///< The right mouse button.

#pragma pack(push, 2)

struct HostPoint {
    int16_t v;
    int16_t h;
};

struct HostRect {
    int16_t top;
    int16_t left;
    int16_t bottom;
    int16_t right;
};

struct EventRecord {
    EventCode what = EventCode::kNull;
    int64_t message = 0;   ///< For keys: the key code in bits 8-15, the character in bits 0-7.
    uint32_t when = 0;     ///< Ticks.
    HostPoint where = {};  ///< Screen coordinates.
    uint16_t modifiers = 0;
};
static_assert(sizeof(EventRecord) == 20 && offsetof(EventRecord, when) == 10);
static_assert(offsetof(EventRecord, where) == 14 && offsetof(EventRecord, modifiers) == 18);

#pragma pack(pop)
