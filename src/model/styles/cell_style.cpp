/*
 * Combines, compares and stores cell styles, whose attributes may each be left not set. One
 * traversal, ForEachAttribute, hands a visitor the mask bits, the not-set value and the same
 * attribute of one or two styles; overlaying, merging, removing, clearing, intersecting and
 * matching differ just in the visitor they pass. Reading and writing bypass that traversal and
 * follow a fixed byte layout, so the two must change together. The face traits and two of the
 * flags are packed by shared shift helpers that keep both directions in step.
 */
#include "model/styles/cell_style.h"

#include "model/stored_data.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 1;
// Its default member values serve as the not-set value of most attributes below, and as the empty
// style in CellStyleIsEmpty.
constexpr tsCellStyle kNothingSet;

/// Calls `visit(mask bits, not-set value, attribute of each style...)` for every attribute.
template <typename Visitor, typename... Styles>
void ForEachAttribute(Visitor visit, Styles&... style) {
    const tsCellStyle& none = kNothingSet;
    // Splits a pair into two visits, so that one style can give the colour of even rows and
    // another that of odd rows.
    const auto visit_pair = [&](uint32_t mask, auto&... pair) {
        visit(mask, kColorNotSet, pair.even...);
        visit(mask, kColorNotSet, pair.odd...);
    };

    visit(kStyleMaskLocked, none.locked, style.locked...);
    visit(kStyleMaskHidden, none.hidden, style.hidden...);
    visit(kStyleMaskGridJoin, none.grid_join, style.grid_join...);
    visit(kStyleMaskSpellCheck, none.spell_check, style.spell_check...);
    visit(kStyleMaskFifthFlag, none.fifth_flag, style.fifth_flag...);
    visit(kStyleMaskWrap, none.wrap, style.wrap...);
    visit(kStyleMaskStyleSheet, none.style_sheet, style.style_sheet...);
    visit(kStyleMaskInputFilter, none.input_filter, style.input_filter...);
    visit_pair(kStyleMaskBackColor, style.back_color...);

    // Two bits are passed for the parts of a font: kStyleMaskFont reaches all of them, while
    // kStyleMaskFontId reaches the id alone.
    visit(kStyleMaskFont | kStyleMaskFontId, none.font.id, style.font.id...);
    visit(kStyleMaskFont | kStyleMaskFontSize, none.font.size, style.font.size...);
    // Each trait is visited on its own, so bold may come from one style and italic from another.
    for (int trait = 0; trait < kFaceTraitCount; ++trait) {
        visit(kStyleMaskFont | kStyleMaskFace, tsFlag::kNotSet, style.font.face[trait]...);
    }
    visit_pair(kStyleMaskFont | kStyleMaskTextColors, style.font.text_color...);
    visit_pair(kStyleMaskFont | kStyleMaskTextColors, style.font.zero_color...);
    visit_pair(kStyleMaskFont | kStyleMaskTextColors, style.font.minus_color...);

    visit(kStyleMaskPlacement, none.placement.horizontal, style.placement.horizontal...);
    visit(kStyleMaskPlacement, none.placement.vertical, style.placement.vertical...);
    visit(kStyleMaskPlacement, none.placement.rotation, style.placement.rotation...);

    visit(kStyleMaskFormats, none.formats.numeric, style.formats.numeric...);
    visit(kStyleMaskFormats, none.formats.string, style.formats.string...);
    visit(kStyleMaskFormats, none.formats.boolean, style.formats.boolean...);
    visit(kStyleMaskFormats, none.formats.date_time, style.formats.date_time...);
    visit(kStyleMaskFormats, none.formats.picture, style.formats.picture...);
    visit(kStyleMaskFormats, none.formats.forced_text, style.formats.forced_text...);
}

// Stored, the face traits and the wrap and forced-text flags take two bits each, from the high bits down.
constexpr int kFlagBits = 2;
constexpr int kWrapShift = 6;
constexpr int kForcedTextShift = 4;

