#include "values/arrays/array_value.h"

#include <algorithm>
#include <new>
#include <utility>

#include "values/arrays/sort_positions.h"
#include "values/streams/stream.h"
#include "values/strings/string.h"
#include "values/value.h"

namespace oldpack {

VArrayValue::VArrayValue(const VArrayValue& other)
    : VValueMultiple(), current_(other.GetCount()), keep_sorted_(other.keep_sorted_) {}

VArrayValue& VArrayValue::operator=(const VArrayValue& other) {
    if (this == &other) return *this;
    LinkWith(nullptr);
    current_ = other.GetCount();
    keep_sorted_ = other.keep_sorted_;
    return *this;
}

VArrayValue::~VArrayValue() {
    LinkWith(nullptr);
}

ValueKind VArrayValue::GetElementKind() const {
    return GetArrayElementKind(GetKind());
}

bool VArrayValue::SetCount(int32_t count) {
    try {
        Resize(std::max(count, 0));
    } catch (const std::bad_alloc&) {
        return false;
    }
    current_ = std::min(current_, GetCount());
    return true;
}

bool VArrayValue::InsertElements(int32_t index, int32_t count, Resort resort) {
    const int32_t former_count = GetCount();
    if (count < 0 || count > INT32_MAX - former_count || !SetCount(former_count + count)) return false;
    if (index >= 1 && index <= former_count) MoveElements(index, index + count, former_count - (index - 1));
    if (resort == Resort::kIfSorted) SortIfKeptSorted();
    return true;
}

void VArrayValue::DeleteElements(int32_t index, int32_t count) {
    if (index < 1 || index > GetCount() || count < 1) return;
    const int32_t from_index_on = GetCount() - (index - 1);
    count = std::min(count, from_index_on);
    MoveElements(index + count, index, from_index_on - count);
    SetCount(GetCount() - count);
}

void VArrayValue::MoveElements(int32_t from, int32_t to, int32_t count) {
    if (from < 1 || to < 1 || from == to || count < 1 || count > GetCount() - (std::max(from, to) - 1))
        return;
    MoveSlots(from - 1, to - 1, count);
}

void VArrayValue::CopyArray(const VArrayValue& other) {
    if (this == &other || GetKind() != other.GetKind()) return;
    CopySlots(other);
    current_ = other.current_;
}

void VArrayValue::SetCurrentElement(int32_t index) {
    current_ = std::clamp(index, 0, GetCount());
}

bool VArrayValue::NormalizeIndex(int32_t& index) const {
    if (index == kCurrent) index = current_;
    if (index >= 1 && index <= GetCount()) return true;
    index = kNotFound;
    return false;
}

void VArrayValue::Sort(SortOrder order) {
    const std::vector<VArrayValue*> arrays = group_ ? *group_ : std::vector{this};
    const auto has_other_count = [this](const VArrayValue* array) { return array->GetCount() != GetCount(); };
    if (GetCount() < 2 || std::any_of(arrays.begin(), arrays.end(), has_other_count)) return;

    const int32_t sign = order == SortOrder::kAscending ? 1 : -1;
    const std::vector<uint32_t> positions =
        SortPositions(GetCount(), [&](int32_t a, int32_t b) { return sign * CompareElements(a, b); });
    for (VArrayValue* array : arrays) array->Reorder(positions);
    if (current_ != 0) {
        const auto moved = std::find(positions.begin(), positions.end(), static_cast<uint32_t>(current_ - 1));
        current_ = static_cast<int32_t>(moved - positions.begin()) + 1;
    }
}

void VArrayValue::SetSorted(bool sorted) {
    const bool was_sorted = std::exchange(keep_sorted_, sorted);
    if (!was_sorted) SortIfKeptSorted();
}

void VArrayValue::SortIfKeptSorted() {
    if (keep_sorted_) Sort();
}

bool VArrayValue::CanHalve(VArraySearch search) const {
    return keep_sorted_ && search.start == 1 && search.forward && search.mode == FindMode::kEqual;
}

void VArrayValue::LinkWith(VArrayValue* other) {
    if (group_) std::erase(*group_, this);
    group_.reset();
    if (!other || other == this) return;
    if (!other->group_) other->group_ = std::make_shared<std::vector<VArrayValue*>>(1, other);
    group_ = other->group_;
    group_->push_back(this);
}

void VArrayValue::TextAt(int32_t, VString& target, const VValue*) const {
    target.Clear();
}

bool VArrayValue::OpenLastElement(Propagate propagate) {
    if (!InsertElements(GetCount() + 1, 1, Resort::kNo)) return false;
    current_ = GetCount();
    if (propagate == Propagate::kToLinked && group_) {
        for (VArrayValue* array : *group_) {
            if (array != this) array->InsertElements(current_, 1, Resort::kNo);
        }
    }
    return true;
}

int32_t VArrayValue::AppendByte(bool flag, Propagate propagate) {
    return Append(propagate, [&] { FromBoolean(flag); });
}

int32_t VArrayValue::AppendWord(int16_t number, Propagate propagate) {
    return Append(propagate, [&] { FromWord(number); });
}

int32_t VArrayValue::AppendLong(int32_t number, Propagate propagate) {
    return Append(propagate, [&] { FromLong(number); });
}

int32_t VArrayValue::AppendHour(int32_t seconds, Propagate propagate) {
    return Append(propagate, [&] { FromHour(seconds); });
}

int32_t VArrayValue::AppendReal(double number, Propagate propagate) {
    return Append(propagate, [&] { FromReal(number); });
}

int32_t VArrayValue::AppendDate(DateRecord date, Propagate propagate) {
    return Append(propagate, [&] { FromDate(date); });
}

int32_t VArrayValue::AppendNumericValue(const VValue& source, Propagate propagate) {
    return Append(propagate, [&] { FromNumericValue(source); });
}

int32_t VArrayValue::AppendPtr(const VString& text, Propagate propagate) {
    return Append(propagate, [&] { FromString(text); });
}

VError VArrayValue::LoadFromStream(VStream& stream, OSType) {
    const int32_t count = stream.GetLong();
    const bool is_credible = stream.Require(count < 0 ? count : GetLeastStreamSize(count));
    if (!SetCount(is_credible ? count : 0)) return stream.Fail(kErrorNoMemory);
    if (GetCount() > 0) LoadElements(stream);
    return stream.GetError();
}

VError VArrayValue::SaveToStream(VStream& stream, OSType format) const {
    SaveKind(stream, format);
    stream.PutLong(GetCount());
    if (GetCount() > 0) SaveElements(stream);
    return stream.GetError();
}

}  // namespace oldpack
