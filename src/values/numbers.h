#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>

#include "values/value.h"

namespace oldpack {

/// What the booleans, integers and reals share. `Storage` is the datum's type, or a reference to it for a
/// view of someone else's storage, which must outlive the view.
///
/// Integers narrow to their low bits, and reals become integers as `Truncate` says. Every setter makes the
/// value not null.
template <typename Storage>
class VPlainValue : public VValueSingle {
public:
    using Datum = std::remove_reference_t<Storage>;

    explicit VPlainValue(Storage datum) : datum_(datum) {}

    [[nodiscard]] Datum Get() const { return datum_; }
    void Set(Datum datum) {
        datum_ = datum;
        VValue::SetNull(false);
    }

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override;
    bool IsComparable() const override { return true; }
    bool IsNumeric() const override { return !std::is_same_v<Datum, bool>; }
    void Clear() override { Set({}); }

    bool GetBoolean() const override;
    int16_t GetWord() const override;
    int32_t GetLong() const override;
    int64_t GetLong8() const override;
    int32_t GetHour() const override;
    double GetReal() const override;
    void GetString(VString& target, const VValue* format = nullptr) const override;
    void GetValue(VValue& target) const override;
    void CopyValueInto(VValue& target) const override;

    void FromBoolean(bool flag) override;
    void FromWord(int16_t number) override;
    void FromLong(int32_t number) override;
    void FromLong8(int64_t number) override;
    void FromHour(int32_t seconds) override;
    void FromReal(double number) override;
    void FromString(const VString& source) override;
    void FromNumericValue(const VValue& source) override;
    void FromValue(const VValue& source) override;

    int32_t CompareTo(const VValue& other, CaseMode mode = CaseMode::kIgnore) const override;

    using VValue::LoadFromPtr;
    const uint8_t* LoadFromPtr(const uint8_t* source) override;
    uint8_t* WriteToPtr(uint8_t* target) const override;
    uint32_t GetDataSize() const override { return sizeof(Datum); }
    /// A boolean takes a word on a stream. The null flag is neither written nor read.
    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;

private:
    Storage datum_;
};

extern template class VPlainValue<bool>;
extern template class VPlainValue<int16_t>;
extern template class VPlainValue<int32_t>;
extern template class VPlainValue<int64_t>;
extern template class VPlainValue<double>;
extern template class VPlainValue<bool&>;
extern template class VPlainValue<int16_t&>;
extern template class VPlainValue<int32_t&>;
extern template class VPlainValue<int64_t&>;
extern template class VPlainValue<double&>;

class VBoolean final : public VPlainValue<bool> {
public:
    explicit VBoolean(bool flag = false) : VPlainValue(flag) {}
};

class VWord final : public VPlainValue<int16_t> {
public:
    explicit VWord(int16_t number = 0) : VPlainValue(number) {}
};

class VLong final : public VPlainValue<int32_t> {
public:
    explicit VLong(int32_t number = 0) : VPlainValue(number) {}
};

class VLong8 final : public VPlainValue<int64_t> {
public:
    explicit VLong8(int64_t number = 0) : VPlainValue(number) {}
};

class VReal final : public VPlainValue<double> {
public:
    explicit VReal(double number = 0.0) : VPlainValue(number) {}
};

using VBoolInMem = VPlainValue<bool&>;
using VWordInMem = VPlainValue<int16_t&>;
using VLongInMem = VPlainValue<int32_t&>;
using VLong8InMem = VPlainValue<int64_t&>;
using VRealInMem = VPlainValue<double&>;

}  // namespace oldpack
