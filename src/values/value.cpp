/*
 * Holds what values share: creating one from its kind, writing that kind to a stream, and mapping
 * between the kinds of arrays and of their elements. The mapping shifts by a fixed offset, so it
 * rests on the order of `ValueKind`.
 */
#include "values/value.h"

#include "values/arrays/date_array.h"
#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"
#include "values/big_long.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/streams/stream.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

// Holds for each pair only while the array kinds stand in the same order as the element kinds,
// without gaps of their own.
constexpr int32_t kArrayKindOffset =
    static_cast<int32_t>(ValueKind::kBooleanArray) - static_cast<int32_t>(ValueKind::kBoolean);

}  // namespace

// A value that does not override this gives an empty text, whatever the target held before.
void VValue::GetString(VString& target, const VValue* /*format*/) const {
    target.Clear();
}

void VValue::SaveKind(VStream& stream, OSType format) const {
    if (format == kFormatWithKind) stream.PutLong(static_cast<int32_t>(GetKind()));
}

// Reads nothing, not even the kind that `SaveToStream` may have written, so that must be taken
// from the stream beforehand.
VError VEmpty::LoadFromStream(VStream& stream, OSType /*format*/) {
    return stream.GetError();
}

VError VEmpty::SaveToStream(VStream& stream, OSType format) const {
    SaveKind(stream, format);
    return stream.GetError();
}

std::unique_ptr<VValue> NewValueOfKind(ValueKind kind) {
    switch (kind) {
        case ValueKind::kBoolean: return std::make_unique<VBoolean>();
        case ValueKind::kWord: return std::make_unique<VWord>();
        case ValueKind::kLong: return std::make_unique<VLong>();
        case ValueKind::kBigLong: return std::make_unique<VLong16>();
        case ValueKind::kReal: return std::make_unique<VReal>();
        case ValueKind::kHour: return std::make_unique<VHour>(-1);
        case ValueKind::kDate: return std::make_unique<VDate>();
        case ValueKind::kString: return NewStringOfKind(StorageKind::kStr);
        case ValueKind::kBooleanArray: return std::make_unique<VArrayBoolean>();
        case ValueKind::kWordArray: return std::make_unique<VArrayWord>();
        case ValueKind::kLongArray: return std::make_unique<VArrayLong>();
        case ValueKind::kRealArray: return std::make_unique<VArrayReal>();
        case ValueKind::kHourArray: return std::make_unique<VArrayHour>();
        case ValueKind::kDateArray: return std::make_unique<VArrayDate>();
        case ValueKind::kStringArray: return std::make_unique<VArrayString>();
        // Kinds without a case, such as `kPicture` and `kPictureArray`, give an empty value, so
        // the result is not null but may be of another kind than asked.
        default: return std::make_unique<VEmpty>();
    }
}

ValueKind GetArrayElementKind(ValueKind array_kind) {
    // Outside the range, the subtraction would give a kind that is no element's.
    if (array_kind < ValueKind::kBooleanArray || array_kind > ValueKind::kPictureArray)
        return ValueKind::kEmpty;
    return static_cast<ValueKind>(static_cast<int32_t>(array_kind) - kArrayKindOffset);
}

ValueKind GetArrayKind(ValueKind element_kind) {
    if (element_kind < ValueKind::kBoolean || element_kind > ValueKind::kPicture) return ValueKind::kEmpty;
    return static_cast<ValueKind>(static_cast<int32_t>(element_kind) + kArrayKindOffset);
}

}  // namespace oldpack
