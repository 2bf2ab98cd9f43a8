#pragma once

// What the host tells an area about a drag. It runs the drag itself, from Service::kStartDrag or from one of
// its own objects, and sends:
//
//   AreaEvent::kBeginDrag     to the source; the message is the drag's reference
//   AreaEvent::kDragOver      with a HostDropRecord, to ask whether a drop at the event's point is welcome
//   AreaEvent::kDragTracking  with a HostTrackingRecord, to the area under the pointer
//   AreaEvent::kDrop          with a HostDropRecord, in place of `drag_state::kLeave`

#include <cstddef>
#include <cstdint>

#include "abi/area_description.h"
#include "abi/event_record.h"

// The versions of the host from which the events count.
inline constexpr uint16_t kHostAsksForDrops = 1649;
inline constexpr uint16_t kHostTracksDrags = 1792;
inline constexpr uint16_t kHostBeginsDrags = 2304;

namespace drag_state {
inline constexpr int16_t kEnter = 0;
inline constexpr int16_t kLeave = 1;
inline constexpr int16_t kMove = 2;
}  // namespace drag_state

/// What an area leaves in the event's modifiers: "OK" and "NO".
inline constexpr uint16_t kDragAccepted = 0x4F4B;
inline constexpr uint16_t kDragRefused = 0x4E4F;

/// The action of a drag that comes from no sheet. A sheet takes it as it takes cells.
inline constexpr uint32_t kForeignDragAction = 0x400;

#pragma pack(push, 2)

/// Points and rectangles are on the screen.
struct HostTrackingRecord {
    uint32_t actions = 0;
    HostRect hot_rect = {};
    HostPoint where = {};
    int16_t state = drag_state::kEnter;
    void* drag = nullptr;
};
static_assert(offsetof(HostTrackingRecord, where) == 12 && offsetof(HostTrackingRecord, drag) == 18);

struct HostDropRecord {
    uint8_t reserved1[2] = {};
    int64_t destination_marker = 0;  ///< 0 when no destination is described.
    uint8_t reserved2[12] = {};
    int64_t source_marker = 0;
    uint8_t reserved3[12] = {};
    int16_t source_number = 0;
    uint8_t reserved4[4] = {};
    HostPoint where = {};  ///< On the screen.
    uint8_t reserved5[46] = {};
    void* drag = nullptr;
    uint32_t actions = 0;
    int16_t destination_number = 0;
    int64_t source_object = 0;
    int64_t destination_object = 0;
    AreaDescription source = {};
    AreaDescription destination = {};
};
static_assert(offsetof(HostDropRecord, source_marker) == 22 && offsetof(HostDropRecord, source_number) == 42);
static_assert(offsetof(HostDropRecord, where) == 48 && offsetof(HostDropRecord, drag) == 98);
static_assert(offsetof(HostDropRecord, source) == 128 && sizeof(HostDropRecord) == 212);

#pragma pack(pop)
