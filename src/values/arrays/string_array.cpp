/*
 * Keeps an array of owned strings and converts other kinds of value to and from their text. Reads
 * by index go through GetStringPtr, whose null stands both for an index that finds nothing and for
 * a missing element. Most typed setters go through Change, which creates a missing string first,
 * while SetTextAt may replace the string object. Searching and sorting both put a missing element
 * before a text, and halving a sorted array depends on that agreement.
 */
#include "values/arrays/string_array.h"

#include <utility>

#include "files/resources/resource_file.h"
#include "values/intl/intl_manager.h"
#include "values/streams/stream.h"

namespace oldpack {
namespace {

// The strings that a missing element becomes, and that another value is seen as.
using ShortText = VStr<31>;
using LongText = VStr<80>;
using ComparedText = VStr<255>;

/// Stands on a stream in place of the storage kind of a missing element.
constexpr OSType kMissingElement = FourCC("NULL");

// Lets FindValue and CompareAt treat a value of another kind as text, so a number is compared by
// its digits and not by its size.
ComparedText TextToCompare(const VValue& value) {
    ComparedText text;
    value.GetString(text);
    return text;
}

// `order` is the held element against the text sought, but the mode describes the text against the
// element, hence the reversed signs. With "a" held and "b" sought the order is negative, which
// kGreater accepts.
bool Satisfies(int32_t order, FindMode mode) {
    switch (mode) {
        case FindMode::kGreaterOrEqual: return order <= 0;
        case FindMode::kGreater: return order < 0;
        case FindMode::kEqual: return order == 0;
        case FindMode::kLess: return order > 0;
        case FindMode::kLessOrEqual: return order >= 0;
    }
    return false;
}

}  // namespace

VArrayString::VArrayString(std::initializer_list<std::wstring_view> texts) : VArrayOf(0) {
    for (const std::wstring_view text : texts) AppendText(text);
}

std::unique_ptr<VValue> VArrayString::Clone() const {
    return std::make_unique<VArrayString>(*this);
}

VString* VArrayString::GetStringPtr(int32_t index) const {
    const auto* element = Find(index);
    return element ? element->get() : nullptr;
}

VText VArrayString::GetText(int32_t index) const {
    VText text;
    ValueAt(index, text);
    return text;
}

// Moving out of the slot leaves it missing but in place, so the other indexes do not shift.
std::unique_ptr<VString> VArrayString::DetachString(int32_t index) {
    auto* element = Find(index);
    return element ? std::move(*element) : nullptr;
}

// The string comes by value, so it is destroyed here when the index finds no element.
void VArrayString::SetStringAt(std::unique_ptr<VString> string, int32_t index) {
    if (auto* element = Find(index)) *element = std::move(string);
}

int32_t VArrayString::AppendString(std::unique_ptr<VString> string, Propagate propagate) {
    return Append(propagate, [&] { SetStringAt(std::move(string), kCurrent); });
}

int32_t VArrayString::AppendText(std::wstring_view text, Propagate propagate) {
    return AppendPtr(VText(text), propagate);
}

int32_t VArrayString::FindString(const VString& text, VArraySearch search) const {
    if (CanHalve(search)) {
        // The sign is turned round because the comparison starts from the text, while the order
        // wanted is that of the held element.
        return Halve([&](const auto& held) { return held ? -text.CompareText(*held) : -1; });
    }
    return Scan(search, [&](const auto& held) {
        return Satisfies(held ? held->CompareText(text) : -1, search.mode);
    });
}

int32_t VArrayString::FindValue(const VValue& value, VArraySearch search) const {
    return FindString(TextToCompare(value), search);
}

void VArrayString::LoadStringList(VResourceFile_base& file, int16_t list_id) {
    file.GetStringList(list_id, *this);
}

void VArrayString::AppendStringList(VResourceFile_base& file, int16_t list_id) {
    file.AppendStringList(list_id, *this);
}

int16_t VArrayString::SaveStringList(VResourceFile_rw& file, int16_t list_id, std::wstring_view name) const {
    return file.PutStringList(*this, list_id, name);
}

bool VArrayString::BooleanAt(int32_t index) const {
    const VString* string = GetStringPtr(index);
    return string && string->GetBoolean();
}

int32_t VArrayString::LongAt(int32_t index) const {
    const VString* string = GetStringPtr(index);
    return string ? string->GetLong() : 0;
}

int32_t VArrayString::HourAt(int32_t index) const {
    const VString* string = GetStringPtr(index);
    return string ? string->GetHour() : 0;
}

double VArrayString::RealAt(int32_t index) const {
    const VString* string = GetStringPtr(index);
    return string ? string->GetReal() : 0.0;
}

DateRecord VArrayString::DateAt(int32_t index) const {
    const VString* string = GetStringPtr(index);
    return string ? string->GetDate() : DateRecord{};
}

void VArrayString::TextAt(int32_t index, VString& target, const VValue* format) const {
    ValueAt(index, target);
    if (format && GetStringPtr(index)) target.ApplyTextFormat(*format);
}

void VArrayString::ValueAt(int32_t index, VValue& target) const {
    if (const VString* string = GetStringPtr(index)) {
        target.FromString(*string);
    } else {
        // Without this the target would keep what it held before the call.
        target.Clear();
    }
}

// Unlike CompareElements this honours the caller's mode, and a missing element comes before even
// an empty text.
int32_t VArrayString::CompareAt(int32_t index, const VValue& other, CaseMode mode) const {
    const VString* string = GetStringPtr(index);
    return string ? string->CompareText(TextToCompare(other), mode) : -1;
}

// An index that finds nothing changes nothing. A string created here never causes a sort:
// SetLongAt with 5 on a missing element leaves "5" in its slot. On a present element the sort may
// move the string, after which `index` can mean another element.
template <class Fresh, class Write>
void VArrayString::Change(int32_t index, Resort resort_if_present, Write write) {
    auto* element = Find(index);
    if (!element) return;
    const bool was_present = *element != nullptr;
    if (!was_present) *element = std::make_unique<Fresh>();
    write(**element);
    if (was_present && resort_if_present == Resort::kIfSorted) SortIfKeptSorted();
}

void VArrayString::SetBooleanAt(int32_t index, bool flag) {
    Change<ShortText>(index, Resort::kIfSorted, [&](VString& string) { string.FromBoolean(flag); });
}

void VArrayString::SetLongAt(int32_t index, int32_t number) {
    Change<ShortText>(index, Resort::kIfSorted, [&](VString& string) { string.FromLong(number); });
}

// Passes kNo, so the changed string stays in its slot even when the array keeps itself sorted.
void VArrayString::SetHourAt(int32_t index, int32_t seconds) {
    Change<LongText>(index, Resort::kNo, [&](VString& string) { string.FromHour(seconds); });
}

void VArrayString::SetRealAt(int32_t index, double number) {
    Change<LongText>(index, Resort::kIfSorted, [&](VString& string) { string.FromReal(number); });
}

void VArrayString::SetDateAt(int32_t index, DateRecord date) {
    Change<LongText>(index, Resort::kNo, [&](VString& string) { string.FromDate(date); });
}

void VArrayString::SetPlainValueAt(int32_t index, const VValue& source) {
    Change<LongText>(index, Resort::kNo, [&](VString& string) { source.GetString(string); });
}

void VArrayString::SetValueAt(int32_t index, const VValue& source) {
    Change<VText>(index, Resort::kNo, [&](VString& string) { string.FromValue(source); });
}

void VArrayString::SetTextAt(int32_t index, const VString& source) {
    auto* element = Find(index);
    if (!element) return;
    // A string with enough capacity is rewritten in place. Otherwise a clone of the source takes
    // its place, and pointers from GetStringPtr to the old string dangle.
    if (*element && (*element)->GetCapacity() >= source.GetLength()) {
        (*element)->FromString(source);
    } else {
        *element = source.CloneString();
    }
    SortIfKeptSorted();
}

int32_t VArrayString::CompareElements(int32_t slot_a, int32_t slot_b) const {
    const VString* a = Elements()[slot_a].get();
    const VString* b = Elements()[slot_b].get();
    // Comparing the presence flags puts a missing element first and makes two missing ones equal.
    if (!a || !b) return CompareOrdered(a != nullptr, b != nullptr);
    return GetDefaultIntlMgr().CompareStrings(*a, *b, CaseMode::kIgnore);
}

// After an error no storage kind can be read, so the remaining elements end up missing.
void VArrayString::LoadElements(VStream& stream) {
    for (std::unique_ptr<VString>& element : Elements()) {
        element = NewStringOfKind(static_cast<StorageKind>(stream.GetLong()));
        // Nothing follows the kind of a missing element, so reading an object here would consume
        // the next element's data.
        if (!element) continue;
        if (const VError error = stream.GetObject(*element); IsLoadFailure(error)) stream.Fail(error);
    }
}

// The kind goes first because LoadElements needs it to create the right string before reading into
// it.
void VArrayString::SaveElements(VStream& stream) const {
    for (const std::unique_ptr<VString>& element : Elements()) {
        stream.PutLong(
            static_cast<int32_t>(element ? static_cast<OSType>(element->GetStorageKind()) : kMissingElement));
        if (element) stream.PutObject(*element);
    }
}

}  // namespace oldpack
