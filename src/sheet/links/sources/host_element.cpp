/*
 * Gives access to one element of a host array, whatever the array's kind, and converts between it
 * and the sheet's values. An element is an array, an index counted from 1 and, where needed, a
 * shared owner that keeps the array alive. Reading yields either a value of its own or one for
 * showing, which may borrow from the array. Writing first checks that the number fits and then
 * goes to the setter for the array's kind.
 */
#include "sheet/links/sources/host_element.h"

#include <algorithm>

#include "abi/host_array.h"
#include "core/is_one_of.h"
#include "graphics/pictures/host_picture_data.h"
#include "host/engine/engine.h"
#include "host/engine/selection_request.h"
#include "model/host_refusals.h"
#include "model/sheet_value.h"
#include "model/styles/display_format.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/rounding.h"

namespace {

bool HoldsNumbers(const HostValue& array) {
    return array.kind == HostKind::kRealArray || array.kind == HostKind::kIntegerArray ||
           array.kind == HostKind::kLongArray;
}

bool HasElement(const HostValue& array, int32_t index) {
    return IsHostArray(array.kind) && array.array.elements && index >= 1 && index <= array.array.count;
}

}  // namespace

// The copied host value still refers to the same elements. Without an owner, the caller must keep
// the array alive for as long as the element is used.
std::optional<tsHostElement> tsHostElement::Of(const HostValue& array, int32_t index,
                                               std::shared_ptr<const void> owner) {
    if (!HasElement(array, index)) return std::nullopt;
    tsHostElement element;
    element.array_ = array;
    element.index_ = index;
    element.owner_ = std::move(owner);
    return element;
}

// Leaves the original array alone: the value goes into a new array of one element, and the result
// points to that. If the array cannot be made or the value cannot be stored, the unchanged element
// comes back.
tsHostElement tsHostElement::With(const VValue& value) const {
    HostValue array;
    // The elements of the other kind have a size that the host decides.
    array.kind = array_.kind == HostKind::kStringArray ? HostKind::kTextArray : array_.kind;
    if (!gEngine->ResizeArray(array, 1)) return *this;
    const auto owner = std::make_shared<VHostArraySet>();
    // The set receives the array before anything is stored in it, so that it has an owner even
    // when the store fails.
    owner->Append(array);
    tsHostElement element = *this;
    element.array_ = array;
    element.index_ = 1;
    element.owner_ = owner;
    return element.Store(value) ? element : *this;
}

HostPicture tsHostElement::GetPicture() const {
    return array_.kind == HostKind::kPictureArray ? LoadHostElement<HostPicture>(array_.array, index_)
                                                  : nullptr;
}

std::optional<double> tsHostElement::GetNumber() const {
    if (!HoldsNumbers(array_)) return std::nullopt;
    return VEngine::GetArrayElementReal(array_, index_);
}

std::unique_ptr<VValue> tsHostElement::NewValue() const {
    // Numbers of all three numeric kinds come out as reals, so an integer element 5 becomes 5.0.
    // NewShownValue keeps whole numbers whole.
    if (const std::optional<double> number = GetNumber()) return std::make_unique<VReal>(*number);
    if (const HostPicture picture = GetPicture()) {
        // The duplicate makes the value independent of the array, whose own picture may be
        // disposed of later. If duplicating fails, that is noted and the general conversion below
        // is used.
        if (const HostPicture copy = gEngine->DuplicatePicture(picture)) {
            return std::make_unique<CKIT_VPictureData>(copy, true);
        }
        StUnreadData::Note();
    }
    std::unique_ptr<VValue> value = VEngine::NewValueFromArrayElement(array_, index_);
    return value ? std::move(value) : std::make_unique<VEmpty>();
}

std::unique_ptr<VValue> tsHostElement::NewShownValue() const {
    // The picture is borrowed and not copied, so this value must not outlive the array.
    if (const HostPicture picture = GetPicture()) return std::make_unique<CKIT_VPictureData>(picture, false);
    if (array_.kind != HostKind::kIntegerArray && array_.kind != HostKind::kLongArray) return NewValue();
    const int32_t number = VEngine::GetArrayElementLong(array_, index_);
    // A long array may hold times, which its kind does not reveal. The flag set with SetLongAsTime
    // decides.
    if (long_as_time_) return std::make_unique<VHour>(number);
    return std::make_unique<VLong>(number);
}

