#include "values/arrays/date_array.h"

#include "values/date.h"
#include "values/streams/stream.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

constexpr uint32_t kWordsPerDate = sizeof(DateRecord) / sizeof(int16_t);

int32_t CompareDates(DateRecord a, DateRecord b) {
    return VDateInMem(a).CompareToDate(b);
}

}  // namespace

std::unique_ptr<VValue> VArrayDate::Clone() const {
    return std::make_unique<VArrayDate>(*this);
}

int32_t VArrayDate::FindValue(const VValue& value, VArraySearch search) const {
    return FindOrdered(value.GetDate(), search,
                       [](DateRecord a, DateRecord b) { return CompareDates(a, b) < 0; });
}

DateRecord VArrayDate::DateAt(int32_t index) const {
    const DateRecord* element = Find(index);
    return element ? *element : DateRecord{};
}

void VArrayDate::TextAt(int32_t index, VString& target, const VValue* format) const {
    ValueAt(index, target);
    if (format) target.ApplyTextFormat(*format);
}

int32_t VArrayDate::CompareAt(int32_t index, const VValue& other, CaseMode) const {
    return VDate(DateAt(index)).CompareTo(other);
}

void VArrayDate::SetDateAt(int32_t index, DateRecord date) {
    if (DateRecord* element = Find(index)) *element = date;
}

void VArrayDate::SetTextAt(int32_t index, const VString& source) {
    SetValueAt(index, source);
}

int32_t VArrayDate::CompareElements(int32_t slot_a, int32_t slot_b) const {
    return CompareDates(Elements()[slot_a], Elements()[slot_b]);
}

void VArrayDate::LoadElements(VStream& stream) {
    stream.GetWords(Elements().data(), kWordsPerDate * GetCount());
}

void VArrayDate::SaveElements(VStream& stream) const {
    stream.PutWords(Elements().data(), kWordsPerDate * GetCount());
}

}  // namespace oldpack
