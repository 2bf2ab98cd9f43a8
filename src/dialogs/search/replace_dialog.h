#pragma once

#include "dialogs/search/criteria_dialog.h"

/// Replaces a text or attributes of a style in the next matching cell, which ends it, or in all. An attribute
/// that is compared is also replaced.
class tsReplaceDialog : public tsCriteriaDialog {
public:
    explicit tsReplaceDialog(tsTessera& sheet);

    [[nodiscard]] static bool HasCriteria() { return tsSearchSettings::Stored().has_replacement; }
    /// From the current cell on, without a dialog, but not in a cell that the last replacement has changed.
    static void ReplaceAgain(tsTessera& sheet);

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void ReadSettings() override;
    bool ActOnNext() override;
    void ActOnAll() override;
    static bool ReplaceNext(tsTessera& sheet, const tsSearchSettings& settings, tsCellPosition from);

    tsCriteriaPages replacement_pages_;
};
