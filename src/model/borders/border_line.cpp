/*
 * Makes, recolours and stores border lines, and finds a range's lines by their side. A line
 * without an explicit colour holds the default triple 1, 2, 3, which the colour functions
 * translate to and from kUndefinedColor.
 */
#include "model/borders/border_line.h"

#include "graphics/looks/look_table.h"
#include "values/streams/stream.h"

tsBorderLine DefaultBorderLine() {
    tsBorderLine line{.style = kBorderNone};
    SetBorderLineColor(line, GetLookColor(LookColor::kBlack));
    return line;
}

void SetBorderLineColor(tsBorderLine& line, uint32_t color) {
    line = color == kUndefinedColor ? tsBorderLine{.style = line.style}
                                    : tsBorderLine{line.style, RedOf(color), GreenOf(color), BlueOf(color)};
}

uint32_t GetBorderColorCode(const tsBorderLine& line) {
    // The triple decides, so the explicit colour 0x00030201 also reads back as undefined.
    return line == tsBorderLine{.style = line.style} ? kUndefinedColor
                                                     : MakeRGB(line.red, line.green, line.blue);
}

void MirrorBorderStyle(tsBorderLine& line) {
    if (line.style == kBorderThickThin) {
        line.style = kBorderThinThick;
    } else if (line.style == kBorderThinThick) {
        line.style = kBorderThickThin;
    }
}

tsBorderLine ReadBorderLine(VStream& stream) {
    // Braces evaluate from left to right, so the bytes arrive in the order in which
    // WriteBorderLine puts them.
    return {stream.GetByte(), stream.GetByte(), stream.GetByte(), stream.GetByte()};
}

void WriteBorderLine(const tsBorderLine& line, VStream& stream) {
    for (const uint8_t byte : {line.style, line.red, line.green, line.blue}) stream.PutByte(byte);
}

tsBorderLine& tsBorders::operator[](tsBorderSide side) {
    // kBorderInnerVertical, for example, is upright and at neither edge, so it gives the inner
    // line of kColumns.
    const bool upright = side & (kBorderLeft | kBorderInnerVertical | kBorderRight);
    tsBorderGroup& group = between[upright ? Axis::kColumns : Axis::kRows];
    if (side & (kBorderLeft | kBorderTop)) return group.first;
    return side & (kBorderRight | kBorderBottom) ? group.last : group.inner;
}

void SetBordersToNone(tsBorders& borders) {
    // The style becomes kBorderNone, which erases, and not kBorderNotSet, which leaves lines
    // alone.
    for (const tsBorderSide side : kBorderSides) borders[side] = DefaultBorderLine();
}

void SetBordersColor(tsBorders& borders, uint32_t color) {
    for (const tsBorderSide side : kBorderSides) SetBorderLineColor(borders[side], color);
}
