#pragma once

#include <memory>
#include <vector>

#include "graphics/pattern.h"
#include "views/menus/custom_menu.h"

namespace oldpack {

class VIcon;

/// The fill patterns that menus and choosers offer. Pattern value 1 is "none", and value 2 the first of
/// these.
[[nodiscard]] std::vector<PatternBits> LoadMenuPatterns();

/// A grid of 6 by 6: "no pattern", and then the fill patterns.
class VPatternMenu : public VCustomMenu {
public:
    VPatternMenu(ICommandOwner* owner, CommandID command);
    ~VPatternMenu() override;

    [[nodiscard]] int32_t CountItems() const override;
    VExtent GetMenuSize(VPainter& painter, int32_t available_height = INT32_MAX) override;
    void DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) override;
    MenuItemNumber TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber hilited) override;
    [[nodiscard]] VRect GetItemRect(MenuItemNumber number) const override;

private:
    void LoadContent() override { patterns_ = LoadMenuPatterns(); }
    void ReleaseContent() override { patterns_.clear(); }

    void DrawNoPattern(VPainter& painter, const VRect& cell);

    std::vector<PatternBits> patterns_;
    std::unique_ptr<VIcon> no_pattern_icon_;
};

}  // namespace oldpack
