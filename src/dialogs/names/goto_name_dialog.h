#pragma once

#include "dialogs/names/name_list_dialog.h"

/// Asks for a named cell. Without any name it shows an alert, and does not open.
class tsGotoNameDialog : public tsNameListDialog {
public:
    explicit tsGotoNameDialog(const tsCellNameList& names)
        : tsNameListDialog("TSGotoName", names), present_names_(names) {}

    /// After an accepted run.
    [[nodiscard]] tsCellPosition GetCell() const { return cell_; }

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void DoDoubleClick(const VObjectName& name, int16_t page, VPoint where) override;
    void AcceptSelected();

    const tsCellNameList& present_names_;
    tsCellPosition cell_;
};
