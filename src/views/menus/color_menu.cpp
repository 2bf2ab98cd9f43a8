/*
 * Draws a palette menu and maps between item numbers, places and command values. Items 1 to 256
 * are colour cells and later ones are text rows from the command's choice list. GetMenuSize
 * measures the text rows and stores their count and height, which drawing, hit testing and item
 * rectangles then use, so it has to run first. The colours are loaded separately, and without them
 * nothing is drawn or chosen.
 */
#include "views/menus/color_menu.h"

#include <algorithm>

#include "graphics/color_table.h"
#include "graphics/painter/painter_guards.h"
#include "values/arrays/string_array.h"

namespace oldpack {
namespace {

constexpr int32_t kColumns = 16;
constexpr int32_t kTextSpacing = 2;

struct Geometry {
    int32_t cell;
    int32_t gap;
    int32_t band;

    [[nodiscard]] int32_t Step() const { return cell + gap; }
    // The added gap closes the last row and column: 16 * 7 + 1 = 113 in the small font, 16 * 10 +
    // 2 = 162 otherwise.
    [[nodiscard]] int32_t GridSize() const { return kColumns * Step() + gap; }
    [[nodiscard]] int32_t TextTop() const { return GridSize() + band + gap; }
    /// The cell with the gap around it.
    [[nodiscard]] VRect Ring(MenuItemNumber number) const {
        // Numbers start at 1. With a step of 10 and a gap of 2, item 18 is column 1, row 1: a
        // square of 12 at (10, 10). Neighbouring rings share the gap between their cells.
        return {(number - 1) % kColumns * Step(), (number - 1) / kColumns * Step(), Step() + gap,
                Step() + gap};
    }
    // Half the grid's width less a gap: 78 wide at x = 2 in the larger geometry, with the other
    // swatch 80 further right.
    [[nodiscard]] VRect CurrentSwatch() const { return {gap, GridSize(), kColumns / 2 * Step() - gap, band}; }
    [[nodiscard]] VRect HilitedSwatch() const { return CurrentSwatch().MovedBy({kColumns / 2 * Step(), 0}); }
};

Geometry GeometryOf(const VMenu& menu) {
    return menu.IsSmallFont() ? Geometry{6, 1, 18} : Geometry{8, 2, 32};
}

void Fill(VPainter& painter, const VRect& rect, ColorRef color) {
    painter.SetFillColorRGB(color);
    painter.PaintRect(rect);
}

}  // namespace

void VColorMenu::LoadContent() {
    for (const DeepColor& color : LoadColorTable()) colors_.push_back(color.ToRGB());
    // A longer table would run into the numbers of the text rows, which start at 257.
    if (colors_.size() > kCellCount) colors_.resize(kCellCount);
}

bool VColorMenu::HasColor(MenuItemNumber number) const {
    // With fewer than 256 colours the last cells have numbers but no colour, and can't be drawn or
    // chosen.
    return number >= 1 && number <= std::ssize(colors_);
}

void VColorMenu::SelectItem(MenuItemNumber number) {
    if (HasColor(number)) {
        ChooseValue(static_cast<int32_t>(colors_[number - 1]));
    } else if (!colors_.empty() && number > kCellCount && number <= CountItems()) {
        // Item 258 is the second text and gives 0xFF000002.
        ChooseValue(static_cast<int32_t>(kTextChoice | (number - kCellCount)));
    }
}

VExtent VColorMenu::GetMenuSize(VPainter& painter, int32_t) {
    const Geometry geometry = GeometryOf(*this);
    const auto* texts = GetCommand() ? GetCommand()->GetChoiceList() : nullptr;
    text_count_ = texts ? texts->GetCount() : 0;
    // Without texts the menu ends at the swatches, and text_height_ is not updated.
    if (!texts) return {geometry.GridSize(), geometry.GridSize() + geometry.band};
    SelectFont(painter);
    text_height_ = painter.GetLineHeight() + kTextSpacing;
    return {geometry.GridSize(), geometry.TextTop() + text_count_ * text_height_};
}

VRect VColorMenu::GetItemRect(MenuItemNumber number) const {
    const Geometry geometry = GeometryOf(*this);
    if (number <= kCellCount) return {geometry.Ring(number).Position(), {geometry.cell, geometry.cell}};
    return {geometry.gap, geometry.TextTop() + (number - kCellCount - 1) * text_height_,
            geometry.GridSize() - 2 * geometry.gap, text_height_};
}

void VColorMenu::DrawMenu(VPainter& painter, VExtent size) {
    if (colors_.empty()) return;
    const Geometry geometry = GeometryOf(*this);
    Fill(painter, {{}, size}, painter.GetLookRGB(LookColor::kMenu));
    for (MenuItemNumber number = 1; HasColor(number); ++number) {
        Fill(painter, geometry.Ring(number).InsetBy(geometry.gap, geometry.gap), colors_[number - 1]);
    }

    const auto current = static_cast<ColorRef>(CurrentValue());
    // If the palette repeats the colour, only its first cell is framed. The swatch below shows the
    // value even when no cell has it.
    if (const auto found = std::ranges::find(colors_, current); found != colors_.end()) {
        painter.SetPenColor(LookColor::kBlack);
        painter.SetPenSize(1);
        painter.FrameRect(geometry.Ring(static_cast<MenuItemNumber>(found - colors_.begin()) + 1));
    }
    Fill(painter, geometry.CurrentSwatch(), current);
    for (MenuItemNumber number = kCellCount + 1; number <= CountItems(); ++number) {
        DrawTextRow(painter, size.width, number, false);
    }
}

void VColorMenu::DrawTextRow(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) const {
    const auto* texts =
        dynamic_cast<const VArrayString*>(GetCommand() ? GetCommand()->GetChoiceList() : nullptr);
    // Texts are numbered from 1, so item 257 is text 1. If the list is not a string array or has
    // become shorter, the row is drawn without text.
    const int32_t index = number - kCellCount;
    const VString* text = texts && index <= texts->GetCount() ? texts->GetStringPtr(index) : nullptr;
    painter.DrawPart(IsSmallFont() ? LookPart::kMenuItem : LookPart::kMenuTitle,
                     hilited ? LookState::kPressed : LookState::kNormal,
                     {0, GetItemRect(number).top, width, text_height_}, text);
}

void VColorMenu::DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) {
    if (number > kCellCount) return DrawTextRow(painter, width, number, hilited);
    if (!HasColor(number)) return;

    // The ring is inverted, so the same drawing puts it on and takes it off.
    const Geometry geometry = GeometryOf(*this);
    painter.SetFillPattern(Pattern::kSolid);
    painter.InvertRect(geometry.Ring(number));
    // Inverting the inside a second time restores the cell, so only the border as wide as the gap
    // stays inverted.
    painter.InvertRect(geometry.Ring(number).InsetBy(geometry.gap, geometry.gap));
    // Taking a hilite off leaves this swatch alone, so it keeps the last hilited colour.
    if (hilited) Fill(painter, geometry.HilitedSwatch(), colors_[number - 1]);
}

