/*
 * Writes values of the program into host records. ValueToHostValue respects the kind that a record
 * already has and converts the value to it; only an undefined record takes its kind from the
 * value. FillCallBackArgument does the opposite and lets the value decide. Arrays are resized on
 * the host's side first and then written element by element. Texts and pictures are made anew for
 * the record, and if the host refuses one, the methods return false.
 */
#include "abi/host_array.h"
#include "abi/mac_layer/memory.h"
#include "graphics/pictures/image_data.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/arrays/array_value.h"
#include "values/pointer.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

/// The kind that an undefined record takes for a value.
HostKind KindToAdopt(ValueKind kind) {
    // Departs from GetHostKindOfValueKind where the record should get another kind: big longs
    // become longs, arrays of big longs and hours become long arrays, and blob arrays become
    // picture arrays. A pointer gives kUndefined, which makes ValueToHostValue leave the record
    // alone.
    switch (kind) {
        case ValueKind::kBigLong: return HostKind::kLong;
        case ValueKind::kBigLongArray:
        case ValueKind::kHourArray: return HostKind::kLongArray;
        case ValueKind::kBlobArray: return HostKind::kPictureArray;
        case ValueKind::kPointer: return HostKind::kUndefined;
        default: return VEngine::GetHostKindOfValueKind(kind);
    }
}

// Names the kinds that the loop in ArrayToHostArray can write. Its default branch writes text, so
// a kind added here needs a case of its own there unless it is a text array.
bool TakesArrayValues(const HostValue& record) {
    using enum HostKind;
    const HostKind kind = record.kind;
    return kind == kRealArray || kind == kIntegerArray || kind == kLongArray || kind == kBooleanArray ||
           VEngine::IsTextArrayKind(record);
}

// The check of the kind is what makes the cast valid; other values give null.
const VImageData* AsPicture(const VValue& value) {
    return value.GetKind() == ValueKind::kPicture ? static_cast<const VImageData*>(&value) : nullptr;
}

// Index 0 gives an empty text without asking the array, which has no such element.
VText ElementText(const VArrayValue& array, int32_t index) {
    VText text;
    if (index > 0) array.GetString(text, nullptr, index);
    return text;
}

}  // namespace

// Value kinds without a counterpart, such as kBlobArray, give kUndefined. FillCallBackArgument
// relies on this for an empty value, whose record must end up undefined.
HostKind VEngine::GetHostKindOfValueKind(ValueKind kind) {
    switch (kind) {
        case ValueKind::kBoolean: return HostKind::kBoolean;
        case ValueKind::kWord: return HostKind::kInteger;
        case ValueKind::kLong: return HostKind::kLong;
        case ValueKind::kBigLong: return HostKind::kBigLong;
        case ValueKind::kReal: return HostKind::kReal;
        case ValueKind::kHour: return HostKind::kTime;
        case ValueKind::kDate: return HostKind::kDate;
        case ValueKind::kString: return HostKind::kUnicodeText;
        case ValueKind::kBlob: return HostKind::kBlob;
        case ValueKind::kPicture: return HostKind::kPicture;
        case ValueKind::kPointer: return HostKind::kPointer;
        case ValueKind::kBooleanArray: return HostKind::kBooleanArray;
        case ValueKind::kWordArray: return HostKind::kIntegerArray;
        case ValueKind::kLongArray: return HostKind::kLongArray;
        case ValueKind::kBigLongArray: return HostKind::kBigLongArray;
        case ValueKind::kRealArray: return HostKind::kRealArray;
        case ValueKind::kHourArray: return HostKind::kTimeArray;
        case ValueKind::kDateArray: return HostKind::kDateArray;
        case ValueKind::kStringArray: return HostKind::kUnicodeTextArray;
        case ValueKind::kPictureArray: return HostKind::kPictureArray;
        default: return HostKind::kUndefined;
    }
}

bool VEngine::ValueToHostValue(const VValue& value, HostValue& record) {
    if (record.kind == HostKind::kUndefined) {
        const HostKind kind = KindToAdopt(value.GetKind());
        // With typed parameters an undefined record stays undefined. Nothing is written then, and
        // the call still counts as a success.
        if (has_typed_parameters_ || kind == HostKind::kUndefined) return true;
        record.kind = kind;
        // A text is the widest of the data that hold a handle or a picture, so this clears them all.
        record.text = {};
    }
    switch (record.kind) {
        case HostKind::kAlpha:
        case HostKind::kString:
            record.string.text = ToCountedText(TextOf(value));
            // The first byte of a counted text is its length, so "abc" sets 3 here. The record
            // keeps that number a second time, and the two have to agree.
            record.string.length = record.string.text.bytes[0];
            break;
        case HostKind::kReal: record.real = value.GetReal(); break;
        case HostKind::kText: StringToTextHandle(TextOf(value), record.text_handle); break;
        case HostKind::kUnicodeText: {
            const VAnswer<HostText> text = NewHostText(TextOf(value));
            // On a refusal the record gets an empty text, so it does not hold on to stale data
            // while the caller is told false.
            record.text = text.IsRefused() ? HostText() : *text;
            return !text.IsRefused();
        }
        case HostKind::kDate: record.date = value.GetDate(); break;
        case HostKind::kBoolean: record.long_integer = value.GetBoolean(); break;
        case HostKind::kInteger:
        case HostKind::kLong: record.long_integer = value.GetLong(); break;
        case HostKind::kTime: record.time = value.GetHour(); break;
        case HostKind::kPicture:
            // A value that is no picture leaves the record's picture untouched, and the result is
            // true.
            if (const VImageData* image = AsPicture(value)) {
                const VAnswer<HostPicture> picture = PictureToHostPicture(image);
                record.picture = picture.IsRefused() ? nullptr : *picture;
                return !picture.IsRefused();
            }
            break;
        default:
            // Both conditions are needed: the cast is valid for arrays only, and the record must
            // be of a kind whose elements can be written.
            if (value.IsArray() && TakesArrayValues(record))
                return ArrayToHostArray(static_cast<const VArrayValue&>(value), record);
    }
    return true;
}

