#pragma once

#include <memory>
#include <vector>

#include "core/may_run_host.h"
#include "sheet/controls/control_binding.h"
#include "views/controls/control.h"

/// A cell control as one pane shows it: a view over the cell, around the toolkit's control of its kind.
class tsCellControl final : public VView {
public:
    tsCellControl(VView* parent, std::shared_ptr<tsControlBinding> binding);

    /// Draws the control into a cell that may have another size than the view, as on paper.
    void DrawInRect(VPainter& painter, const VRect& rect);

    VFrame* Clone(VView* parent) const override { return new tsCellControl(parent, binding_); }
    [[nodiscard]] OSType GetKind() const override { return tsControlSettings::kCode; }
    [[nodiscard]] const std::shared_ptr<tsControlBinding>& GetBinding() const { return binding_; }
    [[nodiscard]] VCommand* FindCommand(CommandID id) const override;
    /// False in a cell whose contents are hidden.
    [[nodiscard]] bool IsVisible() const override;
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    MAY_RUN_HOST bool DispatchClick(VClic& click) override;
    MAY_RUN_HOST bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

    /// Works the control by a key that is pressed in its cell. False for one that does nothing here.
    bool WorkByKey(VKeySwitch& key);

private:
    [[nodiscard]] VControl& MakeInnerControl();
    /// Makes the cell current in which somebody works the control, unless that is a push button. The host
    /// hears of it, and may take the control away.
    MAY_RUN_HOST void MakeCellCurrent();

    std::shared_ptr<tsControlBinding> binding_;
    VControl& inner_;
};

/// The controls of all the sheet's cells.
[[nodiscard]] std::vector<std::shared_ptr<tsControlBinding>> FindControls(const tsTessera& sheet);

/// Takes up what the host gives for names that the sheet may use from now on, also in its controls.
MAY_RUN_HOST void FollowAllowedNames(tsTessera& sheet);

/// Gives the control in the current cell a key by which somebody types or erases: a text goes into a combo
/// box, and Space and Enter work any other control. False if there is none that takes the key.
[[nodiscard]] bool WorkControl(tsTessera& sheet, VKeySwitch& key);
