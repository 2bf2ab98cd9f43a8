#pragma once

#include "sheet/controls/control_binding.h"
#include "sheet/undo/undo.h"

/// What somebody has chosen or typed in a cell control. Like a `tsUndoHostValue`, it is taken back only while
/// the host still holds what the step left in the variable.
class tsUndoControl final : public tsUndo {
public:
    tsUndoControl(tsTessera&, tsCellPosition cell, tsControlBinding::HostState before,
                  tsControlBinding::HostState after)
        : tsUndo(tsUndoAction::kCellValue),
          cell_(cell),
          before_(std::move(before)),
          after_(std::move(after)) {}

    [[nodiscard]] bool ChangesAnything() const;
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    tsCellPosition cell_;
    tsControlBinding::HostState before_;
    tsControlBinding::HostState after_;
};
