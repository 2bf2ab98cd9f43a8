// The toolkit's four menu choosers. Each keeps its choice as the number in its command's value.
#pragma once

#include "views/controls/menu_chooser.h"

namespace oldpack {

/// Values are those of `VColorMenu`: a colour, or one of the command's choices.
class VColorChooser : public VMenuChooser {
public:
    using VMenuChooser::VMenuChooser;

    VFrame* Clone(VView* parent) const override { return CloneAs<VColorChooser>(parent); }

private:
    void DrawSample(VPainter& painter, const VRect& rect) override;
    [[nodiscard]] std::unique_ptr<VMenu> MakeMenu() override;
};

/// Values are those of `VPatternMenu`: 1 for no pattern, then the standard ones.
class VPatternChooser : public VMenuChooser {
public:
    using VMenuChooser::VMenuChooser;

    VFrame* Clone(VView* parent) const override { return CloneAs<VPatternChooser>(parent); }

private:
    void DrawSample(VPainter& painter, const VRect& rect) override;
    [[nodiscard]] std::unique_ptr<VMenu> MakeMenu() override;
};

/// Values are widths in pixels: the parameters of the entries of the resource's text menu. A width below 1
/// shows the text of the entry whose parameter is 0.
class VLineWidthChooser : public VMenuChooser {
public:
    explicit VLineWidthChooser(VView* parent, CommandID command = command_id::kNone)
        : VMenuChooser(parent, command) {}
    VLineWidthChooser(VView* parent, const VControlSource& source);

    VFrame* Clone(VView* parent) const override { return CloneAs<VLineWidthChooser>(parent); }
    void CopyFrom(const VFrame& model) override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

private:
    void DrawSample(VPainter& painter, const VRect& rect) override;
    [[nodiscard]] std::unique_ptr<VMenu> MakeMenu() override;

    std::wstring none_text_;
};

/// Values count the styles of `GetDashTable` from 1.
class VLineDashChooser : public VMenuChooser {
public:
    explicit VLineDashChooser(VView* parent, CommandID command = command_id::kNone)
        : VMenuChooser(parent, command) {}
    VLineDashChooser(VView* parent, const VControlSource& source);

    VFrame* Clone(VView* parent) const override { return CloneAs<VLineDashChooser>(parent); }
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

private:
    void DrawSample(VPainter& painter, const VRect& rect) override;
    [[nodiscard]] std::unique_ptr<VMenu> MakeMenu() override;
};

}  // namespace oldpack
