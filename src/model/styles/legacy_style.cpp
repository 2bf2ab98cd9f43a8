/*
 * Translates a style of the older format into the present one, attribute by attribute. Fonts go
 * from system numbers to ids in the document's font list, which may grow by this, and the packed
 * placement byte is split into its three fields.
 */
#include "model/styles/legacy_style.h"

#include "model/styles/document_lists.h"

namespace {

constexpr uint16_t kHiddenFlag = 0x0001;
constexpr uint16_t kLockedFlag = 0x8000;

// Adding 1 modulo 4 turns 3 into 0 and 0 into 1. So 0x1B gives horizontal 3 -> 0, vertical 2 -> 3
// and rotation 1.
tsTextPlacement ConvertPlacement(uint8_t placement) {
    // Legacy alignments put the automatic one last instead of first.
    const auto alignment = [](int field) { return static_cast<uint8_t>((field + 1) & 0b11); };
    const tsRotation rotation{static_cast<uint8_t>(placement >> 4)};
    return {tsHorizontalAlignment{alignment(placement)}, tsVerticalAlignment{alignment(placement >> 2)},
            rotation <= tsRotation::kUpwards ? rotation : tsRotation::kNone};
}

}  // namespace

tsCellStyle ConvertLegacyCellStyle(const tsLegacyStyle& legacy, const tsStyleFormats& formats,
                                   tsFontNameList& fonts) {
    tsCellStyle style;
    style.hidden = ToFlag(legacy.flags & kHiddenFlag);
    style.locked = ToFlag(legacy.flags & kLockedFlag);
    style.spell_check = style.fifth_flag = style.wrap = tsFlag::kOff;
    style.back_color = tsColorPair::Both(legacy.back_color);
    style.font.text_color = style.font.zero_color = style.font.minus_color =
        tsColorPair::Both(legacy.text_color);
    // Without a font number the id stays unset, and nothing is added to `fonts`.
    if (legacy.font_number != tsLegacyStyle::kNone) style.font.id = fonts.GetIdForMacFont(legacy.font_number);
    if (legacy.font_size != tsLegacyStyle::kNone) style.font.size = static_cast<uint8_t>(legacy.font_size);
    SetStyleFace(style.font.face, legacy.face);
    style.placement = ConvertPlacement(legacy.placement);
    style.formats = formats;
    return style;
}
