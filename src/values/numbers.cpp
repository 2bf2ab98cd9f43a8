#include "values/numbers.h"

#include "core/byte_order.h"
#include "values/rounding.h"
#include "values/streams/stream.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

template <typename To, typename From>
To Convert(From datum) {
    if constexpr (std::is_same_v<To, bool>) {
        return datum != From{};
    } else if constexpr (std::is_floating_point_v<From> && std::is_integral_v<To>) {
        // A word is the low half of the long.
        using Wide = std::conditional_t<std::is_same_v<To, int64_t>, int64_t, int32_t>;
        return static_cast<To>(Truncate<Wide>(datum));
    } else {
        return static_cast<To>(datum);
    }
}

/// A datum's kind, its getter and setter in the value interface, and its form on a stream.
template <typename Datum>
struct Traits;

template <>
struct Traits<bool> {
    static constexpr ValueKind kKind = ValueKind::kBoolean;
    using Owner = VBoolean;
    static bool Get(const VValue& value) { return value.GetBoolean(); }
    static void Set(VValue& value, bool datum) { value.FromBoolean(datum); }
    static bool Read(VStream& stream) { return stream.GetWord() != 0; }
    static VError Write(VStream& stream, bool datum) { return stream.PutWord(datum); }
};

template <>
struct Traits<int16_t> {
    static constexpr ValueKind kKind = ValueKind::kWord;
    using Owner = VWord;
    static int16_t Get(const VValue& value) { return value.GetWord(); }
    static void Set(VValue& value, int16_t datum) { value.FromWord(datum); }
    static int16_t Read(VStream& stream) { return stream.GetWord(); }
    static VError Write(VStream& stream, int16_t datum) { return stream.PutWord(datum); }
};

template <>
struct Traits<int32_t> {
    static constexpr ValueKind kKind = ValueKind::kLong;
    using Owner = VLong;
    static int32_t Get(const VValue& value) { return value.GetLong(); }
    static void Set(VValue& value, int32_t datum) { value.FromLong(datum); }
    static int32_t Read(VStream& stream) { return stream.GetLong(); }
    static VError Write(VStream& stream, int32_t datum) { return stream.PutLong(datum); }
};

template <>
struct Traits<int64_t> {
    static constexpr ValueKind kKind = ValueKind::kLong8;
    using Owner = VLong8;
    static int64_t Get(const VValue& value) { return value.GetLong8(); }
    static void Set(VValue& value, int64_t datum) { value.FromLong8(datum); }
    static int64_t Read(VStream& stream) { return stream.GetLong8(); }
    static VError Write(VStream& stream, int64_t datum) { return stream.PutLong8(datum); }
};

template <>
struct Traits<double> {
    static constexpr ValueKind kKind = ValueKind::kReal;
    using Owner = VReal;
    static double Get(const VValue& value) { return value.GetReal(); }
    static void Set(VValue& value, double datum) { value.FromReal(datum); }
    static double Read(VStream& stream) { return stream.GetReal(); }
    static VError Write(VStream& stream, double datum) { return stream.PutReal(datum); }
};

template <typename Datum>
constexpr bool kIsBoolean = std::is_same_v<Datum, bool>;

}  // namespace

template <typename Storage>
std::unique_ptr<VValue> VPlainValue<Storage>::Clone() const {
    return std::make_unique<typename Traits<Datum>::Owner>(datum_);
}

template <typename Storage>
ValueKind VPlainValue<Storage>::GetKind() const {
    return Traits<Datum>::kKind;
}

template <typename Storage>
bool VPlainValue<Storage>::GetBoolean() const {
    return Convert<bool>(datum_);
}

template <typename Storage>
int16_t VPlainValue<Storage>::GetWord() const {
    return Convert<int16_t>(datum_);
}

template <typename Storage>
int32_t VPlainValue<Storage>::GetLong() const {
    return Convert<int32_t>(datum_);
}

template <typename Storage>
int64_t VPlainValue<Storage>::GetLong8() const {
    return Convert<int64_t>(datum_);
}

template <typename Storage>
int32_t VPlainValue<Storage>::GetHour() const {
    return Convert<int32_t>(datum_);
}

