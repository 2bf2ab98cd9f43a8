#pragma once

// The records that carry a service's arguments to the host and its answers back. Both start cleared.
// They are packed: copy a field rather than bind a reference or a pointer to it.

#include <cstddef>
#include <cstdint>

#include "abi/counted_text.h"
#include "abi/host_value.h"

#pragma pack(push, 2)

/// The record of the host's main entry.
struct ServiceRecord {
    int16_t table = 0;     ///< A table number, or another first number.
    int16_t field = 0;     ///< A field number, or another second number.
    int32_t position = 0;  ///< A record position, or another third number.
    uint8_t flag = 0;
    uint8_t second_flag = 0;
    CountedText255 name = {};
    void* handle = nullptr;  ///< A handle or a pointer.
    int16_t error = 0;       ///< Not 0 when the host reports a failure.
    int64_t param1 = 0;
    int64_t param2 = 0;
    int64_t param3 = 0;
    int64_t param4 = 0;
    double real = 0;
    uint8_t reserved1[2] = {};
    DateRecord date = {};
    int32_t long_value = 0;     ///< A long integer or a time.
    int16_t integer_value = 0;  ///< An integer or a boolean.
    CountedText<80> short_text = {};
    uint8_t reserved2 = 0;
    int16_t data_size = 0;  ///< Of `data_handle`, or kWholeHandle.
    HostHandle data_handle = nullptr;
    uint8_t data_flag = 0;
    uint8_t reserved3 = 0;
    int16_t data_word = 0;
    uint8_t reserved4[54] = {};
};
static_assert(sizeof(ServiceRecord) == 480);
static_assert(offsetof(ServiceRecord, flag) == 0x008 && offsetof(ServiceRecord, name) == 0x00A);
static_assert(offsetof(ServiceRecord, handle) == 0x10A && offsetof(ServiceRecord, error) == 0x112);
static_assert(offsetof(ServiceRecord, param1) == 0x114 && offsetof(ServiceRecord, param2) == 0x11C);
static_assert(offsetof(ServiceRecord, real) == 0x134 && offsetof(ServiceRecord, date) == 0x13E);
static_assert(offsetof(ServiceRecord, long_value) == 0x144 && offsetof(ServiceRecord, short_text) == 0x14A);
static_assert(offsetof(ServiceRecord, data_size) == 0x19C && offsetof(ServiceRecord, data_handle) == 0x19E);
static_assert(offsetof(ServiceRecord, data_flag) == 0x1A6 && offsetof(ServiceRecord, data_word) == 0x1A8);

/// The record of the host's second entry, for services with UTF-16 texts, pictures or pointers.
struct WideServiceRecord {
    static constexpr size_t kMaxTextLength = 254;

    wchar_t first_text[256] = {};   ///< Zero-terminated.
    wchar_t second_text[256] = {};  ///< Zero-terminated.
    HostText host_text = {};
    uint8_t reserved1[20] = {};
    HostPicture picture = nullptr;
    void* pointer = nullptr;  ///< Data, a pasteboard or a HostValue.
    void* second_pointer = nullptr;
    void* third_pointer = nullptr;
    ServiceRecord main;
    uint8_t reserved2[8] = {};
};
static_assert(sizeof(WideServiceRecord) == 1584);
static_assert(offsetof(WideServiceRecord, host_text) == 0x400 &&
              offsetof(WideServiceRecord, picture) == 0x428);
static_assert(offsetof(WideServiceRecord, pointer) == 0x430 && offsetof(WideServiceRecord, main) == 0x448);

#pragma pack(pop)

using MainServiceEntry = void (*)(int16_t service, ServiceRecord* record);
using WideServiceEntry = void (*)(int16_t service, WideServiceRecord* record);

/// A `data_size` that stands for the size of the handle.
constexpr int16_t kWholeHandle = -1;

/// The `param4` that asks for the other variant of a structure service.
constexpr int64_t kServiceVariant = 911;

/// An address as one of a record's parameters, and back.
[[nodiscard]] inline int64_t AddressParam(const void* address) {
    return reinterpret_cast<intptr_t>(address);
}

template <typename T>
[[nodiscard]] T* ParamAddress(int64_t param) {
    return reinterpret_cast<T*>(static_cast<intptr_t>(param));
}
