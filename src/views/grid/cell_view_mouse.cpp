// How clicks reach the parts of the panes, and the gestures that start there.
#include "views/grid/cell_view.h"
#include "views/grid/line_sizer.h"
#include "views/grid/selection_dragger.h"

namespace oldpack {
namespace {

/// How many pixels from a border it can still be grabbed.
constexpr int32_t kGrabDistance = 3;

Axis AxisOfHeader(const VCellScrolledView& header) {
    return header.GetPart() == PanePart::kRowHeader ? Axis::kRows : Axis::kColumns;
}

/// What lies at a position of a header.
struct HeaderHit {
    enum class Zone { kTitle, kStartBorder, kEndBorder };

    int32_t line = 0;
    Zone zone = Zone::kTitle;
};

HeaderHit HitHeader(const VGridLines& lines, int32_t position) {
    const int32_t line = lines.LineAt(position, Zoom::kZoomed);
    if (line > 1 && position - lines.GetStart(line, Zoom::kZoomed) <= kGrabDistance) {
        return {line, HeaderHit::Zone::kStartBorder};
    }
    const bool at_end = line != 0 && lines.GetEnd(line, Zoom::kZoomed) - position <= kGrabDistance;
    return {line, at_end ? HeaderHit::Zone::kEndBorder : HeaderHit::Zone::kTitle};
}

/// The zoomed limits of a line, with the grid's in place of those that it lacks.
VSizeLimits GetDragLimits(const VGridLines& lines, int32_t line) {
    VSizeLimits limits = lines.GetSizeLimits(line, Zoom::kZoomed);
    const VSizeLimits general = lines.GetSizeLimits(0, Zoom::kZoomed);
    if (limits.minimum == kNoLimit) limits.minimum = std::max(general.minimum, 0);
    if (limits.maximum == kNoLimit)
        limits.maximum = general.maximum != kNoLimit ? general.maximum : kLargestLineSize;
    return limits;
}

VClic MovedBy(VClic click, VPoint step) {
    click.MoveBy(step.x, step.y);
    return click;
}

}  // namespace

bool VCellView::DispatchClick(VClic& click) {
    for (VSplittedPane* pane : GetPanes()) {
        if (const std::optional<bool> answer = ClickInPane(*pane, MovedBy(click, -pane->GetPosition())))
            return *answer;
    }
    return VPaneSplitter::DispatchClick(click);
}

/// None when the click misses the pane, or a hook sends it down the ordinary route.
std::optional<bool> VCellView::ClickInPane(VSplittedPane& pane, const VClic& click) {
    const VWeakRef<VFrame> target = pane.ContainsPoint(click) ? FindClickedSubFrame(pane, click) : nullptr;
    if (!target) return std::nullopt;
    VClic local = MovedBy(click, -target->GetPosition());

    if (auto* part = dynamic_cast<VCellScrolledView*>(target.Get())) {
        if (part->GetPart() == PanePart::kCells && !click.IsMouseUp() && !IsCurrentPane(pane))
            SetCurrentPane(pane);
        if (!target) return true;
        const VClic in_content = MovedBy(local, part->GetScrollOrigin());
        if (ClickHook(*part, in_content)) return std::nullopt;
        if (!target) return true;
        // The click stays on the same cell when the hook has scrolled.
        local = MovedBy(in_content, -part->GetScrollOrigin());
    }
    return target->DispatchClick(local);
}

void VCellView::ClickPart(VCellScrolledView& view, VClic& click) {
    const VCellPosition cell = GetCellAt(click.x, click.y, Zoom::kZoomed);
    switch (view.GetPart()) {
        case PanePart::kCells: return ClickCell(view, cell, click);
        case PanePart::kColumnHeader: return ClickColumnHeader(view, cell, click);
        case PanePart::kRowHeader: return ClickRowHeader(view, cell, click);
        case PanePart::kColumnFooter: return ClickColumnFooter(view, cell, click);
    }
}

CursorID VCellView::GetHeaderCursor(VCellScrolledView& header, VPoint point) {
    const Axis axis = AxisOfHeader(header);
    const VGridLines& lines = Lines(axis);
    const auto [line, zone] = HitHeader(lines, Along(point, axis));
    if (!line_options_[axis].resizable || zone == HeaderHit::Zone::kTitle) return cursor::kDefault;

    // The end of the last line is not the user's to move while the view decides it.
    const bool fills_view =
        axis == Axis::kColumns && options_.last_column_fills_view && line == lines.GetShownCount();
    const bool fitted = line_options_[axis].fit_to_view && line >= lines.GetCount();
    if (zone == HeaderHit::Zone::kEndBorder && (fills_view || fitted)) return cursor::kDefault;
    return axis == Axis::kColumns ? cursor::kSizeColumn : cursor::kSizeRow;
}

std::optional<VLineResize> VCellView::TrackLineResize(VCellScrolledView& header, const VClic& click) {
    const Axis axis = AxisOfHeader(header);
    const VGridLines& lines = Lines(axis);
    auto [line, zone] = HitHeader(lines, Along(click, axis));
    if (!line_options_[axis].resizable || line == 0) return std::nullopt;
    if (zone == HeaderHit::Zone::kStartBorder) {
        int32_t previous = line - 1;
        // The drag passes over hidden lines, but not over a line of no size, which gets one in this way.
        while (previous > 0 && !lines.IsShown(previous)) --previous;
        if (previous == 0) zone = HeaderHit::Zone::kTitle;
        if (previous != 0) line = previous;
    }

    if (zone == HeaderHit::Zone::kTitle) {
        if (!click.IsDoubleClick() || !line_options_[axis].auto_fit) return std::nullopt;
        return VLineResize{line, axis == Axis::kColumns ? GetDefaultColumnWidth(line, 1, kEndOfSheet)
                                                        : GetDefaultRowHeight(line, 1, kEndOfSheet)};
    }
    if (click.IsDoubleClick()) return VLineResize{line, kSizeToFit};

    const int32_t size = lines.GetSize(line, Zoom::kZoomed);
    VCellRowColSizer sizer(*GetPartView(&header.GetPane()), MovedBy(click, header.GetContentOrigin()), axis,
                           size, GetDragLimits(lines, line));
    sizer.Track();
    // Zooming and back truncates twice, which must not shrink a line whose border has not moved.
    if (sizer.GetSize() == size) return VLineResize{line, lines.GetSize(line, Zoom::kUnzoomed)};
    return VLineResize{line, TruncateToPixel(sizer.GetSize() / GetZoomFactor())};
}

void VCellView::TrackSelection(VCellScrolledView& view, const VClic& click, VCellPosition pressed,
                               VDragger::ScrollSpeed speed) {
    if (GetColumnCount() == 0 || GetRowCount() == 0 || view.GetPart() == PanePart::kColumnFooter) return;
    VCellSelectionDragger(view, click, pressed).Track(speed);
}

}  // namespace oldpack
