// The attributes of a style, as the language commands number them.
#pragma once

#include "model/styles/cell_style.h"

class tsTessera;

enum class tsAttribute : int32_t {
    kLocked = 0,
    kHidden = 1,
    kSpellCheck = 2,
    kFifthFlag = 3,
    kStyleSheet = 4,
    kInputFilter = 5,
    kStringFormat = 6,
    kNumericFormat = 7,
    kBooleanFormat = 8,
    kDateTimeFormat = 9,
    kPictureFormat = 10,
    kEvenBackColor = 11,
    kOddBackColor = 12,
    kEvenTextColor = 13,
    kOddTextColor = 14,
    kEvenZeroColor = 15,
    kOddZeroColor = 16,
    kEvenMinusColor = 17,
    kOddMinusColor = 18,
    kFont = 19,
    kFontSize = 20,
    kFace = 21,  ///< All traits in one byte.
    kBold = 22,  ///< The other traits follow, in the order of `tsFaceTrait`.
    kExtend = 28,
    kHorizontalAlignment = 29,
    kVerticalAlignment = 30,
    kRotation = 31,
    kForcedText = 32,
    kWrap = 33,

    // Ranges have these two; styles do not.
    kColumnWidth = 100,
    kRowHeight = 101,
};

/// Gives the style the attribute, after a check of the value, and of an id against the sheet's lists. Raises
/// its errors through the sheet: `kErrorBadSelector` for what is no attribute of a style.
void SetStyleAttribute(tsTessera& sheet, tsCellStyle& style, tsAttribute attribute, int32_t value);
/// The attribute's value. Raises `kErrorBadSelector` through the sheet for what is no attribute of a style.
[[nodiscard]] int32_t GetStyleAttribute(tsTessera& sheet, tsCellStyle style, tsAttribute attribute);
