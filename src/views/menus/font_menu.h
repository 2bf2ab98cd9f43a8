#pragma once

#include "views/menus/menu_scroll.h"

namespace oldpack {

class VArrayString;

/// Lists the installed fonts, and keeps the chosen name as its command's value.
class VFontMenu : public VMenu {
public:
    /// Without `all_fonts` it lists the outline fonts only.
    VFontMenu(ICommandOwner* owner, CommandID command, bool all_fonts)
        : VMenu(owner, command), all_fonts_(all_fonts) {}

    [[nodiscard]] int32_t CountItems() const override;
    void SelectItem(MenuItemNumber number) override;

    /// A command that holds no text gets the first font's name.
    void BuildNativeMenu(VPainter& painter, Use use, Nesting nesting) override;
    void UpdateNativeMenu(VCommand& changed) override;

    VExtent GetMenuSize(VPainter& painter, int32_t available_height = INT32_MAX) override;
    void DrawMenu(VPainter& painter, VExtent size) override;
    void DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) override;
    MenuItemNumber TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber hilited) override;
    [[nodiscard]] VRect GetItemRect(MenuItemNumber number) const override;
    /// These two draw at the painter's origin.
    void DrawFontEntry(VPainter& painter, const VStringView& name, int32_t width, bool hilited,
                       bool checked) const;
    void DrawFontBand(VPainter& painter, int32_t width, bool hilited) const;

private:
    [[nodiscard]] const VArrayString& Names() const;
    void RefreshNativeItems();
    void DrawBands(VPainter& painter, VExtent size) const;

    bool all_fonts_;
    int32_t check_column_ = 0;
    VMenuScroll scroll_;
};

}  // namespace oldpack
