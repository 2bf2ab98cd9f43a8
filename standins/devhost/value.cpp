/*
 * Makes, copies, reads and frees the host's value records, which hold either plain data or a
 * handle, text, picture or array that somebody must free. The factories fill a record and pass it
 * to Adopt, and from there the Value owns the contents until Release or its destructor. CopyOf and
 * DisposeContents branch on the same kinds, so a kind that owns storage needs its branch in both.
 * Pictures go through services of the current host, which must therefore still be there when a
 * value with a picture is copied or destroyed.
 */
#include "devhost/value.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

#include "abi/host_array.h"
#include "abi/mac_layer/memory.h"
#include "devhost/array_elements.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/host_texts.h"

namespace devhost {
namespace {

/// Pictures belong to their own services.
HostPicture RunPictureService(Service service, HostPicture picture) {
    if (!picture) return nullptr;
    WideServiceRecord record;
    record.picture = picture;
    Host::Current().Services().Run(service, record);
    return record.picture;
}

// Takes the shorter of the two lengths: a record that claims 100 bytes over a handle of 60 gives
// 60. The view points into the handle's block and lasts no longer than that block stays put.
std::string_view BytesOf(HostHandle handle, size_t size) {
    if (!handle) return {};
    return {*handle, std::min<size_t>(size, mac::GetHandleSize(handle))};
}

HostHandle CopyOfHandle(HostHandle handle) {
    return handle ? mac::CopyHandle(handle) : nullptr;
}

template <typename Fill>
Value Make(HostKind kind, Fill fill) {
    HostValue record(kind);
    fill(record);
    return Value::Adopt(record);
}

/// `element_of` answers an item in the layout of the kind's elements.
template <typename Items, typename Convert>
Value MakeArray(HostKind kind, const Items& items, Convert element_of) {
    Value array = Value::Adopt(NewArray(kind, static_cast<int32_t>(items.size())));
    int32_t index = 0;
    // Raised before use, the index puts three items into elements 1 to 3 and leaves element 0 as
    // NewArray made it.
    for (const auto& item : items) StoreHostElement(array.Record().array, ++index, element_of(item));
    return array;
}

void DisposeElements(const HostValue& array) {
    // Begins at element 0, which Size() leaves out of its count but which can own storage like the
    // others.
    for (int32_t i = 0; HasElement(array, i); ++i) {
        if (array.kind == HostKind::kUnicodeTextArray) {
            DisposeText(LoadHostElement<HostText>(array.array, i));
        } else {
            HostValue element = BorrowElement(array, i);
            DisposeContents(element);
        }
    }
}

}  // namespace

void DisposeContents(HostValue& record) {
    if (IsHostArray(record.kind)) {
        // The elements go first, since the handle freed next is the block where their own handles
        // lie.
        if (ElementsOwnStorage(record.kind)) DisposeElements(record);
        if (record.array.elements) mac::DisposeHandle(record.array.elements);
    } else if (record.kind == HostKind::kUnicodeText) {
        DisposeText(record.text);
    } else if (record.kind == HostKind::kText && record.text_handle.handle) {
        mac::DisposeHandle(record.text_handle.handle);
    } else if (record.kind == HostKind::kBlob && record.blob.handle) {
        mac::DisposeHandle(record.blob.handle);
    } else if (record.kind == HostKind::kPointer && record.pointer) {
        mac::DisposeHandle(static_cast<mac::Handle>(record.pointer));
    } else if (record.kind == HostKind::kPicture) {
        RunPictureService(Service::kDisposePicture, record.picture);
    }
    // Forgets the freed handles, so that a second call finds an undefined record and frees
    // nothing.
    record = {};
}

// The argument is already a copy or a moved value, so a swap is enough; the old contents are freed
// when `other` goes.
Value& Value::operator=(Value other) noexcept {
    std::swap(record_, other.record_);
    return *this;
}

Value Value::Real(double number) {
    return Make(HostKind::kReal, [&](HostValue& record) { record.real = number; });
}

Value Value::Long(int32_t number) {
    return Make(HostKind::kLong, [&](HostValue& record) { record.long_integer = number; });
}

Value Value::Integer(int16_t number) {
    return Make(HostKind::kInteger, [&](HostValue& record) { record.integer = number; });
}

Value Value::Boolean(bool flag) {
    return Make(HostKind::kBoolean, [&](HostValue& record) { record.boolean = flag; });
}

Value Value::Date(DateRecord date) {
    return Make(HostKind::kDate, [&](HostValue& record) { record.date = date; });
}

Value Value::Time(int32_t seconds) {
    return Make(HostKind::kTime, [&](HostValue& record) { record.time = seconds; });
}

Value Value::Text(std::wstring_view text) {
    return Make(HostKind::kUnicodeText, [&](HostValue& record) { record.text = NewText(text); });
}

Value Value::Blob(std::span<const uint8_t> bytes) {
    const auto size = static_cast<uint32_t>(bytes.size());
    return Make(HostKind::kBlob, [&](HostValue& record) {
        record.blob = {size, mac::NewHandleFromData(bytes.data(), size)};
    });
}

Value Value::Picture(HostPicture picture) {
    return Make(HostKind::kPicture, [&](HostValue& record) { record.picture = picture; });
}

Value Value::Array(HostKind kind, const std::vector<Value>& items) {
    Value array = Adopt(NewArray(kind, static_cast<int32_t>(items.size())));
    int32_t index = 0;
    for (const Value& item : items) FillElement(array.record_, ++index, item);
    return array;
}

Value Value::RealArray(const std::vector<double>& items) {
    return MakeArray(HostKind::kRealArray, items, std::identity());
}

Value Value::TextArray(const std::vector<std::wstring>& items) {
    return MakeArray(HostKind::kUnicodeTextArray, items, NewText);
}

Value Value::TextArrayOfViews(std::span<const std::wstring_view> items) {
    return MakeArray(HostKind::kUnicodeTextArray, items, NewText);
}

// Copies the record but not what it refers to. The caller must not dispose of the record
// afterwards, or the contents would be freed twice.
Value Value::Adopt(const HostValue& record) {
    Value value;
    value.record_ = record;
    return value;
}

Value Value::CopyOf(const HostValue& record) {
    // Numbers, dates and fixed strings are finished with this line. For the owning kinds the copy
    // still shares the original's storage until its branch below replaces it.
    HostValue copy = record;
    if (IsHostArray(record.kind)) {
        copy.array.elements = CopyOfHandle(record.array.elements);
        // The duplicated block still has the original's handles in it, so each element from 0 on
        // gets a deep copy of its own. Arrays of plain numbers skip the loop.
        for (int32_t i = 0; ElementsOwnStorage(record.kind) && HasElement(copy, i); ++i) {
            FillElement(copy, i, CopyOf(BorrowElement(record, i)));
        }
    } else if (record.kind == HostKind::kUnicodeText) {
        copy.text = NewText(TextOf(record.text));
    } else if (record.kind == HostKind::kText) {
        copy.text_handle.handle = CopyOfHandle(record.text_handle.handle);
    } else if (record.kind == HostKind::kBlob) {
        copy.blob.handle = CopyOfHandle(record.blob.handle);
    } else if (record.kind == HostKind::kPointer) {
        copy.pointer = CopyOfHandle(static_cast<mac::Handle>(record.pointer));
    } else if (record.kind == HostKind::kPicture) {
        copy.picture = RunPictureService(Service::kDuplicatePicture, record.picture);
    }
    return Adopt(copy);
}

HostValue Value::Release() {
    return std::exchange(record_, {});
}

void Value::SetReal(double number) {
    // A value of another kind is replaced first, which frees its contents; the usual case is one
    // comparison and one store.
    if (Kind() != HostKind::kReal) *this = Real(0);
    record_.real = number;
}

void Value::SetLong(int32_t number) {
    if (Kind() != HostKind::kLong) *this = Long(0);
    record_.long_integer = number;
}

double Value::AsReal() const {
    switch (Kind()) {
        case HostKind::kReal:
        case HostKind::kFloat: return record_.real;
        case HostKind::kLong: return record_.long_integer;
        case HostKind::kTime: return record_.time;
        case HostKind::kInteger: return record_.integer;
        case HostKind::kBoolean: return record_.boolean != 0;
        default: return 0;
    }
}

int32_t Value::AsLong() const {
    const double number = AsReal();
    // Both checks come before the cast, which is undefined for NaN and for numbers out of range:
    // NaN gives 0, 3e9 gives 2147483647 and -2.7 gives -2.
    return std::isnan(number) ? 0 : static_cast<int32_t>(std::clamp<double>(number, INT32_MIN, INT32_MAX));
}

DateRecord Value::AsDate() const {
    return Kind() == HostKind::kDate ? record_.date : DateRecord();
}

std::wstring Value::AsText() const {
    switch (Kind()) {
        case HostKind::kUnicodeText: return std::wstring(TextOf(record_.text));
        case HostKind::kAlpha:
        case HostKind::kString: return Decode(record_.string.text);
        case HostKind::kText:
            return Decode(BytesOf(record_.text_handle.handle, record_.text_handle.length),
                          Encoding::kMacRoman);
        default: return {};
    }
}

std::vector<uint8_t> Value::AsBytes() const {
    if (Kind() != HostKind::kBlob) return {};
    const std::string_view bytes = BytesOf(record_.blob.handle, record_.blob.size);
    return {bytes.begin(), bytes.end()};
}

int32_t Value::Size() const {
    return IsHostArray(Kind()) ? record_.array.count : 0;
}

Value Value::Element(int32_t index) const {
    // A borrowed element shares the array's storage. Handing it out uncopied would let its Value
    // free what the array still owns.
    return HasElement(record_, index) ? CopyOf(BorrowElement(record_, index)) : Value();
}

std::vector<Value> Value::Items() const {
    std::vector<Value> items;
    for (int32_t i = 1; i <= Size(); ++i) items.push_back(Element(i));
    return items;
}

}  // namespace devhost
