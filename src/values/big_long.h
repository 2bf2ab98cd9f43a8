#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "values/value.h"

namespace oldpack {

class VBigLong;

/// A two's-complement integer of up to 16 bytes, lowest first, that belong to someone else.
///
/// Arithmetic wraps at the width, and the result of two operands has the larger of their widths. The numeric
/// setters leave the null flag alone. A big integer cannot be streamed.
class VBigLongInMem : public VValueSingle {
public:
    static constexpr uint32_t kMaxWidth = 16;

    explicit VBigLongInMem(std::span<uint8_t> bytes) : bytes_(bytes) {}
    /// A second view of the same bytes.
    VBigLongInMem(const VBigLongInMem&) = default;
    VBigLongInMem& operator=(const VBigLongInMem&) = delete;

    /// Takes the other's number, or as many of its low bytes as fit.
    void Assign(const VBigLongInMem& source) { Store(source.Load()); }
    void FromULong(uint32_t number) { Store(number); }
    void FromULong8(uint64_t number) { Store(number); }
    [[nodiscard]] uint8_t GetLowByte() const { return static_cast<uint8_t>(Load()); }
    [[nodiscard]] uint32_t GetLow32() const { return static_cast<uint32_t>(Load()); }
    [[nodiscard]] uint64_t GetLow64() const { return static_cast<uint64_t>(Load()); }

    [[nodiscard]] bool IsEqual(const VBigLongInMem& other) const { return Load() == other.Load(); }
    [[nodiscard]] bool IsGreater(const VBigLongInMem& other) const { return other.IsLess(*this); }
    [[nodiscard]] bool IsLess(const VBigLongInMem& other) const;

    VBigLong operator+(const VBigLongInMem& other) const;
    VBigLong operator-(const VBigLongInMem& other) const;
    VBigLong operator*(const VBigLongInMem& other) const;
    /// Cuts toward zero. Dividing by zero gives 1 for a negative number and -1 for any other.
    VBigLong operator/(const VBigLongInMem& other) const;
    VBigLong operator-() const;
    VBigLong operator<<(uint32_t bit_count) const;
    VBigLongInMem& operator+=(const VBigLongInMem& other);
    VBigLongInMem& operator-=(const VBigLongInMem& other);
    VBigLongInMem& operator*=(const VBigLongInMem& other);
    VBigLongInMem& operator/=(const VBigLongInMem& other);
    void Negate() { Store(-Load()); }
    void ShiftLeftOne() { Store(Load() << 1); }

    /// The clone is null when this value is.
    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kBigLong; }
    bool IsComparable() const override { return true; }
    bool IsNumeric() const override { return true; }

    /// Looks at the low 32 bits alone.
    bool GetBoolean() const override { return GetLow32() != 0; }
    int16_t GetWord() const override { return static_cast<int16_t>(Load()); }
    int32_t GetLong() const override { return static_cast<int32_t>(Load()); }
    int64_t GetLong8() const override { return static_cast<int64_t>(Load()); }
    int32_t GetHour() const override { return GetLong(); }
    double GetReal() const override;
    void GetString(VString& target, const VValue* format = nullptr) const override;
    void GetValue(VValue& target) const override;

    void FromBoolean(bool flag) override { Store(flag); }
    void FromWord(int16_t number) override { Store(number); }
    void FromLong(int32_t number) override { Store(number); }
    void FromLong8(int64_t number) override { Store(number); }
    /// Cuts toward zero. A NaN, or a real beyond 16 bytes, gives 0.
    void FromReal(double number) override;
    /// Runs all the digits together; a "-" anywhere makes the number negative.
    void FromString(const VString& source) override;
    void FromNumericValue(const VValue& source) override;
    int32_t CompareTo(const VValue& other, CaseMode mode = CaseMode::kIgnore) const override;

    using VValue::LoadFromPtr;
    const uint8_t* LoadFromPtr(const uint8_t* source) override;
    uint8_t* WriteToPtr(uint8_t* target) const override;
    uint32_t GetDataSize() const override { return static_cast<uint32_t>(bytes_.size()); }

private:
    // Unsigned, so that arithmetic on it wraps.
    using Bits = unsigned __int128;

    /// Extends the sign to all the bits.
    [[nodiscard]] Bits Load() const;
    void Store(Bits bits);
    [[nodiscard]] VBigLong MakeResult(const VBigLongInMem& other_operand, Bits bits) const;

    std::span<uint8_t> bytes_;
};

/// A big integer that carries its own bytes.
class VBigLong : public VBigLongInMem {
public:
    VBigLong(uint32_t width, int64_t number);
    /// Takes the source's width, number and null flag.
    explicit VBigLong(const VBigLongInMem& source);
    VBigLong(const VBigLong& other);

private:
    uint8_t storage_[kMaxWidth] = {};
};

template <uint32_t kWidth>
class VSizedBigLong final : public VBigLong {
public:
    explicit VSizedBigLong(int64_t number = 0) : VBigLong(kWidth, number) {}
    explicit VSizedBigLong(const VBigLongInMem& source) : VSizedBigLong() { FromNumericValue(source); }
};

using VLong12 = VSizedBigLong<12>;
using VLong16 = VSizedBigLong<16>;

}  // namespace oldpack
