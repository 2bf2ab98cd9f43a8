#pragma once

// What the host's form engine and a plug-in's dialogs exchange.

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "abi/area_event.h"
#include "abi/service_record.h"

/// One instance of a form; opaque to the plug-in.
using HostForm = int64_t;

/// What happened in a form. An event whose meaning the host keeps to itself is named by its number.
enum class FormEvent : uint8_t {
    kClick = 4,
    kForm10 = 10,
    kForm11 = 11,
    kForm12 = 12,
    kDoubleClick = 13,
    kLosingFocus = 14,
    kGettingFocus = 15,
    kDrop = 16,
    kKeystroke = 17,
    kMenu = 18,
    kDataChange = 20,
    kDragOver = 21,
    kPoint25 = 25,
    kForm27 = 27,
    kAfterKeystroke = 28,
    kForm29 = 29,
    kObject31 = 31,
    kArrowClick = 38,
    kObject45 = 45,
    kPoint46 = 46,
};

/// Answers 1 to refuse a drag or to take a menu's command, else 0.
using FormEventProc = int32_t (*)(HostForm form, EventRecord* event, const CountedText255* object,
                                  FormEvent number);
/// Serves a plug-in area of a form.
using FormAreaProc = void (*)(uint32_t* reference, const CountedText255* object, HostRect* bounds,
                              EventRecord* event);
/// Offered each event of a modeless form's window; answers whether it was the form's.
using FormWindowProc = bool (*)(HostForm form, void* event_data);

enum class FormMode : int16_t { kModeless = 0, kModal = 1, kFloating = 2, kStaysOpen = 3 };

/// The `param2` of the services that limit an object's value.
enum class FormLimit : int64_t { kReal = 1, kDate = 4, kNone = 5 };

/// The kind of a floating form window; a size box adds 4 and a zoom box 8.
constexpr int16_t kFloatingFormWindow = 722;
/// The menu of FormEvent::kMenu that holds the edit commands.
constexpr uint16_t kHostEditMenu = 262;
/// The `long_value` of a request to open a form: "5656".
constexpr int32_t kOpenFormMark = 0x36353635;
/// The `param2` of Service::kAttachArea when options come with it.
constexpr int64_t kAreaHasOptions = 6642;

/// Most form services take a zero-terminated text where other services take a counted one.
template <size_t kCapacity>
void SetPlainText(CountedText<kCapacity>& field, std::string_view text) {
    field.bytes[text.copy(reinterpret_cast<char*>(field.bytes), kCapacity - 1)] = 0;
}

template <size_t kCapacity>
[[nodiscard]] std::string_view PlainText(const CountedText<kCapacity>& field) {
    const auto* end = std::find(field.bytes, field.bytes + kCapacity, 0);
    return {reinterpret_cast<const char*>(field.bytes), static_cast<size_t>(end - field.bytes)};
}

#pragma pack(push, 2)

/// The record of Service::kSendTextList, which begins like a ServiceRecord.
struct TextListRecord {
    struct Item {
        int16_t reserved = 0;
        int16_t enabled = 0;
        int16_t icon = 0;
        uint8_t style = 0;
        uint8_t filler = 0;
        CountedText<41> text = {};
    };
    static constexpr size_t kCapacity = 20;

    uint8_t head[offsetof(ServiceRecord, param1)] = {};
    HostForm form = 0;
    uint8_t middle[offsetof(ServiceRecord, data_word) - offsetof(ServiceRecord, param2)] = {};
    int16_t count = 0;
    Item items[kCapacity + 1] = {};  ///< The last stays empty.
};
static_assert(sizeof(TextListRecord) == 1476 && offsetof(TextListRecord, items) == 0x1AA);

#pragma pack(pop)
