#pragma once

#include "dialogs/search/criteria_dialog.h"

/// Replaces a text or attributes of a style in the next matching cell, which ends it, or in all. An attribute
/// that is compared is also replaced.
class tsReplaceDialog : public tsCriteriaDialog {
public:
    explicit tsReplaceDialog(tsTessera& sheet);

    [[nodiscard]] static bool HasCriteria() { return tsSearchSettings::Stored().has_replacement; }
    /// Replaces in the next match as the dialog last did, without showing it.
    static void ReplaceAgain(tsTessera& sheet);

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void ReadSettings() override;
    bool ActOnNext() override { return ReplaceNext(sheet_, settings_); }
    void ActOnAll() override;
    /// Replaces in the next match from the current cell on, but not in a cell that the same replacement has
    /// just changed. False when there is none.
    static bool ReplaceNext(tsTessera& sheet, const tsSearchSettings& settings);

    tsCriteriaPages replacement_pages_;
};
