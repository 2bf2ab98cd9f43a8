/*
 * Does integer arithmetic on byte spans of varying width by widening each operand to 128 bits,
 * working there and storing back the low bytes. Load and Store are the only steps that know the
 * width, so the operators need no overflow handling of their own. Copying the lowest bytes with
 * memcpy relies on a little-endian machine. VBigLong supplies the bytes for results and clones,
 * since the base class only views them.
 */
#include "values/big_long.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>
#include <string>

#include "core/ascii.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

using Signed = __int128;
using Unsigned = unsigned __int128;

constexpr uint32_t kBitCount = VBigLongInMem::kMaxWidth * CHAR_BIT;

bool IsNegative(Unsigned bits) {
    return static_cast<Signed>(bits) < 0;
}

Unsigned Magnitude(Unsigned bits) {
    return IsNegative(bits) ? -bits : bits;
}

}  // namespace

// Starts from all ones when the highest byte is negative, so the bytes not copied extend the sign.
// The two bytes FE FF load as -2, and an empty span as 0.
VBigLongInMem::Bits VBigLongInMem::Load() const {
    Bits bits = !bytes_.empty() && static_cast<int8_t>(bytes_.back()) < 0 ? ~Bits{0} : 0;
    std::memcpy(&bits, bytes_.data(), std::min(bytes_.size(), sizeof bits));
    return bits;
}

// Drops the bytes beyond the width: 300 stored in one byte becomes 44.
void VBigLongInMem::Store(Bits bits) {
    std::memcpy(bytes_.data(), &bits, std::min(bytes_.size(), sizeof bits));
}

VBigLong VBigLongInMem::MakeResult(const VBigLongInMem& other_operand, Bits bits) const {
    VBigLong result(std::max(GetDataSize(), other_operand.GetDataSize()), 0);
    result.Store(bits);
    return result;
}

// The bits are unsigned, so without the casts -1 would be the greatest number.
bool VBigLongInMem::IsLess(const VBigLongInMem& other) const {
    return static_cast<Signed>(Load()) < static_cast<Signed>(other.Load());
}

VBigLong VBigLongInMem::operator+(const VBigLongInMem& other) const {
    return MakeResult(other, Load() + other.Load());
}

VBigLong VBigLongInMem::operator-(const VBigLongInMem& other) const {
    return MakeResult(other, Load() - other.Load());
}

VBigLong VBigLongInMem::operator*(const VBigLongInMem& other) const {
    return MakeResult(other, Load() * other.Load());
}

// Divides magnitudes and then sets the sign, so -7 / 2 gives 3 and then -3. Being unsigned, the
// magnitude of the lowest 128-bit number still fits, and dividing that number by -1 wraps back to
// itself instead of overflowing.
VBigLong VBigLongInMem::operator/(const VBigLongInMem& other) const {
    const Bits dividend = Load();
    const Bits divisor = other.Load();
    const Bits quotient = divisor == 0 ? ~Bits{0} : Magnitude(dividend) / Magnitude(divisor);
    return MakeResult(other, IsNegative(dividend) == IsNegative(divisor) ? quotient : -quotient);
}

VBigLong VBigLongInMem::operator-() const {
    return MakeResult(*this, -Load());
}

// Shifting a 128-bit integer by 128 or more is undefined in C++, so those counts give 0 directly.
VBigLong VBigLongInMem::operator<<(uint32_t bit_count) const {
    return MakeResult(*this, bit_count < kBitCount ? Load() << bit_count : 0);
}

// Assign keeps this operand's width, even if the sum is wider. A one-byte 100 plus a two-byte 100
// makes 200, which is cut to one byte and reads as -56.
VBigLongInMem& VBigLongInMem::operator+=(const VBigLongInMem& other) {
    Assign(*this + other);
    return *this;
}

VBigLongInMem& VBigLongInMem::operator-=(const VBigLongInMem& other) {
    Assign(*this - other);
    return *this;
}

VBigLongInMem& VBigLongInMem::operator*=(const VBigLongInMem& other) {
    Assign(*this * other);
    return *this;
}

