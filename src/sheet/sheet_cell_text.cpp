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
constexpr wchar_t kSymbolCheckMark[] = L"a";
constexpr wchar_t kPlainCheckMark[] = L"\u221A";

bool IsSymbolFontInstalled() {
    const VArrayString& names = gSystem->GetFontNameList(false);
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
    WORD glyph = kNoGlyph;
    ::GetGlyphIndicesW(painter.GetDC(), kSymbolCheckMark, 1, &glyph, GGI_MARK_NONEXISTING_GLYPHS);
    return glyph != kNoGlyph;
}

void PrepareCheckMark(VPainter& painter, double zoom, VText& text) {
    if (text.View() != kCheckMarkCode) return;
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
    return VRect::Signed(cell.left, cell.top, cell.width - 1, cell.height - 1);
}

/// Scales down by how much a cell was widened.
VRect ShrinkOverflow(const VRect& cell, const VRect& widened, Axis axis, double scale) {
    if (scale == 1.0) return widened;
    const int32_t before = TruncateToPixel((StartOf(cell, axis) - StartOf(widened, axis)) / scale);
    const int32_t after = TruncateToPixel((EndOf(widened, axis) - EndOf(cell, axis)) / scale);
    return WithSpan(widened, axis, StartOf(cell, axis) - before, before + SizeOf(cell, axis) + after);
}

/// The part of a figure's widened cell that shows. One that lost digits at its edge would read as another.
VRect KeepToPart(const tsCellDrawing& drawing, const VRect& cell, const VRect& widened, Axis axis,
                 double factor) {
    if (!drawing.part) return widened;
    const auto shown = [&](int32_t distance) { return TruncateToPixel(std::max(distance, 0) / factor); };
    const int32_t before = shown(StartOf(drawing.rect, axis) - StartOf(*drawing.part, axis));
    const int32_t after = shown(EndOf(*drawing.part, axis) - EndOf(drawing.rect, axis));
    const int32_t start = std::max(StartOf(widened, axis), StartOf(cell, axis) - before);
    return WithSpan(widened, axis, start, std::min(EndOf(widened, axis), EndOf(cell, axis) + after) - start);
}

/// Whether the paper ends within the cell. A window does not end there: one can scroll.
bool IsCutOff(const tsCellDrawing& drawing) {
    return !drawing.pane && drawing.part && VRect(drawing.rect).Intersect(*drawing.part) != drawing.rect;
}

/// Whether the paper ends within the room that a figure takes. Beyond its cell, a figure has only the room
/// that shows.
bool IsCutOff(const tsCellDrawing& drawing, const tsTextOverflow& overflow) {
    const Axis axis = overflow.axis;
    const VRect text = overflow.PlaceIn(InteriorOf(drawing.rect), VComputingPainter::GetScreenScale());
    const int32_t start = StartOf(*drawing.part, axis);
    const int32_t end = EndOf(*drawing.part, axis);
    return (StartOf(drawing.rect, axis) < start && StartOf(text, axis) < start) ||
           (EndOf(drawing.rect, axis) > end && EndOf(text, axis) > end);
}

void DrawPictureValue(const tsCellDrawing& drawing, const VValue& value) {
    VPicture picture(std::unique_ptr<VImageData>(static_cast<VImageData*>(value.Clone().release())));
    if (!picture.GetData()) return;
    picture.SetBoundsFrom(InteriorOf(drawing.rect));
    if (const uint16_t mode = drawing.style.formats.picture; mode != kNoFormat && mode != kIdNotSet)
        picture.SetDrawMode(static_cast<PictureDrawMode>(mode));
    const StClip clip(drawing.painter, drawing.rect);
    drawing.painter.DrawPicture(picture);
}

}  // namespace

void tsTessera::DrawCellText(const tsCellDrawing& drawing, const VValue& value) {
    const bool as_entered = drawing.show_names;
    const bool is_shown = drawing.Shows(drawing.rect);
    if (value.GetKind() == ValueKind::kPicture && !as_entered) {
        if (is_shown) DrawPictureValue(drawing, value);
        return;
    }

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
    SetPainterFromStyle(style.font, styles_.fonts, drawing.painter, factor, drawing.even_row, sign);
    if (!as_entered) PrepareCheckMark(drawing.painter, factor, text);

    const ValueKind kind = style.formats.forced_text == tsFlag::kOn ? ValueKind::kString : value.GetKind();
    tsTextRoom room(InteriorOf(drawing.rect));
    if (factor != 1.0)
        room = {room.rect, InteriorOf(GetCellRect(drawing.position, Zoom::kUnzoomed)).Size(), factor};
    text = WithoutEndlessMiddle(std::move(text), room.unzoomed);
    const bool is_figure = !as_entered && ShowsFigure(value.GetKind(), style.formats);
    const double screen = VComputingPainter::GetScreenScale();
    const auto widen = [&](const VRect& cell, tsTextOverflow overflow, Zoom zoom) {
        // Without zoom, the cell is in pixels of the ruler.
        const bool is_measured = zoom == Zoom::kUnzoomed;
        overflow.excess = ToScreenPixels(overflow.excess);
        VRect widened = ExtendTextRect(drawing.position, cell, overflow,
                                       drawing.zoomed && !is_measured ? Zoom::kZoomed : Zoom::kUnzoomed);
        if (is_measured) widened = ShrinkOverflow(cell, widened, overflow.axis, screen);
        if (!is_figure) return widened;
        return KeepToPart(drawing, cell, widened, overflow.axis, is_measured ? factor * screen : 1.0);
    };
    const bool wraps = !as_entered && style.wrap == tsFlag::kOn && !placement.IsQuarterTurn();
    if (!is_shown) {
        // Only a text that runs into the part shows there.
        if (is_figure) return;
        const tsTextOverflow overflow =
            MeasureOverflow(placement, text, kind, room.unzoomed,
                            VComputingPainter::StandardRulerFor(drawing.painter, factor));
        if (wraps || overflow.excess <= 0 || !drawing.Shows(widen(room.rect, overflow, Zoom::kZoomed)))
            return;
    }
    const auto shorten = [&](int32_t length, VPainter& ruler) {
        return ShortenFigure(value, style.formats, length,
                             placement.IsQuarterTurn() ? room.unzoomed.height : room.unzoomed.width, ruler);
    };
    if (is_figure && is_shown && IsCutOff(drawing)) {
        VPainter& ruler = VComputingPainter::StandardRulerFor(drawing.painter);
        if (IsCutOff(drawing, MeasureOverflow(placement, text, kind, room.unzoomed, ruler)))
            text = shorten(0, ruler);
    }
    DrawStyledText(placement, wraps, text, kind, room, drawing.painter, widen,
                   is_figure ? tsTextShortener(shorten) : nullptr);
}
