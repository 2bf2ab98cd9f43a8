/*
 * Reads the records of fonts and of formats and puts what they say onto the sheet. Font records
 * fill a list whose entries format records name by position, so a font has to be read before the
 * formats that use it. A format record is gathered in a `Format` while the cursor follows its
 * place, and is applied once all its fields are known. Settings of the whole sheet take effect at
 * once, but column widths are only collected until `ApplyColumnWidths`. Without formats, the
 * records still serve the cursor and the column widths.
 */
#include "documents/sylk/sylk_styles.h"

#include "core/is_between.h"
#include "documents/import_target.h"
#include "documents/sylk/sylk_palette.h"
#include "graphics/painter/computing_painter.h"
#include "model/borders/edge_list.h"
#include "model/styles/styled_text.h"
#include "sheet/tessera.h"

namespace sylk {
namespace {

constexpr int32_t kTwipsPerPoint = 20;
constexpr int32_t kShadingColor = 23;
/// Each one that is used is looked for among all fonts of the sheet.
constexpr size_t kMostFonts = 1 << 10;

// Built-in number formats.
constexpr uint16_t kThousandsFormat = 6;
constexpr uint16_t kPercentFormat = 7;
constexpr uint16_t kWholeMoneyFormat = 12;
constexpr uint16_t kMoneyFormat = 14;

/// The letters of the traits, in the order of their bits. The two kinds of record differ on bold.
constexpr std::string_view kFaceLettersOfFonts = "BIUOH";
// `B` is the bottom border in format records, so bold has to be `D`.
constexpr std::string_view kFaceLettersOfFormats = "DIUOH";
/// In the order of `kBorderSides`.
constexpr std::string_view kBorderLetters = "LTRB";

// The position of the letter gives its bit: `U` is the third and gives 4. Other letters give 0, so
// callers can pass every letter they meet.
uint8_t FaceBit(char letter, std::string_view letters) {
    const size_t trait = letters.find(letter);
    return trait == letters.npos ? 0 : 1 << trait;
}

tsHorizontalAlignment AlignmentOf(char letter, tsHorizontalAlignment otherwise) {
    switch (letter) {
        case 'G':
        case 'L': return tsHorizontalAlignment::kLeft;
        case 'C': return tsHorizontalAlignment::kCenter;
        case 'R': return tsHorizontalAlignment::kRight;
        default: return otherwise;
    }
}

// Takes the letter and the decimals, and leaves what follows to the caller: of `$2R`, `R` remains.
// Missing decimals count as 0, which matters only for `$`.
uint16_t TakeNumberFormat(Field& field) {
    const char letter = field.TakeChar();
    const int32_t decimals = field.TakeNumber();
    switch (letter) {
        case '$': return decimals == 0 ? kWholeMoneyFormat : kMoneyFormat;
        case '%': return kPercentFormat;
        case 'C': return kThousandsFormat;
        default: return kNoFormat;
    }
}

/// A size of 0 could not be drawn.
uint8_t FontSizeOf(int32_t points) {
    // The check comes after the narrowing, which also turns 256 into 0.
    const auto size = static_cast<uint8_t>(points);
    return size == 0 ? kFontSizeNotSet : size;
}

int32_t LineSizeOf(double pixels) {
    // The limit is applied before the conversion, which is undefined for a value beyond 32 bits.
    return static_cast<int32_t>(std::min<double>(pixels, kLargestLineSize));
}

}  // namespace

void StyleReader::ReadSylkFontRecord(Record& record) {
    if (fonts_.size() >= kMostFonts) return;
    const size_t index = fonts_.size();
    // The first field with a known letter adds the font, and the others of the record change that
    // same one. A record without such a field adds none, and so uses up no number.
    const auto font = [&]() -> Font& {
        return index < fonts_.size() ? fonts_.back() : fonts_.emplace_back();
    };
    while (std::optional<Field> field = record.NextField()) {
        switch (field->Letter()) {
            case 'E':
            case 'F': font().name.FromBytes(UnescapeSylkText(field->Rest()), CharSet::kAnsi); break;
            case 'L': font().color = GetPaletteColor(field->TakeNumber()); break;
            // `M200` is a size of 10 points.
            case 'M': font().size = FontSizeOf(field->TakeNumber() / kTwipsPerPoint); break;
            case 'S':
                for (const char letter : field->Rest()) font().face |= FaceBit(letter, kFaceLettersOfFonts);
                break;
        }
    }
}

void StyleReader::ReadSylkFormatRecord(Record& record, Cursor& cursor) {
    Format format;
    while (const std::optional<Field> field = record.NextField()) {
        // The cursor is offered each field first, and only what it does not follow is read as
        // formatting. If a record names several places, the last is the target.
        if (cursor.FollowCellField(*field)) {
            format.target = tsRange::OfCell(cursor.Cell());
        } else if (const std::optional<Axis> axis = cursor.FollowLineField(*field)) {
            format.target = tsRange::OfLines(*axis, cursor.Cell()[*axis], cursor.Cell()[*axis]);
        } else {
            ReadFormatField(*field, format);
        }
    }
    // Waits for the end of the record, as the place may come after the formatting.
    if (with_formats_) Apply(format, cursor.Cell().row);
}

void StyleReader::ReadFormatField(Field field, Format& format) {
    switch (field.Letter()) {
        case 'F':
            format.Style().formats.numeric = TakeNumberFormat(field);
            // Elsewhere 0.19 shows as 19%, and here as 0%.
            if (numbering_ == PictureNumbering::kCommon && format.Style().formats.numeric == kPercentFormat)
                format.Style().formats.numeric = kNoFormat;
            // `TakeNumberFormat` has left the alignment next in the field: `F$2R` is a money
            // format aligned to the right.
            format.Style().placement.horizontal =
                AlignmentOf(field.TakeChar(), tsHorizontalAlignment::kByKind);
            break;
        case 'M': format.row_points = field.TakeNumber() / kTwipsPerPoint; break;
        case 'P': SetFormatsOfPicture(format.Style().formats, field.TakeNumber(), numbering_); break;
        case 'S': ReadStyleLetters(field, format); break;
        case 'W': SetColumnWidths(field); break;
        default: ReadSheetField(field, format);
    }
}

void StyleReader::ReadSheetField(Field field, Format& format) {
    // Receives the defaults when formats are not wanted. The fields are then taken in the same
    // way, but the sheet's default style stays as it is.
    tsCellStyle unused;
    tsCellStyle& defaults = with_formats_ ? sheet_.Styles().default_cell : unused;
    if (field.Letter() == 'D') {
        // Called only to get past the format: in `DG0L8` it takes `G0`, which leaves `L` for the
        // alignment and 8 for the width.
        TakeNumberFormat(field);
        defaults.placement.horizontal = AlignmentOf(field.TakeChar(), tsHorizontalAlignment::kLeft);
        format.default_width = field.TakeNumber();
        return SetDefaultColumnWidthInChars(format.default_width);
    }
    if (field.Letter() == 'N') {
        // `N2 12` is font 2, a separator and 12 points.
        SetFontId(defaults.font, FindFont(field.TakeNumber()));
        field.TakeChar();
        if (const uint8_t size = FontSizeOf(field.TakeNumber()); size != kFontSizeNotSet)
            defaults.font.size = size;
        // The default width is measured in the default font, which has just changed, so a count
        // from earlier in the same record is applied again.
        return SetDefaultColumnWidthInChars(format.default_width);
    }
    if (!with_formats_) return;

    tsSheetSettings& settings = sheet_.Settings();
    // Only `Z` and `L` use the colour. For the other letters it is read without effect.
    const uint32_t color = GetCodedColor(field.TakeNumber());
    if (field.Letter() == 'E') settings.references_shown = true;
    if (field.Letter() == 'Z') defaults.font.zero_color = tsColorPair::Both(color);
    for (const Axis axis : kBothAxes) {
        if (field.Letter() == 'G') settings.grid_lines[axis].shown = false;
        if (field.Letter() == 'L') settings.grid_lines[axis].color = color;
        if (field.Letter() == 'H') sheet_.ShowHeaders(axis, false, /*force=*/false, tsFrozenLayout::kUpdate);
    }
}

void StyleReader::ReadStyleLetters(Field field, Format& format) {
    uint8_t face = 0;
    int32_t font_number = 0;
    bool shaded = false;
    // `SDIM2B` gives bold and italic, font 2 and a bottom border. `TakeNumber` removes the digits,
    // so the loop sees letters again after `M`.
    while (!field.Rest().empty()) {
        const char letter = field.TakeChar();
        face |= FaceBit(letter, kFaceLettersOfFormats);
        shaded |= letter == 'S';
        if (letter == 'M') font_number = field.TakeNumber();
        if (const size_t side = kBorderLetters.find(letter); side != kBorderLetters.npos) {
            // The letters name only the sides; the line itself is the sheet's current one.
            if (!format.borders) format.borders.emplace();
            (*format.borders)[kBorderSides[side]] = sheet_.Settings().current_border_line;
        }
    }

    // The traits of the record and those of its font add up. Without such a font, only the
    // record's own traits are set, if it has any.
    if (Font* font = FindFont(font_number)) {
        tsStyleFont& style = format.Style().font;
        SetFontId(style, font);
        style.size = font->size;
        SetStyleFace(style.face, face | font->face);
        style.text_color = tsColorPair::Both(font->color);
    } else if (face != 0) {
        SetStyleFace(format.Style().font.face, face);
    }
    // `S` shades only in a record that also names a font number, and then with the light grey
    // {198, 198, 198} of the palette.
    if (shaded && font_number != 0)
        format.Style().back_color = tsColorPair::Both(GetPaletteColor(kShadingColor));
}

void StyleReader::Apply(const Format& format, int32_t row) {
    // A record that names no place has no valid target and styles nothing. The limit is asked
    // last, so only for records that have something to apply.
    if (format.target.TopLeft().IsCell() && (format.style || format.borders) &&
        styling_limit_.Allows(format.target)) {
        if (format.style) sheet_.ApplyStyleToRange(format.target, styles_.ObjectFor(*format.style));
        if (format.borders) sheet_.Edges().ApplyBorders(format.target, *format.borders);
    }
    // A height counts only in a record without style and borders. Points become pixels at 4 to 3,
    // so 15 points are 20 pixels.
    if (format.row_points != 0 && row >= 1 && !format.style && !format.borders)
        sheet_.SetLineSize(Axis::kRows, row, LineSizeOf(format.row_points * 4 / 3));
}

StyleReader::Font* StyleReader::FindFont(int32_t number) {
    return IsBetween(number, 1, std::ssize(fonts_)) ? &fonts_[number - 1] : nullptr;
}

void StyleReader::SetFontId(tsStyleFont& style, Font* font) {
    if (!font || font->name.IsEmpty()) return;
    // The name enters the sheet's fonts when a style first uses it, and the id is then kept for
    // later uses. Fonts that nothing uses are not added.
    if (font->id == kIdNotSet) font->id = sheet_.Styles().fonts.GetOrAdd(font->name);
    style.id = font->id;
}

void StyleReader::SetColumnWidths(Field field) {
    // Each column with a width of its own takes memory, and a few bytes could ask for millions.
    constexpr int32_t kMostColumns = 1 << 14;

    // `W1 3 12` gives the columns 1 to 3 a width of 12 characters. The numbers must be taken in
    // this order, with the separators between them.
    const int32_t first = std::max(field.TakeNumber(), 1);
    field.TakeChar();
    // The column count is that of this moment, so columns that the sheet gains later get no width
    // from this field.
    const int32_t last = std::min({field.TakeNumber(), sheet_.GetColumnCount(), kMostColumns});
    field.TakeChar();
    if (last < first) return;
    // Columns that no field has named hold `kOwnWidth`, which `ApplyColumnWidths` leaves alone.
    if (std::ssize(column_widths_) < last) column_widths_.resize(last, kOwnWidth);
    std::fill(column_widths_.begin() + first - 1, column_widths_.begin() + last, field.TakeNumber());
}

void StyleReader::ApplyColumnWidths() {
    constexpr double kFontSize = 10;
    constexpr int32_t kPadding = 4;
    VComputingPainter painter;
    painter.SetFontName(L"Arial");
    painter.SetFontSize(kFontSize);
    // Widths count digits of this font, plus the padding: with a digit 7 pixels wide, 10
    // characters make 74 pixels.
    const double digit_width = painter.GetCharWidth(L'0');
    for (int32_t column = 1; const int32_t width : column_widths_) {
        if (width != kOwnWidth)
            sheet_.SetLineSize(Axis::kColumns, column, LineSizeOf(digit_width * width + kPadding));
        // Columns that are passed over count too, or later widths would land on the wrong ones.
        ++column;
    }
}

void StyleReader::SetDefaultColumnWidthInChars(int32_t count) {
    if (count < 1) return;
    VComputingPainter painter;
    SetPainterFromStyle(sheet_.Styles().default_cell.font, sheet_.Styles().fonts, painter);
    sheet_.SetLineSize(Axis::kColumns, 0, LineSizeOf(double{painter.GetCharWidth(L'M')} * count));
}

}  // namespace sylk
