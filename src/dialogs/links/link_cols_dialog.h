#pragma once

#include "dialogs/links/listed_tables.h"
#include "dialogs/paired_lists.h"
#include "forms/dialog/dial_orbis.h"
#include "sheet/links/sheet_links.h"

/// Composes the sheet's linked range of fields or of arrays, and replaces the range on acceptance.
class tsLinkColsDialog : public VDialOrbis {
public:
    /// `source` is records or arrays. With `keep`, it starts from the columns that the sheet has.
    tsLinkColsDialog(tsTessera& sheet, tsLinkedSource source, bool keep);

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    bool TakeEntry() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void DoGainFocus(const VObjectName& name, int16_t page) override;
    void DoAfterKeystroke(const VObjectName& name, int16_t page, const VKeySwitch& key) override;
    void DoDoubleClick(const VObjectName& name, int16_t page, VPoint where) override;
    void ApplyDialog() override;

    void FillFieldList();
    void FillColumnLists();
    void SelectField(HostField displayed);
    void ShowSelectedColumn();
    void UpdateButtons();

    [[nodiscard]] int32_t NextColumn() const {
        return columns_.empty() ? 1 : columns_.back()->GetColumn() + 1;
    }
    [[nodiscard]] int32_t GetFirstRow() const;
    [[nodiscard]] int16_t GetRecordTable() const;
    // Adding a column answers false when nothing was added.
    bool AddArrayColumn();
    bool AddFieldColumn();
    bool AddColumn(std::shared_ptr<tsLinkedColumn> column);
    void AddAndAdvance();
    void DeleteSelectedColumn();

    tsTessera& sheet_;
    bool links_fields_;
    bool keeps_;
    tsListedTables tables_;
    // Stored numbers of tables: that of the range when the dialog opened, and that of the fields on show.
    int16_t table_ = 0;
    int16_t shown_table_ = 0;
    /// Copies, one for each row of `lists_`, from left to right.
    tsLinkedColumns columns_;
    tsPairedLists lists_{*this, "arLinkNames", "arLinkCols"};
    /// What the dialog itself has put beside the list, or has already added, which a person may change.
    std::wstring given_name_;
};