// Bold (0) gets shift 14 and extend (6) gets shift 2; the lowest two bits of the word stay unused.
// A face with nothing set is stored as 0xAAA8.
constexpr int FaceShift(int trait) {
    return (kFaceTraitCount - trait) * kFlagBits;
}
constexpr int Pack(tsFlag flag, int shift) {
    return (static_cast<int>(flag) & 0b11) << shift;
}
constexpr tsFlag Unpack(int bits, int shift) {
    return static_cast<tsFlag>(bits >> shift & 0b11);
}

// Braces evaluate their items from left to right, which guarantees that the even colour is read
// first. Parentheses of a function call would not.
tsColorPair ReadColors(VStream& stream) {
    return {stream.GetUnsignedLong(), stream.GetUnsignedLong()};
}

void WriteColors(tsColorPair colors, VStream& stream) {
    stream.PutLong(colors.even);
    stream.PutLong(colors.odd);
}

tsStyleFont ReadFont(VStream& stream) {
    tsStyleFont font{.id = stream.GetUnsignedWord(), .size = stream.GetUnsignedWord()};
    // No style can be given more, and letters of thousands of points exhaust the memory.
    font.size = std::min(font.size, kFontSizeNotSet);
    const uint16_t face = stream.GetUnsignedWord();
    for (int trait = 0; trait < kFaceTraitCount; ++trait) font.face[trait] = Unpack(face, FaceShift(trait));
    for (tsColorPair* colors : {&font.text_color, &font.zero_color, &font.minus_color})
        *colors = ReadColors(stream);
    return font;
}

void WriteFont(const tsStyleFont& font, VStream& stream) {
    stream.PutWord(font.id);
    stream.PutWord(font.size);
    uint16_t face = 0;
    for (int trait = 0; trait < kFaceTraitCount; ++trait) face |= Pack(font.face[trait], FaceShift(trait));
    stream.PutWord(face);
    for (const tsColorPair colors : {font.text_color, font.zero_color, font.minus_color})
        WriteColors(colors, stream);
}

}  // namespace

// A byte of 5 turns bold and underline on and the other five traits off, not not set.
void SetStyleFace(tsStyleFace& face, uint8_t face_byte) {
    const bool is_set = face_byte >> kFaceTraitCount == 0;
    for (int trait = 0; trait < kFaceTraitCount; ++trait) {
        face[trait] = is_set ? ToFlag(face_byte >> trait & 1) : tsFlag::kNotSet;
    }
}

// Off and not set both give a 0 bit, so a face that sets nothing yields 0, and SetStyleFace would
// turn that into all traits off.
uint8_t GetStyleFace(const tsStyleFace& face) {
    uint8_t face_byte = 0;
    for (int trait = 0; trait < kFaceTraitCount; ++trait) face_byte |= (face[trait] == tsFlag::kOn) << trait;
    return face_byte;
}

tsVerticalAlignment tsTextPlacement::GetVerticalAlignment() const {
    const bool chosen = vertical == tsVerticalAlignment::kTop || vertical == tsVerticalAlignment::kMiddle;
    return chosen ? vertical : tsVerticalAlignment::kBottom;
}

// kNoFormat is a set value, unlike kIdNotSet: overlaying these formats replaces the target's ids,
// and merging does not fill them. Forced text is left as it was.
void ResetStyleFormats(tsStyleFormats& formats) {
    formats.numeric = formats.string = formats.boolean = formats.date_time = formats.picture = kNoFormat;
}

void OverlayCellStyle(tsCellStyle& target, const tsCellStyle& source) {
    ForEachAttribute(
        [](uint32_t, auto not_set, auto& to, auto from) {
            if (from != not_set) to = from;
        },
        target, source);
}

void MergeCellStyle(tsCellStyle& target, const tsCellStyle& source) {
    ForEachAttribute(
        [](uint32_t, auto not_set, auto& to, auto from) {
            if (to == not_set) to = from;
        },
        target, source);
}

void RemoveCellStyleAttributes(tsCellStyle& target, const tsCellStyle& source) {
    ForEachAttribute(
        [](uint32_t, auto not_set, auto& to, auto from) {
            if (from != not_set) to = not_set;
        },
        target, source);
}

// An attribute is cleared when it shares at least one bit with the mask.
void ClearCellStyleByMask(tsCellStyle& style, uint32_t mask) {
    ForEachAttribute(
        [mask](uint32_t bits, auto not_set, auto& attribute) {
            if (bits & mask) attribute = not_set;
        },
        style);
}

