/*
 * Lays out a grid of choices, draws it and turns a mouse position back into a choice. Drawing,
 * sizing and tracking take their measures from a Geometry picked by font size, so a cell is hit
 * where it was drawn. LoadContent fills patterns_ and ReleaseContent empties it; while it is
 * empty, CountItems is 0 and neither DrawItem nor TrackMouse finds a cell. Choice 1 is the icon
 * cell, so choice n shows patterns_[n - 2].
 */
#include "views/menus/pattern_menu.h"

#include <algorithm>

#include "graphics/painter/painter.h"
#include "views/toolkit_resources.h"

namespace oldpack {
namespace {

constexpr int16_t kPatternsID = 9000;
constexpr int16_t kNoPatternIcon = 9016;
constexpr int16_t kSmallNoPatternIcon = 9017;
constexpr int32_t kColumns = 6;

struct Geometry {
    VExtent cell;
    int32_t gap;

    [[nodiscard]] VExtent Step() const { return {cell.width + gap, cell.height + gap}; }
    // Numbers start at 1 and run along the rows. In the normal geometry a step is 26 by 18, so
    // number 8 is column 1 of row 1 and starts at 2 + 26 = 28, 2 + 18 = 20.
    [[nodiscard]] VRect Cell(MenuItemNumber number) const {
        return {{gap + (number - 1) % kColumns * Step().width, gap + (number - 1) / kColumns * Step().height},
                cell};
    }
};

constexpr Geometry kNormalGeometry = {{24, 16}, 2};
constexpr Geometry kSmallGeometry = {{16, 12}, 1};

const Geometry& GeometryOf(const VMenu& menu) {
    return menu.IsSmallFont() ? kSmallGeometry : kNormalGeometry;
}

}  // namespace

std::vector<PatternBits> LoadMenuPatterns() {
    VResourceReader resource(*gResourceChainFile, FourCC("PAT#"), kPatternsID);
    resource.Skip(sizeof(uint16_t));
    // The number of patterns comes from the bytes that remain, not from the word skipped above. A
    // failed read gives an empty list.
    std::vector<PatternBits> patterns(resource.Ok() ? resource.Remaining() / sizeof(PatternBits) : 0);
    for (PatternBits& pattern : patterns) std::ranges::copy(resource.Bytes(pattern.size()), pattern.begin());
    return patterns;
}

VPatternMenu::VPatternMenu(ICommandOwner* owner, CommandID command) : VCustomMenu(owner, command) {}

VPatternMenu::~VPatternMenu() = default;

int32_t VPatternMenu::CountItems() const {
    // The grid has 36 cells and the first is taken, so patterns after the 35th are not offered.
    return patterns_.empty() ? 0 : std::min(static_cast<int32_t>(patterns_.size()) + 1, kColumns * kColumns);
}

VExtent VPatternMenu::GetMenuSize(VPainter&, int32_t) {
    const Geometry& geometry = GeometryOf(*this);
    // The extra gap closes the right and bottom edges: 6 * 26 + 2 = 158 by 6 * 18 + 2 = 110 in the
    // normal geometry.
    return {kColumns * geometry.Step().width + geometry.gap,
            kColumns * geometry.Step().height + geometry.gap};
}

VRect VPatternMenu::GetItemRect(MenuItemNumber number) const {
    return kNormalGeometry.Cell(number).InsetBy(-1, -1);
}

void VPatternMenu::DrawNoPattern(VPainter& painter, const VRect& cell) {
    if (!no_pattern_icon_) {
        no_pattern_icon_ =
            std::make_unique<VIcon>(gResourceChainFile, IsSmallFont() ? kSmallNoPatternIcon : kNoPatternIcon);
    }
    VIcon& icon = *no_pattern_icon_;
    icon.SetPosition(cell.left + (cell.width - icon.Width()) / 2 + 1,
                     cell.top + (cell.height - icon.Height()) / 2 + 1);
    painter.EraseRect(cell);
    painter.DrawIcon(icon);
}

void VPatternMenu::DrawItem(VPainter& painter, int32_t, MenuItemNumber number, bool hilited) {
    if (number < 1 || number > CountItems()) return;
    const VRect cell = GeometryOf(*this).Cell(number);
    // Normal cells lie 2 pixels apart, so each has room for a ring of its own outside the cell.
    // Small cells are 1 pixel apart, where outer rings would overlap, so the cell's own edge
    // serves as the ring.
    const VRect ring = IsSmallFont() ? cell : cell.InsetBy(-1, -1);
    painter.SetFillBackColor(LookColor::kWhite);
    painter.SetFillColor(LookColor::kBlack);
    painter.SetPenSize(1);
    painter.SetPenColor(LookColor::kMenu);
    // Painting the ring in the menu colour first wipes an earlier blue or red one.
    painter.FrameRect(ring);

    painter.SetPenColor(LookColor::kBlack);
    if (number == 1) {
        DrawNoPattern(painter, cell);
    } else {
        painter.SetFillPatternBits(patterns_[number - 2]);
        painter.FrameAndPaintRect(cell);
        painter.SetFillPattern(Pattern::kSolid);
    }
    if (!hilited && number != CurrentValue()) return;
    // Blue wins when the current value is also the hilited one.
    painter.SetPenColor(hilited ? LookColor::kBlue : LookColor::kRed);
    painter.FrameRect(ring);
}

MenuItemNumber VPatternMenu::TrackMouse(VPainter& painter, VExtent size, VPoint point,
                                        MenuItemNumber hilited) {
    const VExtent step = GeometryOf(*this).Step();
    // Subtracting 1 makes each step cover a cell with its ring: x = 27 gives 26 / 26 = column 1.
    const int32_t column = (point.x - 1) / step.width;
    const MenuItemNumber number = (point.y - 1) / step.height * kColumns + column + 1;
    // The column test is needed because the last pixel on the right, x = 157, gives column 6,
    // which would otherwise count as the first cell of the next row.
    const bool on_cell = IsInside(size, point) && column < kColumns && number <= CountItems();
    return MoveHilite(painter, size.width, hilited, on_cell ? number : 0);
}

}  // namespace oldpack
