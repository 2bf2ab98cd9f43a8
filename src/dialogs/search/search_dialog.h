#pragma once

#include "dialogs/search/criteria_dialog.h"

/// Finds the next cell with a text or a style, which ends it, or selects them all.
class tsSearchDialog : public tsCriteriaDialog {
public:
    explicit tsSearchDialog(tsTessera& sheet) : tsCriteriaDialog("TSSearch", sheet, {}) {}

    /// Forgets what was entered here and in the replace dialog.
    static void ClearCriteria() { tsSearchSettings::ClearStored(); }
    [[nodiscard]] static bool HasCriteria() { return tsSearchSettings::Stored().has_search; }
    /// Finds the next match from the current cell on, without a dialog.
    static void FindAgain(tsTessera& sheet);

private:
    bool ActOnNext() override { return Find(sheet_, settings_); }
    void ActOnAll() override;
    static bool Find(tsTessera& sheet, const tsSearchSettings& settings);
};
