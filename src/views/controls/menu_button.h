#pragma once

#include <memory>
#include <optional>

#include "views/bars/dock_side.h"
#include "views/controls/control.h"

namespace oldpack {

class VMenu;

/// A title that opens a menu when pressed. The menu's entries act through their own commands; the button's
/// holds `command_value::kPressed` meanwhile.
class VMenuButton : public VControl {
public:
    static constexpr OSType kKind = FourCC("XMBU");

    explicit VMenuButton(VView* parent) : VControl(parent) {}
    /// From an 'XMBU' resource. Its file must outlive the button and its copies.
    VMenuButton(VView* parent, const VControlSource& source);

    /// Made on first use; null for an unknown kind of menu.
    [[nodiscard]] VMenu* GetMenu() const;
    /// Where the menu opens, on the screen: below the button, or beside it in a column.
    [[nodiscard]] VPoint GetMenuPosition() const;
    /// The side of the button's bar. In a column the button is as wide as the bar allows.
    void SetSide(DockSide side);

    [[nodiscard]] OSType GetKind() const override { return kKind; }
    VFrame* Clone(VView* parent) const override { return CloneAs<VMenuButton>(parent); }
    void CopyFrom(const VFrame& model) override;
    void SetLook(LookKind look) override;
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;

private:
    struct MenuRecipe {
        OSType kind = 0;
        CommandID command = command_id::kNone;
        VResourceFile_base* file = nullptr;
        int16_t id = 0;
    };

    [[nodiscard]] std::shared_ptr<VMenu> MakeMenu();
    [[nodiscard]] bool IsInColumn() const;

    MenuRecipe recipe_;
    mutable std::shared_ptr<VMenu> menu_;
    int32_t minimum_width_ = 0;
    std::optional<DockSide> side_;
};

}  // namespace oldpack
