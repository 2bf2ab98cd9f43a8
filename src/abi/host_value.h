#pragma once

// The records in which values travel between the host and the plug-in.
//
// Like all shared records they are packed to two bytes: copy a field rather than bind a reference or a
// pointer to it, because it may be misaligned.

#include <cstddef>
#include <cstdint>

#include "abi/counted_text.h"
#include "abi/date_record.h"

/// A memory handle of the emulation layer, whose heap the host and the plug-in share.
using HostHandle = char**;

/// A picture kept by the host; opaque to the plug-in.
using HostPicture = struct OpaqueHostPicture*;

/// The clipboard or the data of a drag, kept by the host; opaque to the plug-in.
using HostPasteboard = struct OpaqueHostPasteboard*;

/// What a host value record holds. The host numbers its field types the same way.
enum class HostKind : uint8_t {
    kAlpha = 0,
    kReal = 1,
    kText = 2,
    kPictureField = 3,
    kDate = 4,
    kUndefined = 5,
    kBoolean = 6,
    kSubtable = 7,
    kInteger = 8,
    kLong = 9,
    kPicture = 10,
    kTime = 11,
    kArrayOfArrays = 13,
    kRealArray = 14,
    kIntegerArray = 15,
    kLongArray = 16,
    kDateArray = 17,
    kTextArray = 18,
    kPictureArray = 19,
    kPointerArray = 20,
    kStringArray = 21,
    kBooleanArray = 22,
    kPointer = 23,
    kString = 24,
    kBigLong = 25,
    kBigLongArray = 26,
    kFloat = 28,
    kFloatArray = 29,
    kBlob = 30,
    kTimeArray = 32,
    kUnicodeText = 33,
    kUnicodeTextArray = 34,
};

#pragma pack(push, 2)

/// UTF-16 text owned by the host: made, changed and released only through its services.
struct HostText {
    int32_t length;
    const wchar_t* chars;  ///< Zero-terminated.
    uint32_t host_words[2];
};
static_assert(sizeof(HostText) == 20 && offsetof(HostText, chars) == 4);

/// Mac Roman text in a handle, without terminator. No handle or no length is the empty text.
struct HostTextHandle {
    uint16_t length;
    HostHandle handle;
};
static_assert(sizeof(HostTextHandle) == 10);

struct HostShortString {
    uint16_t length;
    CountedText255 text;
};

struct HostBlob {
    uint32_t size;
    HostHandle handle;
};

/// The handle holds elements 0 to `count`; see "abi/host_array.h" for their layout.
struct HostArray {
    int32_t count;
    HostHandle elements;
    int16_t current;
};

/// The contents of a variable, an array, an argument or a result. Starts cleared.
struct HostValue {
    HostValue() : HostValue(HostKind::kUndefined) {}
    explicit HostValue(HostKind initial_kind) : kind(initial_kind), bytes() {}

    HostKind kind;
    uint8_t filler = 0;
    union {
        uint8_t bytes[258];
        HostShortString string;      ///< kAlpha, kString
        double real;                 ///< kReal, kFloat
        HostTextHandle text_handle;  ///< kText
        DateRecord date;
        uint8_t boolean;
        int16_t integer;
        int32_t long_integer;
        HostPicture picture;
        int32_t time;  ///< Seconds.
        void* pointer;
        HostBlob blob;
        HostText text;  ///< kUnicodeText
        HostArray array;
    };
};
static_assert(sizeof(HostValue) == 260 && offsetof(HostValue, real) == 2);
static_assert(offsetof(HostValue, blob.handle) == 6 && offsetof(HostValue, string.text) == 4);
static_assert(offsetof(HostValue, array.elements) == 6 && offsetof(HostValue, array.current) == 14);

#pragma pack(pop)
