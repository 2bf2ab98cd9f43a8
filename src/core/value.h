#pragma once

#include <cstdint>
#include <memory>

#include "abi/date_record.h"
#include "abi/four_cc.h"
#include "core/object.h"

namespace oldpack {

class VString;

/// What a value holds. The numbers are stored in documents.
enum class ValueKind : int32_t {
    kEmpty = 0,
    kBoolean = 1,
    kWord = 2,
    kLong = 3,
    kBigLong = 4,
    kReal = 5,
    kHour = 6,
    kDate = 7,
    kString = 8,
    kBlob = 9,
    kPicture = 10,
    kMoney = 11,
    kLong8 = 12,
    kPointer = 13,
    kBooleanArray = 100,
    kWordArray = 101,
    kLongArray = 102,
    kBigLongArray = 103,
    kRealArray = 104,
    kHourArray = 105,
    kDateArray = 106,
    kStringArray = 107,
    kBlobArray = 108,
    kPictureArray = 109,
};

/// What the host's picture variables and fields report as their kind.
inline constexpr ValueKind kHostPictureKind{110};

/// Whether a comparison or a search of texts tells upper from lower case.
enum class CaseMode : uint8_t { kIgnore, kSensitive };

/// The format tag with which `SaveToStream` writes a value's kind in front of its data.
inline constexpr OSType kFormatWithKind = FourCC("VVAL");

/// What `CompareTo` answers for a kind that has no order.
inline constexpr int32_t kNotComparable = -1000;

/// -1 when `a` comes before `b`, 0 when they are equal, 1 when it comes after. A NaN gives -1.
template <typename T>
[[nodiscard]] constexpr int32_t CompareOrdered(const T& a, const T& b) {
    if (a == b) return 0;
    return a > b ? 1 : -1;
}

/// The interface through which every datum travels: the caller asks for the type it wants and the value
/// converts. A conversion that a kind lacks reads as zero, and is ignored when written.
///
/// Getters read the stored datum whether the value is null or not. An array answers all of this for its
/// current element, and has indexed forms of its own.
class VValue : public VObject {
public:
    /// An independent value with the same datum; not null, unless the kind says otherwise.
    [[nodiscard]] virtual std::unique_ptr<VValue> Clone() const = 0;

    [[nodiscard]] virtual ValueKind GetKind() const = 0;
    /// Whether `CompareTo` gives an order.
    [[nodiscard]] virtual bool IsComparable() const = 0;
    [[nodiscard]] virtual bool IsArray() const { return false; }
    [[nodiscard]] virtual bool IsNumeric() const { return false; }

    [[nodiscard]] virtual bool IsNull() const { return null_; }
    virtual void SetNull(bool null) { null_ = null; }
    /// Stores the zero of the kind, which is not null.
    virtual void Clear() {}

    [[nodiscard]] virtual bool GetBoolean() const { return false; }
    [[nodiscard]] virtual int16_t GetWord() const { return 0; }
    [[nodiscard]] virtual int32_t GetLong() const { return 0; }
    [[nodiscard]] virtual int64_t GetLong8() const { return 0; }
    /// Seconds since midnight.
    [[nodiscard]] virtual int32_t GetHour() const { return 0; }
    [[nodiscard]] virtual double GetReal() const { return 0.0; }
    [[nodiscard]] virtual DateRecord GetDate() const { return {}; }
    /// Writes this value as text. `format` is a display format (a string) for numbers, booleans and texts,
    /// and the number of a host format for dates and times.
    virtual void GetString(VString& target, const VValue* format = nullptr) const;

    /// Gives `target` this value in its plain form, in which booleans and times are longs.
    virtual void GetValue(VValue& target) const { target.FromValue(*this); }
    /// Gives `target` this value through the setter of this value's own kind.
    virtual void CopyValueInto(VValue& target) const { target.Clear(); }

    virtual void FromBoolean(bool /*flag*/) {}
    virtual void FromWord(int16_t /*number*/) {}
    virtual void FromLong(int32_t /*number*/) {}
    virtual void FromLong8(int64_t /*number*/) {}
    virtual void FromHour(int32_t /*seconds*/) {}
    virtual void FromReal(double /*number*/) {}
    virtual void FromDate(DateRecord /*date*/) {}
    virtual void FromString(const VString& /*source*/) {}
    /// Takes the source's null flag and, unless it is null, its datum in this value's plain form.
    virtual void FromNumericValue(const VValue& /*source*/) {}
    /// Takes the source through the getter of this value's own kind, and its null flag.
    virtual void FromValue(const VValue& /*source*/) {}

    /// -1, 0 or 1 against `other` read as this value's kind, or `kNotComparable`.
    [[nodiscard]] virtual int32_t CompareTo(const VValue& other, CaseMode mode = CaseMode::kIgnore) const = 0;

    using VObject::LoadFromPtr;
    /// Reads what `WriteToPtr` wrote and answers the address just past it.
    virtual const uint8_t* LoadFromPtr(const uint8_t* source) { return source; }
    /// Writes the datum in the processor's byte order and answers the address just past it.
    virtual uint8_t* WriteToPtr(uint8_t* target) const { return target; }
    /// The number of bytes that `WriteToPtr` takes.
    [[nodiscard]] virtual uint32_t GetDataSize() const { return 0; }

protected:
    VValue() = default;
    VValue(const VValue& other) noexcept : VObject(), null_(other.null_) {}
    VValue& operator=(const VValue& other) noexcept {
        null_ = other.null_;
        return *this;
    }

    /// The first step of `SaveToStream`: writes the kind when `format` is `kFormatWithKind`.
    void SaveKind(VStream& stream, OSType format) const;

private:
    bool null_ = false;
};

}  // namespace oldpack