bool IntersectCellStyle(tsCellStyle& target, const tsCellStyle& other) {
    ForEachAttribute(
        [](uint32_t, auto not_set, auto& ours, auto theirs) {
            // An attribute that just one of the two sets also differs, and is dropped.
            if (ours != theirs) ours = not_set;
        },
        target, other);
    return CellStyleIsEmpty(target);
}

// A pattern that sets nothing matches any style.
bool CellStyleMatches(const tsCellStyle& pattern, const tsCellStyle& other) {
    bool matches = true;
    ForEachAttribute([&](uint32_t, auto not_set, auto wanted,
                         auto found) { matches &= wanted == not_set || wanted == found; },
                     pattern, other);
    return matches;
}

bool CellStyleIsEmpty(const tsCellStyle& style) {
    return style == kNothingSet;
}

bool CellStyleIsComplete(const tsCellStyle& style) {
    bool complete = true;
    ForEachAttribute([&](uint32_t, auto not_set, auto attribute) { complete &= attribute != not_set; },
                     style);
    return complete;
}

// The form must be the one used for writing, since a version word shifts all that follows.
tsCellStyle ReadCellStyle(VStream& stream, tsStyleForm form) {
    if (form == tsStyleForm::kWithVersion) ReadVersion(stream, kVersion);

    tsCellStyle style;
    for (tsFlag* flag :
         {&style.locked, &style.hidden, &style.grid_join, &style.spell_check, &style.fifth_flag}) {
        *flag = tsFlag{stream.GetByte()};
    }
    // Must still be consumed, or the fields after it would be read one byte early.
    stream.GetByte();  // Reserved.
    style.style_sheet = stream.GetUnsignedWord();
    style.input_filter = stream.GetUnsignedWord();
    style.back_color = ReadColors(stream);
    style.font = ReadFont(stream);
    style.placement = {tsHorizontalAlignment{stream.GetByte()}, tsVerticalAlignment{stream.GetByte()},
                       tsRotation{stream.GetByte()}};
    // Kept until the format ids are read, because forced text shares this byte with wrap but
    // belongs to the formats.
    const uint8_t flags = stream.GetByte();
    style.wrap = Unpack(flags, kWrapShift);
    style.formats = {stream.GetUnsignedWord(), stream.GetUnsignedWord(), stream.GetUnsignedWord(),
                     stream.GetUnsignedWord(), stream.GetUnsignedWord(), Unpack(flags, kForcedTextShift)};
    CheckStream(stream);
    return style;
}

// Without a version this adds up to kStoredStyleSize: 6 bytes of flags and reserve, 4 for style
// sheet and filter, 8 of back colours, 30 of font, 3 of placement, 1 of packed flags and 10 of
// format ids make 62.
void WriteCellStyle(const tsCellStyle& style, VStream& stream, tsStyleForm form) {
    if (form == tsStyleForm::kWithVersion) stream.PutWord(kVersion);

    for (const tsFlag flag :
         {style.locked, style.hidden, style.grid_join, style.spell_check, style.fifth_flag}) {
        stream.PutByte(static_cast<uint8_t>(flag));
    }
    stream.PutByte(0);  // Reserved.
    stream.PutWord(style.style_sheet);
    stream.PutWord(style.input_filter);
    WriteColors(style.back_color, stream);
    WriteFont(style.font, stream);
    stream.PutByte(static_cast<uint8_t>(style.placement.horizontal));
    stream.PutByte(static_cast<uint8_t>(style.placement.vertical));
    stream.PutByte(static_cast<uint8_t>(style.placement.rotation));
    const tsStyleFormats& formats = style.formats;
    // Wrap on gives 1 << 6 = 64 and forced text not set gives 2 << 4 = 32, so the byte is 96. The
    // low four bits are written as 0.
    stream.PutByte(Pack(style.wrap, kWrapShift) | Pack(formats.forced_text, kForcedTextShift));
    for (const uint16_t id :
         {formats.numeric, formats.string, formats.boolean, formats.date_time, formats.picture}) {
        stream.PutWord(id);
    }
}
