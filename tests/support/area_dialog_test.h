#pragma once

#include "devhost/services/alerts.h"
#include "sheet/area_command.h"
#include "support/dialog_test.h"
#include "support/test_area.h"

/// For dialogs that an area command opens on a sheet.
class AreaDialogTest : public DialogTest {
protected:
    ~AreaDialogTest() override {
        alerts_.GetUser() = {};
        alerts_.TakeShown();
    }

    void Select(std::wstring_view name) {
        sheet_.SetSelection(Block(name), SelectionChange::kReplace, Block(name).TopLeft(), RedrawMode::kNone);
        area_->RequestCommandUpdate();
    }
    void Run(CommandID command) { area_->ExecuteAreaCommand(nullptr, command, 0); }
    void Run(std::wstring_view selected, CommandID command) {
        Select(selected);
        Run(command);
    }
    [[nodiscard]] tsCellStyle StyleAt(std::wstring_view cell) const { return sheet_.GetCellStyle(At(cell)); }

    devhost::Alerts& alerts_ = TestHost().Get<devhost::Alerts>();
    OffScreenArea area_;
    tsTessera& sheet_ = area_.Sheet();
};
