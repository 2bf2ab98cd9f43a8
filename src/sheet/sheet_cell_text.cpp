// Drawing one value as its cell shows it.
#include "graphics/painter/computing_painter.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/pictures/image_data.h"
#include "graphics/pictures/picture.h"
#include "host/system/system.h"
#include "model/host_refusals.h"
#include "model/styles/styled_text.h"
#include "sheet/tessera.h"
#include "values/arrays/string_array.h"

namespace {

/// The text that stands for a check mark.
constexpr std::wstring_view kCheckMarkCode = L"\x12";
constexpr wchar_t kSymbolFont[] = L"Webdings";
constexpr double kSymbolFontSize = 13;
// Webdings draws a check mark for this letter.
constexpr wchar_t kSymbolCheckMark[] = L"a";
// The square root sign, which looks much like a check mark, for use without the symbol font.
constexpr wchar_t kPlainCheckMark[] = L"\u221A";

bool IsSymbolFontInstalled() {
    const VArrayString& names = gSystem->GetFontNameList(false);
    // The names are counted from 1, so the last index is the count itself.
    for (int32_t index = 1; index <= names.GetCount(); ++index) {
        if (names.GetText(index) == kSymbolFont) return true;
    }
    return false;
}

/// Some fonts of that name hold only the arrows of window frames.
bool SymbolFontHasCheckMark() {
    constexpr WORD kNoGlyph = 0xFFFF;
    VComputingPainter painter;
    painter.SetFontName(kSymbolFont);
    painter.UpdateFont();
    // Windows reports a missing glyph with this same value, so a call that fails and leaves it
    // untouched also counts as missing.
    WORD glyph = kNoGlyph;
    ::GetGlyphIndicesW(painter.GetDC(), kSymbolCheckMark, 1, &glyph, GGI_MARK_NONEXISTING_GLYPHS);
    return glyph != kNoGlyph;
}

// Acts only if the whole text is the code for a check mark. It changes the painter's font as well
// as the text, so it must run after the style has set the font and before the text is measured.
void PrepareCheckMark(VPainter& painter, double zoom, VText& text) {
    if (text.View() != kCheckMarkCode) return;
    // The fonts are searched once, at the first check mark drawn, and the answer holds until the
    // program ends.
    static const bool has_symbol = IsSymbolFontInstalled() && SymbolFontHasCheckMark();
    if (!has_symbol) {
        text = VText(kPlainCheckMark);
        return;
    }
    painter.SetFontName(kSymbolFont);
    painter.SetFontSize(kSymbolFontSize * zoom);
    painter.SetFontItalic(true);
    painter.SetFontBold(false);
    painter.SetFontUnderline(false);
    text = VText(kSymbolCheckMark);
}

/// The cell without its grid lines.
VRect InteriorOf(const VRect& cell) {
    // The last column and row of pixels belong to the grid lines: a cell 64 wide and 20 high has
    // an interior of 63 by 19.
    return VRect::Signed(cell.left, cell.top, cell.width - 1, cell.height - 1);
}

/// The free room beside the cell into which its text runs: in the painter's units or, without zoom, in pixels
/// of the ruler.
tsRoomBeside FindRoomBeside(const tsCellDrawing& drawing, const tsTextLayout& layout, bool is_figure,
                            Zoom zoom) {
    if (!layout.Overflows()) return {};
    const Axis axis = layout.GetOverflow().axis;
    const VRect& cell = drawing.rect;
    const VRect widened = drawing.sheet.ExtendTextRect(drawing.position, cell, layout.GetOverflow(),
                                                       drawing.zoomed ? zoom : Zoom::kUnzoomed);
    // Without zoom, distances are divided by the screen scale to get pixels of the ruler.
    const double screen = zoom == Zoom::kUnzoomed ? VComputingPainter::GetScreenScale() : 1.0;
    tsRoomBeside room{TruncateToPixel((StartOf(cell, axis) - StartOf(widened, axis)) / screen),
                      TruncateToPixel((EndOf(widened, axis) - EndOf(cell, axis)) / screen)};
    if (is_figure && drawing.part) {
        // Only what shows, as a figure that lost digits at its edge would read as another.
        const bool is_zoomed = drawing.zoomed && zoom == Zoom::kUnzoomed;
        const double scale = is_zoomed ? screen * drawing.sheet.GetZoomFactor() : screen;
        // A part that begins inside the cell gives a negative distance, which counts as no room.
        // At a scale of 1, with the cell starting at 100, the widened text at 60 and the part at
        // 80, the room before shrinks from 40 to 20.
        const auto shown = [&](int32_t distance) { return TruncateToPixel(std::max(distance, 0) / scale); };
        room.before = std::min(room.before, shown(StartOf(cell, axis) - StartOf(*drawing.part, axis)));
        room.after = std::min(room.after, shown(EndOf(*drawing.part, axis) - EndOf(cell, axis)));
    }
    return room;
}

/// Whether the paper ends within the room that a figure takes. Beyond its cell, a figure has only the room
/// that shows. A window does not end there: one can scroll.
bool IsCutOff(const tsCellDrawing& drawing, const tsTextLayout& layout) {
    if (drawing.pane || !drawing.part) return false;
    const Axis axis = layout.GetOverflow().axis;
    const VRect text = layout.GetFigureBox().Intersect(drawing.rect);
    // Both sides are first cut to the cell, so only a loss within the cell itself counts.
    return SizeOf(VRect(text).Intersect(*drawing.part), axis) < SizeOf(text, axis);
}

void DrawPictureValue(const tsCellDrawing& drawing, const VValue& value) {
    // The picture takes ownership of a clone, so the cell's value stays as it is. The cast relies
    // on the caller having checked the kind of the value.
    VPicture picture(std::unique_ptr<VImageData>(static_cast<VImageData*>(value.Clone().release())));
    if (!picture.GetData()) return;
    picture.SetBoundsFrom(InteriorOf(drawing.rect));
    // Without a mode in the style, the picture keeps the one it has.
    if (const uint16_t mode = drawing.style.formats.picture; mode != kNoFormat && mode != kIdNotSet)
        picture.SetDrawMode(static_cast<PictureDrawMode>(mode));
    const StClip clip(drawing.painter, drawing.rect);
    drawing.painter.DrawPicture(picture);
}

}  // namespace

