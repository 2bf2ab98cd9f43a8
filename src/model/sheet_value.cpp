#include "model/sheet_value.h"

#include "values/numbers.h"

std::unique_ptr<VValue> ConvertToSheetValue(std::unique_ptr<VValue> value) {
    if (!value) return std::make_unique<VEmpty>();
    switch (value->GetKind()) {
        using enum ValueKind;
        case kEmpty:
        case kBoolean:
        case kReal:
        case kHour:
        case kDate:
        case kString:
        case kPicture: return value;
        case kWord:
        case kLong:
        case kLong8: return std::make_unique<VReal>(value->GetReal());
        default: return nullptr;
    }
}
