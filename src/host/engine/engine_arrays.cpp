/*
 * Resizes, trims and disposes of host arrays, whose elements lie in one memory handle from element
 * 0 up to the count. A Layout worked out from the array's kind turns indexes into byte offsets and
 * counts into handle sizes. Resizing and deleting both go through SetStorageSize, after the texts
 * or pictures of the elements that go have been released. Boolean arrays take a path of their own,
 * as their elements are bits.
 */
#include <algorithm>
#include <cstring>
#include <optional>

#include "abi/host_array.h"
#include "abi/mac_layer/memory.h"
#include "host/engine/engine.h"

namespace oldpack {
namespace {

constexpr uint16_t kDefaultStringSize = 80;

/// Where the elements of an array lie in its handle.
struct Layout {
    size_t head_size;
    size_t element_size;  ///< 0 for bits.

    [[nodiscard]] size_t OffsetOf(int64_t index) const { return head_size + index * element_size; }
    // Element 0 is counted too: with 4-byte elements and no head, a count of 3 gives OffsetOf(4),
    // which is 16 bytes. Widening the count first keeps the + 1 from overflowing.
    [[nodiscard]] size_t SizeFor(int32_t count) const {
        return element_size == 0 ? HostBitArraySize(count) : OffsetOf(int64_t{count} + 1);
    }
};

/// Nothing for the kinds whose elements the plug-in does not know.
std::optional<Layout> LayoutOf(const HostValue& array) {
    if (array.kind == HostKind::kBooleanArray) return Layout{0, 0};
    if (array.kind == HostKind::kStringArray) {
        // An existing string array carries its element size in its head; the default serves only
        // an array that has no handle yet.
        const uint16_t size =
            array.array.elements ? LoadHostElement<uint16_t>(array.array, 0) : kDefaultStringSize;
        return size == 0 ? std::nullopt : std::optional(Layout{kStringArrayHeadSize, size});
    }
    const size_t size = HostElementSize(array.kind);
    return size == 0 ? std::nullopt : std::optional(Layout{0, size});
}

/// Makes or resizes the handle, whose added bytes are 0.
bool SetStorageSize(HostValue& array, const Layout& layout, int32_t count) {
    const size_t size = layout.SizeFor(count);
    if (size > INT32_MAX) return false;
    if (array.array.elements) return mac::SetHandleSize(array.array.elements, size);

    array.array.elements = mac::NewHandleClear(size);
    if (!array.array.elements) return false;
    // LayoutOf reads this size back on later calls, so a new string array needs it at once.
    if (layout.head_size > 0) StoreHostElement<uint16_t>(array.array, 0, layout.element_size);
    return true;
}

}  // namespace

bool VEngine::IsArrayKind(const HostValue& record) {
    return IsHostArray(record.kind);
}

bool VEngine::IsNumericArrayKind(const HostValue& record) {
    using enum HostKind;
    const HostKind kind = record.kind;
    return kind == kRealArray || kind == kIntegerArray || kind == kLongArray || kind == kBigLongArray ||
           kind == kFloatArray;
}

bool VEngine::IsTextArrayKind(const HostValue& record) {
    using enum HostKind;
    return record.kind == kTextArray || record.kind == kStringArray || record.kind == kUnicodeTextArray;
}

void VEngine::SetArrayCurrentElement(HostValue& array, int32_t index) {
    array.array.current = static_cast<int16_t>(index);
}

bool VEngine::ResizeArray(HostValue& array, int32_t count) {
    const std::optional<Layout> layout = LayoutOf(array);
    if (!layout || count < 0) return false;

    const int32_t old_count = array.array.count;
    // The texts or pictures beyond the new count must go while the handle still holds them.
    if (count < old_count) ReleaseArrayElements(array, count + 1, old_count);
    if (!SetStorageSize(array, *layout, count)) return false;
    array.array.count = count;

    // The last byte of a boolean array may still hold bits of elements that are gone.
    if (array.kind == HostKind::kBooleanArray && count > old_count) {
        // Elements up to old_count | 7 share a byte with the last old one. Growing from 10 to 20
        // clears 15 down to 11; growing from 10 to 12 clears 12 and 11.
        for (int32_t i = std::min(count, old_count | 7); i > old_count; --i)
            SetArrayElementBoolean(array, i, false);
    }
    return true;
}

void VEngine::DeleteArrayElements(HostValue& array, int32_t first, int32_t count) {
    const std::optional<Layout> layout = LayoutOf(array);
    const int32_t size = array.array.count;
    if (!layout || !array.array.elements || first < 0 || first > size) return;
    // Element 0 always exists, so no more than the items can go.
    count = std::min(count, size - std::max(first - 1, 0));
    // Of 5 items, first 3 and count 9 give 3, so 3 to 5 go. First 0 gives 5, so 0 to 4 go and item
    // 5 becomes element 0.
    if (count <= 0) return;

    ReleaseArrayElements(array, first, first + count - 1);
    if (array.kind == HostKind::kBooleanArray) {
        // Bits are copied one by one, upwards, so that each is read before it is overwritten.
        for (int32_t i = first; i <= size - count; ++i)
            StoreHostBit(array.array, i, LoadHostBit(array.array, i + count));
    } else {
        char* bytes = *array.array.elements;
        // With 4-byte elements, deleting 2 from index 2 of 5 items moves the 8 bytes at offset 16
        // down to offset 8. When the run reaches the last item, nothing is left to move.
        const size_t rest = layout->OffsetOf(int64_t{first} + count);
        std::memmove(bytes + layout->OffsetOf(first), bytes + rest, layout->SizeFor(size) - rest);
    }
    array.array.count = size - count;
    SetStorageSize(array, *layout, size - count);
}

void VEngine::DisposeArray(HostValue& array) {
    ReleaseArrayElements(array, 0, array.array.count);
    if (array.array.elements) mac::DisposeHandle(array.array.elements);
    // The kind stays, and disposing of the array again finds no handle to free.
    array.array = {};
}

/// Releases the texts or pictures of a run of elements and clears those elements.
void VEngine::ReleaseArrayElements(HostValue& array, int32_t first, int32_t last) {
    const HostArray& data = array.array;
    if (!data.elements) return;
    const auto release_each = [&]<typename Element>(Element cleared, auto release) {
        for (int32_t i = first; i <= last; ++i) {
            // An element is cleared right after its release, so that no stale reference stays in
            // the array.
            release(LoadHostElement<Element>(data, i));
            StoreHostElement(data, i, cleared);
        }
    };
    if (array.kind == HostKind::kTextArray) {
        release_each(HostTextHandle{}, [](HostTextHandle text) { DisposeTextHandle(text); });
    } else if (array.kind == HostKind::kUnicodeTextArray) {
        release_each(HostText{}, [this](const HostText& text) {
            if (text.chars) DisposeHostText(text);
        });
    } else if (array.kind == HostKind::kPictureArray) {
        release_each(HostPicture{}, [this](HostPicture picture) {
            if (picture) DisposePicture(picture);
        });
    }
}

}  // namespace oldpack