template <typename Storage>
double VPlainValue<Storage>::GetReal() const {
    return Convert<double>(datum_);
}

template <typename Storage>
void VPlainValue<Storage>::GetString(VString& target, const VValue* format) const {
    Traits<Datum>::Set(target, datum_);
    if (!format) return;
    if constexpr (kIsBoolean<Datum>) {
        target.ApplyTextFormat(*format);
    } else {
        target.ApplyNumberFormat(*format);
    }
}

template <typename Storage>
void VPlainValue<Storage>::GetValue(VValue& target) const {
    using Plain = std::conditional_t<kIsBoolean<Datum>, int32_t, Datum>;
    Traits<Plain>::Set(target, datum_);
}

template <typename Storage>
void VPlainValue<Storage>::CopyValueInto(VValue& target) const {
    Traits<Datum>::Set(target, datum_);
}

template <typename Storage>
void VPlainValue<Storage>::FromBoolean(bool flag) {
    Set(Convert<Datum>(flag));
}

template <typename Storage>
void VPlainValue<Storage>::FromWord(int16_t number) {
    Set(Convert<Datum>(number));
}

template <typename Storage>
void VPlainValue<Storage>::FromLong(int32_t number) {
    Set(Convert<Datum>(number));
}

template <typename Storage>
void VPlainValue<Storage>::FromLong8(int64_t number) {
    Set(Convert<Datum>(number));
}

template <typename Storage>
void VPlainValue<Storage>::FromHour(int32_t seconds) {
    Set(Convert<Datum>(seconds));
}

template <typename Storage>
void VPlainValue<Storage>::FromReal(double number) {
    Set(Convert<Datum>(number));
}

template <typename Storage>
void VPlainValue<Storage>::FromString(const VString& source) {
    SetNull(source.IsNull());
    if (!IsNull() || kIsBoolean<Datum>) datum_ = Traits<Datum>::Get(source);
}

template <typename Storage>
void VPlainValue<Storage>::FromNumericValue(const VValue& source) {
    using Plain = std::common_type_t<Datum, int32_t>;
    SetNull(source.IsNull());
    if (!IsNull()) datum_ = Convert<Datum>(Traits<Plain>::Get(source));
}

template <typename Storage>
void VPlainValue<Storage>::FromValue(const VValue& source) {
    datum_ = Traits<Datum>::Get(source);
    SetNull(source.IsNull());
}

template <typename Storage>
int32_t VPlainValue<Storage>::CompareTo(const VValue& other, CaseMode /*mode*/) const {
    // A word must not cut the other value down to 16 bits.
    using Compared = std::conditional_t<std::is_same_v<Datum, int16_t>, int32_t, Datum>;
    return CompareOrdered<Compared>(datum_, Traits<Compared>::Get(other));
}

template <typename Storage>
const uint8_t* VPlainValue<Storage>::LoadFromPtr(const uint8_t* source) {
    // Not every byte is a valid bool.
    using Raw = std::conditional_t<kIsBoolean<Datum>, uint8_t, Datum>;
    Set(Convert<Datum>(LoadScalar<Raw>(source)));
    return source + sizeof(Datum);
}

template <typename Storage>
uint8_t* VPlainValue<Storage>::WriteToPtr(uint8_t* target) const {
    StoreScalar<Datum>(target, datum_);
    return target + sizeof(Datum);
}

template <typename Storage>
VError VPlainValue<Storage>::LoadFromStream(VStream& stream, OSType /*format*/) {
    if (stream.Ok()) datum_ = Traits<Datum>::Read(stream);
    return stream.GetError();
}

template <typename Storage>
VError VPlainValue<Storage>::SaveToStream(VStream& stream, OSType format) const {
    SaveKind(stream, format);
    return Traits<Datum>::Write(stream, datum_);
}

template class VPlainValue<bool>;
template class VPlainValue<int16_t>;
template class VPlainValue<int32_t>;
template class VPlainValue<int64_t>;
template class VPlainValue<double>;
template class VPlainValue<bool&>;
template class VPlainValue<int16_t&>;
template class VPlainValue<int32_t&>;
template class VPlainValue<int64_t&>;
template class VPlainValue<double&>;

}  // namespace oldpack
