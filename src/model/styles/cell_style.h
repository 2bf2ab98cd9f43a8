#pragma once

#include <array>
#include <cstdint>

#include "core/framework.h"

namespace oldpack {
class VStream;
}

/// An attribute that is on, off or left to a weaker style.
enum class tsFlag : uint8_t { kOff = 0, kOn = 1, kNotSet = 2 };

[[nodiscard]] constexpr tsFlag ToFlag(bool on) {
    return on ? tsFlag::kOn : tsFlag::kOff;
}

inline constexpr uint16_t kIdNotSet = 0xFFFF;
/// No list gives this id or a higher one: commands use them to name the default styles.
inline constexpr uint16_t kFirstReservedId = 0xFFFD;
inline constexpr uint16_t kFontSizeNotSet = 255;
/// The largest size in menus and dialogs; a language command may set more.
inline constexpr int32_t kLargestUserFontSize = 127;
inline constexpr uint32_t kColorNotSet = 0xFFFFFFFF;
/// A back colour with which nothing is painted.
inline constexpr uint32_t kTransparentColor = 0xDFFFFFFF;

[[nodiscard]] constexpr bool IsEvenRow(int32_t row) {
    return row % 2 == 0;
}

/// Two colours, 0x00BBGGRR, that alternate from row to row. Each is set or not on its own.
struct tsColorPair {
    uint32_t even = kColorNotSet;
    uint32_t odd = kColorNotSet;

    [[nodiscard]] static constexpr tsColorPair Both(uint32_t color) { return {color, color}; }
    [[nodiscard]] constexpr uint32_t ForRow(bool even_row) const { return even_row ? even : odd; }

    friend bool operator==(const tsColorPair&, const tsColorPair&) = default;
};

/// The traits of a face, in the order of their bits in a painter's face byte.
enum tsFaceTrait : uint8_t {
    kFaceBold,
    kFaceItalic,
    kFaceUnderline,
    kFaceOutline,
    kFaceShadow,
    kFaceCondense,
    kFaceExtend,
    kFaceTraitCount
};

using tsStyleFace = std::array<tsFlag, kFaceTraitCount>;

inline constexpr tsStyleFace kFaceNotSet{tsFlag::kNotSet, tsFlag::kNotSet, tsFlag::kNotSet, tsFlag::kNotSet,
                                         tsFlag::kNotSet, tsFlag::kNotSet, tsFlag::kNotSet};

/// Sets every trait from a face byte. A byte of 128 or more leaves them all not set.
void SetStyleFace(tsStyleFace& face, uint8_t face_byte);
/// The face byte of the traits that are on.
[[nodiscard]] uint8_t GetStyleFace(const tsStyleFace& face);

struct tsStyleFont {
    uint16_t id = kIdNotSet;          ///< In the document's font-name list.
    uint16_t size = kFontSizeNotSet;  ///< In points.
    tsStyleFace face = kFaceNotSet;
    tsColorPair text_color;
    tsColorPair zero_color;
    tsColorPair minus_color;

    friend bool operator==(const tsStyleFont&, const tsStyleFont&) = default;
};

/// `kByKind` puts texts and booleans left, and everything else right.
enum class tsHorizontalAlignment : uint8_t { kByKind, kLeft, kCenter, kRight, kNotSet = 255 };
/// `kStandard` is the bottom.
enum class tsVerticalAlignment : uint8_t { kStandard, kTop, kMiddle, kBottom, kNotSet = 255 };
/// `kDownwards` turns the text by -90 degrees, `kUpwards` by 90.
enum class tsRotation : uint8_t { kNone, kDownwards, kUpsideDown, kUpwards, kNotSet = 255 };

struct tsTextPlacement {
    tsHorizontalAlignment horizontal = tsHorizontalAlignment::kNotSet;
    tsVerticalAlignment vertical = tsVerticalAlignment::kNotSet;
    tsRotation rotation = tsRotation::kNotSet;

    /// Top, middle or bottom; the standard and the not-set alignment are the bottom.
    [[nodiscard]] tsVerticalAlignment GetVerticalAlignment() const;
    [[nodiscard]] bool IsQuarterTurn() const {
        return rotation == tsRotation::kDownwards || rotation == tsRotation::kUpwards;
    }

    friend bool operator==(const tsTextPlacement&, const tsTextPlacement&) = default;
};

/// Format ids: 0 is no format, 1 to 255 are built in, and the rest are the document's custom formats.
inline constexpr uint16_t kNoFormat = 0;
inline constexpr uint16_t kFirstCustomFormat = 256;

