#pragma once

#include <memory>
#include <vector>

#include "views/bars/tool_bar.h"

namespace oldpack {

class VMenuBar;
class VMenuButton;

/// Stands in for a menu bar in a dock view: a row of menu buttons, along which an open menu follows the
/// pointer. Its own button, at the right end, expands the area.
class VMenuToolBar : public VToolBar {
public:
    static constexpr OSType kKind = FourCC("XMBA");

    /// From an 'XMBA' resource, as a tool bar is from its 'XBAR'.
    VMenuToolBar(VView* parent, VPainter& painter, VResourceFile_base& file, int16_t id);
    ~VMenuToolBar() override;

    void SetMenuButtonShown(bool shown);
    /// Moves the menus into the main window's own menu bar, and back.
    VMenuBar& BuildMenuBar();
    void RemoveMenuBar();

    [[nodiscard]] OSType GetKind() const override { return kKind; }
    [[nodiscard]] bool IsMenuToolBar() const override { return true; }
    void SetSide(DockSide side) override;
    void LayoutItems() override;
    bool DispatchClick(VClic& click) override;
    VFrame* Clone(VView* parent) const override;
    void CopyFrom(const VFrame& model) override;
    void Shutdown() override;

private:
    explicit VMenuToolBar(VView* parent);

    [[nodiscard]] const VFrame* GetMenuButton() const override { return menu_button_; }
    void MakeMenuButton(VPainter& painter);
    /// The menu buttons that are visible.
    [[nodiscard]] std::vector<VMenuButton*> Titles() const;
    [[nodiscard]] VMenuButton* TitleAt(VPoint point) const;
    [[nodiscard]] VMenuButton* TitleUnderPointer() const;
    void TrackMenus(VMenuButton& first);
    /// Answers the title to which the pointer has slid, or null. The command chosen may delete the bar.
    VMenuButton* PullDown(VMenuButton& title);

    VWeakRef<VFrame> menu_button_;
    /// The title whose menu a press on it has just closed. That press must not open it again.
    VWeakRef<VMenuButton> last_opened_;
    std::unique_ptr<VMenuBar> menu_bar_;
    /// The frames that are out of sight while the menus are in the main window.
    std::vector<VWeakRef<VFrame>> hidden_frames_;
};

}  // namespace oldpack
