// The sheet's drawing hooks: the layers of a pane's cells, the selection, and the titles.
#include "graphics/painter/painter_guards.h"
#include "graphics/shapes/region.h"
#include "model/borders/edge_drawing.h"
#include "model/styles/styled_text.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/page_breaks.h"
#include "sheet/tessera.h"
#include "sheet/view/cell_painter.h"
#include "sheet/view/layers.h"

namespace {

constexpr uint8_t kTintOpacity = 85;

/// The cells within `bounds` that the painter can show.
tsCellSpans VisibleCells(const tsTessera& sheet, const VPainter& painter, VRect bounds) {
    tsCellSpans block;
    // Nothing to paint leaves both axes without spans, so the callers draw no cells.
    if (bounds.Intersect(painter.GetClipBounds()).IsEmpty()) return block;
    // The end of a rectangle lies one past its last pixel, hence the 1 taken off: bounds from 0 to
    // 100 ask for the lines at 0 to 99.
    for (const Axis axis : kBothAxes)
        block[axis] = sheet.Lines(axis).GetSpansAt(StartOf(bounds, axis), EndOf(bounds, axis) - 1);
    return block;
}

// Inverts a frame one pixel wide, so a second call with the same rectangle restores what was
// there. A rectangle too small to have an inside is inverted whole.
void InvertOutline(VPainter& painter, const VRect& rect) {
    VRegion outline(rect);
    if (const VRect inside = rect.InsetBy(1, 1); !inside.IsEmpty()) outline.SubtractRect(inside);
    painter.InvertRegion(outline);
}

void DrawOutline(VPainter& painter, const VRect& rect) {
    painter.SetPenSize(1);
    painter.SetPenPattern(Pattern::kSolid);
    painter.SetPenColorRGB(kBlackRGB);
    painter.FrameRect(rect);
}

/// A small triangle at the right end of a title; it points down for the order 0.
void DrawSortMark(VPainter& painter, const VRect& title, uint8_t order) {
    constexpr int32_t kVerticalMargins = 4;
    constexpr int32_t kRightMargin = 5;
    constexpr int32_t kSmallestMark = 2;
    constexpr int32_t kLargestMark = 5;

    // The mark has as many lines as fit, up to 5: a title 20 high gives 5, one 7 high gives 3, and
    // one 5 high leaves only 1 and so gets no mark.
    const int32_t lines = std::min(title.height - kVerticalMargins, kLargestMark);
    if (lines < kSmallestMark) return;
    // The widest line reaches `lines - 1` to each side of the middle, which keeps the mark clear
    // of the right margin.
    const int32_t middle = title.Right() - kRightMargin - lines;
    const int32_t top = title.top + (title.height - lines) / 2;
    painter.SetPenSize(1);
    painter.SetPenPattern(Pattern::kSolid);
    painter.SetPenColor(LookColor::kShadow);
    for (int32_t line = 0; line < lines; ++line) {
        // With 5 lines, the order 0 gives reaches of 4, 3, 2, 1 and 0, and so a tip at the bottom.
        // Other orders go from 0 to 4, with the tip at the top.
        const int32_t reach = order == 0 ? lines - 1 - line : line;
        painter.DrawLine(middle - reach, top + line, middle + reach, top + line);
    }
}

void DrawTitleFace(VPainter& painter, const VRect& rect, bool highlighted) {
    painter.DrawPart(LookPart::kGridHeader, highlighted ? LookState::kPressed : LookState::kNormal, rect);
}

void DrawTitleText(const tsTessera& sheet, const VDrawPass& pass, Axis axis, int32_t line,
                   const VRect& rect) {
    // A title takes its style from the header position of its own column or row, so titles can be
    // styled like cells.
    const tsCellStyle style = sheet.GetCellStyle(tsCellPosition::Along(axis, line, kHeaderLine));
    const double zoom = pass.zoom == Zoom::kZoomed ? sheet.GetZoomFactor() : 1.0;
    SetPainterFromStyle(style.font, sheet.Styles().fonts, pass.painter, zoom);
    // Unlike the text of a cell, that of a title must not run into its neighbours.
    const StClip clip(pass.painter, rect);
    tsTextLayout(style.placement, false, sheet.GetLineTitle(axis, line), ValueKind::kString, {rect, zoom},
                 pass.painter)
        .Draw();
}

}  // namespace

// The cells

void tsTessera::BeginDrawCellArea(const VDrawPass& pass, const VRect& bounds) {
    // Paints one layer of the pane at each call. The layers are split so that backgrounds lie
    // under texts that run in from other cells, while borders and the pictures in front lie over
    // them.
    VPainter& painter = pass.painter;
    const auto draw_pictures = [&](tsPictureLayer layer) {
        pictures_->DrawPictures(painter, bounds, pass.region, layer, tsShowHandles::kYes, pass.zoom);
    };
    switch (pass.layer) {
        case kBackgroundLayer:
            // The order matters: erasing comes first, cell backgrounds may cover the pictures
            // behind them, and the tint goes over both but under the texts.
            painter.SetFillBackColor(LookColor::kWhite);
            painter.EraseRect(bounds);
            draw_pictures(tsPictureLayer::kBehindCells);
            DrawCellBackgrounds(*this, painter, VisibleCells(*this, painter, bounds));
            // Until the sheet is ready, `DrawSelectionHighlight` inverts the selection instead.
            if (ready_) DrawSelectionTint(pass, bounds);
            break;
        case kContentLayer:
            tsCellPainter(*this, painter, pass.zoom, pass.pane)
                .DrawCells(VisibleCells(*this, painter, bounds));
            break;
        case kOverlayLayer:
            DrawPageBreaks(*this, painter, bounds, pass.zoom);
            DrawBorders(*edges_, *this, painter, {.rect = bounds, .zoom = pass.zoom, .update = pass.region});
            draw_pictures(tsPictureLayer::kInFront);
            break;
    }
}

