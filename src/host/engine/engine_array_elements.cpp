#include <algorithm>
#include <span>

#include "abi/host_array.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/rounding.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

bool Holds(const HostValue& array, HostKind kind, int32_t index) {
    return array.kind == kind && array.array.elements && index >= 0 && index <= array.array.count;
}

/// Zero unless the array is of that kind and has the element.
template <typename Element>
Element Load(const HostValue& array, HostKind kind, int32_t index) {
    return Holds(array, kind, index) ? LoadHostElement<Element>(array.array, index) : Element{};
}

/// Does nothing unless the array is of that kind and has the element.
template <typename Element>
void Store(HostValue& array, HostKind kind, int32_t index, Element element) {
    if (Holds(array, kind, index)) StoreHostElement(array.array, index, element);
}

/// The room of one element of a string array, length byte first; empty when there is no such element.
std::span<uint8_t> StringElement(const HostValue& array, int32_t index) {
    if (!Holds(array, HostKind::kStringArray, index)) return {};
    const size_t size = LoadHostElement<uint16_t>(array.array, 0);
    return {reinterpret_cast<uint8_t*>(*array.array.elements) + kStringArrayHeadSize + index * size,
            std::min(size, sizeof(CountedText255))};
}

/// Grows the array by one element, which `set` then receives the index of.
template <typename Set>
void Append(VEngine& engine, HostValue& array, Set set) {
    const int32_t size = VEngine::GetArraySize(array);
    if (size < INT32_MAX && engine.ResizeArray(array, size + 1)) set(size + 1);
}

}  // namespace

bool VEngine::GetArrayElementBoolean(const HostValue& array, int32_t index) {
    return Holds(array, HostKind::kBooleanArray, index) && LoadHostBit(array.array, index);
}

DateRecord VEngine::GetArrayElementDate(const HostValue& array, int32_t index) {
    return Load<DateRecord>(array, HostKind::kDateArray, index);
}

int32_t VEngine::GetArrayElementTime(const HostValue& array, int32_t index) {
    return Load<int32_t>(array, HostKind::kTimeArray, index);
}

double VEngine::GetArrayElementReal(const HostValue& array, int32_t index) {
    switch (array.kind) {
        case HostKind::kIntegerArray: return Load<int16_t>(array, HostKind::kIntegerArray, index);
        case HostKind::kLongArray: return Load<int32_t>(array, HostKind::kLongArray, index);
        default: return Load<double>(array, HostKind::kRealArray, index);
    }
}

int32_t VEngine::GetArrayElementLong(const HostValue& array, int32_t index) {
    return Truncate<int32_t>(GetArrayElementReal(array, index));
}

int16_t VEngine::GetArrayElementInteger(const HostValue& array, int32_t index) {
    return static_cast<int16_t>(GetArrayElementLong(array, index));
}

void VEngine::GetArrayElementText(const HostValue& array, int32_t index, VString& text) {
    text.Clear();
    if (array.kind == HostKind::kTextArray) {
        TextHandleToString(text, Load<HostTextHandle>(array, HostKind::kTextArray, index));
    } else if (array.kind == HostKind::kUnicodeTextArray) {
        HostTextToString(Load<HostText>(array, HostKind::kUnicodeTextArray, index), text);
    } else if (const std::span<uint8_t> room = StringElement(array, index); !room.empty()) {
        FromMacRoman(
            {reinterpret_cast<const char*>(room.data() + 1), std::min<size_t>(room[0], room.size() - 1)},
            text);
    }
}

void VEngine::SetArrayElementBoolean(HostValue& array, int32_t index, bool value) {
    if (Holds(array, HostKind::kBooleanArray, index)) StoreHostBit(array.array, index, value);
}

void VEngine::SetArrayElementDate(HostValue& array, int32_t index, DateRecord value) {
    Store(array, HostKind::kDateArray, index, value);
}

void VEngine::SetArrayElementTime(HostValue& array, int32_t index, int32_t seconds) {
    Store(array, HostKind::kTimeArray, index, seconds);
}

void VEngine::SetArrayElementReal(HostValue& array, int32_t index, double value) {
    const int32_t whole = Truncate<int32_t>(value);
    Store(array, HostKind::kRealArray, index, value);
    Store(array, HostKind::kLongArray, index, whole);
    Store(array, HostKind::kIntegerArray, index, static_cast<int16_t>(whole));
}

void VEngine::SetArrayElementLong(HostValue& array, int32_t index, int32_t value) {
    SetArrayElementReal(array, index, value);
}

void VEngine::SetArrayElementInteger(HostValue& array, int32_t index, int16_t value) {
    SetArrayElementReal(array, index, value);
}

bool VEngine::SetArrayElementText(HostValue& array, int32_t index, const VStringView& text) {
    if (Holds(array, HostKind::kTextArray, index)) {
        auto element = LoadHostElement<HostTextHandle>(array.array, index);
        StringToTextHandle(text, element);
        StoreHostElement(array.array, index, element);
    } else if (Holds(array, HostKind::kUnicodeTextArray, index)) {
        auto element = LoadHostElement<HostText>(array.array, index);
        if (SetHostText(element, text).IsRefused()) return false;
        StoreHostElement(array.array, index, element);
    } else if (const std::span<uint8_t> room = StringElement(array, index); !room.empty()) {
        VText(text.View()).ToPString(room);
    }
    return true;
}

bool VEngine::CanArrayHoldText(const HostValue& array, const VStringView& text) {
    VText held;
    if (array.kind == HostKind::kTextArray) {
        HostTextHandle element = {};
        StringToTextHandle(text, element);
        TextHandleToString(held, element);
        DisposeTextHandle(element);
    } else if (array.kind == HostKind::kStringArray) {
        CountedText255 element = {};
        VText(text.View()).ToPString(std::span(element.bytes).first(StringElement(array, 0).size()));
        FromMacRoman(element.View(), held);
    } else {
        return true;
    }
    return held.View() == text.View();
}

void VEngine::AppendArrayElementReal(HostValue& array, double value) {
    Append(*this, array, [&](int32_t index) { SetArrayElementReal(array, index, value); });
}

void VEngine::AppendArrayElementLong(HostValue& array, int32_t value) {
    AppendArrayElementReal(array, value);
}

void VEngine::AppendArrayElementInteger(HostValue& array, int16_t value) {
    AppendArrayElementReal(array, value);
}

void VEngine::AppendArrayElementText(HostValue& array, const VStringView& text) {
    Append(*this, array, [&](int32_t index) { SetArrayElementText(array, index, text); });
}

std::unique_ptr<VValue> VEngine::NewValueFromArrayElement(const HostValue& array, int32_t index) {
    switch (array.kind) {
        case HostKind::kRealArray: return std::make_unique<VReal>(GetArrayElementReal(array, index));
        case HostKind::kIntegerArray: return std::make_unique<VWord>(GetArrayElementInteger(array, index));
        case HostKind::kLongArray: return std::make_unique<VLong>(GetArrayElementLong(array, index));
        case HostKind::kDateArray: return std::make_unique<VDate>(GetArrayElementDate(array, index));
        case HostKind::kBooleanArray: return std::make_unique<VBoolean>(GetArrayElementBoolean(array, index));
        case HostKind::kTimeArray: return std::make_unique<VHour>(GetArrayElementTime(array, index));
        case HostKind::kTextArray:
        case HostKind::kStringArray:
        case HostKind::kUnicodeTextArray: {
            auto text = std::make_unique<VText>();
            GetArrayElementText(array, index, *text);
            return text;
        }
        default: return nullptr;
    }
}

}  // namespace oldpack
