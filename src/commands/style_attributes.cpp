#include "commands/style_attributes.h"

#include "commands/area_locker.h"
#include "model/styles/display_format.h"

namespace {

using enum tsAttribute;

/// How programs say "not set" of a flag or a placement, and of a format.
constexpr int32_t kByteNotSet = 255;
constexpr int32_t kFormatNotSet = -1;

constexpr int32_t kLastNumericFormat = 18;
constexpr int32_t kLastPictureFormat = 8;
constexpr int32_t kLargestFontSize = 253;
constexpr int32_t kLastPlacement = 3;

/// Calls `visit` with the field that holds the attribute. False when no single field does.
template <typename Visitor>
bool VisitField(tsCellStyle& style, tsAttribute attribute, Visitor visit) {
    switch (attribute) {
        case kLocked: visit(style.locked); break;
        case kHidden: visit(style.hidden); break;
        case kSpellCheck: visit(style.spell_check); break;
        case kFifthFlag: visit(style.fifth_flag); break;
        case kStyleSheet: visit(style.style_sheet); break;
        case kInputFilter: visit(style.input_filter); break;
        case kStringFormat: visit(style.formats.string); break;
        case kNumericFormat: visit(style.formats.numeric); break;
        case kBooleanFormat: visit(style.formats.boolean); break;
        case kDateTimeFormat: visit(style.formats.date_time); break;
        case kPictureFormat: visit(style.formats.picture); break;
        case kEvenBackColor: visit(style.back_color.even); break;
        case kOddBackColor: visit(style.back_color.odd); break;
        case kEvenTextColor: visit(style.font.text_color.even); break;
        case kOddTextColor: visit(style.font.text_color.odd); break;
        case kEvenZeroColor: visit(style.font.zero_color.even); break;
        case kOddZeroColor: visit(style.font.zero_color.odd); break;
        case kEvenMinusColor: visit(style.font.minus_color.even); break;
        case kOddMinusColor: visit(style.font.minus_color.odd); break;
        case kFont: visit(style.font.id); break;
        case kFontSize: visit(style.font.size); break;
        case kHorizontalAlignment: visit(style.placement.horizontal); break;
        case kVerticalAlignment: visit(style.placement.vertical); break;
        case kRotation: visit(style.placement.rotation); break;
        case kForcedText: visit(style.formats.forced_text); break;
        case kWrap: visit(style.wrap); break;
        default:
            if (attribute < kBold || attribute > kExtend) return false;
            visit(style.font.face[static_cast<size_t>(attribute) - static_cast<size_t>(kBold)]);
    }
    return true;
}

/// What the attribute's field is to hold for a program's value.
int32_t StoredValueOf(tsTessera& sheet, tsAttribute attribute, int32_t value) {
    const tsDocumentStyles& styles = sheet.Styles();
    const auto checked = [&](bool is_valid, TSLanguageErrorKind error) {
        if (!is_valid) sheet.RaiseError(error);
        return value;
    };
    const auto is_in = [&](const tsTextList& list) {
        return IsBetween(value, 0, UINT16_MAX) && list.FindById(static_cast<uint16_t>(value));
    };
    const auto is_format_up_to = [&](int32_t last) { return IsBetween(value, kFormatNotSet, last); };
    const auto is_placement_from = [&](int32_t first) {
        return IsBetween(value, first, kLastPlacement) || value == kByteNotSet;
    };
    const bool is_no_id = value == 0 || value == kByteNotSet;

    switch (attribute) {
        case kLocked:
        case kHidden:
        case kSpellCheck:
        case kFifthFlag:
        case kForcedText:
        case kWrap:
            if (value == kByteNotSet) return static_cast<int32_t>(tsFlag::kNotSet);
            return checked(IsBetween(value, 0, 1), kErrorBadFlag);
        case kStyleSheet:
            return is_no_id ? kIdNotSet : checked(is_in(styles.style_sheets), kErrorNoSuchStyleSheet);
        case kInputFilter: return checked(is_no_id || is_in(styles.input_filters), kErrorNoSuchFilter);
        case kFont: return checked(is_no_id || is_in(styles.fonts), kErrorNoSuchFont);
        case kStringFormat:
        case kBooleanFormat:
            return checked(is_format_up_to(kNoFormat) || is_in(styles.custom_formats), kErrorNoSuchFormat);
        case kNumericFormat:
            return checked(is_format_up_to(kLastNumericFormat) || is_in(styles.custom_formats),
                           kErrorNoSuchFormat);
        case kDateTimeFormat: return checked(is_format_up_to(kFormatLastTime), kErrorBadDateTimeFormat);
        case kPictureFormat: return checked(is_format_up_to(kLastPictureFormat), kErrorBadPictureFormat);
        case kFontSize: return checked(IsBetween(value, 1, kLargestFontSize), kErrorBadChoice);
        case kHorizontalAlignment: return checked(is_placement_from(0), kErrorBadAlignment);
        case kVerticalAlignment: return checked(is_placement_from(1), kErrorBadAlignment);
        case kRotation: return checked(is_placement_from(0), kErrorBadRotation);
        default: return attribute >= kBold && attribute <= kExtend ? value != 0 : value;
    }
}

}  // namespace

void SetStyleAttribute(tsTessera& sheet, tsCellStyle& style, tsAttribute attribute, int32_t value) {
    if (attribute == kFace) return SetStyleFace(style.font.face, static_cast<uint8_t>(value));
    const int32_t stored = StoredValueOf(sheet, attribute, value);
    const auto store = [stored]<typename Field>(Field& field) { field = static_cast<Field>(stored); };
    if (!VisitField(style, attribute, store)) sheet.RaiseError(kErrorBadSelector);
}

int32_t GetStyleAttribute(tsTessera& sheet, tsCellStyle style, tsAttribute attribute) {
    if (attribute == kFace) return GetStyleFace(style.font.face);
    if (style.placement.vertical == tsVerticalAlignment::kStandard) {
        style.placement.vertical = tsVerticalAlignment::kBottom;
    }
    int32_t value = 0;
    const auto load = [&value](auto field) { value = static_cast<int32_t>(field); };
    if (!VisitField(style, attribute, load)) sheet.RaiseError(kErrorBadSelector);
    return value;
}