// The cells have been drawn all together, as their texts run into each other.
void tsTessera::DrawCellFrame(const VDrawPass&, VCellPosition, const VRect&) {}

// The selection

bool tsTessera::MayShowSelection() const {
    return HasKeyboard() || settings_.selection_shown_while_inactive;
}

void tsTessera::DrawSelectionTint(const VDrawPass& pass, const VRect& bounds) {
    const VCellScrolledView* view = GetPartView(pass.pane);
    if (!view || !IsSelectionShown() || !MayShowSelection()) return;
    const auto tint = [&](const tsRange& range) {
        // Cut to the bounds of this pass, so that the translucent color is not laid a second time
        // on pixels outside it.
        if (const VRect rect = view->GetVisibleRangeRect(range).Intersect(bounds); !rect.IsEmpty())
            pass.painter.PaintTranslucentRect(rect, kTintOpacity, LookColor::kSelection);
    };

    // The current cell has its frame, or its editor, in place of the tint.
    const bool spares_current =
        IsCurrentPane(*pass.pane) && (IsEditing() || (IsCurrentCellShown() && HasKeyboard()));
    for (const tsRange& selected : GetSelection()) {
        if (spares_current && selected.Contains(GetCurrentCell())) {
            // With B2:D4 selected and C3 current, the parts around C3 are tinted and C3 keeps its
            // own background.
            for (const tsRange& part : PartsOutside(selected, tsRange::OfCell(GetCurrentCell()))) tint(part);
        } else {
            tint(selected);
        }
    }
}

void tsTessera::DrawSelectionHighlight(VCellScrolledView& view, VPainter& painter,
                                       const VCellRangeList& ranges, const VRegion& region) {
    // A sheet that is ready leaves this to the base class, as it has its own tint in the
    // background layer.
    if (ready_) return VCellView::DrawSelectionHighlight(view, painter, ranges, region);
    if (MayShowSelection() && pictures_->CountSelected() == 0) painter.InvertRegion(region);
}

// Shows the current cell either by an outline or by inverting pixels, as `highlight_style` says.
// Without the keyboard, or while pictures are selected, it draws nothing.
void tsTessera::DrawCurrentCellFrame(VPainter& painter, VCellPosition cell, const VRect& rect) {
    if (!HasKeyboard() || pictures_->CountSelected() > 0) return;
    const VRect interior(rect.left, rect.top, rect.width - 1, rect.height - 1);
    if (Options().highlight_style == HighlightStyle::kRedraw) {
        // An editor covers the cell's interior, and may have grown beyond it. Around it lie the cell's
        // borders, which would vanish if they were inverted.
        if (const VFrame* box = editor_->GetInputBox() ? GetAttachedView(cell) : nullptr)
            return DrawOutline(painter, box->GetBounds().InsetBy(-1, -1));
        // Where grid lines show, the outline stays inside them; otherwise it may use the whole
        // cell.
        return InvertOutline(painter, settings_.grid_lines[Axis::kColumns].shown ? interior : rect);
    }
    // With an editor open, the whole cell is inverted, which undoes the inversion of a selection
    // around it and leaves no ring.
    if (editor_->GetInputBox()) return painter.InvertRect(rect);

    // Within an inverted selection, this leaves a ring.
    constexpr int32_t kRingWidth = 2;
    // If the selection has inverted the cell, this turns its inside back and leaves two pixels at
    // each edge of the interior inverted.
    if (const VRect inside = interior.InsetBy(kRingWidth, kRingWidth); !inside.IsEmpty())
        painter.InvertRect(inside);
    // The two strips turn back the grid lines at the bottom and right. The first stops short of
    // the corner, which belongs to the second: a pixel inverted by both would end up as it began.
    painter.InvertRect({rect.left, interior.Bottom(), interior.width, 1});
    painter.InvertRect({interior.Right(), rect.top, 1, rect.height});
}

// The titles

void tsTessera::BeginDrawBand(const VDrawPass& pass, PanePart, const VRect& bounds) {
    // A pass comes for each layer, and erasing again in a later one would wipe out titles already
    // drawn.
    if (pass.layer != kContentLayer) return;
    pass.painter.SetFillBackColor(LookColor::kWhite);
    pass.painter.EraseRect(bounds);
}

void tsTessera::DrawColumnTitle(const VDrawPass& pass, int32_t column, const VRect& rect) {
    // A pressed title looks pressed only in the current pane, though other panes may show the same
    // column. A pass without a pane never shows it so.
    const bool pressed = column == persons_place_.pressed_title && pass.pane && IsCurrentPane(*pass.pane);
    DrawTitleFace(pass.painter, rect, pressed || IsColumnSelected(column));
    // The mark goes on before the text, so a long title runs over it.
    if (column == settings_.sort_column) DrawSortMark(pass.painter, rect, settings_.sort_order);
    DrawTitleText(*this, pass, Axis::kColumns, column, rect);
}

void tsTessera::DrawRowTitle(const VDrawPass& pass, int32_t row, const VRect& rect) {
    if (settings_.row_heights_as_titles) {
        // The number is the height of the rectangle being drawn, so it follows the zoom of the
        // pass. This title replaces the usual one, with neither the row's style nor a sign of its
        // selection.
        const VText height(std::to_wstring(rect.height));
        return pass.painter.DrawPart(LookPart::kGridHeader, LookState::kNormal, rect, &height);
    }
    DrawTitleFace(pass.painter, rect, IsRowSelected(row));
    DrawTitleText(*this, pass, Axis::kRows, row, rect);
}