tsStyleFormats tsHostElement::ApplicableFormats(tsStyleFormats formats) const {
    formats.forced_text = tsFlag::kOff;
    if (array_.kind == HostKind::kUnicodeTextArray) formats.string = kNoFormat;
    return formats;
}

// Tells whether a number survives conversion to the kind, by comparing the result with its whole
// part. No 16-bit word equals 40000, so that does not fit kWord, while 300 does. Values of other
// kinds, such as texts, pass without a check.
bool HasRoomFor(const VValue& value, ValueKind kind) {
    using enum ValueKind;
    if (!IsOneOf(value.GetKind(), {kLong, kReal, kHour, kLong8})) return true;
    const double whole = WholePart(value.GetReal());
    switch (kind) {
        case kWord: return value.GetWord() == whole;
        case kLong: return value.GetLong() == whole;
        case kHour: return value.GetKind() == kLong8 || value.GetLong() == whole;
        default: return true;
    }
}

bool StoreArrayElement(HostValue& array, int32_t index, const VValue& value) {
    // Checked before any setter runs, so a number that is too large leaves the element as it was.
    if (!HasRoomFor(value, KindOfValues(array.kind))) return false;
    switch (array.kind) {
        using enum HostKind;
        case kRealArray: VEngine::SetArrayElementReal(array, index, value.GetReal()); break;
        case kIntegerArray: VEngine::SetArrayElementInteger(array, index, value.GetWord()); break;
        case kLongArray: VEngine::SetArrayElementLong(array, index, value.GetLong()); break;
        case kTimeArray: VEngine::SetArrayElementTime(array, index, GetTimeOf(value)); break;
        case kDateArray: VEngine::SetArrayElementDate(array, index, GetDateOf(value)); break;
        case kBooleanArray: VEngine::SetArrayElementBoolean(array, index, value.GetBoolean()); break;
        case kTextArray:
        case kStringArray:
        // Texts go through the engine, which can fail, so its answer is returned and not a plain
        // true.
        case kUnicodeTextArray: return gEngine->SetArrayElementText(array, index, TextToEdit(value));
        default: return false;
    }
    return true;
}

bool tsHostElement::Store(const VValue& value) {
    if (array_.kind == HostKind::kPictureArray) return StorePicture(value);
    return StoreArrayElement(array_, index_, value);
}

bool tsHostElement::StorePicture(const VValue& value) {
    const VAnswer<HostPicture> picture =
        gEngine->PictureToHostPicture(dynamic_cast<const VImageData*>(&value));
    if (picture.IsRefused()) return false;
    const HostPicture old = GetPicture();
    // The new picture is in place before the old one is disposed of, so the element does not refer
    // to a disposed picture. A refused conversion has already returned with the old one untouched.
    StoreHostElement<HostPicture>(array_.array, index_, *picture);
    if (old) gEngine->DisposePicture(old);
    return true;
}

// For an array type this is the kind of its elements, as kLong for kLongArray. A type without
// elements keeps its own kind.
ValueKind KindOfValues(HostKind type) {
    const ValueKind kind = VEngine::GetValueKindOfHostKind(type);
    const ValueKind element_kind = GetArrayElementKind(kind);
    return element_kind != ValueKind::kEmpty ? element_kind : kind;
}

std::vector<double> NumbersOfElements(const HostValue& array, int32_t first, int32_t last) {
    if (!HoldsNumbers(array) || !HasElement(array, first)) return {};
    // The end is cut to the array, but the start is not moved: with 10 elements, 8 to 20 gives the
    // three numbers 8 to 10, while a start of 0 or 11 has already given an empty list.
    last = std::min(last, array.array.count);
    if (first > last) return {};
    std::vector<double> numbers(static_cast<size_t>(last - first) + 1);
    for (size_t offset = 0; offset < numbers.size(); ++offset) {
        numbers[offset] = VEngine::GetArrayElementReal(array, first + static_cast<int32_t>(offset));
    }
    return numbers;
}
