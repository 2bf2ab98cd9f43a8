#pragma once

#include <vector>

#include "core/framework.h"
#include "dialogs/styles/id_choices.h"
#include "forms/dialog/dial_orbis.h"

class tsTessera;

/// Adds texts to one of the document's lists and deletes others from it, all when confirmed.
class tsTextListDialog : public VDialOrbis {
protected:
    tsTextListDialog(std::string_view form_name, tsTessera& sheet, tsTextList& list);

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    bool TakeEntry() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void DoAfterKeystroke(const VObjectName& name, int16_t page, const VKeySwitch& key) override;

    /// Whether the list takes the text whole. What is left of a number format that is cut would show other
    /// digits.
    [[nodiscard]] bool CanAdd(std::wstring_view text) const;
    /// The row with the text; 0 without one.
    [[nodiscard]] int32_t RowOfText(std::wstring_view text) const;
    /// Selects a row, or none for 0.
    void SelectRow(int32_t row, bool can_add = false);
    void ShowRow(int32_t row);
    void AddRow();
    void DeleteRow(int32_t row);
    void Apply();

    tsTessera& sheet_;
    tsTextList& list_;
    tsIdChoices rows_;
    std::vector<uint16_t> deleted_ids_;
    /// What the dialog itself has put into the edit box, which a person may change.
    VText given_;
};

class tsFormatsDialog : public tsTextListDialog {
public:
    explicit tsFormatsDialog(tsTessera& sheet);
};

class tsFiltersDialog : public tsTextListDialog {
public:
    explicit tsFiltersDialog(tsTessera& sheet);
};