// Formats the value, sets up the painter, lays the text out and then draws it with the room beside
// the cell. With `show_names` the value appears as it would be edited: at the left, unwrapped, and
// never as a picture or figure.
void tsTessera::DrawCellText(const tsCellDrawing& drawing, const VValue& value) {
    const bool as_entered = drawing.show_names;
    const bool is_picture = !as_entered && value.GetKind() == ValueKind::kPicture;
    const bool is_figure = !as_entered && ShowsFigure(value.GetKind(), drawing.style.formats);
    // From beside the part that shows, only a text runs into it.
    const bool is_shown = drawing.Shows(drawing.rect);
    // Pictures and figures outside the part that shows are dropped before the costlier formatting
    // and layout.
    if (!is_shown && (is_picture || is_figure)) return;
    if (is_picture) return DrawPictureValue(drawing, value);

    const tsCellStyle& style = drawing.style;
    VText text;
    tsSignClass sign = tsSignClass::kPositive;
    tsTextPlacement placement = style.placement;
    if (as_entered) {
        text = TextToEdit(value);
        placement = styles_.default_cell.placement;
        placement.horizontal = tsHorizontalAlignment::kLeft;
    } else {
        sign = tsValueFormatter(style.formats, styles_.custom_formats).FormatCellValue(value, text);
    }
    if (text.View().empty()) return;

    const double factor = drawing.zoomed ? GetZoomFactor() : 1.0;
    // The sign comes from the formatting above, so the value must be formatted before the painter
    // is set up.
    SetPainterFromStyle(style.font, styles_.fonts, drawing.painter, factor, drawing.even_row, sign);
    if (!as_entered) PrepareCheckMark(drawing.painter, factor, text);

    const ValueKind kind = style.formats.forced_text == tsFlag::kOn ? ValueKind::kString : value.GetKind();
    tsTextRoom room(InteriorOf(drawing.rect));
    // With a zoom, the layout also gets the interior's size without zoom, beside the zoomed
    // rectangle and the factor.
    if (factor != 1.0)
        room = {room.rect, InteriorOf(GetCellRect(drawing.position, Zoom::kUnzoomed)).Size(), factor};
    const bool wraps = !as_entered && style.wrap == tsFlag::kOn;
    tsTextLayout layout(placement, wraps, std::move(text), kind, room, drawing.painter);
    // Works out the room anew at each call, from the layout as it is then, as hiding or shortening
    // a figure may change how far it overflows.
    const auto room_beside = [&](Zoom zoom) { return FindRoomBeside(drawing, layout, is_figure, zoom); };
    if (is_figure && IsCutOff(drawing, layout)) {
        layout.HideFigure();
    } else if (is_figure) {
        // Digits are fitted in pixels of the ruler, while the drawing below uses the painter's
        // units.
        layout.ShortenFigure(value, style.formats, room_beside(Zoom::kUnzoomed));
    }
    const tsRoomBeside beside = room_beside(Zoom::kZoomed);
    // A text whose cell is out of sight is drawn only if its box, with the room beside it, reaches
    // what shows.
    if (is_shown || drawing.Shows(layout.BoxWith(beside))) layout.Draw(beside);
}
