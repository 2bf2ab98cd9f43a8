/*
 * Reads and writes single elements of a host array, whose items lie packed in one block behind a
 * handle. Indexes run from 0 to the count inclusive, so a block holds one element more than the
 * count says. Booleans are packed as bits, and a string array starts with a head that gives the
 * size of its equal slots. BorrowElement and FillElement do not check the index, so ask HasElement
 * first about an array from elsewhere.
 */
#include "devhost/array_elements.h"

#include <algorithm>
#include <cstring>

#include "abi/host_array.h"
#include "abi/mac_layer/memory.h"
#include "devhost/encoding.h"
#include "devhost/host_texts.h"
#include "devhost/value.h"

namespace devhost {
namespace {

size_t StringSize(const HostValue& array) {
    return LoadHostElement<uint16_t>(array.array, 0);
}

char* StringAt(const HostValue& array, int32_t index) {
    return *array.array.elements + kStringArrayHeadSize + index * StringSize(array);
}

// Gives the bytes needed to reach `last_index`: index 3 needs four elements, because element 0
// counts too. `string_size` matters only for string arrays.
size_t BytesFor(HostKind kind, int32_t last_index, size_t string_size) {
    const size_t elements = static_cast<size_t>(last_index) + 1;
    if (kind == HostKind::kBooleanArray) return HostBitArraySize(last_index);
    if (kind == HostKind::kStringArray) return kStringArrayHeadSize + elements * string_size;
    return elements * HostElementSize(kind);
}

HostKind ElementKind(HostKind array_kind) {
    switch (array_kind) {
        case HostKind::kRealArray: return HostKind::kReal;
        case HostKind::kIntegerArray: return HostKind::kInteger;
        case HostKind::kLongArray: return HostKind::kLong;
        case HostKind::kTimeArray: return HostKind::kTime;
        case HostKind::kDateArray: return HostKind::kDate;
        case HostKind::kTextArray: return HostKind::kText;
        case HostKind::kPictureArray: return HostKind::kPicture;
        case HostKind::kStringArray: return HostKind::kString;
        case HostKind::kBooleanArray: return HostKind::kBoolean;
        case HostKind::kUnicodeTextArray: return HostKind::kUnicodeText;
        default: return HostKind::kUndefined;
    }
}

HostTextHandle NewTextHandle(std::wstring_view text) {
    const std::string bytes = Encode(text, Encoding::kMacRoman);
    // Text beyond 32767 encoded bytes is cut, and the handle is made from the same capped length
    // so that the two agree.
    const auto length = static_cast<uint16_t>(std::min<size_t>(bytes.size(), INT16_MAX));
    return {length, mac::NewHandleFromData(bytes.data(), length)};
}

void FillString(HostValue& array, int32_t index, std::wstring_view text) {
    CountedText255 counted = ToCounted(text);
    // The first byte of a slot is the length, which leaves one byte less for characters: in a slot
    // of 21 bytes, 30 characters are cut to 20, and 21 bytes are copied.
    counted.bytes[0] = static_cast<uint8_t>(std::min<size_t>(counted.bytes[0], StringSize(array) - 1));
    std::memcpy(StringAt(array, index), counted.bytes, counted.bytes[0] + 1);
}

}  // namespace

HostValue NewArray(HostKind kind, int32_t count) {
    HostValue array(kind);
    array.array.count = count;
    array.array.elements = mac::NewHandleClear(BytesFor(kind, count, sizeof(CountedText255)));
    // StringSize reads this head, so it must be set before a string element is reached.
    if (kind == HostKind::kStringArray) StoreHostElement<uint16_t>(array.array, 0, sizeof(CountedText255));
    return array;
}

bool HasElement(const HostValue& array, int32_t index) {
    if (!IsHostArray(array.kind) || index < 0 || index > array.array.count) return false;
    const size_t size = mac::GetHandleSize(array.array.elements);
    if (array.kind != HostKind::kStringArray) return size > 0 && BytesFor(array.kind, index, 0) <= size;
    // The slot size may be read only once the block is known to extend past the head, so the order
    // of the tests matters.
    return size > kStringArrayHeadSize && BytesFor(array.kind, index, StringSize(array)) <= size;
}

bool ElementsOwnStorage(HostKind kind) {
    return kind == HostKind::kTextArray || kind == HostKind::kUnicodeTextArray ||
           kind == HostKind::kPictureArray;
}

HostValue BorrowElement(const HostValue& array, int32_t index) {
    HostValue element(ElementKind(array.kind));
    if (array.kind == HostKind::kBooleanArray) {
        element.boolean = LoadHostBit(array.array, index);
    } else if (array.kind == HostKind::kStringArray) {
        // A slot and the single value's buffer may differ in size, so the smaller one limits the
        // copy.
        std::memcpy(element.string.text.bytes, StringAt(array, index),
                    std::min(StringSize(array), sizeof(CountedText255)));
        element.string.length = element.string.text.bytes[0];
    } else {
        // An element of a fixed size has the layout of the single value.
        const size_t size = HostElementSize(array.kind);
        std::memcpy(element.bytes, *array.array.elements + index * size, size);
    }
    return element;
}

void FillElement(HostValue& array, int32_t index, const Value& item) {
    const HostArray& data = array.array;
    switch (array.kind) {
        case HostKind::kRealArray: return StoreHostElement(data, index, item.AsReal());
        case HostKind::kIntegerArray:
            // Keeps the low 16 bits, so 70000 is stored as 4464.
            return StoreHostElement(data, index, static_cast<int16_t>(item.AsLong()));
        case HostKind::kLongArray:
        case HostKind::kTimeArray: return StoreHostElement(data, index, item.AsLong());
        case HostKind::kDateArray: return StoreHostElement(data, index, item.AsDate());
        case HostKind::kBooleanArray: return StoreHostBit(data, index, item.AsBoolean());
        case HostKind::kTextArray: return StoreHostElement(data, index, NewTextHandle(item.AsText()));
        case HostKind::kUnicodeTextArray: return StoreHostElement(data, index, NewText(item.AsText()));
        case HostKind::kStringArray: return FillString(array, index, item.AsText());
        // Copying the item and releasing the copy gives the array a picture of its own and leaves
        // `item` untouched; an item of another kind stores a null picture.
        case HostKind::kPictureArray:
            return StoreHostElement(
                data, index, item.Kind() == HostKind::kPicture ? Value(item).Release().picture : nullptr);
        default: return;
    }
}

}  // namespace devhost
