#pragma once

// What the host sends under the selector of an area kind.

#include <cstddef>
#include <cstdint>

#include "abi/event_record.h"
#include "abi/host_value.h"

/// The code of an area's event record. It extends the codes of user input.
enum class AreaEvent : uint16_t {
    kIdle = 0,
    kMouseDown = 1,
    kMouseUp = 2,
    kKeyDown = 3,
    kKeyUp = 4,
    kAutoKey = 5,
    kUpdate = 6,
    kInitialize = 16,
    kClose = 17,
    kMouseMoved = 18,
    kIsFocusable = 20,
    kTakeFocus = 21,
    kGiveUpFocus = 22,
    kGeometryChanged = 25,
    kDesignDraw = 26,
    kPrintStart = 27,
    kPrintHeight = 28,
    kPrintBand = 29,
    kUndo = 30,
    kCut = 31,
    kCopy = 32,
    kPaste = 33,
    kClear = 34,
    kSelectAll = 35,
    kRedo = 36,
    kChangeFocus = 38,
    kMouseWheel = 39,
    kQueryEditState = 43,
    kContentChanged = 44,
    kLoadDocument = 69,
    kStoreDocument = 70,
    kShowOrHide = 71,
    kRedraw = 72,
    kDragOver = 80,
    kDragLeft = 81,
    kDrop = 82,
    kDragTracking = 83,
    kBeginDrag = 85,
    kDesignEditProperties = 600,
    kDesignReleaseData = 601,
    kCreate = 602,
    kDesignQueryData = 603,
    kGetToolIcon = 604,
    kDesignOpen = 605,
    kDesignClose = 606,
    kReloadDocument = 607,
    // An area that is open in the form editor is drawn, and asked what 603, 600 and 601 ask, with these.
    kOpenDesignDraw = 607,
    kOpenDesignQueryData = 608,
    kOpenDesignEditProperties = 609,
    kOpenDesignReleaseData = 610,
};

[[nodiscard]] constexpr AreaEvent AreaEventOf(const EventRecord& event) {
    return static_cast<AreaEvent>(event.what);
}

[[nodiscard]] constexpr EventRecord MakeAreaEvent(AreaEvent code) {
    return {.what = static_cast<EventCode>(code)};
}

/// In a focus event that concerns the area's window as a whole, both the message and the time.
inline constexpr uint32_t kWindowFocusChange = 1;
/// The message of a close event that the area cannot refuse.
inline constexpr int64_t kForcedClose = 130;

/// In the modifiers: the area has its document, or has put its properties into the record.
inline constexpr uint16_t kAreaHasData = 0x600;

/// What an area leaves in the event's message.
enum class AreaAnswer : int64_t {
    kDrawn = 102,
    kKeepsFocus = 103,
    kPrints = 104,
    kTabForward = 110,  ///< The focus is to move on in the form.
    kTabBackward = 111,
    kNotUsed = 112,
    kStaysOpen = 122,
    kNotFocusable = 256,
    kUsed = 301,
    kFocusable = 357,
    kHasProperties = 603,
};

constexpr void Answer(EventRecord& event, AreaAnswer answer) {
    event.message = static_cast<int64_t>(answer);
}

[[nodiscard]] constexpr AreaAnswer AnswerOf(const EventRecord& event) {
    return static_cast<AreaAnswer>(event.message);
}

/// The parameter record of an area event.
struct AreaParameters {
    EventRecord* event;
    HostRect* bounds;     ///< Window coordinates.
    HostText* name;       ///< Of the form object.
    uint32_t* reference;  ///< The host's copy of the area reference, which a new area writes.
};
static_assert(offsetof(AreaParameters, reference) == 24);

#pragma pack(push, 2)

/// What the message of AreaEvent::kCreate points to.
struct AreaCreationRecord {
    int16_t version = 0;
    uint8_t reserved1[14] = {};
    void* data = nullptr;  ///< What the form editor stored with the area.
    int32_t data_size = 0;
    uint8_t is_enterable = 0;
    uint8_t is_printing = 0;
    int16_t form_page = 0;
    int16_t table = 0;
    uint8_t reserved2[10] = {};
    int16_t look = 0;  ///< The look's number plus 1.
};
static_assert(offsetof(AreaCreationRecord, data) == 16 && offsetof(AreaCreationRecord, is_enterable) == 28);
static_assert(offsetof(AreaCreationRecord, table) == 32 && offsetof(AreaCreationRecord, look) == 44);

#pragma pack(pop)