VBigLongInMem& VBigLongInMem::operator/=(const VBigLongInMem& other) {
    Assign(*this / other);
    return *this;
}

// Copying the view would share the bytes, so the clone is a VBigLong with storage of its own.
std::unique_ptr<VValue> VBigLongInMem::Clone() const {
    auto clone = std::make_unique<VBigLong>(GetDataSize(), 0);
    clone->Assign(*this);
    clone->SetNull(IsNull());
    return clone;
}

double VBigLongInMem::GetReal() const {
    return static_cast<double>(static_cast<Signed>(Load()));
}

// Digits come out lowest first, so -120 is built as "021-" and then reversed. The loop runs at
// least once, which gives "0" for zero.
void VBigLongInMem::GetString(VString& target, const VValue* format) const {
    const Bits bits = Load();
    std::wstring text;
    Bits rest = Magnitude(bits);
    do {
        text += static_cast<wchar_t>(L'0' + rest % 10);
        rest /= 10;
    } while (rest != 0);
    if (IsNegative(bits)) text += L'-';
    std::reverse(text.begin(), text.end());

    target.FromString(text);
    if (format) target.ApplyNumberFormat(*format);
}

// A big target is written directly, because its FromNumericValue would call back into this method.
void VBigLongInMem::GetValue(VValue& target) const {
    if (target.GetKind() == ValueKind::kBigLong) {
        static_cast<VBigLongInMem&>(target).Assign(*this);
    } else {
        target.FromValue(*this);
    }
}

// Converting a real that does not fit is undefined, so the range is tested first; a NaN fails the
// test too. The limit is that of 16 bytes, and a narrower number then loses its high bytes in
// Store.
void VBigLongInMem::FromReal(double number) {
    const bool fits = std::abs(number) < std::ldexp(1.0, kBitCount - 1);
    Store(fits ? static_cast<Signed>(number) : 0);
}

// "-12.5" gives -125, and a text without digits gives 0. A null source sets only the flag and
// leaves the old bytes.
void VBigLongInMem::FromString(const VString& source) {
    SetNull(source.IsNull());
    if (IsNull()) return;
    Bits magnitude = 0;
    bool negative = false;
    for (const wchar_t unit : VStringView(source)) {
        if (unit == L'-') negative = true;
        if (IsAsciiDigit(unit)) magnitude = magnitude * 10 + (unit - L'0');
    }
    Store(negative ? -magnitude : magnitude);
}

void VBigLongInMem::FromNumericValue(const VValue& source) {
    SetNull(source.IsNull());
    if (!IsNull()) source.GetValue(*this);
}

// Widens the other value to 16 bytes, so a difference above this number's own width still counts.
int32_t VBigLongInMem::CompareTo(const VValue& other, CaseMode /*mode*/) const {
    VLong16 number;
    other.GetValue(number);
    return CompareOrdered(static_cast<Signed>(Load()), static_cast<Signed>(number.Load()));
}

// Copies exactly the width of this number, in the order the bytes have in memory; the source must
// hold that many.
const uint8_t* VBigLongInMem::LoadFromPtr(const uint8_t* source) {
    std::copy_n(source, bytes_.size(), bytes_.begin());
    return source + bytes_.size();
}

uint8_t* VBigLongInMem::WriteToPtr(uint8_t* target) const {
    return std::copy(bytes_.begin(), bytes_.end(), target);
}

// The number must be set in the body: the base is constructed first and only keeps the span, and
// then the initializer of `storage_` clears the bytes. A width above 16 is cut to 16.
VBigLong::VBigLong(uint32_t width, int64_t number) : VBigLongInMem({storage_, std::min(width, kMaxWidth)}) {
    FromLong8(number);
}

VBigLong::VBigLong(const VBigLongInMem& source) : VBigLong(source.GetDataSize(), 0) {
    FromNumericValue(source);
}

// A default copy would leave the span pointing into the other object's storage, so the copy makes
// its own span and takes the number and null flag separately.
VBigLong::VBigLong(const VBigLong& other) : VBigLong(other.GetDataSize(), 0) {
    Assign(other);
    SetNull(other.IsNull());
}

}  // namespace oldpack