/// How values of each kind are shown.
struct tsStyleFormats {
    uint16_t numeric = kIdNotSet;
    uint16_t string = kIdNotSet;
    uint16_t boolean = kIdNotSet;
    uint16_t date_time = kIdNotSet;
    uint16_t picture = kIdNotSet;
    /// On: every value but a picture is shown as a text.
    tsFlag forced_text = tsFlag::kNotSet;
    /// Shows a real as that many seconds. Only for the editors' working copies: it is not an attribute, and
    /// is neither combined, compared nor stored.
    bool real_as_time = false;

    friend bool operator==(const tsStyleFormats& a, const tsStyleFormats& b) {
        return a.numeric == b.numeric && a.string == b.string && a.boolean == b.boolean &&
               a.date_time == b.date_time && a.picture == b.picture && a.forced_text == b.forced_text;
    }
};

/// Sets the five ids to `kNoFormat`, so that values are shown plainly.
void ResetStyleFormats(tsStyleFormats& formats);

/// Everything that decides how a cell looks and may be edited. A new style sets nothing; styles are combined
/// attribute by attribute.
struct tsCellStyle {
    tsFlag locked = tsFlag::kNotSet;
    tsFlag hidden = tsFlag::kNotSet;
    /// No grid line is drawn between two neighbours that both have it on.
    tsFlag grid_join = tsFlag::kNotSet;
    tsFlag spell_check = tsFlag::kNotSet;
    /// Kept for the host's programs; it means nothing to the sheet.
    tsFlag fifth_flag = tsFlag::kNotSet;
    tsFlag wrap = tsFlag::kNotSet;
    uint16_t style_sheet = kIdNotSet;
    uint16_t input_filter = kIdNotSet;  ///< 0 is no filter.
    tsColorPair back_color;
    tsStyleFont font;
    tsTextPlacement placement;
    tsStyleFormats formats;

    friend bool operator==(const tsCellStyle&, const tsCellStyle&) = default;
};

/// Names groups of attributes. The bits may be combined.
enum tsStyleMask : uint32_t {
    kStyleMaskNone = 0,
    kStyleMaskStyleSheet = 0x0001,
    kStyleMaskInputFilter = 0x0002,
    kStyleMaskHidden = 0x0004,
    kStyleMaskLocked = 0x0008,
    kStyleMaskSpellCheck = 0x0010,
    kStyleMaskFifthFlag = 0x0020,
    kStyleMaskBackColor = 0x0040,
    kStyleMaskFont = 0x0080,
    kStyleMaskPlacement = 0x0100,
    kStyleMaskFormats = 0x0200,
    kStyleMaskGridJoin = 0x0400,
    kStyleMaskFace = 0x0800,
    kStyleMaskFontSize = 0x1000,
    kStyleMaskFontId = 0x2000,
    kStyleMaskTextColors = 0x4000,
    kStyleMaskWrap = 0x8000,
    kStyleMaskAll = 0xFFFF,
};

/// Every attribute that `source` sets replaces the target's.
void OverlayCellStyle(tsCellStyle& target, const tsCellStyle& source);
/// Every attribute that `target` does not set is taken from the source.
void MergeCellStyle(tsCellStyle& target, const tsCellStyle& source);
/// Every attribute that `source` sets becomes not set in the target.
void RemoveCellStyleAttributes(tsCellStyle& target, const tsCellStyle& source);
/// The attributes named by the `tsStyleMask` bits become not set.
void ClearCellStyleByMask(tsCellStyle& style, uint32_t mask);
/// Keeps in `target` only what both agree on. True when that is nothing.
bool IntersectCellStyle(tsCellStyle& target, const tsCellStyle& other);

/// True when `other` has every attribute that `pattern` sets, with the same value.
[[nodiscard]] bool CellStyleMatches(const tsCellStyle& pattern, const tsCellStyle& other);
[[nodiscard]] bool CellStyleIsEmpty(const tsCellStyle& style);
[[nodiscard]] bool CellStyleIsComplete(const tsCellStyle& style);

/// The size of the stored form without a version.
inline constexpr int32_t kStoredStyleSize = 62;

/// Styles inside a list that has a version of its own are stored without one.
enum class tsStyleForm : bool { kBare, kWithVersion };

[[nodiscard]] tsCellStyle ReadCellStyle(VStream& stream, tsStyleForm form);
void WriteCellStyle(const tsCellStyle& style, VStream& stream, tsStyleForm form);
