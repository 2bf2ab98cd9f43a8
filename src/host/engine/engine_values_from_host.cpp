/*
 * Makes values of the program from the records in which the host delivers its data. The kind in
 * the record selects the class of the value; simple data are copied, while texts, blobs and
 * pictures are fetched through their handles. Arrays are built by one generic loop that is given a
 * reader for the elements. Answers about fields have a path of their own, because they carry their
 * data in other members than a host value does. A null result means that no value could be made.
 */
#include <algorithm>

#include "abi/host_array.h"
#include "abi/mac_layer/memory.h"
#include "graphics/pictures/host_picture_data.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/arrays/date_array.h"
#include "values/arrays/image_array.h"
#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"
#include "values/blob.h"
#include "values/date.h"
#include "values/hour.h"

namespace oldpack {
namespace {

using std::make_unique;

/// Takes its datum by value, so that no reference is bound to a field of a packed record.
template <class Value, class Datum>
std::unique_ptr<VValue> NewValue(Datum datum) {
    return make_unique<Value>(datum);
}

// The value becomes the owner of the picture, so the caller must not dispose it or keep it
// anywhere else as its own.
std::unique_ptr<VImageData> AdoptPicture(HostPicture picture) {
    return make_unique<CKIT_VPictureData>(picture, /*owns=*/true);
}

/// Null for a picture that the host does not copy.
std::unique_ptr<VImageData> CopyOfPicture(HostPicture picture) {
    const HostPicture copy = gEngine->DuplicatePicture(picture);
    // A null picture still becomes a picture value, an empty one. Null comes back only if there
    // was a picture and copying it failed.
    return copy || !picture ? AdoptPicture(copy) : nullptr;
}

std::unique_ptr<VValue> NewText(const HostText& host_text) {
    auto text = make_unique<VText>();
    VEngine::HostTextToString(host_text, *text);
    return text;
}

/// At most `size` of the handle's bytes; none without handle or size.
std::unique_ptr<VValue> NewBlob(HostHandle handle, uint32_t size) {
    if (!handle || size == 0) return nullptr;
    const mac::HandleLock bytes(handle);
    // The recorded size is only an upper limit: a size of 100 with a handle of 60 bytes gives a
    // blob of 60 bytes, so nothing is read beyond the handle.
    return make_unique<VBlob>(bytes.Bytes().first(std::min(size, bytes.Size())));
}

// Creates the array at its full size and then fills it in order. The host counts elements from 1,
// so the index is raised before each call: the first element of the new array is read with index
// 1, and the host's element 0 is not carried over. The reader's result is assigned to the element,
// so a reader for strings or pictures may return null to leave it missing.
template <class Array, class Read>
std::unique_ptr<VArrayValue> NewArray(const HostValue& record, Read read) {
    auto array = make_unique<Array>(int32_t{record.array.count});
    int32_t index = 0;
    for (auto& element : array->Elements()) element = read(record, ++index);
    return array;
}

/// The smallest string of a fixed capacity that holds the text.
std::unique_ptr<VString> NewFittingString(std::wstring_view text) {
    // The limits go up in steps, so a text of 20 characters lands in a VStr<31> and one of 200 in
    // a VStr<255>.
    if (text.size() < 8) return make_unique<VStr<8>>(text);
    if (text.size() < 16) return make_unique<VStr<15>>(text);
    if (text.size() < 32) return make_unique<VStr<31>>(text);
    if (text.size() < 64) return make_unique<VStr<63>>(text);
    if (text.size() < 128) return make_unique<VStr<127>>(text);
    return make_unique<VStr<255>>(text);
}

// Reads each element as a VText first, whatever the kind of the array. Only string arrays then get
// a string of fixed capacity. An empty element of a Unicode text array stays an empty text, unlike
// one of a text array.
std::unique_ptr<VString> NewElementString(const HostValue& record, int32_t index) {
    auto text = make_unique<VText>();
    VEngine::GetArrayElementText(record, index, *text);
    if (record.kind == HostKind::kStringArray) return NewFittingString(*text);
    // An empty text handle leaves the element missing.
    if (record.kind == HostKind::kTextArray && text->IsEmpty()) return nullptr;
    return text;
}

}  // namespace

// A plain lookup that does not touch any data. Several host kinds share one value kind, so the
// mapping cannot be reversed: alpha, text, string and Unicode text all give kString. Kinds that
// are not listed, such as kFloat, give kEmpty, which therefore does not prove that
// NewValueFromHostValue has no value for them.
ValueKind VEngine::GetValueKindOfHostKind(HostKind kind) {
    switch (kind) {
        case HostKind::kAlpha:
        case HostKind::kText:
        case HostKind::kString:
        case HostKind::kUnicodeText: return ValueKind::kString;
        case HostKind::kReal: return ValueKind::kReal;
        case HostKind::kDate: return ValueKind::kDate;
        case HostKind::kBoolean: return ValueKind::kBoolean;
        case HostKind::kInteger: return ValueKind::kWord;
        case HostKind::kLong: return ValueKind::kLong;
        case HostKind::kTime: return ValueKind::kHour;
        case HostKind::kPictureField:
        case HostKind::kPicture: return kHostPictureKind;
        case HostKind::kBlob: return ValueKind::kBlob;
        case HostKind::kRealArray: return ValueKind::kRealArray;
        case HostKind::kIntegerArray: return ValueKind::kWordArray;
        case HostKind::kLongArray: return ValueKind::kLongArray;
        case HostKind::kDateArray: return ValueKind::kDateArray;
        case HostKind::kTimeArray: return ValueKind::kHourArray;
        case HostKind::kTextArray:
        case HostKind::kStringArray:
        case HostKind::kUnicodeTextArray: return ValueKind::kStringArray;
        case HostKind::kPictureArray: return ValueKind::kPictureArray;
        case HostKind::kBooleanArray: return ValueKind::kBooleanArray;
        default: return ValueKind::kEmpty;
    }
}

// Needs a record that can be changed, because taking a text or a blob also clears it in the
// record. With kBorrow the texts and blobs of the record stay as they are.
std::unique_ptr<VValue> VEngine::NewValueFromHostValue(HostValue& record, HostOwnership ownership) {
    const bool take = ownership == HostOwnership::kTake;
    switch (record.kind) {
        case HostKind::kUndefined: return make_unique<VEmpty>();
        case HostKind::kReal:
        case HostKind::kFloat: return NewValue<VReal>(record.real);
        case HostKind::kDate: return NewValue<VDate>(record.date);
        case HostKind::kBoolean: return NewValue<VBoolean>(record.boolean != 0);
        case HostKind::kInteger: return NewValue<VWord>(record.integer);
        case HostKind::kLong: return NewValue<VLong>(record.long_integer);
        case HostKind::kTime: return NewValue<VHour>(record.time);
        case HostKind::kPicture: return CopyOfPicture(record.picture);
        case HostKind::kAlpha:
        case HostKind::kString: {
            // The counted text holds at most 255 bytes, and Mac Roman has one byte per character,
            // so this capacity is enough for any content.
            auto text = make_unique<VStr<255>>();
            FromMacRoman(record.string.text.View(), *text);
            return text;
        }
        case HostKind::kText: {
            auto text = make_unique<VText>();
            TextHandleToString(*text, record.text_handle);
            if (take) DisposeTextHandle(record.text_handle);
            return text;
        }
        case HostKind::kUnicodeText: {
            auto text = NewText(record.text);
            // The record is emptied in the same step, so it does not go on pointing to a text that
            // the host has disposed. The characters were copied on the line before.
            if (take) DisposeHostText(std::exchange(record.text, {}));
            return text;
        }
        case HostKind::kBlob: {
            auto blob = NewBlob(record.blob.handle, record.blob.size);
            if (blob && take) mac::DisposeHandle(std::exchange(record.blob, {}).handle);
            return blob;
        }
        default: {
            // Whatever is not a single value is tried as an array, and null for an unknown kind is
            // passed on. The current element is set only after the array has been built with its
            // elements.
            auto array = NewArrayFromHostArray(record, ownership);
            if (array) array->SetCurrentElement(record.array.current);
            return array;
        }
    }
}

std::unique_ptr<VArrayValue> VEngine::NewArrayFromHostArray(HostValue& record, HostOwnership ownership) {
    // An array without a handle has no elements, whatever its count says.
    const bool take = ownership == HostOwnership::kTake && record.array.elements;
    // The reader ignores the record that NewArray passes, which is constant, and works on the
    // captured one, because taking an element changes it. The text must be copied before its
    // element is released.
    const auto new_string = [&](const HostValue&, int32_t index) {
        auto text = NewElementString(record, index);
        if (take) ReleaseArrayElements(record, index, index);
        // Releasing leaves the element without a text of its own, so a Unicode array gets a new
        // empty one in its place.
        if (take && record.kind == HostKind::kUnicodeTextArray)
            StoreHostElement(record.array, index, NewHostText(L"").Or({}));
        return text;
    };
    const auto new_picture = [&](const HostValue&, int32_t index) -> std::unique_ptr<VValue> {
        const auto picture =
            record.array.elements ? LoadHostElement<HostPicture>(record.array, index) : nullptr;
        if (!picture) return nullptr;
        // The element is cleared before the value adopts the picture, so that the picture does not
        // have two owners. When borrowing, the element keeps its picture and the value gets a
        // copy.
        if (take) StoreHostElement<HostPicture>(record.array, index, nullptr);
        return take ? AdoptPicture(picture) : CopyOfPicture(picture);
    };
    switch (record.kind) {
        case HostKind::kRealArray: return NewArray<VArrayReal>(record, GetArrayElementReal);
        case HostKind::kFloatArray: return make_unique<VArrayReal>(GetArraySize(record));
        case HostKind::kIntegerArray: return NewArray<VArrayWord>(record, GetArrayElementInteger);
        case HostKind::kLongArray: return NewArray<VArrayLong>(record, GetArrayElementLong);
        case HostKind::kDateArray: return NewArray<VArrayDate>(record, GetArrayElementDate);
        case HostKind::kTimeArray: return NewArray<VArrayHour>(record, GetArrayElementTime);
        case HostKind::kBooleanArray: return NewArray<VArrayBoolean>(record, GetArrayElementBoolean);
        case HostKind::kTextArray:
        case HostKind::kStringArray:
        case HostKind::kUnicodeTextArray: return NewArray<VArrayString>(record, new_string);
        case HostKind::kPictureArray: return NewArray<VArrayImage>(record, new_picture);
        default: return nullptr;
    }
}

std::unique_ptr<VValue> VEngine::NewValueFromFieldAnswer(const WideServiceRecord& answer) {
    const ServiceRecord& data = answer.main;
    // A number outside 0 to 255 is turned away before the cast, so an answer of 300 gives null and
    // is not mistaken for some kind.
    if (data.param1 < 0 || data.param1 > UINT8_MAX) return nullptr;
    switch (static_cast<HostKind>(data.param1)) {
        case HostKind::kAlpha:
        case HostKind::kText:
        case HostKind::kString: {
            // Fields of these three kinds arrive as a host text, not as the counted text or handle
            // that a host value has. The text was made for this answer, so it is disposed as soon
            // as it is copied.
            auto text = NewText(answer.host_text);
            DisposeHostText(answer.host_text);
            return text;
        }
        case HostKind::kReal: return NewValue<VReal>(data.real);
        // The answer's picture is adopted without a copy, so the answer must not be turned into a
        // value twice.
        case HostKind::kPictureField: return AdoptPicture(answer.picture);
        case HostKind::kDate: return NewValue<VDate>(data.date);
        // Only the low byte holds the boolean: 0x0100 reads as false, 0x0101 as true.
        case HostKind::kBoolean: return NewValue<VBoolean>(static_cast<uint8_t>(data.integer_value) != 0);
        case HostKind::kInteger: return NewValue<VWord>(data.integer_value);
        case HostKind::kLong: return NewValue<VLong>(data.long_value);
        case HostKind::kTime: return NewValue<VHour>(data.long_value);
        case HostKind::kBlob: return NewBlob(data.data_handle, SizeOfData(data));
        default: return nullptr;
    }
}

}  // namespace oldpack