bool VEngine::ArrayToHostArray(const VArrayValue& value, HostValue& record) {
    // A string array without a handle gets one that holds just the size of an element, as a number
    // of two bytes. The count starts at 0, and ResizeArray below makes the room for the elements.
    if (record.kind == HostKind::kStringArray && !record.array.elements) {
        const uint16_t element_size = sizeof(CountedText255);
        record.array = {
            .count = 0, .elements = mac::NewHandleFromData(&element_size, sizeof element_size), .current = 0};
        if (!record.array.elements) return false;
    }
    const int32_t count = value.GetCount();
    // Must come before the loop, which writes up to element `count` and needs the room for it.
    if (!ResizeArray(record, count)) return false;
    SetArrayCurrentElement(record, value.GetCurrentElement());

    bool is_whole = true;
    // A value has no element 0, and reads as zero or empty there.
    for (int32_t i = 0; i <= count; ++i) {
        // The loop includes both ends, so an array of 3 elements writes 4, from 0 to 3. The
        // record's kind decides the conversion, so an array of longs can fill a text array.
        switch (record.kind) {
            case HostKind::kRealArray: SetArrayElementReal(record, i, value.GetReal(i)); break;
            case HostKind::kIntegerArray: SetArrayElementInteger(record, i, value.GetWord(i)); break;
            case HostKind::kLongArray: SetArrayElementLong(record, i, value.GetLong(i)); break;
            case HostKind::kBooleanArray: SetArrayElementBoolean(record, i, value.GetBoolean(i)); break;
            case HostKind::kUnicodeTextArray: {
                // The new text is made before the old one is released. If the host refuses, an
                // empty text is stored, because the old one is gone by then.
                const VAnswer<HostText> text = NewHostText(ElementText(value, i));
                ReleaseArrayElements(record, i, i);
                StoreHostElement(record.array, i, text.IsRefused() ? HostText() : *text);
                is_whole &= !text.IsRefused();
                break;
            }
            default: is_whole &= SetArrayElementText(record, i, ElementText(value, i));
        }
    }
    // One refused element does not stop the loop. The others are still written, and false says
    // that at least one is not as it should be.
    return is_whole;
}

// Meant for a record whose old content no longer matters, as nothing in it is read or disposed.
// Big longs, blobs and arrays are refused.
bool VEngine::FillCallBackArgument(const VValue& value, HostValue& record) {
    const ValueKind kind = value.GetKind();
    switch (kind) {
        case ValueKind::kEmpty: break;
        case ValueKind::kBoolean: record.boolean = value.GetBoolean(); break;
        case ValueKind::kWord:
        case ValueKind::kLong: record.long_integer = value.GetLong(); break;
        case ValueKind::kReal: record.real = value.GetReal(); break;
        case ValueKind::kHour: record.time = value.GetHour(); break;
        case ValueKind::kDate: record.date = value.GetDate(); break;
        case ValueKind::kString: {
            const VAnswer<HostText> text = NewHostText(static_cast<const VString&>(value));
            if (text.IsRefused()) return false;
            record.text = *text;
            break;
        }
        case ValueKind::kPicture: {
            const VAnswer<HostPicture> picture = PictureToHostPicture(AsPicture(value));
            if (picture.IsRefused()) return false;
            record.picture = *picture;
            break;
        }
        case ValueKind::kPointer:
            // The record becomes the owner of the handle, so whoever receives it has to dispose
            // it.
            record.pointer = static_cast<const VPointer&>(value).ToHostHandle().release();
            break;
        default: return false;
    }
    // The kind is set last, so a refusal above leaves it as it was. A word is reported as a long
    // because its value was written as one.
    record.kind = kind == ValueKind::kWord ? HostKind::kLong : GetHostKindOfValueKind(kind);
    return true;
}

void VEngine::DisposeHostValue(HostValue& value) {
    WideServiceRecord record;
    // The host gets the address of the caller's own record, not of a copy, and works on that.
    record.pointer = &value;
    CallHost(Service::kDisposeHostValue, record);
}

}  // namespace oldpack
