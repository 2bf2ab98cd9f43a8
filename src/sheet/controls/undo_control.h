#pragma once

#include <memory>
#include <vector>

#include "core/may_run_host.h"
#include "sheet/controls/control_binding.h"
#include "sheet/events/queued_callback.h"
#include "sheet/undo/undo.h"

/// What the host has held for a control before and after somebody's choice.
struct tsControlChange {
    std::shared_ptr<tsControlBinding> control;
    tsControlBinding::HostState before;
    tsControlBinding::HostState after;
};

/// What one choice has changed: first the control in which somebody has chosen or typed something, and then
/// the others of which its method has made something.
using tsChoice = std::vector<tsControlChange>;

/// The method of a control that somebody has just used.
class tsControlMethod final : public tsCallback {
public:
    /// `choice` is null for one that is not recorded.
    tsControlMethod(tsTessera& sheet, const VStringView& method, std::shared_ptr<tsChoice> choice);

    MAY_RUN_HOST void Run() override;
    [[nodiscard]] bool AnswersEdit() const override { return choice_ != nullptr; }

private:
    tsTessera& sheet_;
    std::shared_ptr<tsChoice> choice_;
    tsChoice others_;  ///< As they were at the choice, which may be the first of several in one event.
};

/// Takes a choice in a cell control back. It does so only while the host still holds what the step has left
/// in the variable.
class tsUndoControl final : public tsUndo {
public:
    tsUndoControl(tsTessera&, tsCellPosition cell, std::shared_ptr<tsChoice> choice)
        : tsUndo(tsUndoAction::kCellValue), cell_(cell), choice_(std::move(choice)) {}

    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    tsCellPosition cell_;
    std::shared_ptr<tsChoice> choice_;  ///< The control's method may still be about to add to this.
};