MenuItemNumber VColorMenu::ItemAt(VExtent size, VPoint point) const {
    const Geometry geometry = GeometryOf(*this);
    const int32_t gap = geometry.gap;
    if (point.x < gap || point.x > size.width - 2 * gap || point.y < gap || point.y > size.height - 2 * gap) {
        return 0;
    }
    // The count is tested before the division below, since the height is still 0 if no texts were
    // ever measured.
    if (point.y >= geometry.TextTop() && text_count_ > 0) {
        // With rows 18 high from y = 196, a point at y = 220 gives 256 + 24 / 18 + 1 = 258, the
        // second text.
        const MenuItemNumber number = kCellCount + (point.y - geometry.TextTop()) / text_height_ + 1;
        return number <= CountItems() ? number : 0;
    }
    // With a step of 10, the point (25, 12) is column 2, row 1, so item 16 + 2 + 1 = 19.
    const int32_t column = (point.x - 1) / geometry.Step();
    const MenuItemNumber number = (point.y - 1) / geometry.Step() * kColumns + column + 1;
    // In a menu wider than the grid, a column past the last would otherwise count as a cell of the
    // next row. Points on the swatches give numbers above 256, which have no colour.
    return column < kColumns && HasColor(number) ? number : 0;
}

MenuItemNumber VColorMenu::TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber hilited) {
    if (colors_.empty() || !GetCommand()) return 0;
    return MoveHilite(painter, size.width, hilited, ItemAt(size, point));
}

}  // namespace oldpack
