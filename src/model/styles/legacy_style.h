#pragma once

#include "model/styles/cell_style.h"

class tsFontNameList;

/// A cell's style as the older, chunked document format has it.
struct tsLegacyStyle {
    static constexpr int16_t kNone = -1;

    int16_t font_number = kNone;
    int16_t font_size = kNone;
    uint8_t face = 0x80;  ///< None from 0x80 on.
    uint32_t text_color = kColorNotSet;
    uint32_t back_color = kColorNotSet;
    uint8_t placement =
        0;  ///< From the low bits: two of horizontal and two of vertical alignment, four of rotation.
    uint16_t flags = 0;
};

/// The style as cells have it now. The font is added to `fonts`.
[[nodiscard]] tsCellStyle ConvertLegacyCellStyle(const tsLegacyStyle& legacy, const tsStyleFormats& formats,
                                                 tsFontNameList& fonts);
