#pragma once

#include <memory>
#include <optional>

#include "graphics/shapes/icon.h"
#include "views/controls/control.h"

namespace oldpack {

class VMenu;

/// A button that shows a sample of its command's value, and opens a menu below itself that chooses another.
class VMenuChooser : public VControl {
public:
    explicit VMenuChooser(VView* parent, CommandID command = command_id::kNone) : VControl(parent, command) {}
    /// From an 'XCCH' resource. Its file must outlive the chooser and its copies.
    VMenuChooser(VView* parent, const VControlSource& source);

    void CopyFrom(const VFrame& model) override;
    [[nodiscard]] bool CanTakeFocus() const override { return false; }
    /// A null value, which stands for none or for mixed ones, shows as a checker.
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;

protected:
    /// Only called for a command that has a value.
    virtual void DrawSample(VPainter& painter, const VRect& rect) = 0;
    /// The menu for one press, owned by the chooser; null opens none. Only called when there is a command.
    [[nodiscard]] virtual std::unique_ptr<VMenu> MakeMenu() = 0;

    static void DrawSampleText(VPainter& painter, const VRect& rect, const VStringView& text);

    /// The 'XMNU' that the resource names, and where it is.
    VResourceFile_base* menu_file_ = nullptr;
    int16_t menu_id_ = 0;

private:
    void DrawSampleOrChecker(VPainter& painter, const VRect& rect);

    std::optional<VIcon> icon_;
};

}  // namespace oldpack
