// Dragging a bar by its grip.

#include "views/bars/toolbar_dragger.h"

#include <algorithm>

#include "graphics/painter/painter_guards.h"
#include "host/engine/engine.h"
#include "host/system/system.h"
#include "views/bars/dock_view.h"
#include "views/bars/tool_bar.h"
#include "views/frames/screen_places.h"
#include "views/windows/cursor.h"

namespace oldpack {
namespace {

using enum DockSide;
using Coordinates = VDragger::Coordinates;

constexpr int32_t kTitleHeight = VToolbarDragger::kTitleHeight;
/// From a bar's corner to its outline's.
constexpr VPoint kOutlineOffset = {-2, -2};
constexpr int32_t kFloatingPenSize = 4;
constexpr int32_t kScreenMargin = 5;
constexpr int32_t kHostBarHeight = 46;

/// Brings a window that was dropped beyond the screen's edges back onto it.
VPoint KeepOnScreen(VPoint corner, VExtent size, VPoint pointer) {
    // The pointer chooses the screen, since the corner may lie on none. If no screen is found
    // there, the primary one serves.
    const auto device = VSystem::GetScreenAt({pointer.x, pointer.y});
    const VRect screen = device ? VRect(device->bounds) : VSystem::GetPrimaryScreenRect();
    const bool has_host_bar = gEngine->GetHostBarHeight().shown;
    // From here the corner is relative to the screen, so the tests also hold for a screen whose
    // origin is not 0.
    corner = corner - screen.Position();
    if (corner.x < 0) corner.x = kScreenMargin;
    // Leaves room at the top: 2 * 14 = 28, or 28 + 46 = 74 when the host's bar is shown.
    if (corner.y < 0) corner.y = 2 * kTitleHeight + (has_host_bar ? kHostBarHeight : 0);
    // Only the corner is tested. On a screen 1920 wide, a window 300 wide dropped at 2000 moves to
    // 1620, but one at 1900 stays there and runs over the edge.
    if (corner.x > screen.width) corner.x = screen.width - size.width;
    if (corner.y > screen.height)
        corner.y = screen.height - size.height + kTitleHeight * (has_host_bar ? 2 : 1);
    return corner + screen.Position();
}

}  // namespace

VToolbarDragger::VToolbarDragger(VDockView& dock, const VClic& click, const VToolBar& bar)
    : VDragger(dock, click),
      dock_(dock),
      zone_(bar.GetSide()),
      outline_(bar.GetBounds().MovedBy(kOutlineOffset)) {
    SetCoordinateMode(Coordinates::kTopLevel);
    const VRect content = dock.GetContentRect();
    const VExtent floating = bar.GetFloatingSize();
    // The long side of a docked outline is cut to the content's, the short side is the bar's own.
    const VExtent row = {std::min(bar.GetRowWidth(), content.width), bar.GetRowHeight()};
    const VExtent column = {bar.GetColumnWidth(), std::min(bar.GetColumnHeight(), content.height)};
    const int32_t right = content.Right() - column.width;
    const int32_t bottom = content.Bottom() - row.height;

    ZoneOf(kFloating) = {{}, {floating.width, floating.height + kTitleHeight}};
    // Each docking zone covers the strip beside the content and reaches one bar's thickness into
    // it. With `content.left` 30 and a column 40 wide, the left zone spans 0 to 70.
    ZoneOf(kLeft) = {{0, content.top, content.left + column.width, content.height}, column};
    ZoneOf(kTop) = {{0, 0, dock.GetWidth(), content.top + row.height}, row};
    ZoneOf(kRight) = {{right, content.top, dock.GetWidth() - right, content.height}, column};
    ZoneOf(kBottom) = {{0, bottom, dock.GetWidth(), dock.GetHeight() - bottom}, row};
}

void VToolbarDragger::BeginTracking(DragDropInfo&) {
    gCursor->SetCursor(cursor::kMove);
    ShowFeedback(true);
}

void VToolbarDragger::EndTracking(VFrame*, DragDropInfo&) {
    ShowFeedback(false);
    gCursor->SetCursor(cursor::kDefault);
}

DockSide VToolbarDragger::ZoneAt(VPoint point) {
    // The zones overlap at the content's corners. Trying the current one first keeps the outline
    // from flipping between two sides there.
    for (const DockSide side : {zone_, kLeft, kTop, kRight, kBottom}) {
        if (ZoneOf(side).bounds.ContainsPoint(point)) return side;
    }
    return kFloating;
}

void VToolbarDragger::TrackMouse(VFrame*, VFrame*, int32_t dx, int32_t dy, DragDropInfo&) {
    // The old outline must go before `outline_` or `zone_` changes, because inverting erases it
    // only with the same rectangle and pen size.
    ShowFeedback(false);
    outline_.MoveBy(dx, dy);
    const DockSide zone = ZoneAt(GetClick() + GetTotalOffset());
    // The outline changes its size only with the zone, and keeps its position then.
    if (zone != std::exchange(zone_, zone)) outline_ = {outline_.Position(), ZoneOf(zone).outline};
    ShowFeedback(true);
}

// Drawn again, the outline disappears.
void VToolbarDragger::ShowFeedback(bool) {
    // The argument is ignored. Calls alternate between drawing and erasing, so each drawing needs
    // exactly one more call to remove it.
    const VDrawScope painter{dock_};
    if (!painter) return;
    const StPenMode mode(*painter, PenMode::kInvert);
    painter->SetPenColor(LookColor::kBlack);
    painter->SetPenPattern(Pattern::kGray);
    painter->SetPenSize(zone_ == kFloating ? kFloatingPenSize : 1);
    painter->FrameRect(outline_);
    painter->SetPenPattern(Pattern::kSolid);
}

void VDockView::DragBar(VToolBar& bar, const VClic& click) {
    const VWeakRef<VToolBar> dragged(&bar);
    // Idle work may delete the bar, so it is held weakly until this is over.
    DispatchIdle(true);
    if (!dragged) return;

    VClic start = click;
    // The click comes in the bar's coordinates, and the dragger takes the dock view's.
    start.SetPoint(click + bar.GetPosition());
    VToolbarDragger dragger(*this, start, bar);
    dragger.Track();
    const DockSide side = dragger.GetZone();
    // A click on the grip without movement leaves a docked bar where it is.
    if (side != kFloating && dragger.GetTotalOffset() == VPoint{}) return;

    VPoint corner = bar.GetPosition() + dragger.GetTotalOffset();
    if (side == kFloating) {
        // A floating bar's corner is turned into screen coordinates and moved below the title. A
        // docked bar's corner stays in the dock view's.
        corner = KeepOnScreen(
            ToScreen(*this, VRect(corner, bar.GetFloatingSize())).Position() + VPoint{0, kTitleHeight},
            bar.GetFloatingSize(), dragger.GetLastScreenPoint());
    }
    DockBar(bar, side, corner + kOutlineOffset, Relayout::kNow);
}

}  // namespace oldpack
