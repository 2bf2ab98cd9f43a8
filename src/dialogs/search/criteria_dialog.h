#pragma once

#include "dialogs/search/criteria_pages.h"
#include "dialogs/search/search_settings.h"
#include "forms/dialog/dial_orbis.h"
#include "host/plugin_strings.h"

/// What the find and the replace dialog share. They start from the stored settings, and store them again
/// however they end.
class tsCriteriaDialog : public VDialOrbis {
protected:
    tsCriteriaDialog(std::string_view form_name, tsTessera& sheet, tsStylePages::Naming naming);

    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void ExitDialog() override;

    /// Takes the texts and the boxes into the settings.
    virtual void ReadSettings();
    /// Deals with the next match and selects it. Answers whether there was one.
    virtual bool ActOnNext() = 0;
    /// Deals with all matches and selects them.
    virtual void ActOnAll() = 0;

    /// Selects the match, or tells that there is none. Answers whether there is one.
    static bool GoToMatch(tsTessera& sheet, std::optional<tsCellPosition> match, tsMessage otherwise);

    tsTessera& sheet_;
    tsSearchSettings settings_;

private:
    tsCriteriaPages search_pages_;
};
