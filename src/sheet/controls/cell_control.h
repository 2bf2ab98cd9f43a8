#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/may_run_host.h"
#include "sheet/controls/control_binding.h"
#include "views/controls/control.h"

/// A cell control as one pane shows it: a view over the cell, around the toolkit's control of its kind.
class tsCellControl final : public VView {
public:
    tsCellControl(VView* parent, std::shared_ptr<tsControlBinding> binding);

    /// For a cell that may have another size than the view, as on paper.
    void DrawInRect(VPainter& painter, const VRect& rect);

    VFrame* Clone(VView* parent) const override { return new tsCellControl(parent, binding_); }
    [[nodiscard]] OSType GetKind() const override { return tsControlSettings::kCode; }
    [[nodiscard]] const std::shared_ptr<tsControlBinding>& GetBinding() const { return binding_; }
    /// What somebody is typing into a combo box, which has not been stored yet.
    [[nodiscard]] std::wstring GetTypedText() const;
    [[nodiscard]] VCommand* FindCommand(CommandID id) const override;
    /// Not in a cell whose contents are hidden.
    [[nodiscard]] bool IsVisible() const override;
    void Shutdown() override;
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    bool DispatchClick(VClic& click) override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

    /// A key that is pressed in the control's cell. False for one that does nothing here.
    bool WorkByKey(VKeySwitch& key);

private:
    [[nodiscard]] VControl& MakeInnerControl();
    /// For a click. The host hears of it, and may take the control away.
    void MakeCellCurrent();

    std::shared_ptr<tsControlBinding> binding_;
    VControl& inner_;
};

/// The controls of all the sheet's cells.
[[nodiscard]] std::vector<std::shared_ptr<tsControlBinding>> FindControls(const tsTessera& sheet);

/// For when the sheet may use other names of the host: takes up what they give, also in its controls.
MAY_RUN_HOST void FollowAllowedNames(tsTessera& sheet);

/// Somebody types or erases in the current cell: a text goes into its combo box, and Space and Enter work any
/// other control. False if there is none that takes the key.
[[nodiscard]] bool WorkControl(tsTessera& sheet, VKeySwitch& key);

/// Brings the keyboard back to the sheet, as when another cell becomes the current one. That stores what is
/// being typed into a combo box.
void LeaveControl(tsTessera& sheet);

/// Stores what is being typed into a combo box if that is in one of these cells, and runs the methods that
/// hear of it. The box's cell becomes the current one.
void StoreControlIn(tsTessera& sheet, const tsRange& cells);

/// After a scroll. What somebody is typing into a combo box is stored once that no longer shows whole, as an
/// entry in a cell is: its field would lie over the headers and the bars.
void LeaveControlOutOfSight(tsTessera& sheet);
