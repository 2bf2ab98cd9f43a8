// Values that are stored with their kind.

#include "graphics/pictures/image_data.h"
#include "values/numbers.h"
#include "values/streams/stream.h"
#include "values/strings/string.h"
#include "values/value.h"

namespace oldpack {
namespace {

/// An object for the stored value to load into. Strings and pictures name their class after their kind.
std::unique_ptr<VValue> NewStoredValue(VStream& stream) {
    const auto kind = static_cast<ValueKind>(stream.GetLong());
    switch (kind) {
        case ValueKind::kEmpty:
        case ValueKind::kBoolean:
        case ValueKind::kWord:
        case ValueKind::kLong:
        case ValueKind::kReal:
        case ValueKind::kHour:
        case ValueKind::kDate: return NewValueOfKind(kind);
        case ValueKind::kLong8: return std::make_unique<VLong8>();
        case ValueKind::kString: return NewStringOfKind(static_cast<StorageKind>(stream.GetLong()));
        case ValueKind::kPicture: return NewImageDataOfKind(static_cast<ImageKind>(stream.GetLong()));
        default: return nullptr;
    }
}

}  // namespace

VError VStream::PutValue(const VValue& value, bool with_kind) {
    return Ok() ? value.SaveToStream(*this, with_kind ? kFormatWithKind : 0) : error_;
}

std::unique_ptr<VValue> VStream::GetValue() {
    std::unique_ptr<VValue> value = NewStoredValue(*this);
    if (!value) return nullptr;
    if (const VError error = GetObject(*value); IsLoadFailure(error)) {
        // The bytes of a picture that is refused have been passed, so only that picture is lost.
        if (Ok() && value->GetKind() == ValueKind::kPicture) return std::make_unique<VEmpty>();
        Fail(error);
    }
    return Ok() ? std::move(value) : nullptr;
}

}  // namespace oldpack
