#pragma once

#include "dialogs/names/name_list_dialog.h"

class tsTessera;

/// Names the current cell, and deletes names: those at once, so that cancelling does not bring them back.
class tsCellNameDialog : public tsNameListDialog {
public:
    explicit tsCellNameDialog(tsTessera& sheet);

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void DoAfterKeystroke(const VObjectName& name, int16_t page, const VKeySwitch& key) override;

    void ShowSelectedName();
    void DeleteSelectedName();
    void GiveName();

    tsTessera& sheet_;
};
