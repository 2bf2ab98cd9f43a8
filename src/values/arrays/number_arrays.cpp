#include "values/arrays/number_arrays.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <numeric>
#include <type_traits>
#include <vector>

#include "values/rounding.h"
#include "values/streams/stream.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

constexpr size_t kBitsPerByte = 8;

size_t BytesForBits(size_t count) {
    return (count + kBitsPerByte - 1) / kBitsPerByte;
}

// The elements on a stream, by their type. Flags are packed, the first into the lowest bit.

void Load(VStream& stream, std::span<uint8_t> flags) {
    std::vector<uint8_t> bits(BytesForBits(flags.size()));
    stream.GetBlock(bits.data(), bits.size());
    for (size_t i = 0; i < flags.size(); ++i) flags[i] = (bits[i / kBitsPerByte] >> i % kBitsPerByte) & 1;
}

void Load(VStream& stream, std::span<int16_t> words) {
    stream.GetWords(words.data(), words.size());
}

void Load(VStream& stream, std::span<int32_t> longs) {
    stream.GetLongs(longs.data(), longs.size());
}

void Load(VStream& stream, std::span<double> reals) {
    stream.GetReals(reals.data(), reals.size());
}

void Save(VStream& stream, std::span<const uint8_t> flags) {
    std::vector<uint8_t> bits(BytesForBits(flags.size()));
    for (size_t i = 0; i < flags.size(); ++i) bits[i / kBitsPerByte] |= (flags[i] != 0) << i % kBitsPerByte;
    stream.PutBlock(bits);
}

void Save(VStream& stream, std::span<const int16_t> words) {
    stream.PutWords(words.data(), words.size());
}

void Save(VStream& stream, std::span<const int32_t> longs) {
    stream.PutLongs(longs.data(), longs.size());
}

void Save(VStream& stream, std::span<const double> reals) {
    stream.PutReals(reals.data(), reals.size());
}

}  // namespace

template <class Number>
Number VNumberArray<Number>::NumberAt(int32_t index) const {
    const Number* element = this->Find(index);
    return element ? *element : 0;
}

template <class Number>
void VNumberArray<Number>::SetNumberAt(int32_t index, Number number) {
    Number* element = this->Find(index);
    if (!element) return;
    *element = number;
    this->SortIfKeptSorted();
}

template <class Number>
void VNumberArray<Number>::ReplaceAfter(int32_t kept, std::span<const Number> numbers) {
    const size_t count = kept + numbers.size();
    if (count > INT32_MAX || !this->SetCount(static_cast<int32_t>(count))) return;
    std::copy(numbers.begin(), numbers.end(), this->Elements().begin() + kept);
    this->SortIfKeptSorted();
}

template <class Number>
int32_t VNumberArray<Number>::FindValue(const VValue& value, VArraySearch search) const {
    return this->FindOrdered(Read(value), search, std::less<>());
}

template <class Number>
int32_t VNumberArray<Number>::LongAt(int32_t index) const {
    return Truncate<int32_t>(RealAt(index));
}

template <class Number>
void VNumberArray<Number>::TextAt(int32_t index, VString& target, const VValue* format) const {
    this->ValueAt(index, target);
    if (format) target.ApplyNumberFormat(*format);
}

template <class Number>
int32_t VNumberArray<Number>::CompareAt(int32_t index, const VValue& other, CaseMode) const {
    return CompareOrdered(NumberAt(index), Read(other));
}

template <class Number>
void VNumberArray<Number>::SetRealAt(int32_t index, double number) {
    if constexpr (std::is_floating_point_v<Number>) {
        SetNumberAt(index, number);
    } else {
        SetLongAt(index, Truncate<int32_t>(number));
    }
}

template <class Number>
void VNumberArray<Number>::SetTextAt(int32_t index, const VString& source) {
    SetValueAt(index, source);
}

// Turned around, so that a NaN on either side counts as greater.
template <class Number>
int32_t VNumberArray<Number>::CompareElements(int32_t slot_a, int32_t slot_b) const {
    return -CompareOrdered(this->Elements()[slot_b], this->Elements()[slot_a]);
}

template <class Number>
void VNumberArray<Number>::LoadElements(VStream& stream) {
    Load(stream, this->Elements());
}

template <class Number>
void VNumberArray<Number>::SaveElements(VStream& stream) const {
    Save(stream, this->Elements());
}

template class VNumberArray<uint8_t>;
template class VNumberArray<int16_t>;
template class VNumberArray<int32_t>;
template class VNumberArray<double>;

std::unique_ptr<VValue> VArrayBoolean::Clone() const {
    return std::make_unique<VArrayBoolean>(*this);
}

int32_t VArrayBoolean::FindValue(const VValue& value, VArraySearch search) const {
    return Scan(search, [wanted = Read(value)](uint8_t flag) { return flag == wanted; });
}

void VArrayBoolean::TextAt(int32_t, VString& target, const VValue*) const {
    target.Clear();
}

void VArrayBoolean::MoveSlots(int32_t from, int32_t to, int32_t count) {
    std::memmove(&Elements()[to], &Elements()[from], count);
}

int64_t VArrayBoolean::GetLeastStreamSize(int64_t count) const {
    return static_cast<int64_t>(BytesForBits(count));
}

std::unique_ptr<VValue> VArrayWord::Clone() const {
    return std::make_unique<VArrayWord>(*this);
}

int32_t VArrayWord::FindWord(int16_t word, VArraySearch search) const {
    return FindOrdered(word, search, std::less<>());
}

int16_t VArrayWord::GetMaxWord() const {
    return GetCount() == 0 ? INT16_MIN : *std::max_element(Elements().begin(), Elements().end());
}

std::unique_ptr<VValue> VArrayLong::Clone() const {
    return std::make_unique<VArrayLong>(*this);
}

std::unique_ptr<VValue> VArrayHour::Clone() const {
    return std::make_unique<VArrayHour>(*this);
}

void VArrayHour::TextAt(int32_t index, VString& target, const VValue* format) const {
    ValueAt(index, target);
    if (format) target.ApplyTextFormat(*format);
}

std::unique_ptr<VValue> VArrayReal::Clone() const {
    return std::make_unique<VArrayReal>(*this);
}

double VArrayReal::GetSum() const {
    return std::accumulate(Elements().begin(), Elements().end(), 0.0);
}

double VArrayReal::GetAverage() const {
    return GetCount() == 0 ? 0.0 : GetSum() / GetCount();
}

double VArrayReal::GetSumOfSquaredDeviations() const {
    const double average = GetAverage();
    double sum = 0.0;
    for (const double real : Elements()) sum += (real - average) * (real - average);
    return sum;
}

double VArrayReal::GetVariance() const {
    return GetCount() == 0 ? 0.0 : GetSumOfSquaredDeviations() / GetCount();
}

}  // namespace oldpack
