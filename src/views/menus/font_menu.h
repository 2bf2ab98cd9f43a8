#pragma once

#include "views/menus/scrolled_menu.h"

namespace oldpack {

class VArrayString;

/// Lists the installed fonts, and keeps the chosen name as its command's value.
class VFontMenu : public VScrolledMenu {
public:
    /// Without `all_fonts` it lists the outline fonts only.
    VFontMenu(ICommandOwner* owner, CommandID command, bool all_fonts)
        : VScrolledMenu(owner, command, kFastReserve), all_fonts_(all_fonts) {}

    [[nodiscard]] int32_t CountItems() const override;
    void SelectItem(MenuItemNumber number) override;

    /// A command that holds no text gets the first font's name.
    void BuildNativeMenu(VPainter& painter, Use use, Nesting nesting) override;
    void UpdateNativeMenu(VCommand& changed) override;

    VExtent GetMenuSize(VPainter& painter, int32_t available_height = INT32_MAX) override;
    void DrawMenu(VPainter& painter, VExtent size) override;
    void DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) override;
    [[nodiscard]] VRect GetItemRect(MenuItemNumber number) const override;
    /// Both draw at the painter's origin.
    void DrawFontEntry(VPainter& painter, const VStringView& name, int32_t width, bool hilited,
                       bool checked) const;
    void DrawFontBand(VPainter& painter, int32_t width, bool hilited) const;

private:
    static constexpr int32_t kFastReserve = 4;

    [[nodiscard]] const VArrayString& Names() const;
    void RefreshNativeItems();
    [[nodiscard]] MenuItemNumber GetChoiceAt(VExtent size, VPoint point) const override;
    void DrawScrollBand(VPainter& painter, VExtent size, bool hilited) const override {
        DrawFontBand(painter, size.width, hilited);
    }

    bool all_fonts_;
    int32_t check_column_ = 0;
};

}  // namespace oldpack
