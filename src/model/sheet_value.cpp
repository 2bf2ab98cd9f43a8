/*
 * Narrows values to the kinds that a cell holds, and reads a day, a time or a text from them. Each
 * of these readers treats a long8 apart from the other kinds.
 */
#include "model/sheet_value.h"

#include "model/styles/display_format.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"

std::unique_ptr<VValue> ConvertToSheetValue(std::unique_ptr<VValue> value) {
    // A missing value becomes an empty one here, so a null result can only mean that the kind was
    // refused.
    if (!value) return std::make_unique<VEmpty>();
    switch (value->GetKind()) {
        using enum ValueKind;
        case kEmpty:
        case kBoolean:
        case kReal:
        case kHour:
        case kDate:
        case kString:
        case kPicture:
        case kLong8: return value;
        case kWord:
        case kLong: return std::make_unique<VReal>(value->GetReal());
        default: return nullptr;
    }
}

bool IsBlank(const VValue* value) {
    // The cast of a null pointer gives null, so it may stand before the check of `value`.
    const auto* text = dynamic_cast<const VString*>(value);
    return !value || value->GetKind() == ValueKind::kEmpty || (text && text->IsEmpty());
}

DateRecord GetDateOf(const VValue& value) {
    if (value.GetKind() != ValueKind::kLong8) return value.GetDate();
    VDate day;
    day.SetFromSeconds(value.GetLong8());
    return day.GetDate();
}

int32_t GetTimeOf(const VValue& value) {
    // Drops the whole days: 90000 seconds are one day and 3600 seconds, which gives 3600.
    if (value.GetKind() == ValueKind::kLong8) return static_cast<int32_t>(value.GetLong8() % kSecondsPerDay);
    const int32_t seconds = value.GetHour();
    return seconds == kNoTime ? 0 : seconds;
}

VText GetTextOf(const VValue& value) {
    if (value.GetKind() == ValueKind::kLong8) return TextToEdit(value);
    if (value.GetKind() != ValueKind::kReal) return TextOf(value);
    VText text;
    WriteUnformatted(value.GetReal(), text);
    return text;
}
